import { widthAt } from '../../shared/writtenWidth';

const HISTORY_MAX_LINES = 5000;
export const HISTORY_MAX_BYTES = 512 * 1024;

/** The last lines of a terminal's output, as many as are kept. */
export function trimTerminalHistory(text: string): string {
  const start = text.length - lastBytes(lastLines(text)).length;
  const { note, end } = widthAt(text, start);
  return note + text.slice(Math.max(start, end));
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
