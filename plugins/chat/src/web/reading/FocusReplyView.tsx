/*
 * Draws an assistant message for reading: its text parts as markdown, and its work either in full
 * or as one summary line. Whether the turn still goes on decides the grouping, what the work group
 * shows and how the reading surface is told to behave. The same flag drives an effect that reports
 * the end of the turn to the reading service.
 */
import { MessagePrimitive, useAuiState } from '@assistant-ui/react';
import { useReadingContext } from '@vorn/ui/reading';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { groupTurnWork } from '../parts/activity/groupMessageParts';
import { isBlank, isToolCall, type Part } from '../parts/activity/messageParts';
import { pluralize } from '../../shared/text';
import { ChatMarkdownText } from '../parts/code/ChatMarkdownText';
import { turnTimingText } from '../parts/turn/TurnWorkCollapsible';
import { useIsTurnWorking } from '../parts/turn/useIsTurnWorking';
import { useTurnTiming } from '../parts/turn/useTurnTiming';
import { ReplyReadingSurface } from './ReplyReadingSurface';

interface PartInfo {
  part: { type: string; indices?: readonly number[] };
  children: ReactNode;
}

/** The words of a reply. Of the work that led to them one line is left once the turn has ended. */
export function FocusReplyView() {
  const messageId = useAuiState(({ message }) => message.id);
  const parts = useAuiState(({ message }) => message.parts);
  const isWorking = useIsTurnWorking();
  useTellWhenFinished(isWorking);
  // The same groups as in the transcript, so that the last words stay the same element when the turn ends.
  const groupBy = useMemo(() => groupTurnWork(parts, isWorking), [parts, isWorking]);

  const renderPart = ({ part, children }: PartInfo) => {
    if (part.type === 'group-turn-work') {
      // During the turn the group is transparent and its children pass through this same function,
      // so text between tool calls is readable until the turn ends.
      return isWorking ? <>{children}</> : <FocusTurnWorkSummary indices={part.indices ?? []} />;
    }
    // Other groups are dropped together with their children; this test must follow the one for
    // turn work, whose type has the same prefix.
    if (part.type.startsWith('group-')) return <></>;
    // Parts that are not text, and blank text, draw nothing, which lets the wrapper hide itself
    // when it is empty.
    return part.type === 'text' && !isBlank((part as Part & { type: 'text' }).text) ? (
      <ReplyReadingSurface isWorking={isWorking}>
        <ChatMarkdownText />
      </ReplyReadingSurface>
    ) : (
      <></>
    );
  };

  return (
    <div data-qa-id="chat-focus-reply" data-role="assistant" data-message-id={messageId} className="empty:hidden">
      <MessagePrimitive.GroupedParts groupBy={groupBy} indicator="never">
        {renderPart}
      </MessagePrimitive.GroupedParts>
    </div>
  );
}

function useTellWhenFinished(isWorking: boolean): void {
  const reports = useReadingContext()?.reading.reports;
  const wasWorking = useRef(isWorking);
  // Only a change from working to finished is reported. A reply that had already ended when it was
  // mounted says nothing, and the ref is updated after the check so that the earlier value can be
  // compared.
  useEffect(() => {
    if (wasWorking.current && !isWorking) reports?.noteReplyFinished();
    wasWorking.current = isWorking;
  }, [isWorking, reports]);
}

function FocusTurnWorkSummary({ indices }: { indices: readonly number[] }) {
  const timing = useTurnTiming();
  // The time is read once at mount and kept, so later renders of the line use the same moment.
  const [now] = useState(Date.now);
  // The group's indices may also point at text, so only tool calls are counted: two calls with a
  // sentence between them give 2.
  const steps = useAuiState(({ message }) => indices.filter((index) => isToolCall(message.parts[index])).length);
  // A turn without tool calls shows its timing alone, without a count of zero.
  const hidden = steps > 0 ? `${pluralize(steps, 'tool step')} hidden · ` : '';
  return (
    <div
      aria-hidden
      data-qa-id="chat-focus-turn-work"
      className="mb-(--focus-block-gap) opacity-(--focus-aside-opacity) flex items-center gap-3 text-xs text-muted-foreground before:h-px before:flex-1 before:bg-border-subtle after:h-px after:flex-1 after:bg-border-subtle"
    >
      {hidden}
      {turnTimingText(timing, false, now)}
    </div>
  );
}
