import {
  type ColumnGeometry,
  findGroupById,
  groupWidth,
  type Layout,
  setColumnWidth,
} from '@vorn/plugin-work-sessions/contracts';

/**
 * The layout in which the columns have the widths that they are drawn with. Where there is too little room for one of
 * them, all are set wider in the same proportion.
 */
export function keepWidthsAsDrawn(layout: Layout, columns: readonly ColumnGeometry[]): Layout {
  const factors = columns.flatMap(({ groups, width }) =>
    groups.map(({ id }) => (findGroupById(layout, id)?.minWidth ?? 0) / width),
  );
  const scale = Math.max(1, ...factors);
  return columns.reduce((kept, { groups, width }) => setColumnWidth(kept, groups[0]?.id ?? '', width * scale), layout);
}

/** Moves the boundary between two columns that share the width of the canvas. `offset` is in pixels on the screen. */
export function shiftColumnBoundary(
  layout: Layout,
  column: ColumnGeometry,
  next: ColumnGeometry,
  offset: number,
): Layout {
  const groupOf = ({ groups: [first] }: ColumnGeometry) => first && findGroupById(layout, first.id);
  const [left, right] = [groupOf(column), groupOf(next)];
  const drawn = column.width + next.width;
  if (!left || !right || drawn <= 0) return layout;
  const [leftWidth, rightWidth] = [groupWidth(left, layout.sizes), groupWidth(right, layout.sizes)];
  const wanted = (offset * (leftWidth + rightWidth)) / drawn;
  const shift = Math.min(Math.max(wanted, left.minWidth - leftWidth), rightWidth - right.minWidth);
  return setColumnWidth(setColumnWidth(layout, left.id, leftWidth + shift), right.id, rightWidth - shift);
}
