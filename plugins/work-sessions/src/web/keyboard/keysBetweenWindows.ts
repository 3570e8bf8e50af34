// What is opened from a window of its own shows in the main one. Who types at once does so before that has the keyboard: the
// first letters are heard in the window that is left, and it hands them over.

import type { PluginSdk } from '@vorn/kernel';
import { findPaneWindow, type Pane, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { giveKeyboard } from './giveKeyboard';
import { isPaneAwaited } from './lastDeed';
import { inFront } from './places';
import { currentWish, endWish, type Wish } from './wish';

const CHANNEL = 'vorn.work-sessions/keys';

/** Where no window can come to the front by itself, the person goes on in theirs. */
const PATIENCE_MS = 2000;

const patience = () => new Promise<[]>((resolve) => setTimeout(() => resolve([]), PATIENCE_MS));

/** For each window beside the main one. */
export function handOverKeys(sdk: PluginSdk): void {
  const channel = new BroadcastChannel(CHANNEL);
  let forMain: Wish | undefined;
  sdk.domainObjects.onCall(panesObject, ({ method, input, answer }) => {
    if ((method !== 'open' && method !== 'openObject') || input.activate === false || !isPaneAwaited()) return;
    const opening: Promise<Pane | null> = answer;
    const waitInVain = async (pane: Pane | null) => {
      const isHere = findPaneWindow(sdk, input.workSessionId, pane?.id)?.windowId === sdk.windowId;
      if (pane && !isHere) await patience();
      return inFront.paneId;
    };
    giveKeyboard(opening.then(waitInVain));
    forMain = currentWish();
  });
  const onBlur = () => {
    // The keyboard has only gone into a frame.
    if (document.hasFocus()) return;
    const keys = forMain && forMain === currentWish() ? forMain.keys.splice(0) : [];
    endWish(forMain);
    const typed = keys.filter((event) => 'key' in event);
    channel.postMessage(typed.map(({ key, code, keyCode, shiftKey }) => ({ key, code, keyCode, shiftKey })));
  };
  window.addEventListener('blur', onBlur);
  sdk.onDispose(() => {
    window.removeEventListener('blur', onBlur);
    channel.close();
  });
}

/** What the window that the person leaves has heard for the main one. */
export function takeKeysOfOtherWindow(): Promise<KeyboardEvent[]> {
  const channel = new BroadcastChannel(CHANNEL);
  const handedOver = new Promise<KeyboardEvent[]>((resolve) => {
    channel.onmessage = ({ data: keys }: MessageEvent<KeyboardEventInit[]>) =>
      resolve(keys.map((key) => new KeyboardEvent('keydown', key)));
  });
  return Promise.race([handedOver, patience()]).finally(() => channel.close());
}
