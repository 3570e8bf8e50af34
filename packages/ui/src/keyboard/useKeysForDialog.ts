import { useLayoutEffect } from 'react';
import { offerTyped } from '../appearance/typedEarly';
import { isTyped, typeKeys } from './typeKeys';

/** A dialog that cannot be shown takes nobody's words: they go on where they were. */
const PATIENCE_MS = 5000;

const hasKeyboard = () => document.activeElement?.closest('[role=dialog]') !== null;

/** Enter may choose something in the dialog that opens elsewhere: what was typed after it is for that. */
async function typeInDialog(keys: KeyboardEvent[]): Promise<void> {
  const enter = keys.findIndex(({ key }) => key === 'Enter');
  const rest = enter < 0 ? [] : keys.splice(enter + 1);
  const end = offerTyped(rest);
  await typeKeys(keys);
  end();
  if (rest.length > 0) await typeInDialog(rest);
}

/**
 * For a dialog that people open by key and write in: what they type from then on is for it, and not for the text that has
 * the keyboard until it is there.
 */
export function useKeysForDialog(isOpen: boolean): void {
  useLayoutEffect(() => {
    if (!isOpen || hasKeyboard()) return undefined;
    const keys: KeyboardEvent[] = [];
    const stop = new AbortController();
    const { signal } = stop;
    const onKeyDown = (event: KeyboardEvent) => {
      if (!event.isTrusted || !isTyped(event)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      keys.push(event);
    };
    const handOver = () => {
      if (signal.aborted) return;
      stop.abort();
      clearTimeout(timer);
      void typeInDialog(keys);
    };
    const onFocus = () => {
      // A dialog selects what stands in its field when it opens.
      if (hasKeyboard()) requestAnimationFrame(handOver);
    };
    const timer = setTimeout(handOver, PATIENCE_MS);
    window.addEventListener('keydown', onKeyDown, { capture: true, signal });
    window.addEventListener('focusin', onFocus, { signal });
    return handOver;
  }, [isOpen]);
}
