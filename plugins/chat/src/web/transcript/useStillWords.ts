import { useThreadViewportStore } from '@assistant-ui/react';
import { type RefObject, useLayoutEffect, useRef } from 'react';

/** For the line with the turn's time, above a reply. */
export const TIME_LINE_ROOM = 'mt-8.75';

/**
 * A reply without work to fold has no such line once it has ended. Whoever has scrolled up and reads it reads on where
 * they were, and what stands above it moves instead. Answers the ref of the reply.
 */
export function useStillWords(hasTimeLine: boolean): RefObject<HTMLDivElement | null> {
  const root = useRef<HTMLDivElement>(null);
  const store = useThreadViewportStore({ optional: true });
  const had = useRef(hasTimeLine);
  useLayoutEffect(() => {
    const isGone = had.current && !hasTimeLine;
    had.current = hasTimeLine;
    const reply = root.current;
    const { isAtBottom = true, element } = store?.getState() ?? {};
    // Only then is anything asked that lays the page out.
    const view = isGone && !isAtBottom ? element?.viewport?.getBoundingClientRect() : undefined;
    if (!reply || !view) return undefined;
    reply.style.transition = 'none';
    reply.classList.add(TIME_LINE_ROOM);
    const { top } = reply.getBoundingClientRect();
    reply.classList.remove(TIME_LINE_ROOM);
    // The browser holds nothing in its place when margins around it change.
    const isRead = top < view.top + view.height / 2;
    if (isRead) element?.viewport?.scrollBy({ top: reply.getBoundingClientRect().top - top, behavior: 'instant' });
    const frame = requestAnimationFrame(() => reply.style.removeProperty('transition'));
    return () => cancelAnimationFrame(frame);
  }, [store, hasTimeLine]);
  return root;
}
