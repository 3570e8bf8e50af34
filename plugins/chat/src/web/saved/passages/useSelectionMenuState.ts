import type { SavedItem } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useRef, useState } from 'react';
import { readSelection, type SelectionChoice } from './readSelection';

const SCROLLERS = ['wheel', 'touchmove', 'keydown', 'pointerdown'] as const;

const topOfSelection = () => getSelection()?.anchorNode?.parentElement?.getBoundingClientRect().top;

const movedBy = (choice: SelectionChoice, drift: number): SelectionChoice => {
  const { x, y, width, height } = choice.rect;
  return { ...choice, rect: new DOMRect(x, y + drift, width, height) };
};

/** Follows what is selected in a transcript. A passage that is no longer saved can't be removed. */
export function useSelectionMenuState(root: Element | null, items: readonly SavedItem[]) {
  const [choice, setChoice] = useState<SelectionChoice | null>(null);
  const latestItems = useRef(items);
  latestItems.current = items;

  useEffect(() => {
    if (!root) return undefined;
    let frame = 0;
    let isPersonScrolling = false;
    const read = (isClick: boolean) => {
      isPersonScrolling = false;
      setChoice(readSelection(root, latestItems.current, isClick));
    };
    // The selection is what it will be only after the event.
    const release = () => void (frame = requestAnimationFrame(() => read(true)));
    // The pointer may leave the transcript before it is released.
    const press = () => document.addEventListener('pointerup', release, { once: true });
    // Who selected with the mouse has the keyboard elsewhere.
    const key = ({ shiftKey, key: name }: KeyboardEvent) => {
      if (shiftKey || name.startsWith('Arrow')) read(false);
    };
    const input = () => void (isPersonScrolling = true);
    // The transcript scrolls by itself, too, as when a reply ends.
    const scroll = ({ target }: Event) => {
      if (!isPersonScrolling) return;
      if (target instanceof Node && (target.contains(root) || root.contains(target))) setChoice(null);
    };
    root.addEventListener('pointerdown', press);
    document.addEventListener('keyup', key);
    document.addEventListener('scroll', scroll, { capture: true, passive: true });
    for (const name of SCROLLERS) document.addEventListener(name, input, { capture: true, passive: true });
    return () => {
      cancelAnimationFrame(frame);
      root.removeEventListener('pointerdown', press);
      document.removeEventListener('pointerup', release);
      document.removeEventListener('keyup', key);
      document.removeEventListener('scroll', scroll, { capture: true });
      for (const name of SCROLLERS) document.removeEventListener(name, input, { capture: true });
    };
  }, [root]);

  // What is drawn above the words moves them, and the menu with them.
  useEffect(() => {
    if (!choice) return undefined;
    const top = topOfSelection();
    if (top === undefined) return undefined;
    let frame = requestAnimationFrame(function follow() {
      // Words that have just been saved are no longer selected.
      const drift = (topOfSelection() ?? top) - top;
      if (Math.abs(drift) > 1) setChoice((shown) => shown && movedBy(shown, drift));
      else frame = requestAnimationFrame(follow);
    });
    return () => cancelAnimationFrame(frame);
  }, [choice]);

  const isGone = choice?.mode === 'remove' && items.every(({ id }) => id !== choice.item.id);
  return { choice: isGone ? null : choice, setChoice };
}
