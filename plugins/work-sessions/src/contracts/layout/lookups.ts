/*
 * Finds groups and tabs in a layout by id, for the functions that change layouts; a miss gives
 * undefined.
 */
import type { Layout, LayoutGroup, LayoutTab } from './records';

export function findGroupById(layout: Layout, id: string): LayoutGroup | undefined {
  return layout.groups.find((group) => group.id === id);
}

export function findTabGroup(layout: Layout, paneId: string): LayoutGroup | undefined {
  return layout.groups.find(({ tabs }) => tabs.some((tab) => tab.id === paneId));
}

/** Finds a group by its own id or by that of one of its tabs. */
export function findGroup(layout: Layout, id: string): LayoutGroup | undefined {
  // A group's own id wins over a tab with the same id in another group.
  return findGroupById(layout, id) ?? findTabGroup(layout, id);
}

/** @public */
export function findLayoutTab(layout: Layout, paneId: string): LayoutTab | undefined {
  return listLayoutTabs(layout).find((tab) => tab.id === paneId);
}

export function listLayoutTabs(source: Layout | readonly LayoutGroup[]): LayoutTab[] {
  // An array has no `groups` property, which tells the two forms apart.
  const groups = 'groups' in source ? source.groups : source;
  return groups.flatMap(({ tabs }) => tabs);
}

export function activeTabOf(group: LayoutGroup): LayoutTab | undefined {
  // Falls back to the first tab if the shown id is stale.
  return group.tabs.find((tab) => tab.id === group.activePaneId) ?? group.tabs[0];
}
