const LINE = { letters: 90, height: 21 };

/** About how high a text is, by its length. */
export function linesHeight(text: string): number {
  const breaks = text.match(/\n/g)?.length ?? 0;
  return (breaks + Math.floor(text.length / LINE.letters)) * LINE.height;
}
