import { kernelWindowsObject, logFailure, type PluginSdk } from '@vorn/kernel';
import { findPaneWindow, type Pane, panesObject, sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import { giveKeyboard } from './giveKeyboard';
import { takeKeysOfOtherWindow } from './keysBetweenWindows';
import { isPaneAwaited } from './lastDeed';
import { currentWish, isToCome } from './wish';

/**
 * What any plugin opens in the open session is promised the keyboard at once, and what the person types until it is there
 * is for it. So nobody who opens a pane has to think of that.
 */
export function promiseKeyboard(sdk: PluginSdk): void {
  const { domainObjects } = sdk;
  const isOpen = (workSessionId: string) =>
    domainObjects.get(sessionsWindowObject)?.getState().activeWorkSessionId === workSessionId;
  domainObjects.onCall(panesObject, (call) => {
    if (call.method !== 'open' && call.method !== 'openObject') return;
    const { workSessionId, activate = true } = call.input;
    // Whoever has a session made for the pane has promised it before.
    if (!activate || !isOpen(workSessionId) || isToCome(currentWish()) || !isPaneAwaited()) return;
    const opening: Promise<Pane | null> = call.answer;
    giveKeyboard(opening.then((pane) => (findPaneWindow(sdk, workSessionId, pane?.id) ? undefined : pane?.id)));
  });
  domainObjects.track(panesObject, {
    added: (panes) =>
      void panes.on('awaited', ({ workSessionId, paneId }) => {
        if (isOpen(workSessionId)) {
          const putFirst = (keys: KeyboardEvent[]) => void wish?.keys.unshift(...keys);
          giveKeyboard(
            takeKeysOfOtherWindow()
              .then(putFirst)
              .then(() => paneId),
          );
          const wish = currentWish();
        }
        // Not before: the first key that this window hears is for the pane.
        const coming = domainObjects.get(kernelWindowsObject)?.methods.focusMain();
        coming?.catch(logFailure(sdk, 'Could not bring the main window to the front'));
      }),
  });
}
