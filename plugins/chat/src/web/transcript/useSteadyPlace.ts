import { useThreadViewportStore } from '@assistant-ui/react';
import { useLayoutEffect, useRef } from 'react';

interface Place {
  /** Finds what stands there again, also when it has been drawn anew. */
  find: () => Element | null;
  top: number;
}

const STEP = 40;

const topOf = (element: Element) => element.getBoundingClientRect().top;

/** What the reader sees first. Asking all messages where they are would lay out those far away. */
function placeOf(viewport: HTMLElement): Place | undefined {
  const { left, width, top, bottom } = viewport.getBoundingClientRect();
  let unpainted: Element | undefined;
  for (let y = top + STEP; y < bottom; y += STEP) {
    const element = document.elementFromPoint(left + width / 2, y);
    const message = element?.closest<HTMLElement>('[data-message-id]');
    if (message && viewport.contains(message)) {
      const selector = `[data-message-id="${CSS.escape(message.dataset.messageId ?? '')}"]`;
      return { find: () => viewport.querySelector(selector), top: topOf(message) };
    }
    unpainted ??= element?.closest('[data-slot="aui_message-group"] > *') ?? undefined;
  }
  return unpainted && { find: () => (unpainted.isConnected ? unpainted : null), top: topOf(unpainted) };
}

function returnTo(viewport: HTMLElement, place: Place | 'end'): void {
  if (place === 'end') {
    viewport.scrollTop = viewport.scrollHeight;
    return;
  }
  const { find, top } = place;
  const element = find();
  const distance = element ? topOf(element) - top : 0;
  if (Math.abs(distance) >= 1) viewport.scrollTop += distance;
}

/** Many messages may be drawn anew at once: within a frame they share what was there before. */
const places = new WeakMap<HTMLElement, { frame: unknown; place: Place | 'end' | undefined }>();

/** What the reader sees stays where it is while messages are drawn in another way. */
export function useSteadyPlace(way: boolean): void {
  const store = useThreadViewportStore({ optional: true });
  const { isAtBottom, element: { viewport = null } = {} } = store?.getState() ?? {};
  const drawn = useRef(way);
  const frame = document.timeline.currentTime;
  if (viewport && drawn.current !== way && places.get(viewport)?.frame !== frame) {
    // Who follows the answer has its end for a place. Any other would look to the chat kit as if they scrolled away.
    places.set(viewport, { frame, place: isAtBottom ? 'end' : placeOf(viewport) });
  }
  useLayoutEffect(() => {
    if (drawn.current === way) return;
    drawn.current = way;
    const { place } = (viewport && places.get(viewport)) ?? {};
    if (!viewport || !place) return;
    places.delete(viewport);
    // The chat kit scrolls too, after this and before anything is painted.
    queueMicrotask(() => returnTo(viewport, place));
  }, [way, viewport]);
}
