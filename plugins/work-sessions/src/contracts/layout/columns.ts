import { findGroup } from './lookups';
import type { GroupSizes, Layout, LayoutColumn, LayoutGroup } from './records';

export function groupWidth(group: LayoutGroup, sizes: GroupSizes): number {
  return Math.max(group.minWidth, sizes[group.id] ?? group.preferredWidth);
}

/** Neighbours of one stack are a column; the same stack further on is another. */
export function layoutColumns(groups: readonly LayoutGroup[], sizes: GroupSizes = {}): LayoutColumn[] {
  const columns: LayoutColumn[] = [];
  for (const group of groups) {
    const last = columns.at(-1);
    const width = groupWidth(group, sizes);
    const { stackId, minWidth, pinned } = group;
    if (last && stackId !== undefined && last.groups[0]?.stackId === stackId) {
      last.groups.push(group);
      last.width = Math.max(last.width, width);
      last.minWidth = Math.max(last.minWidth, minWidth);
      last.pinned ||= pinned;
    } else {
      columns.push({ id: stackId ?? group.id, groups: [group], width, minWidth, pinned });
    }
  }
  return columns;
}

/** The column that holds a group, found by the id of the group or of one of its tabs. */
export function columnOfGroup(layout: Layout, id: string): LayoutColumn | undefined {
  const group = findGroup(layout, id);
  return group && layoutColumns(layout.groups, layout.sizes).find(({ groups }) => groups.includes(group));
}

export function stackWeightOf({ stackWeight }: LayoutGroup): number | undefined {
  return stackWeight !== undefined && stackWeight > 0 && stackWeight <= 1 ? stackWeight : undefined;
}

/** The weights of a column together; a group without one counts 1. */
export function stackWeightTotal(groups: readonly LayoutGroup[]): number {
  const weights = groups.map(stackWeightOf);
  const total = weights.reduce<number>((sum, weight) => sum + (weight ?? 1), 0);
  // Without this, shares that already add up to one would change a little at every pass.
  const isWhole = !weights.includes(undefined) && Math.abs(total - 1) <= groups.length * Number.EPSILON;
  return isWhole ? 1 : total;
}

/** A function that tells the part of the column's height that each of its groups takes. */
export function stackShares(groups: readonly LayoutGroup[]): (group: LayoutGroup) => number {
  const total = stackWeightTotal(groups);
  return (group) => (stackWeightOf(group) ?? 1) / total;
}

export function withoutStack(group: LayoutGroup): LayoutGroup {
  if (group.stackId === undefined && group.stackWeight === undefined) return group;
  const { stackId: _stackId, stackWeight: _stackWeight, ...alone } = group;
  return alone;
}

/** Makes stacks whole: weights add up to one, all groups of a column are pinned or none, and one group is no stack. */
export function normalizeGroupStacks(groups: readonly LayoutGroup[]): LayoutGroup[] {
  return layoutColumns(groups).flatMap(({ groups: stacked, pinned }) => {
    if (stacked.length === 1) return stacked.map(withoutStack);
    if (stacked.every((group) => stackWeightOf(group) === undefined)) {
      return stacked.map((group) => ({ ...group, pinned }));
    }
    const shareOf = stackShares(stacked);
    return stacked.map((group) => ({ ...group, pinned, stackWeight: shareOf(group) }));
  });
}

export function pinnedColumnsFirst(groups: readonly LayoutGroup[]): LayoutGroup[] {
  const columns = layoutColumns(groups);
  const inOrder = [...columns.filter(({ pinned }) => pinned), ...columns.filter(({ pinned }) => !pinned)];
  return inOrder.flatMap((column) => column.groups);
}

/** The layout with other groups, put in order. */
export function rebuildLayout(layout: Layout, groups: readonly LayoutGroup[], sizes = layout.sizes): Layout {
  return { ...layout, groups: pinnedColumnsFirst(normalizeGroupStacks(groups)), sizes };
}

/** Answers `before` itself when nothing changed, so that callers can tell by identity and need not save. */
export function keepUnchanged(before: Layout, after: Layout): Layout {
  return isEqual(before, after) ? before : after;
}

function isEqual(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false;
  const [left, right] = [one as Record<string, unknown>, other as Record<string, unknown>];
  const keys = new Set([...Object.keys(left), ...Object.keys(right)]);
  return Array.from(keys).every((key) => isEqual(left[key], right[key]));
}
