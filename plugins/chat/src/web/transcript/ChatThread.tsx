import { ThreadPrimitive, useAuiState } from '@assistant-ui/react';
import { toastFloorAttribute } from '@vorn/plugin-shell/contracts';
import { type CSSProperties, type RefObject, startTransition, useLayoutEffect, useRef, useState } from 'react';
import { ComposerFooter } from '../composer/footer/ComposerFooter';
import { ComposerShell } from '../composer/ComposerShell';
import { ComposerHeader } from '../composer/shelves/ComposerHeader';
import { SubagentsPanel } from '../composer/shelves/SubagentsPanel';
import { TaskListPanel } from '../composer/shelves/TaskListPanel';
import { usePlanFollowup } from '../parts/plans/usePlanApproval';
import { useChatInteractions } from '../pending/ChatInteractionsProvider';
import { PendingRequestSlot } from '../requests/PendingRequestSlot';
import { ChatReading } from '../reading/ChatReading';
import { ThreadSaved } from '../saved/ThreadSaved';
import { useExcerptPasteTracking } from '../saved/useExcerptPasteTracking';
import { copyInBlack } from './copyInBlack';
import { ConversationMapRail } from './map/ConversationMapRail';
import { useLeftPlace } from './useLeftPlace';
import {
  EndThroughZoom,
  ReaderPlace,
  scrollBehind,
  ScrollToBottomButton,
  SelectionHold,
  SendScrollController,
} from './scrolling';
import { ThreadMessages } from './ThreadMessages';
import { TopFade } from './TopFade';

const LAYOUT = {
  // Of the thread as a container: whatever depends on it follows its height by itself.
  '--thread-height': '100cqh',
  '--thread-max-width': '48rem',
  '--composer-radius': '1rem',
  '--composer-padding': '8px',
  '--composer-bg': 'var(--pane-raised)',
} as CSSProperties;

const columnClass =
  'mx-auto w-full max-w-[calc(var(--thread-max-width)+2*var(--thread-side-padding,1rem))] px-(--thread-side-padding,1rem)';

interface Size {
  width: number;
  height: number;
  /** What scroll bars take of the width. */
  scrollBars: number;
}

/**
 * Hears the size of an element before it is painted and whenever it changes, without drawing anything again. To ask the
 * elements themselves would lay out the page for each.
 */
function useMeasured(element: RefObject<HTMLElement | null>, apply: (size: Size) => void): void {
  const latest = useRef(apply);
  latest.current = apply;
  useLayoutEffect(() => {
    if (!element.current) return undefined;
    const observer = new ResizeObserver(([entry]) => {
      const [box] = entry?.borderBoxSize ?? [];
      if (!entry || !box) return;
      const { inlineSize: width, blockSize: height } = box;
      latest.current({ width, height, scrollBars: width - entry.contentRect.width });
    });
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [element]);
}

/** The same element for what is drawn with it. That comes in a step of its own, or the chat would be drawn twice at once. */
function useDrawnElement(ref: RefObject<HTMLElement | null>): HTMLElement | null {
  const [element, setElement] = useState<HTMLElement | null>(null);
  useLayoutEffect(() => startTransition(() => setElement(ref.current)), [ref]);
  return element;
}

/** A card that asks something leaves less room, and is read together with the last words above it. */
function SpaceAboveDock() {
  const { permissions, questions } = useChatInteractions();
  // Of several chats above one another each still shows what was said last.
  const height = permissions.length + questions.length > 0 ? 'h-4' : 'h-16';
  return <div aria-hidden className={`max-h-[calc((var(--thread-height)-200px)/6)] ${height}`} />;
}

/** The same elements each time: what does not follow the thread itself is not drawn again with it. */
const TRANSCRIPT_SCROLLING = (
  <>
    <SendScrollController />
    <ReaderPlace />
    <EndThroughZoom />
    <SelectionHold />
    <TopFade />
  </>
);
const MESSAGES = <ThreadMessages />;
const SHELVES = <ComposerHeader />;

/** Whoever does not see the reply, or the plan, hears that it is there. */
function TurnEnd() {
  const isRunning = useAuiState(({ thread }) => thread.isRunning);
  const hasPlan = usePlanFollowup() !== undefined;
  const [hasRun, setHasRun] = useState(isRunning);
  if (isRunning && !hasRun) setHasRun(true);
  // What still stands there when the chat is shown again would be said again.
  useLayoutEffect(() => () => setHasRun(false), []);
  return (
    <span aria-live="polite" className="sr-only select-none">
      {hasPlan && 'The agent has written a plan and waits for your approval.'}
      {hasRun && !isRunning && 'The agent has finished.'}
    </span>
  );
}

const COMPOSER = (
  <>
    <TaskListPanel />
    <TurnEnd />
    <PendingRequestSlot>
      <ComposerShell />
    </PendingRequestSlot>
    <ComposerFooter />
  </>
);

/** A chat: its transcript, and laid over its end the composer, or what the agent asks. */
export function ChatThread() {
  const isDraft = useAuiState(
    ({ thread, threadListItem }) => thread.messages.length === 0 && threadListItem.status === 'new',
  );
  const hasMessages = useAuiState(({ thread }) => thread.messages.length > 0);
  const root = useRef<HTMLDivElement>(null);
  const viewport = useRef<HTMLDivElement>(null);
  const column = useRef<HTMLDivElement>(null);
  const dock = useRef<HTMLDivElement>(null);
  const behindDock = useRef<HTMLDivElement>(null);
  const toastSlot = useRef<HTMLDivElement>(null);
  const drawnViewport = useDrawnElement(viewport);
  const drawnColumn = useDrawnElement(column);
  const drawnToastSlot = useDrawnElement(toastSlot);
  const isBack = useLeftPlace(viewport);
  const trackExcerptPaste = useExcerptPasteTracking();
  useMeasured(dock, ({ height }) => {
    // What is brought into view must not stand behind the composer.
    viewport.current?.style.setProperty('scroll-padding-bottom', `${Math.round(height)}px`);
    behindDock.current?.style.setProperty('height', `${Math.round(height)}px`);
  });
  useMeasured(viewport, ({ scrollBars }) => {
    // The view keeps room for a scroll bar on both sides; the words stand where they would without.
    const gutter = Math.round(scrollBars) / 2;
    root.current?.style.setProperty('--transcript-scrollbar-gutter', `${gutter}px`);
    root.current?.style.setProperty('--thread-side-padding', `${Math.max(4, 16 - gutter)}px`);
  });

  return (
    <ThreadPrimitive.Root
      ref={root}
      data-slot="aui_thread-root"
      data-qa-id="vorn-chat-thread"
      onPasteCapture={trackExcerptPaste}
      data-draft={isDraft || undefined}
      style={LAYOUT}
      className="chat-text relative [container-type:size] flex h-full flex-col"
    >
      {!isDraft && <ConversationMapRail viewport={drawnViewport} />}
      <ThreadPrimitive.Viewport
        ref={viewport}
        data-slot="aui_thread-viewport"
        scrollToBottomOnRunStart={false}
        scrollToBottomOnThreadSwitch={!isBack}
        // Whoever clicks into the transcript turns its pages with the keyboard, and writes in the composer.
        tabIndex={-1}
        data-beside-field
        onCopyCapture={copyInBlack}
        className="relative min-h-0 flex-1 overflow-x-hidden overflow-y-auto outline-none [scrollbar-gutter:stable_both-edges]"
      >
        {TRANSCRIPT_SCROLLING}
        <div ref={column} data-slot="aui_thread-column" className={`${columnClass} relative pt-4`}>
          <ThreadSaved viewport={drawnViewport} column={drawnColumn} toastSlot={drawnToastSlot}>
            <div data-slot="aui_message-group" className="flex flex-col gap-4 empty:hidden">
              {MESSAGES}
            </div>
          </ThreadSaved>
          {hasMessages && <SpaceAboveDock />}
          <div ref={behindDock} aria-hidden />
          <ChatReading column={drawnColumn} />
        </div>
      </ThreadPrimitive.Viewport>
      <div
        ref={dock}
        className="pointer-events-none absolute inset-x-(--transcript-scrollbar-gutter) bottom-0 z-2"
        onWheel={(event) => scrollBehind(event, viewport.current)}
      >
        <div className={`${columnClass} relative`}>
          <div
            ref={toastSlot}
            data-qa-id="chat-toast-slot"
            className="peer absolute inset-x-0 -top-13 flex justify-center empty:hidden"
          />
          <div className="absolute inset-x-0 -top-12 flex justify-center peer-not-empty:hidden">
            <ScrollToBottomButton />
          </div>
          <div
            data-qa-id="vorn-composer-dock"
            {...{ [toastFloorAttribute]: '' }}
            className="on-tint pointer-events-auto flex max-h-(--thread-height) flex-col justify-end bg-background pb-1.5 has-data-[slot=composer-shelf]:[--shelves:2.5rem]"
          >
            {SHELVES}
            <SubagentsPanel viewport={drawnViewport} />
            {COMPOSER}
          </div>
        </div>
      </div>
    </ThreadPrimitive.Root>
  );
}
