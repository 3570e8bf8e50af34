import { type FocusEvent, type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { walkOn } from '../../keyboard/lastDeed';
import { focusedPopup } from '../../keyboard/popups';

/**
 * A row may go while it has the keyboard, itself or in its menu or a dialog: it is archived, deleted, or no longer what the
 * list is filtered to. Who goes through the list by key is then at the next row, or at the one before. Answers what the
 * element around all of that needs.
 */
export function useKeyboardInRows(rowOrder: readonly string[], withoutRows: RefObject<HTMLElement | null>) {
  const rows = useRef<HTMLDivElement>(null);
  const focused = useRef<Element>(undefined);
  const reached = useRef({ id: '', position: 0 });

  const goOn = () => {
    const left = focused.current;
    const position = rowOrder.indexOf(reached.current.id);
    if (left?.isConnected && position >= 0) reached.current.position = position;
    // A dialog that still has the keyboard may have been opened from there.
    if (!left || left.isConnected || focusedPopup()) return;
    focused.current = undefined;
    const next = rowOrder[Math.min(reached.current.position, rowOrder.length - 1)] ?? '';
    const place =
      rows.current?.querySelector<HTMLElement>(`[data-session-id="${CSS.escape(next)}"]`) ??
      rows.current?.querySelector('button') ??
      withoutRows.current;
    if (place) walkOn(left, place);
  };
  // Before what comes to the front instead can take the keyboard.
  useLayoutEffect(goOn);
  const onLost = useEffectEvent(goOn);
  useEffect(() => {
    // A dialog may stay for a while after the rows have gone.
    const onFocusOut = () => void requestAnimationFrame(() => onLost());
    // Early, or the pane in front would be the first to get it.
    window.addEventListener('focusout', onFocusOut, { capture: true });
    return () => window.removeEventListener('focusout', onFocusOut, { capture: true });
  }, []);

  return {
    ref: rows,
    onFocus({ target }: FocusEvent) {
      focused.current = target;
      const id = target.closest<HTMLElement>('[data-session-row]')?.dataset['sessionRow'];
      if (id !== undefined) reached.current = { id, position: rowOrder.indexOf(id) };
    },
  };
}
