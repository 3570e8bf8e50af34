import { type Layout, LAYOUT_GAP, type LayoutColumn, layoutColumns } from '@vorn/plugin-work-sessions/contracts';

const sumOf = (numbers: readonly number[]) => numbers.reduce((sum, number) => sum + number, 0);

/**
 * The layout in which a column is as wide on the screen as its panes want to be, unless the person has set a width. The
 * others share the rest as before. One pane that wants no width is enough for them: no column moves when a tab is chosen.
 */
export function keepNarrow(layout: Layout, room: number, widthOf: (paneId: string) => number | undefined): Layout {
  const wantedWidth = ({ groups }: LayoutColumn) => {
    const widths = groups.flatMap(({ id, tabs }) =>
      tabs.map((tab) => (id in layout.sizes ? undefined : widthOf(tab.id))),
    );
    return widths.every((width) => width !== undefined) ? Math.max(...widths) : undefined;
  };
  const columns = layoutColumns(layout.groups, layout.sizes).map((column) => ({ column, wanted: wantedWidth(column) }));
  const narrow = sumOf(columns.map(({ wanted = 0 }) => wanted));
  const others = sumOf(columns.map(({ column, wanted }) => (wanted === undefined ? column.width : 0)));
  const rest = room - LAYOUT_GAP * (columns.length - 1) - narrow;
  if (narrow === 0 || others === 0 || rest < narrow) return layout;
  const groups = columns.flatMap(({ column, wanted }) => {
    if (wanted === undefined) return column.groups;
    // Columns divide the room in proportion to their widths.
    const width = (wanted * others) / rest;
    return column.groups.map((group) => ({ ...group, preferredWidth: width, minWidth: width }));
  });
  return { ...layout, groups };
}
