/*
 * Works out what a drop or a keyboard move does to the groups of a layout. Drops on a side end in
 * `moveGroupInLayout`, which takes the group out, puts it back at its new place and lets
 * `rebuildLayout` restore stack weights and pinned order. Drops `inside` join tabs instead.
 * Layouts are not changed in place: callers get a new one, or the same object when a move changes
 * nothing.
 */
import {
  groupWidth,
  keepUnchanged,
  layoutColumns,
  normalizeGroupStacks,
  rebuildLayout,
  stackShares,
  withoutStack,
} from './columns';
import { findGroup, findGroupById, findTabGroup } from './lookups';
import type { Direction, DropPosition, Layout, LayoutGroup } from './records';
import {
  activateTabInLayout,
  groupForTab,
  groupIdsOf,
  moveTabToGroup,
  replaceGroup,
  uniqueLayoutId,
  withoutSize,
  withoutTab,
} from './tabs';

type SidePosition = Exclude<DropPosition, 'inside'>;

const MAX_STACK_ID_LENGTH = 160;

export function newStackId(layout: Layout, group: LayoutGroup): string {
  // Replacing characters can make two ids equal, as `a/b` and `a.b` both give `stack:a-b`.
  // Neighbouring columns with one stack id would merge, hence the check against ids in use.
  const taken = new Set(layout.groups.flatMap(({ stackId }) => stackId ?? []));
  // A stored layout keeps stack ids of these characters only, while the id of a pane may hold any.
  const base = `stack:${group.id}`.replace(/[^\w:-]/g, '-');
  return uniqueLayoutId(taken, base.slice(0, MAX_STACK_ID_LENGTH));
}

function insertBeside(
  groups: readonly LayoutGroup[],
  group: LayoutGroup,
  neighbour: LayoutGroup,
  position: SidePosition,
): LayoutGroup[] {
  // Looked up by id because the list may hold a changed copy of the neighbour, which must be
  // present.
  const index = groups.findIndex(({ id }) => id === neighbour.id);
  return groups.toSpliced(position === 'before' || position === 'above' ? index : index + 1, 0, group);
}

/** Moves a group beside the column of another, or into that column above or below it. */
export function moveGroupInLayout(
  layout: Layout,
  groupId: string,
  targetGroupId: string,
  position: SidePosition,
): Layout {
  const group = findGroupById(layout, groupId);
  const target = findGroupById(layout, targetGroupId);
  if (!group || !target || group === target) return layout;
  const others = replaceGroup(layout.groups, groupId);
  const isWithinColumn = position === 'above' || position === 'below';
  // Within one stack only the order changes and the weights stay. Otherwise the rest is normalized
  // first, so a stack reduced to one group is no stack any more; that may copy groups, so the
  // target is passed by id.
  const groups =
    isWithinColumn && areStacked(layout, group, target)
      ? insertBeside(others, group, target, position)
      : moveToColumn(layout, group, normalizeGroupStacks(others), targetGroupId, position);
  return keepUnchanged(layout, rebuildLayout(layout, groups));
}

const areStacked = ({ groups }: Layout, ...pair: LayoutGroup[]) =>
  layoutColumns(groups).some((column) => pair.every((group) => column.groups.includes(group)));

function moveToColumn(
  layout: Layout,
  group: LayoutGroup,
  others: LayoutGroup[],
  targetId: string,
  position: SidePosition,
): LayoutGroup[] {
  const column = layoutColumns(others).find(({ groups }) => groups.some(({ id }) => id === targetId))?.groups ?? [];
  const target = column.find(({ id }) => id === targetId);
  const [first, last] = [column[0], column.at(-1)];
  if (!target || !first || !last) return layout.groups;
  const alone = withoutStack(group);
  // Goes before the column's first group, not the target itself, since a group in the middle would
  // split the stack in two.
  if (position === 'before') return insertBeside(others, alone, first, position);
  if (position === 'after') return insertBeside(others, alone, last, position);

  const stackId = target.stackId ?? newStackId(layout, target);
  const shareOf = stackShares(column);
  // The newcomer takes half of the target's share and the others keep theirs: dropped on the 0.4
  // of a 0.6/0.4 column, it leaves 0.6, 0.2 and 0.2.
  const half = shareOf(target) / 2;
  const stacked = others.map((other) => {
    if (!column.includes(other)) return other;
    return { ...other, stackId, stackWeight: other === target ? half : shareOf(other) };
  });
  // Takes over the target's `pinned`, because one pinned group pins its whole column.
  return insertBeside(stacked, { ...alone, stackId, stackWeight: half, pinned: target.pinned }, target, position);
}

/** Drops a group on another: beside it, or `inside` to join their tabs. Either may be named by one of its tabs. */
export function dropGroupOnGroup(layout: Layout, source: string, target: string, position: DropPosition): Layout {
  const [dropped, group] = [findGroup(layout, source), findGroup(layout, target)];
  if (!dropped || !group || dropped === group) return layout;
  const { activePaneId } = dropped;
  if (position !== 'inside') {
    return activateTabInLayout(moveGroupInLayout(layout, dropped.id, group.id, position), activePaneId);
  }
  // The target keeps its id, place and width; the dropped group's tabs go to the end and its
  // active tab is shown.
  const joined = replaceGroup(layout.groups, group.id, {
    ...group,
    tabs: [...group.tabs, ...dropped.tabs],
    activePaneId,
  });
  const sizes = withoutSize(layout.sizes, dropped.id);
  return { ...rebuildLayout(layout, replaceGroup(joined, dropped.id), sizes), activePaneId };
}

/** Drops a tab on a group: into it, or beside it in a group of its own. */
export function dropTabOnGroup(layout: Layout, paneId: string, target: string, position: DropPosition): Layout {
  const source = findTabGroup(layout, paneId);
  const group = findGroup(layout, target);
  const tab = source?.tabs.find(({ id }) => id === paneId);
  if (!source || !group || !tab) return layout;
  if (position === 'inside') return moveTabToGroup(layout, paneId, group.id);

  const rest = withoutTab(source, paneId);
  // The only tab of a group takes the whole group along, which so keeps its id and stored width.
  if (!rest) {
    const moved = moveGroupInLayout(layout, source.id, group.id, position);
    return keepUnchanged(layout, { ...moved, activePaneId: paneId });
  }
  // The new id has no stored size, so the source's current width becomes the preferred one.
  const split = groupForTab(tab, groupIdsOf(layout), { ...source, preferredWidth: groupWidth(source, layout.sizes) });
  // Placed next to its source first, because `moveGroupInLayout` can only move a group that the
  // layout already holds.
  const groups = insertBeside(replaceGroup(layout.groups, source.id, rest), split, source, 'after');
  return { ...moveGroupInLayout({ ...layout, groups }, split.id, group.id, position), activePaneId: paneId };
}

const POSITIONS = { left: 'before', right: 'after', up: 'above', down: 'below' } as const;

/** Where a tab goes when it is moved by key; hand the answer to `dropTabOnGroup`. */
export function neighbourGroupInDirection(
  layout: Layout,
  paneId: string,
  direction: Direction,
): { targetGroupId: string; position: DropPosition } | undefined {
  const group = findTabGroup(layout, paneId);
  if (!group) return undefined;
  const columns = layoutColumns(layout.groups, layout.sizes);
  const columnIndex = columns.findIndex(({ groups }) => groups.includes(group));
  const column = columns[columnIndex]?.groups ?? [];
  const index = column.indexOf(group);
  const isSideways = direction === 'left' || direction === 'right';
  const step = direction === 'left' || direction === 'up' ? -1 : 1;
  const nextColumn = columns[columnIndex + step]?.groups;
  // Sideways the tab keeps its row, or takes the last one of a shorter column: from row three
  // beside two groups it joins the second.
  const neighbour = isSideways ? (nextColumn?.[index] ?? nextColumn?.at(-1)) : column[index + step];
  if (neighbour) return { targetGroupId: neighbour.id, position: 'inside' };

  const position = POSITIONS[direction];
  // At the edge, a tab with siblings splits off from its own group. A lone tab can only leave its
  // stack sideways; otherwise there is no move.
  if (group.tabs.length > 1) return { targetGroupId: group.id, position };
  const other = isSideways ? column.find((candidate) => candidate !== group) : undefined;
  return other && { targetGroupId: other.id, position };
}
