// Who clicks from the page into a frame, or out of one, may type before the browser knows: the first letters are then heard
// in the place that was left.

import {
  doubtLine,
  hearAll,
  isLate,
  isByPerson,
  isTyped,
  type Keys,
  passInOrder,
  takeLateKeys,
  tellPointerElsewhere,
  typeLateKeys,
  typeLateKeysWith,
} from '@vorn/ui';
import { frameCameAt, isWriting, lastHeardAt } from './lastDeed';
import { beginWish, currentWish, fulfilWish, keepPaste } from './wish';

/** What is typed here until it is known where it belongs. */
let held: Keys | undefined;
/**
 * The frame that the pointer has come to since the last letter. A click there is not heard here: of a command that is typed
 * at once after a click from the chat into a terminal, the first letter would stay in the chat, and the rest run.
 */
let reached: HTMLIFrameElement | undefined;

function typeHere(keys: Keys): Promise<void> {
  const wish = beginWish({ paneId: undefined, isForNext: true });
  wish.keys.push(...keys);
  return fulfilWish(wish);
}

function sortKeys(frame: HTMLIFrameElement): void {
  const own: Keys = [];
  held = own;
  void passInOrder(async () => {
    await hearAll();
    const late = await takeLateKeys(frame);
    if (held === own) held = undefined;
    // Those in the place that was left are older.
    await typeLateKeys(document.activeElement === frame ? [...own, ...late] : [...late, ...own]);
  });
}

/** Watches the ways between the page and its frames. `onUnheardKey` gets what is typed where nobody writes. */
export function watchKeysBetween(onUnheardKey: (event: KeyboardEvent) => void, signal: AbortSignal): void {
  const early = { capture: true, signal };
  typeLateKeysWith(
    async (keys) => {
      while (keys[0] && !currentWish() && !isWriting()) {
        const event = keys.shift()!;
        if ('key' in event) onUnheardKey(event);
      }
      const wish = currentWish();
      if (!wish) return keys.length > 0 ? typeHere(keys) : undefined;
      // The frame heard them after those that were typed before it had the keyboard. Of a command for a terminal that still
      // opens, the middle would stand at the beginning.
      const next = wish.keys.findIndex(({ timeStamp }) => timeStamp > (frameCameAt() ?? 0));
      wish.keys.splice(next < 0 ? wish.keys.length : next, 0, ...keys);
    },
    () => currentWish() !== undefined,
  );
  signal.addEventListener('abort', () => typeLateKeysWith());
  const onPointerOver = (event: Event) => {
    reached = event.target instanceof HTMLIFrameElement ? event.target : undefined;
    // Letters that were pressed behind a click there stand in the place that was left.
    if (reached && isLate(event) && event.timeStamp < lastHeardAt()) doubtLine();
  };
  const onPointerMove = () => {
    const { activeElement } = document;
    if (activeElement instanceof HTMLIFrameElement) tellPointerElsewhere(activeElement);
  };
  const onPointerDown = () => {
    const { activeElement } = document;
    if (activeElement instanceof HTMLIFrameElement) sortKeys(activeElement);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Beside a text, Enter and a space press what has the keyboard, and only the browser can do that.
    if (!isByPerson(event) || !isTyped(event) || currentWish() || !isWriting()) return;
    const isHere = !(document.activeElement instanceof HTMLIFrameElement);
    if (reached && !held && isHere && /^\S$/.test(event.key)) sortKeys(reached);
    reached = undefined;
    if (!held) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    held.push(event);
  };
  const onPaste = (event: ClipboardEvent) => {
    if (held && event.isTrusted && !currentWish() && isWriting()) keepPaste(event, held);
  };
  window.addEventListener('pointerover', onPointerOver, early);
  window.addEventListener('pointermove', onPointerMove, early);
  window.addEventListener('pointerdown', onPointerDown, early);
  window.addEventListener('keydown', onKeyDown, early);
  window.addEventListener('paste', onPaste, early);
}
