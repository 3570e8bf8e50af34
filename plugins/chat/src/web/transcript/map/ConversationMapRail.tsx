/*
 * Shows a map of the chat's turns beside the transcript, once the older history is complete. The
 * thread's messages are grouped into turns, these are measured against the viewport to find the
 * ones in view, and an id picked in the map scrolls the transcript to that message.
 */
import { useAuiState } from '@assistant-ui/react';
import { useCallback, useState } from 'react';
import { earlierMessagesOf, newestMessagesOf, useOlderHistoryStatus } from '../../runtime/thread/sessionExtras';
import { scrollBehind } from '../scrolling';
import { scrollToMessage } from '../scrollToMessage';
import { ConversationMap } from './ConversationMap';
import { type ConversationTurns, createTurnList } from './mapEntries';
import { useTurnsInView } from './useTurnsInView';

/**
 * One shared object, so the selector returns the same reference on every run until the history is
 * complete.
 */
const NO_TURNS: ConversationTurns = { entries: [], turnOf: new Map() };

/** Leads through the turns of a chat, at its left edge. Where the words need that place there is none. */
export function ConversationMapRail({ viewport }: { viewport: HTMLElement | null }) {
  const isComplete = useOlderHistoryStatus() === 'complete';
  // React calls createTurnList once per mount; the function it returns remembers its last result
  // between renders.
  const [turnsOf] = useState(createTurnList);
  const { entries, turnOf } = useAuiState(({ thread }) =>
    isComplete ? turnsOf(earlierMessagesOf(thread), newestMessagesOf(thread)) : NO_TURNS,
  );
  const { activeId, visibleIds } = useTurnsInView(isComplete ? viewport : null, turnOf);
  const select = useCallback((id: string) => viewport && scrollToMessage(viewport, id), [viewport]);
  // This return must stay below the hooks, which have to run in the same order on each render.
  if (!isComplete || entries.length < 2) return null;
  return (
    <div
      data-slot="conversation-map-rail"
      className="pointer-events-none absolute inset-y-0 left-0 z-1 hidden px-2 py-10 @min-[54rem]:block"
      onWheel={(event) => scrollBehind(event, viewport)}
    >
      <ConversationMap entries={entries} activeId={activeId} visibleIds={visibleIds} onSelect={select} />
    </div>
  );
}
