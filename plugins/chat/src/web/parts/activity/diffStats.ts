import { type DiffStats, fileChangesOf, sumDiffStats } from '../tools/fileChanges';
import { isToolCall, type Part } from './messageParts';

/** How many lines the calls at the indices changed; undefined when they changed none. */
export function segmentDiffStats(
  parts: readonly Part[],
  indices: readonly number[],
  serverParts: unknown,
): DiffStats | undefined {
  const calls = indices.flatMap((index) => parts[index] ?? []).filter(isToolCall);
  const changes = calls.flatMap((call) => fileChangesOf(call, serverParts));
  return changes.length === 0 ? undefined : sumDiffStats(changes);
}
