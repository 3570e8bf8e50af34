import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { isSameList } from '../../runtime/state/isSameList';
import { TOP_MARGIN } from '../scrollToMessage';
import { messageBefore, messageIdOf, messagesIn } from '../windowing/messagesIn';

interface TurnsInView {
  /** The turn that is being read. */
  activeId: string | undefined;
  visibleIds: readonly string[];
}

/**
 * The height of the line that is being read: below the upper edge, and further down over the last view of the chat, for
 * the last turns never reach the top.
 */
function readingLine({ scrollHeight, clientHeight, scrollTop }: HTMLElement, { top, height }: DOMRect): number {
  const remaining = scrollHeight - clientHeight - scrollTop;
  const share = clientHeight > 0 ? Math.min(1, Math.max(0, (clientHeight - remaining) / clientHeight)) : 0;
  return Math.max(top + TOP_MARGIN, top + height * share) + 1;
}

function findTurns(viewport: HTMLElement, turnOf: ReadonlyMap<string, string>): TurnsInView {
  const view = viewport.getBoundingClientRect();
  const line = readingLine(viewport, view);
  const messages = messagesIn(viewport, view);
  const turnAt = (element: Element | null | undefined) => turnOf.get(messageIdOf(element) ?? '');
  const read = messages.findLast((message) => turnAt(message) && message.getBoundingClientRect().top <= line);
  const before = messages[0] && messageBefore(messages[0]);
  return {
    activeId: turnAt(read) ?? turnAt(before) ?? turnOf.values().next().value,
    visibleIds: [...new Set(messages.flatMap((message) => turnAt(message) ?? []))],
  };
}

/** Which turns are before the reader's eyes, measured once a frame at most. */
export function useTurnsInView(viewport: HTMLElement | null, turnOf: ReadonlyMap<string, string>): TurnsInView {
  const [found, setFound] = useState<TurnsInView>({ activeId: undefined, visibleIds: [] });
  const latest = useRef(turnOf);
  latest.current = turnOf;
  const look = useCallback(() => {
    if (!viewport) return;
    const next = findTurns(viewport, latest.current);
    setFound((known) =>
      known.activeId === next.activeId && isSameList(known.visibleIds, next.visibleIds) ? known : next,
    );
  }, [viewport]);

  const isTakenBack = found.activeId !== undefined && !turnOf.has(found.activeId);
  useLayoutEffect(() => {
    // With the next frame the map would show others in its place. Within an effect React can't put messages into the page.
    if (isTakenBack) queueMicrotask(look);
  }, [isTakenBack, look]);

  useEffect(() => {
    if (!viewport) return undefined;
    let frame = 0;
    const measure = () => {
      frame = 0;
      look();
    };
    const schedule = () => {
      frame ||= requestAnimationFrame(measure);
    };
    // That event is part of a frame. Asking for one there would have the window drawn once more after it.
    const measureWithScroll = () => {
      cancelAnimationFrame(frame);
      measure();
    };
    schedule();
    const resizes = new ResizeObserver(schedule);
    resizes.observe(viewport);
    viewport.addEventListener('scroll', measureWithScroll, { passive: true });
    return () => {
      cancelAnimationFrame(frame);
      resizes.disconnect();
      viewport.removeEventListener('scroll', measureWithScroll);
    };
  }, [viewport, turnOf, look]);
  return found;
}
