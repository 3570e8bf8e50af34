import { isOnSecondScreen } from '../../shared/secondScreen';
import { renderTerminalPlainText } from './plainText';

/** Ends the modes and colours of whatever program drew last. */
const FRESH_MODES = '\x1b[!p\x1b[?1l\x1b>\x1b[?1000l\x1b[?1002l\x1b[?1003l\x1b[?1004l\x1b[?1006l\x1b[?2004l\x1b[0m';
const FIRST_SCREEN = `\x1b[?1047l${FRESH_MODES}`;
const NEXT_LINE = '\r\n';
const SAME_LINE = '\r\x1b[2K';

const startOfLastLine = (text: string) => text.lastIndexOf('\n') + 1;
/** As somebody reads it: a pane that was resized has had its prompt drawn again. */
const lastLine = (text = '') => renderTerminalPlainText(text.slice(startOfLastLine(text)));

/** What follows an old output before a fresh shell says anything. */
export function freshScreen(earlier: string): string {
  // The second screen is left for the place where its program was called.
  return isOnSecondScreen(earlier) ? `\x1b[?1049l${FRESH_MODES}` : FIRST_SCREEN;
}

/** What leads to the place of the shell's first output: below the old one, or where the same prompt waits unused. */
export function firstLine(earlier: string, output: string): string {
  if (isOnSecondScreen(earlier) || earlier.endsWith('\n')) return '';
  return renderTerminalPlainText(output).startsWith(lastLine(earlier)) ? SAME_LINE : NEXT_LINE;
}

/** Shells in which nothing was done would leave one more prompt at each start of the program. */
export function withoutUnusedShells(output: string): string {
  const parts = output.split(FIRST_SCREEN + SAME_LINE);
  const visible = parts.map((text, index) => (index < parts.length - 1 ? text.slice(0, startOfLastLine(text)) : text));
  const shells = visible.join('').split(FIRST_SCREEN + NEXT_LINE);
  return shells
    .filter((text, index) => index === 0 || text.includes('\n') || lastLine(text) !== lastLine(shells[index - 1]))
    .join(FIRST_SCREEN + NEXT_LINE);
}
