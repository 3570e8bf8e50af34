/** What has come so often, and nothing else meanwhile, looks like a model that goes round in circles. */
const DOOM_LOOP_TIMES = 3;

/**
 * Whether the newest call of a turn leads nowhere. `rounds` holds all its calls, oldest first, parted where the conversation
 * was summed up. After that a model has to read its files once more, but may go on so each time its context is full again.
 */
export function goesInCircles(rounds: readonly (readonly string[])[]): boolean {
  const newest = rounds.flat().slice(-DOOM_LOOP_TIMES);
  if (newest.length === DOOM_LOOP_TIMES && new Set(newest).size === 1) return true;
  /** In how many rounds each call came, from the newest back. */
  const counts = new Map<string, number>();
  const repeated = new Set<string>();
  for (const round of rounds.toReversed()) {
    for (const call of new Set(round.toReversed())) {
      const count = (counts.get(call) ?? 0) + 1;
      counts.set(call, count);
      if (count >= DOOM_LOOP_TIMES) repeated.add(call);
      if (repeated.size === counts.size) return true;
    }
  }
  return false;
}
