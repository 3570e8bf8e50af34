/** The optimal string alignment distance: one step inserts, deletes or replaces a character, or swaps two neighbours. */
export function editDistance(a: string, b: string): number {
  const width = b.length + 1;
  const table = new Uint16Array((a.length + 1) * width);
  const at = (i: number, j: number) => table[i * width + j]!;
  for (let i = 0; i <= a.length; i++) table[i * width] = i;
  for (let j = 0; j <= b.length; j++) table[j] = j;
  for (let i = 1; i <= a.length; i++) {
    for (let j = 1; j <= b.length; j++) {
      const cost = a[i - 1] === b[j - 1] ? 0 : 1;
      let steps = Math.min(at(i - 1, j) + 1, at(i, j - 1) + 1, at(i - 1, j - 1) + cost);
      if (i > 1 && j > 1 && a[i - 1] === b[j - 2] && a[i - 2] === b[j - 1])
        steps = Math.min(steps, at(i - 2, j - 2) + 1);
      table[i * width + j] = steps;
    }
  }
  return at(a.length, b.length);
}

/** What was probably meant: the only candidate that begins like the input, else the nearest one that is near enough. */
export function suggestOption(input: string, candidates: readonly string[]): string | undefined {
  const typed = input.toLowerCase();
  const beginning = candidates.filter((candidate) => candidate.toLowerCase().startsWith(typed));
  if (beginning.length === 1) return beginning[0];
  const furthest = Math.max(1, Math.floor(input.length / 3));
  let nearest: string | undefined;
  let smallest = furthest + 1;
  for (const candidate of candidates) {
    // Each character too many is a step: a long text is compared with nothing.
    if (Math.abs(candidate.length - input.length) > furthest) continue;
    const distance = editDistance(typed, candidate.toLowerCase());
    if (distance < smallest) [nearest, smallest] = [candidate, distance];
  }
  return nearest;
}

export function suggestionText(input: string, candidates: readonly string[]): string {
  const suggestion = suggestOption(input, candidates);
  return suggestion === undefined ? '' : ` - did you mean '${suggestion}'?`;
}
