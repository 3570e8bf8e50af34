import { useCallback, useLayoutEffect, useState } from 'react';
import { focusedPlace } from '../keyboard/focusedPlace';
import { frameLeftForDialog } from '../keyboard/useKeysForDialog';

/**
 * Stands last in a dialog. Where a field takes the keyboard together with the dialog, the library takes that field for what
 * had it before; this tells what really had it.
 */
export function KeyboardBefore({ tell }: { tell: (place: HTMLElement | undefined) => void }) {
  const [before] = useState(() => frameLeftForDialog() ?? focusedPlace());
  useLayoutEffect(() => {
    const isPlace = before instanceof HTMLElement && before !== document.body;
    tell(isPlace && (before !== focusedPlace() || before.tabIndex < 0) ? before : undefined);
  }, [before, tell]);
  return null;
}

/** Who gets the keyboard when the dialog closes. Without a place it is the library's to decide. */
export function useKeyboardBack() {
  const [before, setBefore] = useState<HTMLElement>();
  const giveBack = useCallback(() => {
    const { activeElement, body } = document;
    // Who has gone on elsewhere stays there.
    if (activeElement && activeElement !== body && !activeElement.closest('[role$=dialog]')) return false;
    if (!before?.isConnected) return true;
    // The library would choose the first button in a place that Tab doesn't reach, such as a chat whose text was clicked.
    if (before.tabIndex >= 0) return before;
    queueMicrotask(() => before.focus({ preventScroll: true }));
    return false;
  }, [before]);
  return { finalFocus: before && giveBack, setBefore };
}
