const HOLD_MS = 1500;
const INPUTS = ['wheel', 'pointerdown', 'touchstart', 'keydown'] as const;

const holds = new WeakMap<Element, AbortController>();

/** Whether something has been brought into view that stays there. */
export const isHeld = (viewport: Element): boolean => holds.has(viewport);

/** For whoever brings something into view and keeps it there. It ends with the next one, and with the person's touch. */
export function takeHold(viewport: Element, touched: EventTarget = viewport): AbortController {
  holds.get(viewport)?.abort();
  const hold = new AbortController();
  holds.set(viewport, hold);
  const { signal } = hold;
  for (const input of INPUTS) {
    touched.addEventListener(input, () => hold.abort(), { capture: true, passive: true, signal });
  }
  return hold;
}

/**
 * Keeps an element where it stands in the view while what is drawn above it gets its true height. The person's first
 * touch of the view ends it.
 */
export function holdScrollAnchor(element: Element, getViewport: () => Element | null): void {
  const viewport = getViewport();
  if (!viewport) return;
  const offsetIn = (view: Element) => element.getBoundingClientRect().top - view.getBoundingClientRect().top;
  const offset = offsetIn(viewport);
  const deadline = performance.now() + HOLD_MS;
  const stop = takeHold(viewport);
  const hold = () => {
    const view = getViewport();
    if (stop.signal.aborted || !view || !element.isConnected || performance.now() > deadline) return stop.abort();
    const drift = offsetIn(view) - offset;
    if (Math.abs(drift) > 1) view.scrollBy({ top: drift, behavior: 'instant' });
    requestAnimationFrame(hold);
  };
  requestAnimationFrame(hold);
}
