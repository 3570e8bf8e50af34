const HOLD_MS = 1500;
const INPUTS = ['wheel', 'pointerdown', 'touchstart', 'keydown'] as const;

const holds = new WeakMap<Element, AbortController>();

/** Whether something has been brought into view that stays there. */
export const isHeld = (viewport: Element): boolean => holds.get(viewport)?.signal.aborted === false;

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
 * Scrolls by what is missing to a place, in each frame until the place has stood still for a while: what is near is still
 * being drawn, and on a slow machine that takes long.
 */
export function holdPlace(viewport: Element, release: AbortController, distance: () => number): void {
  let end = performance.now() + HOLD_MS;
  const keep = () => {
    if (release.signal.aborted) return;
    const before = viewport.scrollTop;
    const missing = distance();
    if (Math.abs(missing) >= 1) viewport.scrollBy({ top: missing, behavior: 'instant' });
    if (viewport.scrollTop !== before) end = performance.now() + HOLD_MS;
    if (performance.now() < end) requestAnimationFrame(keep);
    else release.abort();
  };
  keep();
}

/**
 * Keeps an element where it stands in the view while what is drawn above it gets its true height. The person's first
 * touch of the view ends it.
 */
export function holdScrollAnchor(element: Element, viewport: Element | null): void {
  if (!viewport) return;
  const offset = () => element.getBoundingClientRect().top - viewport.getBoundingClientRect().top;
  const wanted = offset();
  holdPlace(viewport, takeHold(viewport), () => (element.isConnected ? offset() - wanted : 0));
}
