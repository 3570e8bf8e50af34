/** The neighbour of the current id, from the last round to the first; the end to begin with when there is no current. */
export function stepCyclic(
  ids: readonly string[],
  currentId: string | null | undefined,
  direction: 1 | -1,
): string | undefined {
  const index = ids.findIndex((id) => id === currentId);
  if (index < 0) return direction === 1 ? ids[0] : ids.at(-1);
  return ids[(index + direction + ids.length) % ids.length];
}

/** The next candidate after the current id, in the order of all. */
export function nextCandidateAfter(
  ids: readonly string[],
  candidates: readonly string[],
  currentId: string | null | undefined,
): string | undefined {
  const others = candidates.filter((id) => id !== currentId);
  const place = ids.findIndex((id) => id === currentId);
  return others.find((id) => ids.indexOf(id) > place) ?? others[0];
}

/** What a number key from 1 to 9 picks: 9 is the last one, however many there are. */
export function pickNumbered(ids: readonly string[], digit: number): string | undefined {
  return digit === 9 ? ids.at(-1) : ids[digit - 1];
}

/** The end of the ids of the nine numbered commands of a series, by rising digit. */
export const numberedPlaces = ['1', '2', '3', '4', '5', '6', '7', '8', 'last'] as const;
