// Who clicks from the page into a frame, or out of one, may type before the browser knows: the first letters are then heard
// in the place that was left.

import { hearAll, isTyped, passInOrder, takeLateKeys, tellPointerElsewhere } from '@vorn/ui';
import { isWriting, lastHeardAt } from './lastDeed';
import { beginWish, currentWish, fulfilWish } from './wish';

/** What is typed here until it is known where it belongs. */
let held: KeyboardEvent[] | undefined;
/** The frame that the pointer has come to since the last letter. A click there is not heard here. */
let reached: HTMLIFrameElement | undefined;

function typeHere(keys: KeyboardEvent[]): Promise<void> {
  const wish = beginWish({ paneId: undefined, after: lastHeardAt(), isForNext: true });
  wish.keys.push(...keys);
  return fulfilWish(wish);
}

function sortKeys(frame: HTMLIFrameElement, onUnheardKey: (event: KeyboardEvent) => void): void {
  const own: KeyboardEvent[] = [];
  held = own;
  const type = async (keys: KeyboardEvent[]) => {
    while (keys[0] && !currentWish() && !isWriting()) onUnheardKey(keys.shift()!);
    const wish = currentWish();
    if (wish) wish.keys.unshift(...keys);
    else if (keys.length > 0) await typeHere(keys);
  };
  void passInOrder(async () => {
    await hearAll();
    const late = await takeLateKeys(frame, type);
    if (held === own) held = undefined;
    // Those in the place that was left are older.
    await type(document.activeElement === frame ? [...own, ...late] : [...late, ...own]);
  });
}

/** Watches the ways between the page and its frames. `onUnheardKey` gets what is typed where nobody writes. */
export function watchKeysBetween(onUnheardKey: (event: KeyboardEvent) => void, signal: AbortSignal): void {
  const early = { capture: true, signal };
  const onPointerOver = ({ target }: Event) => {
    reached = target instanceof HTMLIFrameElement ? target : undefined;
  };
  const onPointerMove = () => {
    const { activeElement } = document;
    if (activeElement instanceof HTMLIFrameElement) tellPointerElsewhere(activeElement);
  };
  const onPointerDown = () => {
    const { activeElement } = document;
    if (activeElement instanceof HTMLIFrameElement) sortKeys(activeElement, onUnheardKey);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Beside a text, Enter and a space press what has the keyboard, and only the browser can do that.
    if (!event.isTrusted || !isTyped(event) || currentWish() || !isWriting()) return;
    const isHere = !(document.activeElement instanceof HTMLIFrameElement);
    if (reached && !held && isHere && /^\S$/.test(event.key)) sortKeys(reached, onUnheardKey);
    reached = undefined;
    if (!held) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    held.push(event);
  };
  window.addEventListener('pointerover', onPointerOver, early);
  window.addEventListener('pointermove', onPointerMove, early);
  window.addEventListener('pointerdown', onPointerDown, early);
  window.addEventListener('keydown', onKeyDown, early);
}
