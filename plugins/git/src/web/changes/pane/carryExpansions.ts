import type { FileDiffMetadata } from '@pierre/diffs';
import type { Expansions } from '@vorn/ui/diffs/insides';

/** The unchanged lines between hunks, before the first and after the last, as they count in the committed file. */
function gapsOf(hunks: FileDiffMetadata['hunks'], lineCount: number) {
  let start = 0;
  const gaps = hunks.map(({ deletionStart, deletionCount }) => {
    const end = deletionStart - Math.min(deletionCount, 1);
    const gap = { start, end };
    start = end + deletionCount;
    return gap;
  });
  return [...gaps, { start, end: lineCount }];
}

/** Lines that were in view stay there when another change in their file moves the gaps. The new diff knows all lines. */
export function carryExpansions(
  before: Pick<FileDiffMetadata, 'hunks'>,
  expansions: Expansions,
  after: Pick<FileDiffMetadata, 'hunks' | 'deletionLines'>,
): Expansions {
  const carried: Expansions = new Map();
  if (expansions.size === 0) return carried;
  const lineCount = after.deletionLines.length;
  const hidden = gapsOf(before.hunks, lineCount).flatMap(({ start, end }, index) => {
    const { fromStart = 0, fromEnd = 0 } = expansions.get(index) ?? {};
    const rest = { start: start + fromStart, end: end - fromEnd };
    return rest.start < rest.end ? [rest] : [];
  });
  for (const [index, { start, end }] of gapsOf(after.hunks, lineCount).entries()) {
    const stillHidden = hidden.filter((part) => part.start < end && part.end > start);
    const fromStart = Math.max(0, (stillHidden[0]?.start ?? end) - start);
    const fromEnd = stillHidden.length > 0 ? Math.max(0, end - (stillHidden.at(-1)?.end ?? end)) : 0;
    if (fromStart > 0 || fromEnd > 0) carried.set(index, { fromStart, fromEnd });
  }
  return carried;
}
