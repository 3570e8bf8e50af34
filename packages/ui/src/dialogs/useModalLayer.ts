import { useCallback, useContext, useLayoutEffect, useState } from 'react';
import type { Ref, RefCallback } from 'react';
import { skipSecondClick } from '../popups/skipSecondClick';
import { keepKeyboard } from './keepKeyboard';
import { trackModalLayer } from './modalLayers';
import { ModalPopupContext } from './useTopmostEscape';

/** Gives a caller's reference its element and returns what takes it back. */
function fillRef<Target>(ref: Ref<Target> | undefined, element: Target): () => void {
  if (typeof ref === 'function') {
    const release = ref(element);
    return typeof release === 'function' ? release : () => void ref(null);
  }
  if (ref) ref.current = element;
  return () => {
    if (ref) ref.current = null;
  };
}

/**
 * The reference for a dialog's popup: it enters the popup into the modal stack and hands it on to the caller's reference.
 * The registration hangs on the element alone, so a caller's reference that changes at every render does not reorder the
 * stack.
 */
export function useModalLayer(callerRef: Ref<HTMLDivElement> | undefined): RefCallback<HTMLDivElement> {
  const [popup, setPopup] = useState<HTMLDivElement | null>(null);
  const tellDialog = useContext(ModalPopupContext);
  useLayoutEffect(() => {
    tellDialog(popup);
    if (!popup) return undefined;
    const ends = [trackModalLayer(popup), keepKeyboard(popup), skipSecondClick(popup)];
    return () => {
      ends.forEach((end) => end());
      // Nor was it meant for what the dialog has covered.
      skipSecondClick(window);
    };
  }, [tellDialog, popup]);
  return useCallback(
    (element) => {
      if (!element) return undefined;
      const release = fillRef(callerRef, element);
      setPopup(element);
      return () => {
        release();
        setPopup(null);
      };
    },
    [callerRef],
  );
}
