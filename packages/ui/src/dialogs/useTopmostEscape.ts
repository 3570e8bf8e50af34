import type { DialogRoot } from '@base-ui/react/dialog';
import { createContext, useCallback, useRef } from 'react';
import { topModalLayer } from './modalLayers';

/** Tells a dialog which popup is its own. */
export const ModalPopupContext = createContext<(popup: HTMLElement | null) => void>(() => {});

type OpenChange = DialogRoot.Props['onOpenChange'];

const heard = new WeakSet<Event>();

/**
 * One press of Escape closes one dialog, the topmost. While the keyboard is in none of them, all open ones hear the press,
 * and the topmost has left the stack before the next one does.
 */
export function useTopmostEscape(onOpenChange: OpenChange) {
  const popup = useRef<HTMLElement | null>(null);
  const setPopup = useCallback((element: HTMLElement | null) => void (popup.current = element), []);
  const change: NonNullable<OpenChange> = (open, details) => {
    if (details.reason === 'escape-key' && popup.current) {
      if (heard.has(details.event) || topModalLayer() !== popup.current) return details.cancel();
      heard.add(details.event);
    }
    return onOpenChange?.(open, details);
  };
  return { setPopup, change };
}
