import { kernelWindowsObject, type Listeners, type PluginSdk, type WindowRecord } from '@vorn/kernel';
import { parseStoredLayout } from './layout/storedLayout';
import { activateTabInLayout } from './layout/tabs';
import { panesObject, type SessionPanes } from './panes';

/** The view of a window that shows one pane; its parameters are `workSessionId` and `paneId`. */
export const PANE_WINDOW_VIEW = 'vorn.work-sessions/pane';

export interface PaneWindowEntry {
  windowId: string;
  workSessionId: string;
  paneId: string;
  hidden: boolean;
}

interface WindowsState {
  windows: Readonly<Record<string, WindowRecord>>;
}

function paneWindowOf(windowId: string, { view, params, hidden }: WindowRecord): PaneWindowEntry | undefined {
  const { workSessionId, paneId } = params;
  return view === PANE_WINDOW_VIEW && workSessionId && paneId ? { windowId, workSessionId, paneId, hidden } : undefined;
}

export function paneWindows({ windows }: WindowsState): PaneWindowEntry[] {
  return Object.entries(windows).flatMap(([windowId, record]) => paneWindowOf(windowId, record) ?? []);
}

/** The window of its own that a pane has, if it has one. */
export function findPaneWindow(
  { domainObjects }: Pick<PluginSdk, 'domainObjects'>,
  workSessionId: string,
  paneId: string | undefined,
): PaneWindowEntry | undefined {
  const state = domainObjects.get(kernelWindowsObject)?.getState();
  return state && paneWindows(state).find((entry) => entry.workSessionId === workSessionId && entry.paneId === paneId);
}

/** How long a pane may take to show what it holds. */
const SHOW_LIMIT_MS = 10_000;

/**
 * Brings a pane to the front in the main window, also from a window of its own, which takes the permission "windows".
 * Answers whether `isHere` came true in time, which it may have with each of the `changes`.
 */
export async function bringPaneHere(
  sdk: Pick<PluginSdk, 'domainObjects'>,
  { workSessionId, paneId }: Pick<PaneWindowEntry, 'workSessionId' | 'paneId'>,
  changes: Listeners,
  isHere: () => boolean,
): Promise<boolean> {
  const own = findPaneWindow(sdk, workSessionId, paneId);
  if (own) await sdk.domainObjects.get(kernelWindowsObject)?.methods.close({ windowId: own.windowId });
  await sdk.domainObjects.get(panesObject)?.methods.activate({ workSessionId, paneId });
  return new Promise((resolve) => {
    const end = () => {
      stop();
      clearTimeout(limit);
      resolve(isHere());
    };
    const stop = changes.add(() => isHere() && end());
    const limit = setTimeout(end, isHere() ? 0 : SHOW_LIMIT_MS);
  });
}

/** The panes of an open session that the user can see: the shown tabs, and the panes in windows of their own. */
export function visiblePaneIds(
  workSessionId: string,
  { layout: stored, activePaneId }: Pick<SessionPanes, 'layout' | 'activePaneId'>,
  windows: WindowsState = { windows: {} },
): Set<string> {
  const layout = stored === null ? undefined : parseStoredLayout(stored);
  const shown = layout && activePaneId !== null ? activateTabInLayout(layout, activePaneId) : layout;
  const poppedOut = paneWindows(windows).filter((entry) => entry.workSessionId === workSessionId && !entry.hidden);
  return new Set([
    ...(shown?.groups ?? []).map((group) => group.activePaneId),
    ...(activePaneId === null ? [] : [activePaneId]),
    ...poppedOut.map(({ paneId }) => paneId),
  ]);
}
