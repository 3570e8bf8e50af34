import { keepUnchanged, pinnedColumnsFirst, rebuildLayout } from './columns';
import { findGroup, findTabGroup } from './lookups';
import type { GroupSizes, Layout, LayoutGroup, LayoutKind, LayoutTab } from './records';

const MIN_GROUP_WIDTH = 240;
const GROUP_WIDTHS: Readonly<Record<LayoutKind, number>> = { agent: 480, document: 360, notebook: 360, tool: 360 };

export function defaultGroupWidth(kind: LayoutKind): number {
  return GROUP_WIDTHS[kind];
}

/** The base itself, or the first of `base-2`, `base-3` and so on that is free. */
export function uniqueLayoutId(taken: ReadonlySet<string>, base: string): string {
  let id = base;
  for (let number = 2; taken.has(id); number++) id = `${base}-${number}`;
  return id;
}

type GroupTemplate = Partial<Pick<LayoutGroup, 'preferredWidth' | 'minWidth' | 'pinned'>>;

/** A new group that holds one tab. */
export function groupForTab(tab: LayoutTab, takenIds: ReadonlySet<string>, template: GroupTemplate = {}): LayoutGroup {
  return {
    id: uniqueLayoutId(takenIds, `group:${tab.id}`),
    tabs: [tab],
    activePaneId: tab.id,
    preferredWidth: template.preferredWidth ?? defaultGroupWidth(tab.kind),
    minWidth: template.minWidth ?? MIN_GROUP_WIDTH,
    pinned: template.pinned ?? false,
  };
}

export const groupIdsOf = ({ groups }: Layout): Set<string> => new Set(groups.map(({ id }) => id));

/** A layout with a group for each tab. */
export function createLayout(tabs: readonly LayoutTab[], activePaneId?: string | null): Layout {
  const taken = new Set<string>();
  const groups = tabs.map((tab) => {
    const group = groupForTab(tab, taken);
    taken.add(group.id);
    return group;
  });
  const active = tabs.find((tab) => tab.id === activePaneId) ?? tabs[0];
  return { groups, activePaneId: active?.id ?? '', sizes: {} };
}

/** Puts another group in a group's place, or nothing. */
export function replaceGroup(groups: readonly LayoutGroup[], id: string, replacement?: LayoutGroup): LayoutGroup[] {
  return groups.flatMap((group) => {
    if (group.id !== id) return [group];
    return replacement ? [replacement] : [];
  });
}

export function withoutSize(sizes: GroupSizes, groupId: string): GroupSizes {
  const { [groupId]: _size, ...others } = sizes;
  return others;
}

/** The group without a tab, showing the next one if it showed that one. Undefined when no tab is left. */
export function withoutTab(group: LayoutGroup, paneId: string): LayoutGroup | undefined {
  const index = group.tabs.findIndex((tab) => tab.id === paneId);
  const tabs = group.tabs.filter((tab) => tab.id !== paneId);
  const next = tabs[index] ?? tabs.at(-1);
  return next && { ...group, tabs, activePaneId: group.activePaneId === paneId ? next.id : group.activePaneId };
}

const clamp = (index: number, length: number) => Math.min(Math.max(index, 0), length);

export function activateTabInLayout(layout: Layout, paneId: string): Layout {
  const group = findTabGroup(layout, paneId);
  if (!group) return layout;
  const groups =
    group.activePaneId === paneId
      ? layout.groups
      : replaceGroup(layout.groups, group.id, { ...group, activePaneId: paneId });
  return keepUnchanged(layout, { ...layout, groups, activePaneId: paneId });
}

/** Shows a tab: brings the one with its id up to date, or adds it in a group of its own, last or at `index`. */
export function openTabInLayout(
  layout: Layout,
  tab: LayoutTab,
  { index, ...template }: GroupTemplate & { index?: number } = {},
): Layout {
  const group = findTabGroup(layout, tab.id);
  if (group) {
    const tabs = group.tabs.map((other) => (other.id === tab.id ? { ...tab } : other));
    const groups = replaceGroup(layout.groups, group.id, { ...group, tabs, activePaneId: tab.id });
    return keepUnchanged(layout, { ...layout, groups, activePaneId: tab.id });
  }
  const added = groupForTab(tab, groupIdsOf(layout), template);
  const { length } = layout.groups;
  const groups = layout.groups.toSpliced(clamp(index ?? length, length), 0, added);
  return { ...layout, groups: pinnedColumnsFirst(groups), activePaneId: tab.id };
}

export function removeTabFromLayout(layout: Layout, paneId: string): Layout {
  const group = findTabGroup(layout, paneId);
  if (!group) return layout;
  const rest = withoutTab(group, paneId);
  const next = rebuildLayout(
    layout,
    replaceGroup(layout.groups, group.id, rest),
    rest ? layout.sizes : withoutSize(layout.sizes, group.id),
  );
  if (layout.activePaneId !== paneId) return next;
  const neighbour = rest ?? next.groups[layout.groups.indexOf(group)] ?? next.groups.at(-1);
  return { ...next, activePaneId: neighbour?.activePaneId ?? '' };
}

/** Moves a tab into a group, last or at `index`. The target is the id of the group or of one of its tabs. */
export function moveTabToGroup(layout: Layout, paneId: string, target: string, index?: number): Layout {
  const source = findTabGroup(layout, paneId);
  const group = findGroup(layout, target);
  const tab = source?.tabs.find(({ id }) => id === paneId);
  if (!source || !group || !tab) return layout;
  if (source === group && index === undefined) return activateTabInLayout(layout, paneId);

  const others = group.tabs.filter(({ id }) => id !== paneId);
  const tabs = others.toSpliced(clamp(index ?? others.length, others.length), 0, tab);
  if (source === group && tabs.every((moved, place) => moved === group.tabs[place])) return layout;

  const filled = replaceGroup(layout.groups, group.id, { ...group, tabs, activePaneId: paneId });
  if (source === group) return { ...layout, groups: filled, activePaneId: paneId };
  const rest = withoutTab(source, paneId);
  const sizes = rest ? layout.sizes : withoutSize(layout.sizes, source.id);
  return { ...rebuildLayout(layout, replaceGroup(filled, source.id, rest), sizes), activePaneId: paneId };
}
