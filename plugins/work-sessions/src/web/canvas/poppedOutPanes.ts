import { kernelWindowsObject, kernelWindowViewPoint, type StateOf } from '@vorn/kernel';
import { useContextKey, useContributions, useDomainState } from '@vorn/kernel/react';
import { type Layout, type LayoutGroup, PANE_WINDOW_VIEW, paneWindows } from '@vorn/plugin-work-sessions/contracts';
import { useCallback } from 'react';
import { isSameRecord } from '../panes/sessionPanes';

/** The windows of those panes of a session that have one, by pane id. */
export type PoppedOutPanes = Readonly<Record<string, string>>;

const NONE: PoppedOutPanes = {};

const poppedOutPaneWindows = (state: StateOf<typeof kernelWindowsObject>, workSessionId: string): PoppedOutPanes =>
  Object.fromEntries(
    paneWindows(state)
      .filter((entry) => entry.workSessionId === workSessionId)
      .map(({ paneId, windowId }) => [paneId, windowId]),
  );

/** Undefined where panes cannot have windows of their own. */
export function usePoppedOutPanes(workSessionId: string): PoppedOutPanes | undefined {
  const isDesktop = useContextKey('kernel/zudovuz');
  const hasView = useContributions(kernelWindowViewPoint).some(({ key }) => key === PANE_WINDOW_VIEW);
  const select = useCallback(
    (state: StateOf<typeof kernelWindowsObject>) => poppedOutPaneWindows(state, workSessionId),
    [workSessionId],
  );
  const windows = useDomainState(kernelWindowsObject, select, isSameRecord);
  return isDesktop && hasView ? windows : undefined;
}

/**
 * The layout as the canvas shows it: without the panes that have windows of their own, except the active one and the
 * last of a group, which are then shown as being elsewhere.
 */
export function hidePoppedOutTabs(layout: Layout, poppedOut: PoppedOutPanes = NONE): Layout {
  if (Object.keys(poppedOut).length === 0) return layout;
  const groups = layout.groups.map((group): LayoutGroup => {
    const left = group.tabs.filter(({ id }) => !(id in poppedOut) || id === layout.activePaneId);
    const tabs = left.length > 0 ? left : group.tabs.filter(({ id }) => id === group.activePaneId);
    const isShown = tabs.some(({ id }) => id === group.activePaneId);
    return { ...group, tabs, activePaneId: isShown ? group.activePaneId : (tabs[0]?.id ?? '') };
  });
  return { ...layout, groups };
}
