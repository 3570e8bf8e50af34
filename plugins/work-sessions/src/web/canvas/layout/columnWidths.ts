import { type ColumnGeometry, groupWidth, type Layout, setColumnWidth } from '@vorn/plugin-work-sessions/contracts';

/** Moves the boundary between two columns that share the width of the canvas. `offset` is in pixels on the screen. */
export function shiftColumnBoundary(
  layout: Layout,
  column: ColumnGeometry,
  next: ColumnGeometry,
  offset: number,
): Layout {
  const [left, right] = [column.groups[0], next.groups[0]];
  const drawn = column.width + next.width;
  if (!left || !right || drawn <= 0) return layout;
  const [leftWidth, rightWidth] = [groupWidth(left, layout.sizes), groupWidth(right, layout.sizes)];
  const wanted = (offset * (leftWidth + rightWidth)) / drawn;
  const shift = Math.min(Math.max(wanted, left.minWidth - leftWidth), rightWidth - right.minWidth);
  return setColumnWidth(setColumnWidth(layout, left.id, leftWidth + shift), right.id, rightWidth - shift);
}
