import { kernelWindowsObject, Listeners, type PluginSdk } from '@vorn/kernel';
import { workSessionsPlugin } from '../../contracts';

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

  sdk.domainObjects.track(kernelWindowsObject, {
    added: (windows) => void windows.on('closed', ({ windowId }) => setOpen(windowId, null)),
  });
  sdk.extensions.implement(workSessionsPlugin.sessionCleanupRules.open, {
    evaluate: ({ workSession }) => ([...openByWindow.values()].includes(workSession.id) ? { verdict: 'keep' } : null),
    subscribe: (listener) => changed.add(listener),
  });
  return setOpen;
}
