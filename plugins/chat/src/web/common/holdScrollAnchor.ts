const HOLD_MS = 1500;
const INPUTS = ['wheel', 'pointerdown', 'touchstart', 'keydown'] as const;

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
  const stop = new AbortController();
  for (const input of INPUTS) {
    viewport.addEventListener(input, () => stop.abort(), { passive: true, signal: stop.signal });
  }
  const hold = () => {
    const view = getViewport();
    if (stop.signal.aborted || !view || !element.isConnected || performance.now() > deadline) return stop.abort();
    const drift = offsetIn(view) - offset;
    if (Math.abs(drift) > 1) view.scrollBy({ top: drift, behavior: 'instant' });
    requestAnimationFrame(hold);
  };
  requestAnimationFrame(hold);
}
