/*
 * Frames the shared message list in a scroll viewport of its own, with no way to write in it. The
 * caller owns the viewport through `viewportRef`, and the tab index of -1 lets code focus it while
 * the Tab key passes it by.
 */
import { ThreadPrimitive } from '@assistant-ui/react';
import type { CSSProperties, Ref } from 'react';
import { EndThroughZoom, SelectionHold } from './scrolling';
import { ThreadMessages } from './ThreadMessages';
import { TopFade } from './TopFade';

/**
 * The column below adds 2rem for its two 1rem paddings, so text gets at most 48rem. The cast is
 * needed because `CSSProperties` knows no custom properties.
 */
const LAYOUT = { '--thread-max-width': '48rem' } as CSSProperties;

/** A transcript without a composer. Whoever has the keyboard in its viewport turns the pages with it. */
export const ReadonlyThread = ({ viewportRef }: { viewportRef: Ref<HTMLDivElement> }) => (
  <ThreadPrimitive.Root
    data-qa-id="vorn-readonly-thread"
    style={LAYOUT}
    className="chat-text @container relative flex h-full flex-col"
  >
    <ThreadPrimitive.Viewport
      ref={viewportRef}
      tabIndex={-1}
      data-slot="aui_readonly-thread-viewport"
      className="relative min-h-0 flex-1 overflow-x-hidden overflow-y-auto outline-none [scrollbar-gutter:stable_both-edges]"
    >
      <SelectionHold />
      <EndThroughZoom />
      <TopFade />
      <div className="mx-auto w-full max-w-[calc(var(--thread-max-width)+2rem)] px-4 pt-4">
        <div data-slot="aui_message-group" className="flex flex-col gap-4 empty:hidden">
          <ThreadMessages />
        </div>
      </div>
    </ThreadPrimitive.Viewport>
  </ThreadPrimitive.Root>
);
