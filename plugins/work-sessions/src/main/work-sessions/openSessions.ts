import { kernelWindowsObject, Listeners, type PluginSdk } from '@vorn/kernel';
import { paneWindows, workSessionsPlugin } from '../../contracts';

/** Keeps the sessions that windows have open from being cleaned up. Answers how a window tells which one it has. */
export function trackOpenSessions(sdk: PluginSdk): (windowId: string, id: string | null) => void {
  const openByWindow = new Map<string, string>();
  const changed = new Listeners((error) => sdk.logger.error('A listener of the open sessions failed.', error));

  function setOpen(windowId: string, id: string | null): void {
    if ((openByWindow.get(windowId) ?? null) === id) return;
    if (id === null) openByWindow.delete(windowId);
    else openByWindow.set(windowId, id);
    changed.notify();
  }

  /** The sessions of which a pane has a window of its own. */
  function poppedOut(): string[] {
    const windows = sdk.domainObjects.get(kernelWindowsObject)?.getState();
    return windows ? paneWindows(windows).map(({ workSessionId }) => workSessionId) : [];
  }

  sdk.domainObjects.track(kernelWindowsObject, {
    added: (windows) =>
      void windows.on('closed', ({ windowId }) => {
        openByWindow.delete(windowId);
        changed.notify();
      }),
  });
  sdk.extensions.implement(workSessionsPlugin.sessionCleanupRules.open, {
    evaluate: ({ workSession: { id } }) =>
      [...openByWindow.values(), ...poppedOut()].includes(id) ? { verdict: 'keep' } : null,
    subscribe: (listener) => changed.add(listener),
  });
  return setOpen;
}
