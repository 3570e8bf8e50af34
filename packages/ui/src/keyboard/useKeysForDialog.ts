import { useLayoutEffect } from 'react';
import { offerTyped } from '../appearance/typedEarly';
import { passInOrder, takeLateKeys } from './lateKeys';
import { isTyped, type Keys, nextFrame, typeKeys } from './typeKeys';
import { isByPerson } from './unnamedKeys';

/** A dialog that cannot be shown takes nobody's words: they go on where they were. */
const PATIENCE_MS = 5000;

/** What has been pressed for the dialog that is on its way, until all of it is done there. */
let held: Keys | undefined;
/** The frame that had the keyboard when that dialog was asked for. */
let frameLeft: HTMLIFrameElement | undefined;

export const frameLeftForDialog = (): HTMLIFrameElement | undefined => frameLeft;

/** Keys that write, choose a row or close the dialog. */
const isForDialog = (event: KeyboardEvent): boolean => isTyped(event) || /^(ArrowUp|ArrowDown|Escape)$/.test(event.key);

function hold(event: KeyboardEvent): void {
  if (!held || !isByPerson(event) || !isForDialog(event)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  held.push(event);
}
// From the beginning, so that it comes before all others that hold keys.
globalThis.window?.addEventListener('keydown', hold, { capture: true });

const isInDialog = (condition: string) => Boolean(document.activeElement?.closest(`[role=dialog]${condition}`));
const hasKeyboard = () => isInDialog(':not([data-closed], [data-slot=popover-content])');

/**
 * Enter and Escape lead elsewhere: what was typed after them is for another dialog, a pane, or where the person was. A frame
 * that has the keyboard back by then hears the next keys behind these.
 */
async function typeInDialog(keys: Keys, left: HTMLIFrameElement | undefined): Promise<void> {
  // The page that was left may have heard the first ones.
  if (left) keys.unshift(...(await takeLateKeys(left)));
  const release = () => {
    if (held === keys) held = undefined;
    // Who asks for them takes no paste.
    return keys.splice(0).filter((event) => 'key' in event);
  };
  while (keys.length > 0) {
    const last = keys.findIndex((event) => 'key' in event && /^(Enter|Escape)$/.test(event.key));
    const line = keys.splice(0, last < 0 ? keys.length : last + 1);
    const end = offerTyped(release);
    await typeKeys(line);
    while (isInDialog('[data-closed]')) await nextFrame();
    end();
  }
  release();
}

/**
 * For a dialog that people open by key and write in: what they type from then on is for it, and not for what has the
 * keyboard until it is there.
 */
export function useKeysForDialog(isOpen: boolean): void {
  useLayoutEffect(() => {
    if (!isOpen || hasKeyboard()) return undefined;
    // Another dialog may have led to this one.
    const keys = held?.splice(0) ?? [];
    held = keys;
    const { activeElement } = document;
    frameLeft = activeElement instanceof HTMLIFrameElement ? activeElement : undefined;
    // Its page would hear what is typed.
    frameLeft?.blur();
    const stop = new AbortController();
    const handOver = () => {
      if (stop.signal.aborted) return;
      stop.abort();
      clearTimeout(timer);
      const left = frameLeft;
      frameLeft = undefined;
      if (!hasKeyboard()) left?.focus();
      void passInOrder(() => typeInDialog(keys, left));
    };
    const onFocus = () => {
      // A dialog selects what stands in its field when it opens.
      if (hasKeyboard()) requestAnimationFrame(handOver);
    };
    const timer = setTimeout(handOver, PATIENCE_MS);
    window.addEventListener('focusin', onFocus, { signal: stop.signal });
    return handOver;
  }, [isOpen]);
}
