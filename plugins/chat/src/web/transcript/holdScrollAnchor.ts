const HOLD_MS = 1500;
const THE_PERSON_ACTS = ['wheel', 'pointerdown', 'touchstart', 'keydown'];

const topIn = (viewport: Element, element: Element) =>
  element.getBoundingClientRect().top - viewport.getBoundingClientRect().top;

/**
 * Keeps something at its place in the view while messages above it get their height, until the person goes elsewhere.
 * `find` is asked anew each time: what it answers may be drawn again.
 */
export function holdScrollAnchor(viewport: HTMLElement, find: () => Element | null): void {
  const element = find();
  if (!element) return;
  const top = topIn(viewport, element);
  const until = performance.now() + HOLD_MS;
  let frame = 0;
  const keep = () => {
    if (performance.now() > until) return stop();
    const now = find();
    const drift = now ? topIn(viewport, now) - top : 0;
    if (Math.abs(drift) > 1) viewport.scrollBy({ top: drift, behavior: 'instant' });
    frame = requestAnimationFrame(keep);
  };
  const stop = () => {
    cancelAnimationFrame(frame);
    for (const type of THE_PERSON_ACTS) viewport.removeEventListener(type, stop);
  };
  for (const type of THE_PERSON_ACTS) viewport.addEventListener(type, stop, { passive: true });
  frame = requestAnimationFrame(keep);
}
