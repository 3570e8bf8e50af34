import { holdPlace, takeHold } from '../common/holdScrollAnchor';
import { messageElement } from '../common/replyBlocks';
import { scrollBehaviorFor } from './scrolling';

/** As far from the upper edge as the chat's first message. */
export const TOP_MARGIN = 16;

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
    viewport.addEventListener('scrollend', () => holdPlace(viewport, release, distance), {
      once: true,
      signal: release.signal,
    });
    viewport.scrollBy({ top: way, behavior: 'smooth' });
  } else {
    holdPlace(viewport, release, distance);
  }
}
