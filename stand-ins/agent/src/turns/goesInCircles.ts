import type { ToolPart } from '@vorn/agent-client';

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

/** Whoever has allowed so many, perhaps without a look, would allow them for ever. */
const HOPELESS_TIMES = 30;
/** What a command or a page answers may change, and be waited for. */
const HAS_NOTHING_TO_WAIT_FOR = /^(apply_patch|edit|glob|grep|list|read|write)$/;

const contentOf = ({ tool, state }: ToolPart) =>
  JSON.stringify([tool, state.input, 'output' in state ? state.output : 'error' in state && state.error]);

/** Why a turn cannot go on after these calls, oldest first, if its model does the same again and again. */
export function hopelessLoopIn(calls: readonly ToolPart[]): string | undefined {
  const newest = calls.slice(-HOPELESS_TIMES);
  const [first] = newest;
  if (!first || newest.length < HOPELESS_TIMES || !HAS_NOTHING_TO_WAIT_FOR.test(first.tool)) return undefined;
  const content = contentOf(first);
  if (newest.some((call) => contentOf(call) !== content)) return undefined;
  return `The model went in circles: it called ${first.tool} ${HOPELESS_TIMES} times in a row, with the same input and the same result.`;
}
