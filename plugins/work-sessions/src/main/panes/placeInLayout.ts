import {
  activateTabInLayout,
  createLayout,
  findGroup,
  findTabGroup,
  type Layout,
  type LayoutTab,
  listLayoutTabs,
  moveTabToGroup,
  openTabInLayout,
  type Pane,
  parseStoredLayout,
  removeTabFromLayout,
  serializeLayout,
  type SessionPanes,
} from '../../contracts';

interface TabPlacement {
  tabOf: (pane: Pane) => LayoutTab;
  /** The group that takes the pane, or a pane in it, in place of the active pane's. */
  groupId?: string | undefined;
  activate: boolean;
}

/** The session's layout with the new pane as a tab of an existing group, or as it was when there is none. */
export function placeInLayout(
  { panes, activePaneId, layout: stored }: SessionPanes,
  pane: Pane,
  { tabOf, groupId, activate }: TabPlacement,
): string | null {
  if (activePaneId === null) return stored;
  let layout: Layout = parseStoredLayout(stored) ?? createLayout([]);
  for (const known of panes) {
    if (!findTabGroup(layout, known.id)) layout = openTabInLayout(layout, tabOf(known));
  }
  const target = (groupId && findGroup(layout, groupId)) || findTabGroup(layout, activePaneId);
  if (!target) return stored;
  layout = moveTabToGroup(openTabInLayout(layout, tabOf(pane)), pane.id, target.id);
  return serializeLayout(activateTabInLayout(layout, activate ? pane.id : activePaneId));
}

/** The layout in which the pane's group shows it, and still does when another group becomes the active one. */
export function showInLayout(stored: string | null, paneId: string): string | null {
  const layout = parseStoredLayout(stored);
  return layout && findTabGroup(layout, paneId) ? serializeLayout(activateTabInLayout(layout, paneId)) : stored;
}

/** The pane that is before the person's eyes when another one closes. */
export function nextInLayout({ panes, layout: stored }: SessionPanes, closedId: string): string | undefined {
  let layout = parseStoredLayout(stored);
  if (!layout) return undefined;
  // Windows take the tabs of closed panes out when they next store the layout.
  const gone = listLayoutTabs(layout).filter((tab) => panes.every(({ id }) => id !== tab.id));
  for (const { id } of gone) layout = removeTabFromLayout(layout, id);
  return removeTabFromLayout(activateTabInLayout(layout, closedId), closedId).activePaneId;
}
