import { kernelWindowsObject, kernelWindowViewPoint, type StateOf } from '@vorn/kernel';
import { useContextKey, useContributions, useDomainState } from '@vorn/kernel/react';
import { type Layout, PANE_WINDOW_VIEW, paneWindows } from '@vorn/plugin-work-sessions/contracts';
import { useCallback } from 'react';
import { isSameRecord } from '../../panes/sessionPanes';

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
 * The layout as the canvas shows it: without the panes that have windows of their own. The one that a group shows stays,
 * and is told to be elsewhere: the group would show another one as soon as the person works beside it.
 */
export function hidePoppedOutTabs(layout: Layout, poppedOut: PoppedOutPanes = NONE): Layout {
  if (Object.keys(poppedOut).length === 0) return layout;
  const groups = layout.groups.map((group) => ({
    ...group,
    tabs: group.tabs.filter(({ id }) => !(id in poppedOut) || id === group.activePaneId),
  }));
  return { ...layout, groups };
}
