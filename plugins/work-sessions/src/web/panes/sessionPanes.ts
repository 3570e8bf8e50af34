/*
 * Reads the panes of one session out of the shared state, fits the stored layout to them, and
 * writes layout and arrangement back through the panes object. The fitting is pure: it returns a
 * layout and stores nothing, so whoever wants to keep the result has to save it.
 */
import { type DomainObjectHandle, type PluginSdk, type StateOf, trackEvent } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import {
  activateTabInLayout,
  createLayout,
  EMPTY_SESSION_PANES,
  findTabGroup,
  type Layout,
  type LayoutKind,
  listLayoutTabs,
  openTabInLayout,
  panesObject,
  parseStoredLayout,
  removeTabFromLayout,
  serializeLayout,
  type SessionPanes,
  tabOfPane,
} from '@vorn/plugin-work-sessions/contracts';
import { useCallback } from 'react';

export type PanesHandle = DomainObjectHandle<typeof panesObject>;
export type LayoutKindOf = (paneKind: string) => LayoutKind;

export const sessionPanesOf = (state: StateOf<typeof panesObject> | undefined, workSessionId: string): SessionPanes =>
  state?.byWorkSession[workSessionId] ?? EMPTY_SESSION_PANES;

export function useSessionPanes(workSessionId: string): SessionPanes {
  const select = useCallback(
    (state: StateOf<typeof panesObject>) => sessionPanesOf(state, workSessionId),
    [workSessionId],
  );
  return useDomainState(panesObject, select, isSameRecord) ?? EMPTY_SESSION_PANES;
}

/** A state arrives whole, also when only the panes of another session changed. */
export const isSameRecord = (one: unknown, other: unknown): boolean =>
  one === other || JSON.stringify(one) === JSON.stringify(other);

/** The stored layout made to fit the panes that there are. Panes without a place get groups of their own at the end. */
export function reconcilePaneLayout(
  { panes, activePaneId, layout: stored }: SessionPanes,
  layoutKindOf: LayoutKindOf,
): Layout {
  const byId = new Map(panes.map((pane) => [pane.id, pane]));
  let layout = parseStoredLayout(stored) ?? createLayout([]);
  // The tabs are listed once, before the first removal, so replacing `layout` inside the loop
  // doesn't disturb the walk.
  for (const { id } of listLayoutTabs(layout)) {
    if (!byId.has(id)) layout = removeTabFromLayout(layout, id);
  }
  // A title stored with the layout may be out of date, so that of the pane wins.
  const groups = layout.groups.map((group) => ({
    ...group,
    tabs: group.tabs.map((tab) => ({ ...tab, title: byId.get(tab.id)?.title ?? tab.title })),
  }));
  layout = { ...layout, groups };
  // With panes a, b and c and a stored layout of a and x, x is gone by now, a keeps its place, and
  // b and c are opened in that order.
  for (const pane of panes) {
    const tab = tabOfPane(pane, { layoutKind: layoutKindOf(pane.kind) });
    if (!findTabGroup(layout, pane.id)) layout = openTabInLayout(layout, tab);
  }
  // Comes last, so that a pane opened just above already has the tab to activate.
  return activePaneId === null ? layout : activateTabInLayout(layout, activePaneId);
}

export async function saveSessionLayout(panes: PanesHandle, workSessionId: string, layout: Layout): Promise<void> {
  // An empty active id is sent as null, which is what reconcilePaneLayout reads as no active pane.
  await panes.methods.setLayout({
    workSessionId,
    layout: serializeLayout(layout),
    activePaneId: layout.activePaneId || null,
  });
}

export async function setSessionArrangement(
  sdk: Pick<PluginSdk, 'domainObjects'>,
  panes: PanesHandle,
  workSessionId: string,
  arrangement: SessionPanes['arrangement'],
): Promise<void> {
  await panes.methods.setArrangement({ workSessionId, arrangement });
  // Reached only once the change went through; a rejected call sends no event.
  trackEvent(sdk, 'layout-arrangement-changed', { arrangement });
}
