import { kernelWindowsObject, logFailure, type PluginSdk } from '@vorn/kernel';
import {
  PANE_WINDOW_VIEW,
  panesObject,
  type PaneWindowEntry,
  paneWindows,
  sessionsWindowObject,
  workSessionsObject,
} from '@vorn/plugin-work-sessions/contracts';
import { followDomainObject } from '../followDomainObject';
import { answerPaneWindows, giveKeyboardToWindow } from '../keyboard/keysBetweenWindows';
import { sessionPanesOf } from './sessionPanes';

type Objects = Pick<PluginSdk, 'domainObjects'>;

/** Gives a pane a window of its own, or brings the one to the front that it has. */
export async function openPaneWindow(
  { domainObjects }: Objects,
  workSessionId: string,
  pane: { id: string; title: string },
): Promise<void> {
  const windows = domainObjects.get(kernelWindowsObject);
  if (!windows) return;
  const opening = windows.methods.open({
    view: PANE_WINDOW_VIEW,
    key: `${workSessionId}/${pane.id}`,
    ...(pane.title && { title: pane.title }),
    params: { workSessionId, paneId: pane.id },
  });
  giveKeyboardToWindow(windows, pane.id, opening);
  await opening;
}

/** The windows of panes follow the main window: they hide with their session. */
export function syncPaneWindows(sdk: PluginSdk): void {
  const { domainObjects } = sdk;
  answerPaneWindows(sdk);
  // What was shown in a window is known only while the window is listed.
  let known = new Map<string, PaneWindowEntry>();
  let hadSession = false;

  const isClosed = ({ workSessionId, paneId }: PaneWindowEntry) => {
    const panes = domainObjects.get(panesObject)?.getState();
    const isDeleted = domainObjects.get(workSessionsObject)?.lookup(workSessionId) === null;
    return isDeleted || (panes && sessionPanesOf(panes, workSessionId).panes.every(({ id }) => id !== paneId));
  };
  const sync = () => {
    const windows = domainObjects.get(kernelWindowsObject);
    if (!windows) return;
    const sessionWindow = domainObjects.get(sessionsWindowObject);
    const activeId = sessionWindow?.getState().activeWorkSessionId ?? null;
    const open = paneWindows(windows.getState());
    known = new Map([...known, ...open.map((entry) => [entry.windowId, entry] as const)]);
    hadSession ||= activeId !== null;
    const shown = open.find(({ hidden }) => !hidden);
    if (shown && !hadSession) {
      // The main window begins anew after a crash. Without the session that it had, this window would hide.
      hadSession = sessionWindow !== undefined;
      const { workSessionId } = shown;
      sessionWindow?.methods
        .openWorkSession({ workSessionId, staysOnPage: true })
        .catch(logFailure(sdk, 'Could not show the session of a window'));
      return;
    }
    for (const entry of open) {
      const { windowId, workSessionId, hidden } = entry;
      // That of a pane that was closed closes by itself.
      if (!isClosed(entry) && hidden !== (workSessionId !== activeId)) {
        windows.methods
          .setHidden({ windowId, hidden: !hidden })
          .catch(logFailure(sdk, 'Could not hide or show the window of a pane'));
      }
    }
  };
  followDomainObject(sdk, sessionsWindowObject, sync);
  followDomainObject(sdk, panesObject, sync);
  followDomainObject(sdk, kernelWindowsObject, sync, (windows) =>
    windows.on('closed', ({ windowId }) => {
      const entry = known.get(windowId);
      known.delete(windowId);
      if (!entry || isClosed(entry)) return;
      const { workSessionId, paneId } = entry;
      domainObjects
        .get(panesObject)
        ?.methods.activate({ workSessionId, paneId })
        .catch(logFailure(sdk, 'Could not activate the pane of a closed window'));
    }),
  );
}
