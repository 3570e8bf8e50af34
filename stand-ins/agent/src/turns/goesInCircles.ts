/** So many equal calls in a row look like a model that goes round in circles. */
const DOOM_LOOP_CALLS = 3;

/**
 * Whether the newest call of a turn leads nowhere. `rounds` holds all its calls, oldest first, parted where the conversation
 * was summed up: the model may have forgotten what it did, and does the same until its context is full again.
 */
export function goesInCircles(rounds: readonly (readonly string[])[]): boolean {
  const newest = rounds.flat().slice(-DOOM_LOOP_CALLS);
  if (newest.length === DOOM_LOOP_CALLS && new Set(newest).size === 1) return true;
  return rounds.some((_round, index) => isRepeated(rounds.slice(0, index), new Set(rounds.slice(index).flat())));
}

/** Whether the last rounds before a summary had all the calls that came after it, and no others. */
function isRepeated(before: readonly (readonly string[])[], since: ReadonlySet<string>): boolean {
  const others = before.findLastIndex((round) => round.some((call) => !since.has(call)));
  return new Set(before.slice(others + 1).flat()).size === since.size;
}
