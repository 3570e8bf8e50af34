/*
 * Draws a window of messages around the chosen one and widens it as the reader nears either edge.
 * Messages known to the session may be absent from the live thread, so the window is computed from
 * the earlier and newest lists and then requested through showMessages. Edge watchers appear only
 * when the whole window is live, so it does not grow further while messages are still awaited.
 */
import { ThreadPrimitive, useAuiState } from '@assistant-ui/react';
import { useEffect, useRef, useState } from 'react';
import { earlierMessagesOf, newestMessagesOf, useSessionExtrasValue } from '../runtime/thread/sessionExtras';
import { FocusPromptView } from './FocusPromptView';
import { FocusReplyView } from './FocusReplyView';
import { turnsAround } from './turnsAround';

const VIEWS = { UserMessage: FocusPromptView, AssistantMessage: FocusReplyView };

/** The conversation around a message. What the reader comes near is drawn in time, so that a long chat opens at once. */
export function FocusMessages({ messageId }: { messageId: string }) {
  // These count the widening steps in each direction. A watcher's key holds the count, so repeated
  // calls from one watcher set the same next number and add one step, not several.
  const [before, setBefore] = useState(0);
  const [after, setAfter] = useState(0);
  const alive = useAuiState(({ thread }) => thread.messages);
  const earlier = useAuiState(({ thread }) => earlierMessagesOf(thread));
  const newest = useAuiState(({ thread }) => newestMessagesOf(thread));
  const showMessages = useSessionExtrasValue((extras) => extras.showMessages);
  const messages = [...earlier, ...newest];
  const { start, end, hasEarlier, hasLater } = turnsAround(messages, messageId, { before, after });
  const shown = messages.slice(start, end).map(({ id }) => id);
  // The predicate handed to showMessages reads this ref, so it answers by the window of the latest
  // render, not the one in which it was made.
  const latest = useRef(shown);
  latest.current = shown;
  const isMissing = !shown.every((id) => alive.some((message) => message.id === id));
  // The bounds are dependencies so that a window that moves while messages are still missing is
  // asked for again.
  useEffect(() => {
    if (isMissing) showMessages?.('reader', (id) => latest.current.includes(id));
  }, [isMissing, start, end, showMessages]);
  // On unmount the reader's claim is replaced by one that wants no message.
  useEffect(() => () => showMessages?.('reader', () => false), [showMessages]);

  return (
    <>
      {hasEarlier && !isMissing && <Nearby key={`before ${before}`} onNear={() => setBefore(before + 1)} />}
      <div className="flex flex-col [&>*+*]:mt-[calc(2.5*var(--focus-block-gap))]">
        {shown.map((id) => (
          <ThreadPrimitive.Unstable_MessageById key={id} messageId={id} components={VIEWS} />
        ))}
      </div>
      {hasLater && !isMissing && <Nearby key={`after ${after}`} onNear={() => setAfter(after + 1)} />}
    </>
  );
}

/** Tells when the reader comes near the end of what is drawn. */
function Nearby({ onNear }: { onNear: () => void }) {
  const element = useRef<HTMLDivElement>(null);
  const latest = useRef(onNear);
  // The observer is created once per mount, so it reaches the current callback through the ref.
  latest.current = onNear;
  // An observer reports once right after it starts. Since each step remounts the watcher, one that
  // is still near the edge fires again, and widening goes on until the edge is far enough away.
  useEffect(() => {
    if (!element.current) return undefined;
    // A busy window is told of several changes at once.
    const tell = (entries: IntersectionObserverEntry[]) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) latest.current();
    };
    const root = element.current.closest('[data-slot="focus-reader-scroller"]');
    // The margin makes an edge count as near 1500px before it scrolls into view, above as well as
    // below.
    const observer = new IntersectionObserver(tell, { root, rootMargin: '1500px 0px' });
    observer.observe(element.current);
    return () => observer.disconnect();
  }, []);
  return <div ref={element} aria-hidden />;
}
