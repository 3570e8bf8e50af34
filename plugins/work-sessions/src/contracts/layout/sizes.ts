/*
 * Changes the height shares, the pinning and the width of a column. Each function finds the column
 * through a group or tab id and returns the given layout when there is none; otherwise the change
 * reaches the groups of that column together.
 */
import { columnOfGroup, keepUnchanged, pinnedColumnsFirst, stackShares } from './columns';
import { findGroup } from './lookups';
import type { Layout, LayoutGroup } from './records';

/** Divides the height of two neighbours in a column: `ratio` is the upper one's part of what they have together. */
export function setStackSplit(layout: Layout, upper: string, lower: string, ratio: number): Layout {
  const [above, below] = [findGroup(layout, upper), findGroup(layout, lower)];
  const column = columnOfGroup(layout, upper)?.groups ?? [];
  const areNeighbours = above && below && column.indexOf(below) === column.indexOf(above) + 1;
  if (!areNeighbours || !(ratio > 0 && ratio < 1)) return layout;
  const shareOf = stackShares(column);
  const both = shareOf(above) + shareOf(below);
  const weightOf = (group: LayoutGroup) => {
    if (group === above) return both * ratio;
    // Subtracting keeps the sum of the two: 0.5 and 0.3 at ratio 0.25 become 0.2 and 0.6.
    return group === below ? both - both * ratio : shareOf(group);
  };
  const groups = layout.groups.map((group) =>
    column.includes(group) ? { ...group, stackWeight: weightOf(group) } : group,
  );
  return keepUnchanged(layout, { ...layout, groups });
}

export function togglePinnedColumn(layout: Layout, id: string): Layout {
  const group = findGroup(layout, id);
  const column = columnOfGroup(layout, id)?.groups;
  if (!group || !column) return layout;
  // The state of the named group decides for the whole column, so its groups cannot end up pinned
  // differently.
  const groups = layout.groups.map((other) => (column.includes(other) ? { ...other, pinned: !group.pinned } : other));
  return { ...layout, groups: pinnedColumnsFirst(groups) };
}

export function setColumnWidth(layout: Layout, id: string, width: number): Layout {
  const column = columnOfGroup(layout, id);
  if (!column || !Number.isFinite(width)) return layout;
  const size = Math.max(column.minWidth, width);
  // Stacked groups get the same width, each under its own id.
  const sizes = { ...layout.sizes, ...Object.fromEntries(column.groups.map((group) => [group.id, size])) };
  return keepUnchanged(layout, { ...layout, sizes });
}
