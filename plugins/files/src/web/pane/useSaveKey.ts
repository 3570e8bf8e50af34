import { pressedKey } from '@vorn/kernel/keys';
import { type RefObject, useEffect, useEffectEvent } from 'react';

const FRAME = '[data-pane-active]';

/** Whether a key is for the view: its pane has the keyboard, or is the active one while none has it. */
function isMeant(view: Element): boolean {
  const focused = document.activeElement?.closest(FRAME);
  // A pane in a window of its own has no other beside it.
  return focused ? focused.contains(view) : view.closest<HTMLElement>(FRAME)?.dataset['paneActive'] !== 'false';
}

/** Ctrl+S saves the file that the view shows. */
export function useSaveKey(view: RefObject<Element | null>, save: () => void): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (!(event.metaKey || event.ctrlKey) || pressedKey(event) !== 'KeyS') return;
    if (!view.current || !isMeant(view.current)) return;
    event.preventDefault();
    save();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);
}
