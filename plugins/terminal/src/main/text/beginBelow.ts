/** Ends the modes and colours of whatever program drew last. */
const FRESH_MODES = '\x1b[!p\x1b[?1l\x1b>\x1b[?1000l\x1b[?1002l\x1b[?1003l\x1b[?1004l\x1b[?1006l\x1b[?2004l\x1b[0m';
const BELOW_PROMPT = `\x1b[?1047l${FRESH_MODES}\r\n`;

/** What stands between an old output and a fresh shell, which begins on the first screen and on a line of its own. */
export function beginBelow(earlier: string): string {
  // The second screen is left for the place where its program was called.
  if (earlier.lastIndexOf('\x1b[?1049h') > earlier.lastIndexOf('\x1b[?1049l')) return `\x1b[?1049l${FRESH_MODES}`;
  return earlier.endsWith('\n') ? BELOW_PROMPT.trimEnd() : BELOW_PROMPT;
}

/** Shells in which nothing was done would leave one more prompt at each start of the program. */
export function withoutUnusedShells(output: string): string {
  const shells = output.split(BELOW_PROMPT);
  const lastLine = (text = '') => text.slice(text.lastIndexOf('\n') + 1);
  return shells.filter((text, index) => index === 0 || text !== lastLine(shells[index - 1])).join(BELOW_PROMPT);
}
