import { ThreadPrimitive, useAuiState } from '@assistant-ui/react';
import { toastFloorAttribute } from '@vorn/plugin-shell/contracts';
import { type CSSProperties, useCallback, useLayoutEffect, useRef, useState } from 'react';
import { ComposerFooter } from '../composer/footer/ComposerFooter';
import { ComposerShell } from '../composer/ComposerShell';
import { ComposerHeader } from '../composer/shelves/ComposerHeader';
import { SubagentsPanel } from '../composer/shelves/SubagentsPanel';
import { TaskListPanel } from '../composer/shelves/TaskListPanel';
import { useChatInteractions } from '../pending/ChatInteractionsProvider';
import { PendingRequestSlot } from '../requests/PendingRequestSlot';
import { ChatReading } from '../reading/ChatReading';
import { ThreadSaved } from '../saved/ThreadSaved';
import { useExcerptPasteTracking } from '../saved/useExcerptPasteTracking';
import { ConversationMapRail } from './map/ConversationMapRail';
import { useLeftPlace } from './useLeftPlace';
import { ReaderPlace, scrollBehind, ScrollToBottomButton, SelectionHold, SendScrollController } from './scrolling';
import { ThreadMessages } from './ThreadMessages';
import { TopFade } from './TopFade';

const LAYOUT = {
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
function useMeasured(element: HTMLElement | null, apply: (size: Size) => void): void {
  const latest = useRef(apply);
  latest.current = apply;
  useLayoutEffect(() => {
    if (!element) return undefined;
    const observer = new ResizeObserver(([entry]) => {
      const [box] = entry?.borderBoxSize ?? [];
      if (!entry || !box) return;
      const { inlineSize: width, blockSize: height } = box;
      latest.current({ width, height, scrollBars: width - entry.contentRect.width });
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, [element]);
}

/** An element that is there as long as the view. A hidden session lets go of it, and would draw the chat anew for that. */
function useElement() {
  const [element, setElement] = useState<HTMLElement | null>(null);
  const keep = useCallback((next: HTMLElement | null) => {
    if (next) setElement(next);
  }, []);
  return [element, keep] as const;
}

/** A card that asks something leaves less room, and is read together with the last words above it. */
function SpaceAboveDock({ root }: { root: HTMLElement | null }) {
  const { permissions, questions } = useChatInteractions();
  const space = useRef<HTMLDivElement>(null);
  // Of several chats above one another each still shows what was said last.
  useMeasured(root, ({ height }) => {
    space.current?.style.setProperty('max-height', `${Math.max(0, Math.round((height - 200) / 6))}px`);
  });
  return <div ref={space} aria-hidden className={permissions.length + questions.length > 0 ? 'h-4' : 'h-16'} />;
}

/** The same elements each time: what does not follow the thread itself is not drawn again with it. */
const TRANSCRIPT_SCROLLING = (
  <>
    <SendScrollController />
    <ReaderPlace />
    <SelectionHold />
    <TopFade />
  </>
);
const MESSAGES = <ThreadMessages />;
const SHELVES = <ComposerHeader />;
const COMPOSER = (
  <>
    <TaskListPanel />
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
  const [root, setRoot] = useElement();
  const [viewport, setViewport] = useElement();
  const [column, setColumn] = useElement();
  const [dock, setDock] = useElement();
  const [behindDock, setBehindDock] = useElement();
  const [toastSlot, setToastSlot] = useElement();
  const isBack = useLeftPlace(viewport);
  const trackExcerptPaste = useExcerptPasteTracking();
  const setVariable = (name: string, pixels: number) => root?.style.setProperty(name, `${pixels}px`);
  // What changes while somebody writes or resizes is no variable of the whole chat: all its messages would be styled anew.
  useMeasured(root, ({ height }) => dock?.style.setProperty('--thread-height', `${Math.round(height)}px`));
  useMeasured(dock, ({ height }) => {
    // What is brought into view must not stand behind the composer.
    viewport?.style.setProperty('scroll-padding-bottom', `${Math.round(height)}px`);
    behindDock?.style.setProperty('height', `${Math.round(height)}px`);
  });
  useMeasured(viewport, ({ scrollBars }) => {
    // The view keeps room for a scroll bar on both sides; the words stand where they would without.
    const gutter = Math.round(scrollBars) / 2;
    setVariable('--transcript-scrollbar-gutter', gutter);
    setVariable('--thread-side-padding', Math.max(4, 16 - gutter));
  });

  return (
    <ThreadPrimitive.Root
      ref={setRoot}
      data-qa-id="vorn-chat-thread"
      onPasteCapture={trackExcerptPaste}
      data-draft={isDraft || undefined}
      style={LAYOUT}
      className="chat-text @container relative flex h-full flex-col"
    >
      {!isDraft && <ConversationMapRail viewport={viewport} />}
      <ThreadPrimitive.Viewport
        ref={setViewport}
        data-slot="aui_thread-viewport"
        scrollToBottomOnRunStart={false}
        scrollToBottomOnThreadSwitch={!isBack}
        // Whoever clicks into the transcript turns its pages with the keyboard, and writes in the composer.
        tabIndex={-1}
        data-beside-field
        className="relative min-h-0 flex-1 overflow-x-hidden overflow-y-auto outline-none [scrollbar-gutter:stable_both-edges]"
      >
        {TRANSCRIPT_SCROLLING}
        <div ref={setColumn} data-slot="aui_thread-column" className={`${columnClass} relative pt-4`}>
          <ThreadSaved {...{ viewport, column, toastSlot }}>
            <div data-slot="aui_message-group" className="flex flex-col gap-4 empty:hidden">
              {MESSAGES}
            </div>
          </ThreadSaved>
          {hasMessages && <SpaceAboveDock root={root} />}
          <div ref={setBehindDock} aria-hidden />
          <ChatReading column={column} />
        </div>
      </ThreadPrimitive.Viewport>
      <div
        ref={setDock}
        className="pointer-events-none absolute inset-x-(--transcript-scrollbar-gutter) bottom-0 z-2"
        onWheel={(event) => scrollBehind(event, viewport)}
      >
        <div className={`${columnClass} relative`}>
          <div
            ref={setToastSlot}
            data-qa-id="chat-toast-slot"
            className="peer absolute inset-x-0 -top-13 flex justify-center empty:hidden"
          />
          <div className="absolute inset-x-0 -top-12 flex justify-center peer-not-empty:hidden">
            <ScrollToBottomButton />
          </div>
          <div
            data-qa-id="vorn-composer-dock"
            {...{ [toastFloorAttribute]: '' }}
            className="on-tint pointer-events-auto bg-background pb-1.5 has-data-[slot=composer-shelf]:[--shelves:2.5rem]"
          >
            {SHELVES}
            <SubagentsPanel viewport={viewport} />
            {COMPOSER}
          </div>
        </div>
      </div>
    </ThreadPrimitive.Root>
  );
}
