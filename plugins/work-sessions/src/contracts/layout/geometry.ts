import type { Arrangement } from '../panes';
import { layoutColumns, stackShares } from './columns';
import { activeTabOf } from './lookups';
import type { DropPosition, Layout, LayoutColumn, LayoutGroup, LayoutTab } from './records';

/** Between neighbouring columns and between stacked groups, in CSS pixels like every length here. */
export const LAYOUT_GAP = 4;

export interface GroupGeometry extends LayoutGroup {
  /** The tab that the group shows. */
  pane: LayoutTab | undefined;
  width: number;
  /** The part of the column's height. */
  heightWeight: number;
}

/** A column at the width at which it is drawn. */
export interface ColumnGeometry extends LayoutColumn {
  groups: GroupGeometry[];
}

/** Tiles share the width of the canvas; in the carousel every column keeps its own. */
export function computeLayoutGeometry(
  { groups, sizes }: Layout,
  arrangement: Arrangement,
  viewportWidth: number,
): ColumnGeometry[] {
  const columns = layoutColumns(groups, sizes);
  if (arrangement === 'carousel') return columns.map((column) => columnGeometry(column, column.width));
  const widths = fitColumnWidths(columns, viewportWidth, LAYOUT_GAP);
  return columns.map((column) => columnGeometry(column, widths.get(column.id) ?? column.width));
}

/** Divides the room in proportion to the columns' own widths, in whole pixels; the last column gets the rest. */
export function fitColumnWidths(
  columns: readonly Pick<LayoutColumn, 'id' | 'width'>[],
  viewportWidth: number,
  gap: number,
): Map<string, number> {
  let room = Math.max(0, viewportWidth - gap * Math.max(0, columns.length - 1));
  let weight = columns.reduce((sum, column) => sum + column.width, 0);
  const widths = new Map<string, number>();
  columns.forEach(({ id, width }, index) => {
    const isLast = index === columns.length - 1 || weight <= 0;
    const own = isLast ? room : Math.floor((room * width) / weight);
    widths.set(id, own);
    room -= own;
    weight -= width;
  });
  return widths;
}

export function columnGeometry(column: LayoutColumn, width: number): ColumnGeometry {
  const shareOf = stackShares(column.groups);
  const groups = column.groups.map((group) => ({
    ...group,
    pane: activeTabOf(group),
    width,
    heightWeight: shareOf(group),
  }));
  return { ...column, width, groups };
}

export interface GroupPosition {
  id: string;
  x: number;
  width: number;
  right: number;
}

/** Where every group stands on the track. `widths` are by the id of a column or of its first group. */
export function columnPositions(
  { groups, sizes }: Layout,
  startX: number,
  gap = LAYOUT_GAP,
  widths?: ReadonlyMap<string, number>,
): GroupPosition[] {
  let x = startX;
  return layoutColumns(groups, sizes).flatMap((column) => {
    const width = widths?.get(column.id) ?? widths?.get(column.groups[0]?.id ?? '') ?? column.width;
    const position = { x, width, right: x + width };
    x += width + gap;
    return column.groups.map(({ id }) => ({ id, ...position }));
  });
}

/** The scroll offset at which a group can be seen; a group that is too wide is aligned by its right edge. */
export function revealScrollLeft({
  group,
  scrollLeft,
  viewportWidth,
  occludedLeft,
  edgePadding = 4,
}: {
  group: Pick<GroupPosition, 'x' | 'right'>;
  scrollLeft: number;
  viewportWidth: number;
  /** The width at the left that something else covers. */
  occludedLeft: number;
  edgePadding?: number;
}): number {
  if (group.right > scrollLeft + viewportWidth - edgePadding) {
    return Math.max(0, group.right - viewportWidth + edgePadding);
  }
  if (group.x < scrollLeft + occludedLeft + edgePadding) return Math.max(0, group.x - occludedLeft - edgePadding);
  return scrollLeft;
}

const edgeBand = (length: number) => Math.min(92, Math.max(40, length * 0.22));

/** What a drop at a point of a tab or a group means. */
export function dropPosition(
  target: 'tab' | 'group',
  x: number,
  y: number,
  { left, top, width, height }: { left: number; top: number; width: number; height: number },
): DropPosition {
  if (target === 'tab') return x < left + width / 2 ? 'before' : 'after';
  const [side, edge] = [edgeBand(width), edgeBand(height)];
  if (x < left + side) return 'before';
  if (x > left + width - side) return 'after';
  if (y < top + edge) return 'above';
  return y > top + height - edge ? 'below' : 'inside';
}

const MIN_STACKED_HEIGHT = 120;
const finiteOr = (fallback: number, value: number) => (Number.isFinite(value) ? Math.max(0, value) : fallback);

/** The heights of two stacked groups after the handle between them was moved by `deltaY`. */
export function resizeStackedPanes({
  columnHeight,
  paneCount,
  upperHeight,
  lowerHeight,
  deltaY,
  gap = LAYOUT_GAP,
}: {
  columnHeight: number;
  paneCount: number;
  upperHeight: number;
  lowerHeight: number;
  deltaY: number;
  gap?: number;
}): { upperHeight: number; lowerHeight: number; minimumHeight: number } {
  const upper = finiteOr(0, upperHeight);
  const total = upper + finiteOr(0, lowerHeight);
  const count = Number.isInteger(paneCount) && paneCount > 0 ? paneCount : 0;
  const room = count && Math.max(0, finiteOr(0, columnHeight) - finiteOr(LAYOUT_GAP, gap) * (count - 1));
  const minimumHeight = count && Math.min(MIN_STACKED_HEIGHT, room / count, total / 2);
  const wanted = upper + (Number.isFinite(deltaY) ? deltaY : 0);
  const next = Math.min(Math.max(wanted, minimumHeight), total - minimumHeight);
  return { upperHeight: next, lowerHeight: total - next, minimumHeight };
}
