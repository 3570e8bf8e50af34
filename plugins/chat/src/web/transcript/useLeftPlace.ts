import { useAuiState, useThreadViewportStore } from '@assistant-ui/react';
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useComposerPlace } from '../common/composerContext';
import { holdPlace, isHeld, takeHold } from '../common/holdScrollAnchor';
import { messageElement } from '../common/replyBlocks';
import { useChatWindow } from '../runtime/service/ChatWindowContext';
import { earlierMessagesOf } from '../runtime/thread/sessionExtras';
import { leaveEnd } from './scrolling';
import { type Line, lineAt, topOfLine } from './windowing/holdEye';
import { messageIdOf, messagesIn } from './windowing/messagesIn';

/** What stands in the middle of a chat's view, and how far below its top. */
export interface Place {
  messageId: string;
  line: Line | undefined;
  top: number;
  /** How much of the message is above it, for when there is no such line any more. */
  share: number;
}

function placeInView(viewport: HTMLElement): Place | undefined {
  const { top, height } = viewport.getBoundingClientRect();
  const eye = top + height / 2;
  const [message] = messagesIn(viewport, { top: eye, bottom: top + height });
  const messageId = messageIdOf(message);
  if (!message || messageId === undefined) return undefined;
  const box = message.getBoundingClientRect();
  const line = lineAt(message, box.left + 1, eye);
  const place = line?.top ?? Math.max(eye, box.top);
  return { messageId, line, top: place - top, share: (place - box.top) / box.height };
}

/** How far the view is from a place. */
function distanceTo(viewport: HTMLElement, { messageId, line, top, share }: Place): number {
  const message = messageElement(viewport, messageId);
  if (!message) return 0;
  const box = message.getBoundingClientRect();
  const place = (line && topOfLine(message, line)) ?? box.top + share * box.height;
  return place - viewport.getBoundingClientRect().top - top;
}

function bringBack(viewport: HTMLElement, place: Place): void {
  // Somebody has opened the chat for another place in it.
  if (isHeld(viewport)) return;
  holdPlace(viewport, takeHold(viewport, window), () => distanceTo(viewport, place));
  // The kit would bring the end into view, unless the person scrolls up from a place that it knows.
  viewport.dispatchEvent(new Event('scroll'));
  leaveEnd(viewport);
}

/**
 * A chat that another tab has covered, or whose view was let go of, comes back where the person was in it. Answers whether
 * a new view does.
 */
export function useLeftPlace(ref: RefObject<HTMLElement | null>): boolean {
  const { chatId } = useComposerPlace();
  const places = useChatWindow()?.places;
  const store = useThreadViewportStore();
  const [left] = useState(() => (chatId === null ? undefined : places?.recall(chatId)));
  const isBack = useRef(false);
  const isThere = useAuiState(
    ({ thread }) =>
      left !== undefined &&
      (isBack.current ||
        [thread.messages, earlierMessagesOf(thread)].some((all) => all.some(({ id }) => id === left.messageId))),
  );
  useLayoutEffect(() => {
    const viewport = ref.current;
    if (!left || !isThere || !viewport || isBack.current) return;
    isBack.current = true;
    bringBack(viewport, left);
  }, [ref, left, isThere]);

  useEffect(() => {
    const viewport = ref.current;
    if (!viewport || chatId === null) return undefined;
    const keep = () => {
      // It may be heard late, when another tab covers the chat.
      if (viewport.clientHeight === 0) return;
      places?.keep(chatId, store.getState().isAtBottom ? undefined : placeInView(viewport));
    };
    viewport.addEventListener('scrollend', keep, { passive: true });
    // For the kit a view without a height is at its end.
    let isCovered = false;
    const resizes = new ResizeObserver(() => {
      const place = isCovered ? places?.recall(chatId) : undefined;
      isCovered = viewport.clientHeight === 0;
      if (place && !isCovered) bringBack(viewport, place);
    });
    resizes.observe(viewport);
    return () => {
      resizes.disconnect();
      viewport.removeEventListener('scrollend', keep);
    };
  }, [ref, store, chatId, places]);
  return isThere;
}
