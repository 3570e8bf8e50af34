// Shells break their long lines themselves, at the width of the screen. Drawn at another width the pieces would lie on
// top of each other, so the history says how wide the screen was. Emulators ignore the sequence.

const START = '\x1b[8;;';
/** Programs write such a sequence, too, and any number into it: no screen is wider than 1000 columns. */
// oxlint-disable-next-line no-control-regex -- terminals speak in control characters
const WIDTH = /\x1b\[8;;(\d{1,3}|1000)t/;

/** Notes how wide the screen is for which all that follows is written. */
export const noteWidth = (history: string, columns: number) => `${history}${START}${columns}t`;

/** Forgets the last note. What was written at that width counts to the one before. */
export function withoutLastWidth(history: string): string {
  const start = history.lastIndexOf(START);
  return start < 0 ? history : history.slice(0, start) + history.slice(start).replace(WIDTH, '');
}

/** The pieces that were written for one width each. That of the oldest may not be known. */
export function splitByWidth(history: string): { columns?: number; text: string }[] {
  const [text = '', ...rest] = history.split(WIDTH);
  const pieces: { columns?: number; text: string }[] = [{ text }];
  for (let index = 0; index < rest.length; index += 2) {
    pieces.push({ columns: Number(rest[index]), text: rest[index + 1]! });
  }
  return pieces;
}
