import { isOnSecondScreen, SECOND_SCREEN_LENGTH } from '../../shared/secondScreen';

const HISTORY_MAX_LINES = 5000;
export const HISTORY_MAX_BYTES = 512 * 1024;

/* oxlint-disable no-control-regex -- terminals speak in control characters */
const SECOND_SCREEN = /\x1b\[\?1049h[^]*?(?:\x1b\[\?1049l|$)/g;
const SEQUENCE = /^\x1b(?:\[[\d;?]*[@-~]|[=>])/;
/** How the keyboard and the mouse speak to the program, and how wide the screen is. Not which screen it is. */
const MODE = /\x1b(?:\[\?(?!(?:1049|1047|47)[hl])([\d;]+)[hl]|\[8;;(?:\d{1,3}|1000)t|[=>])/g;
/* oxlint-enable no-control-regex */

/** The last lines of a terminal's output, as many as are kept. */
export function trimTerminalHistory(text: string): string {
  if (excessOf(text) === 0) return text;
  const seen = text.replace(SECOND_SCREEN, (drawn) =>
    isOnSecondScreen(drawn) ? cutAt(drawn, drawn.length - SECOND_SCREEN_LENGTH) : modesOf(drawn),
  );
  return cutAt(seen, excessOf(seen));
}

const excessOf = (text: string) => text.length - lastBytes(lastLines(text)).length;

/** What follows a place, in the modes in which it was written. */
function cutAt(text: string, place: number): string {
  if (place <= 0) return text;
  const escape = text.lastIndexOf('\x1b', place - 1);
  const sequence = escape < 0 ? null : SEQUENCE.exec(text.slice(escape, escape + 32));
  const start = Math.max(place, escape + (sequence?.[0].length ?? 0));
  const before = text.slice(0, start);
  return (isOnSecondScreen(before) ? '\x1b[?1049h' : '') + modesOf(before) + text.slice(start);
}

function modesOf(text: string): string {
  const last = new Map<string, string>();
  for (const [sequence, mode = sequence.slice(-1)] of text.matchAll(MODE)) {
    last.delete(mode);
    last.set(mode, sequence);
  }
  return [...last.values()].join('');
}

function lastLines(text: string): string {
  let start = text.endsWith('\n') ? text.length - 1 : text.length;
  for (let lines = 0; lines < HISTORY_MAX_LINES; lines += 1) {
    start = start > 0 ? text.lastIndexOf('\n', start - 1) : -1;
    if (start < 0) return text;
  }
  return text.slice(start + 1);
}

function lastBytes(text: string): string {
  // A character has at most three bytes for each of its code units.
  if (text.length * 3 <= HISTORY_MAX_BYTES) return text;
  const bytes = Buffer.from(text.slice(-HISTORY_MAX_BYTES));
  if (bytes.length <= HISTORY_MAX_BYTES) return text.slice(-HISTORY_MAX_BYTES);
  let start = bytes.length - HISTORY_MAX_BYTES;
  while ((bytes[start]! & 0xc0) === 0x80) start += 1;
  return bytes.toString('utf8', start);
}
