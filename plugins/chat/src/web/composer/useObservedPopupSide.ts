import type { ComponentProps } from 'react';
import { useEffect, useState } from 'react';
import type { PopoverContent } from '@vorn/ui';

type Side = ComponentProps<typeof PopoverContent>['side'];

/** The side on which a popup has been placed, so that it can ask to stay there while its content shrinks. */
export function useObservedPopupSide(): [side: Side, setPopup: (popup: HTMLElement | null) => void] {
  const [popup, setPopup] = useState<HTMLElement | null>(null);
  const [side, setSide] = useState<Side>();
  useEffect(() => {
    if (!popup) return undefined;
    const read = () => setSide((known) => (popup.dataset.side as Side) ?? known);
    read();
    const observer = new MutationObserver(read);
    observer.observe(popup, { attributeFilter: ['data-side'] });
    return () => {
      observer.disconnect();
      setSide(undefined);
    };
  }, [popup]);
  return [side, setPopup];
}
