import { scrollBehaviorFor } from './scrolling';

/** As far from the upper edge as the chat's first message. */
export const TOP_MARGIN = 16;

const HOLD_MS = 1500;
const INPUTS = ['wheel', 'pointerdown', 'keydown', 'touchstart'];

/** Where far messages stand is only known once they are drawn. So the place is held until then, or until the person moves. */
function hold(distance: () => number, viewport: HTMLElement): void {
  const end = performance.now() + HOLD_MS;
  const released = new AbortController();
  const release = () => released.abort();
  for (const input of INPUTS) window.addEventListener(input, release, { capture: true, signal: released.signal });
  const keep = () => {
    if (released.signal.aborted) return;
    const missing = distance();
    if (Math.abs(missing) >= 1) viewport.scrollTop += missing;
    if (performance.now() < end) requestAnimationFrame(keep);
    else release();
  };
  keep();
}

// A message is another element once it is drawn.
const findMessage = (viewport: HTMLElement, messageId: string) =>
  viewport.querySelector(`[data-message-id="${CSS.escape(messageId)}"]`);

/** Brings a message near, so that it is drawn. What is sought in it has its own way into view. */
export const showMessage = (viewport: HTMLElement, messageId: string): void =>
  findMessage(viewport, messageId)?.scrollIntoView({ block: 'center' });

/** Brings a message to the top of the view, drawn or not. */
export function scrollToMessage(viewport: HTMLElement, messageId: string): void {
  const distance = () => {
    const message = findMessage(viewport, messageId);
    return message ? message.getBoundingClientRect().top - viewport.getBoundingClientRect().top - TOP_MARGIN : 0;
  };
  const way = distance();
  const behavior = scrollBehaviorFor(viewport, Math.abs(way));
  if (behavior === 'smooth') {
    viewport.addEventListener('scrollend', () => hold(distance, viewport), { once: true });
    viewport.scrollBy({ top: way, behavior });
  } else {
    hold(distance, viewport);
  }
}
