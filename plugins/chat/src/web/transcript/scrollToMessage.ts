import { takeHold } from '../common/holdScrollAnchor';
import { messageElement } from '../common/replyBlocks';
import { scrollBehaviorFor } from './scrolling';

/** As far from the upper edge as the chat's first message. */
export const TOP_MARGIN = 16;

const HOLD_MS = 1500;

/** Where far messages stand is only known once they are drawn. So the place is held until then. */
function hold(distance: () => number, viewport: HTMLElement, release: AbortController): void {
  const end = performance.now() + HOLD_MS;
  const keep = () => {
    if (release.signal.aborted) return;
    const missing = distance();
    if (Math.abs(missing) >= 1) viewport.scrollTop += missing;
    if (performance.now() < end) requestAnimationFrame(keep);
    else release.abort();
  };
  keep();
}

/** Scrolls by what is missing to a place, and goes on with it while what is near is drawn. */
export const holdPlace = (viewport: HTMLElement, distance: () => number): void =>
  hold(distance, viewport, takeHold(viewport, window));

/** Brings a message to the top of the view, drawn or not. */
export function scrollToMessage(viewport: HTMLElement, messageId: string): void {
  const distance = () => {
    // A message is another element once it is drawn.
    const message = messageElement(viewport, messageId);
    return message ? message.getBoundingClientRect().top - viewport.getBoundingClientRect().top - TOP_MARGIN : 0;
  };
  const release = takeHold(viewport, window);
  const way = distance();
  const { scrollTop, scrollHeight, clientHeight } = viewport;
  const place = Math.max(0, Math.min(scrollTop + way, scrollHeight - clientHeight));
  // A view that is there already scrolls nowhere, and never tells of an end.
  if (Math.abs(place - scrollTop) >= 1 && scrollBehaviorFor(viewport, Math.abs(way)) === 'smooth') {
    viewport.addEventListener('scrollend', () => hold(distance, viewport, release), {
      once: true,
      signal: release.signal,
    });
    viewport.scrollBy({ top: way, behavior: 'smooth' });
  } else {
    hold(distance, viewport, release);
  }
}
