/*
 * Draws one reply of the agent: its parts in their groups, and around them the turn's header,
 * notes, errors and the action bar. AssistantMessageContent reads the message from the state of
 * assistant-ui and makes a function that gives each part its path of groups; GroupedParts calls
 * the renderer for the groups and for single parts, and the latter end in MessagePart. Whether the
 * turn is still working runs through all of it: it changes the grouping, shows the header and the
 * indicator, and decides whether the work counts as folded. A context tells the parts inside the
 * turn's work where they stand.
 */
import { isRecord } from '@vorn/kernel';
import { MessagePrimitive, useAuiState } from '@assistant-ui/react';
import { mergeClasses } from '@vorn/ui';
import { memo, type ReactNode, useMemo, useState } from 'react';
import { AssistantActionBar, MessageBranchPicker } from '../actions/actionBars';
import { MessageErrorRow } from '../actions/MessageErrors';
import { useIsAfterPendingEdit } from '../actions/PendingEdit';
import { useChatInteractions } from '../pending/ChatInteractionsProvider';
import { MessageRoot } from '../common/MessageRoot';
import { ActivityGroup } from '../parts/activity-view/ActivityGroup';
import { ActivitySubgroup } from '../parts/activity-view/ActivitySubgroup';
import { CollapsibleScope } from '../parts/activity-view/collapsibleMemory';
import { useServerMessageParts } from '../parts/activity-view/useMessageWork';
import { groupTurnWork } from '../parts/activity/groupMessageParts';
import { areSameIndices } from '../parts/activity/isSameWork';
import { parseGroupKey } from '../parts/activity/kinds';
import { isBlank, isCancelledStatus, isOpen, isToolCall, type Part } from '../parts/activity/messageParts';
import { ChatMarkdownText } from '../parts/code/ChatMarkdownText';
import { AssistantImage, SavedTurnImages, ToolImages } from '../parts/images/messageImages';
import { InsideTurnWorkContext, useIsInsideTurnWork } from '../parts/media/insideTurnWork';
import { TurnWorkMedia } from '../parts/media/TurnWorkMedia';
import { ZudovuzToolSignInGate } from '../parts/sign-in/ZudovuzToolSignInGate';
import { DelegationGroup } from '../parts/subagents/DelegationGroup';
import { useSubagentActivity } from '../parts/subagents/SubagentActivityProvider';
import { DataPartBadge } from '../parts/tools/DataPartBadge';
import { ToolCallView } from '../parts/tools/ToolCallView';
import { ReplyReadingSurface } from '../reading/ReplyReadingSurface';
import { TurnHeader } from '../parts/turn/TurnHeader';
import { TurnStoppedNote, TurnWorkCollapsible } from '../parts/turn/TurnWorkCollapsible';
import { useIsTurnWorking } from '../parts/turn/useIsTurnWorking';
import { useTurnTiming } from '../parts/turn/useTurnTiming';
import { ReplyNotes } from './ReplyNotes';
import { TIME_LINE_ROOM, useStillWords } from './useStillWords';
import { TurnWorkingHeader, WorkingIndicator } from './WorkingIndicator';

/**
 * Blank text and reasoning do not count, and data parts never do; a call or an image always does.
 */
const isVisible = (part: Part) =>
  part.type === 'text' || part.type === 'reasoning' ? !isBlank(part.text) : part.type !== 'data';

/**
 * A part without a status is not in flight. Text is left out here because isStreamingText judges
 * it by the server's own start and end times.
 */
const isInFlight = (part: Part) =>
  (isToolCall(part) || part.type === 'reasoning') && part.status !== undefined && isOpen(part.status);

/** A text of the server that has begun and not ended. */
const isStreamingText = (part: unknown) =>
  isRecord(part) &&
  part.type === 'text' &&
  part.synthetic !== true &&
  isRecord(part.time) &&
  typeof part.time.start === 'number' &&
  part.time.end === undefined;

/**
 * The parts are those of the message as it is drawn. The server's parts, which BetweenSteps needs
 * as well, come from a hook.
 */
interface WorkingStateProps {
  parts: readonly Part[];
}

/** Between two steps there is nothing to see but this. */
function BetweenSteps({ parts }: WorkingStateProps) {
  const { permissions, questions } = useChatInteractions();
  const serverParts = useServerMessageParts();
  const { hasActiveSubagents } = useSubagentActivity();
  // While the person has to answer, the agent is not the one at work, so a single open permission
  // or question is enough to turn the indicator off.
  const isWaitedFor = permissions.length + questions.length > 0;
  const isStreaming = serverParts?.some(isStreamingText) ?? false;
  const last = parts.at(-1);
  // Only the last part decides. As soon as anything follows the progress part, the files are taken
  // as kept and an open call counts as a step again.
  const isPreparing = last?.type === 'data' && last.name === 'vazureza-snapshot-progress';
  // A call that is shown already waits until the files are kept.
  const isInStep = !isPreparing && parts.some(isInFlight);
  return (
    <WorkingIndicator
      isActive={!isWaitedFor && !isStreaming && !hasActiveSubagents && !isInStep}
      isPreparing={isPreparing}
      isOverlay={parts.some(isVisible)}
    />
  );
}

/** The turn's work that stands in no other group. */
const LONE_WORK = 'group-lone-work';

/**
 * Gives loose parts of the turn's work a group of their own. The path ['group-turn-work'] becomes
 * ['group-turn-work', 'group-lone-work'], while a longer path, which already names an inner group,
 * stays as it is. LoneWork can then spare neighbours that did not change.
 */
function groupForDrawing(parts: readonly Part[], isWorking: boolean) {
  const pathOf = groupTurnWork(parts, isWorking);
  return (part: Part) => {
    const path = pathOf(part);
    return path.length === 1 && path[0] === 'group-turn-work' ? ([...path, LONE_WORK] as const) : path;
  };
}

/**
 * The children take no part in the comparison of LoneWork. With equal indices and an equal
 * isWorking, new children are dropped, so what is inside has to follow its own changes through
 * state or context.
 */
interface LoneWorkProps {
  indices: readonly number[];
  isWorking: boolean;
  children: ReactNode;
}

/** A long turn has hundreds of texts, and each draws itself anew when it changes. */
const LoneWork = memo(
  ({ children }: LoneWorkProps) => children,
  (one, other) => one.isWorking === other.isWorking && areSameIndices(one.indices, other.indices),
);

/**
 * Only groups bring indices; for a single part the renderer falls back to an empty list.
 */
interface PartInfo {
  part: { type: string; indices?: readonly number[] };
  children: ReactNode;
}

interface TurnState {
  timing: ReturnType<typeof useTurnTiming>;
  isWorking: boolean;
  isCancelled: boolean;
}

/**
 * Draws the parts and groups of a reply. Each group keeps the function with which it was drawn last, and a long turn has
 * hundreds: so it must hold no list of parts, as one that is made within the component would.
 */
const partRenderer = ({ timing, isWorking, isCancelled }: TurnState) =>
  function renderPart({ part, children }: PartInfo) {
    const { type, indices = [] } = part;
    // The media stand beside the collapsible and not in it, so folding the work does not hide
    // them. The context around the children tells MessagePart to leave its own images out.
    if (type === 'group-turn-work') {
      return (
        <>
          <TurnWorkCollapsible {...{ timing, isWorking, indices }} isInterrupted={isCancelled}>
            <InsideTurnWorkContext value>{children}</InsideTurnWorkContext>
          </TurnWorkCollapsible>
          <TurnWorkMedia indices={indices} />
        </>
      );
    }
    if (type === LONE_WORK) {
      return (
        <LoneWork indices={indices} isWorking={isWorking}>
          {children}
        </LoneWork>
      );
    }
    // The rest of this key differs from group to group, so only its beginning is compared.
    if (type.startsWith('group-delegation-')) return <DelegationGroup indices={indices}>{children}</DelegationGroup>;
    if (type === 'group-activity') {
      return <ActivityGroup indices={indices}>{children}</ActivityGroup>;
    }
    // Reached only when none of the fixed keys above has matched. A type that is no key of an
    // activity kind gives nothing here and goes on as a single part.
    const kind = parseGroupKey(type);
    if (kind) {
      return (
        <ActivitySubgroup kind={kind} indices={indices}>
          {children}
        </ActivitySubgroup>
      );
    }
    return <MessagePart part={part as Part} isWorking={isWorking} />;
  };

export function AssistantMessageContent() {
  const parts = useAuiState(({ message }) => message.parts);
  const messageId = useAuiState(({ message }) => message.id);
  const isCancelled = useAuiState(({ message }) => isCancelledStatus(message.status));
  const isWorking = useIsTurnWorking();
  // Keeps the value of the first render. A reply that was mounted while the agent worked stays new
  // after its end, and one that was finished when it was mounted never becomes so.
  const [isNew] = useState(isWorking);
  const timing = useTurnTiming();
  const isGoing = useIsAfterPendingEdit();

  // The grouping looks at all parts, so it is made anew only when they or the working state
  // change, and not at every render.
  const groupBy = useMemo(() => groupForDrawing(parts, isWorking), [isWorking, parts]);
  // The first entry of a path is its outermost group. A finished reply of plain text has no such
  // group; if it was cancelled, TurnStoppedNote says so, as no collapsible is there to do it.
  const hasFoldedWork = !isWorking && parts.some((part) => groupBy(part)[0] === 'group-turn-work');

  const hasTimeLine = isWorking || hasFoldedWork;
  const root = useStillWords(hasTimeLine);

  return (
    <MessageRoot
      ref={root}
      data-slot="aui_assistant-message-root"
      data-role="assistant"
      className={mergeClasses(
        'transition-[margin] duration-150 motion-reduce:transition-none',
        hasTimeLine && TIME_LINE_ROOM,
        isNew && 'reply-arrives',
        isGoing && 'pointer-events-none opacity-50',
      )}
    >
      <CollapsibleScope scope={messageId}>
        <div data-slot="aui_assistant-message-content" className="relative flex flex-col">
          {isWorking && (
            <TurnHeader>
              <TurnWorkingHeader />
            </TurnHeader>
          )}
          <MessagePrimitive.GroupedParts groupBy={groupBy} indicator="never">
            {partRenderer({ timing, isWorking, isCancelled })}
          </MessagePrimitive.GroupedParts>
          <SavedTurnImages />
          {isCancelled && !isWorking && !hasFoldedWork && <TurnStoppedNote timing={timing} />}
          <ReplyNotes />
          {isWorking && (
            <div className="relative">
              <BetweenSteps parts={parts} />
            </div>
          )}
          <MessageErrorRow />
        </div>
        <div data-slot="aui_assistant-message-footer" className="flex min-h-7.5 items-center">
          <MessageBranchPicker />
          <AssistantActionBar isWorking={isWorking} />
        </div>
      </CollapsibleScope>
    </MessageRoot>
  );
}

function MessagePart({ part, isWorking }: { part: Part; isWorking: boolean }) {
  const isInsideWork = useIsInsideTurnWork();
  switch (part.type) {
    case 'text':
      // Blank text gets no reading surface either, so it leaves no empty block between the others.
      return isBlank(part.text) ? (
        <></>
      ) : (
        <ReplyReadingSurface isWorking={isWorking}>
          <ChatMarkdownText />
        </ReplyReadingSurface>
      );
    case 'reasoning':
      return <ChatMarkdownText />;
    case 'tool-call':
      // Images of a call inside the turn's work are left out, since renderPart puts TurnWorkMedia
      // with the same indices outside the fold.
      return (
        <ZudovuzToolSignInGate part={part}>
          <ToolCallView part={part} />
          {!isInsideWork && <ToolImages toolCallId={part.toolCallId} />}
        </ZudovuzToolSignInGate>
      );
    case 'image':
      return isInsideWork ? <></> : <AssistantImage {...part} />;
    case 'data':
      return <DataPartBadge name={part.name} data={part.data} />;
    default:
      return <></>;
  }
}
