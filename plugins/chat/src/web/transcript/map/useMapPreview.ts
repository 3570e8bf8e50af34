/*
 * Finds the bar an event belongs to and keeps track of which bar's card is shown. Pointer and
 * focus events both end in one function that cancels the pending timer before it sets the bar, so
 * the latest event wins.
 */
import { type FocusEvent, useEffect, useRef, useState } from 'react';

const HOVER_DELAY_MS = 120;

export interface Tick {
  index: number;
  anchor: HTMLElement;
}

/** The bar that something happens to. */
export function tickAt(target: EventTarget): Tick | undefined {
  // The event may come from an element inside the bar, so the search climbs to the nearest one
  // with an index.
  const anchor = target instanceof Element ? target.closest<HTMLElement>('[data-index]') : null;
  return anchor ? { index: Number(anchor.dataset.index), anchor } : undefined;
}

export function tickIn(map: Element, index: number): Tick | undefined {
  const anchor = map.querySelector<HTMLElement>(`[data-index="${index}"]`);
  return anchor ? { index, anchor } : undefined;
}

/** The bar whose card shows: the one under the pointer after a moment, the one with the keyboard at once. */
export function useMapPreview() {
  const [preview, setPreview] = useState<Tick>();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Without this a pending timer would still fire after unmounting.
  useEffect(() => () => clearTimeout(timer.current), []);

  const show = (next: Tick, delay: number) => {
    clearTimeout(timer.current);
    // Keeping the known object for the same anchor spares a render.
    const apply = () => setPreview((known) => (known?.anchor === next.anchor ? known : next));
    if (delay === 0) apply();
    else timer.current = setTimeout(apply, delay);
  };
  return {
    preview,
    hide() {
      clearTimeout(timer.current);
      setPreview(undefined);
    },
    onPointerOver(tick: Tick | undefined) {
      // Only the first card waits 120 ms; while one shows, moving to another bar swaps it at once.
      if (tick) show(tick, preview ? 0 : HOVER_DELAY_MS);
    },
    onFocus({ target }: FocusEvent) {
      const tick = target.matches(':focus-visible') ? tickAt(target) : undefined;
      if (tick) show(tick, 0);
    },
  };
}
