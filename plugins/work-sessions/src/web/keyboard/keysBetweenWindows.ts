// What is opened from a window of its own shows in the main one, and a pane of that one can get a window. Who types at once
// does so before the other window has the keyboard: the first letters are heard in the one that is left, and it hands them over.

import type { DomainObjectHandle, kernelWindowsObject, PluginSdk } from '@vorn/kernel';
import { findPaneWindow, type Pane, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { copyKey, hearAll, passInOrder } from '@vorn/ui';
import { giveKeyboard } from './giveKeyboard';
import { isPaneAwaited } from './lastDeed';
import { inFront } from './places';
import { currentWish, endWish, leaveWish, typedFor, type Wish } from './wish';

const CHANNEL = 'vorn.work-sessions/keys';
/** Here the window of a pane asks for them. */
const ASKING_CHANNEL = 'vorn.work-sessions/keys-for-pane';

/** Where no window can come to the front by itself, the person goes on in theirs. */
const PATIENCE_MS = 2000;

/** A window that has just come is slower. */
const WINDOW_OPENING_MS = 5000;

const patience = (ms = PATIENCE_MS) => new Promise<[]>((resolve) => setTimeout(() => resolve([]), ms));

/** What is pasted in that moment stays behind. */
const pack = (keys: Wish['keys']): KeyboardEventInit[] => keys.filter((event) => 'key' in event).map(copyKey);

const unpack = (keys: KeyboardEventInit[]) => keys.map((key) => new KeyboardEvent('keydown', key));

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
    channel.postMessage(pack(keys));
  };
  window.addEventListener('blur', onBlur);
  sdk.onDispose(() => {
    window.removeEventListener('blur', onBlur);
    channel.close();
  });
}

/** The keys of a window are for one pane: who leaves the next window awaits no more from the one before. */
let endTaking = () => {};

/** What the window that the person leaves has heard for the main one. */
export function takeKeysOfOtherWindow(): Promise<KeyboardEvent[]> {
  endTaking();
  const channel = new BroadcastChannel(CHANNEL);
  const handedOver = new Promise<KeyboardEvent[]>((resolve) => {
    channel.onmessage = ({ data: keys }: MessageEvent<KeyboardEventInit[]>) => resolve(unpack(keys));
    endTaking = () => resolve([]);
  });
  return Promise.race([handedOver, patience()]).finally(() => channel.close());
}

type Windows = DomainObjectHandle<typeof kernelWindowsObject>;

interface Message {
  paneId: string;
  /** What was typed for the pane. Without them, its window asks. */
  keys?: KeyboardEventInit[];
}

/** The last pane that got a window, and when the keyboard has gone there. */
let leaving: { paneId: string; whenLeft: Promise<unknown> } | undefined;

/** What is typed from now on is for the pane in the window that opens, or here when none does. */
export function giveKeyboardToWindow(windows: Windows, paneId: string, opening: Promise<{ windowId: string }>): void {
  const whenFocused = ({ windowId }: { windowId: string }) =>
    new Promise<void>((resolve) => {
      const look = () => windows.getState().windows[windowId]?.focused && resolve();
      const stop = windows.subscribe(look);
      look();
      void patience(WINDOW_OPENING_MS).then(() => [stop(), resolve()]);
    });
  const whenLeft = opening.then(whenFocused, () => {});
  leaving = { paneId, whenLeft };
  giveKeyboard(whenLeft.then(() => paneId));
}

/** For the main window. */
export function answerPaneWindows(sdk: PluginSdk): void {
  const channel = new BroadcastChannel(ASKING_CHANNEL);
  channel.onmessage = async ({ data: { paneId, keys: answered } }: MessageEvent<Message>) => {
    if (answered) return;
    if (leaving?.paneId === paneId) await leaving.whenLeft;
    await hearAll();
    const wish = currentWish();
    if (wish?.paneId === paneId && !wish.isTyping) leaveWish(wish);
    const keys = pack(typedFor.get(paneId)?.keys ?? []);
    typedFor.delete(paneId);
    channel.postMessage({ paneId, keys } satisfies Message);
  };
  sdk.onDispose(() => channel.close());
}

/** For the window of a pane: what the main one has heard comes before all that is typed here. */
export function askForKeys(paneId: string): void {
  void passInOrder(async () => {
    const channel = new BroadcastChannel(ASKING_CHANNEL);
    const answer = new Promise<KeyboardEventInit[]>((resolve) => {
      channel.onmessage = ({ data }: MessageEvent<Message>) =>
        data.paneId === paneId && data.keys && resolve(data.keys);
    });
    channel.postMessage({ paneId } satisfies Message);
    // After a crash the main window may still be on its way.
    const keys = unpack(await Promise.race([answer, patience(WINDOW_OPENING_MS)]));
    channel.close();
    const isGap = globalThis.desktopShell?.keepsFirstKeys === false;
    typedFor.set(paneId, { paneId, since: performance.now(), keys, ...(isGap && { endsInGap: true }) });
  });
}
