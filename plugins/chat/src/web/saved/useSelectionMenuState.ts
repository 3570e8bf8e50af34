import type { SavedItem } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useRef, useState } from 'react';
import { readSelection, type SelectionChoice } from './readSelection';

/** Follows what is selected in a transcript. A passage that is no longer saved can't be removed. */
export function useSelectionMenuState(root: Element | null, items: readonly SavedItem[]) {
  const [choice, setChoice] = useState<SelectionChoice | null>(null);
  const latestItems = useRef(items);
  latestItems.current = items;

  useEffect(() => {
    if (!root) return undefined;
    let frame = 0;
    const read = (isClick: boolean) => setChoice(readSelection(root, latestItems.current, isClick));
    // The selection is what it will be only after the event.
    const release = () => void (frame = requestAnimationFrame(() => read(true)));
    // The pointer may leave the transcript before it is released.
    const press = () => document.addEventListener('pointerup', release, { once: true });
    // Who selected with the mouse has the keyboard elsewhere.
    const key = ({ shiftKey, key: name }: KeyboardEvent) => {
      if (shiftKey || name.startsWith('Arrow')) read(false);
    };
    const scroll = ({ target }: Event) => {
      if (target instanceof Node && (target.contains(root) || root.contains(target))) setChoice(null);
    };
    root.addEventListener('pointerdown', press);
    document.addEventListener('keyup', key);
    document.addEventListener('scroll', scroll, { capture: true, passive: true });
    return () => {
      cancelAnimationFrame(frame);
      root.removeEventListener('pointerdown', press);
      document.removeEventListener('pointerup', release);
      document.removeEventListener('keyup', key);
      document.removeEventListener('scroll', scroll, { capture: true });
    };
  }, [root]);

  const isGone = choice?.mode === 'remove' && items.every(({ id }) => id !== choice.item.id);
  return { choice: isGone ? null : choice, setChoice };
}
