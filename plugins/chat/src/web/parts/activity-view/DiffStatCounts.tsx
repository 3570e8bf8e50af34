/*
 * Draws the two counts of a diff side by side, leaving out whichever is zero: 3 and 0 give just
 * +3.
 */
import type { DiffStats } from '../tools/fileChanges';

export function DiffStatCounts({ added, removed }: DiffStats) {
  if (added <= 0 && removed <= 0) return null;
  return (
    <span aria-hidden className="flex flex-none gap-1.5 font-mono text-xs tabular-nums">
      {added > 0 && <span className="text-success">+{added}</span>}
      {removed > 0 && <span className="text-destructive">-{removed}</span>}
    </span>
  );
}
