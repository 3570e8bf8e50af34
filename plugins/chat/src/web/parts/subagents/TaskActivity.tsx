/*
 * Draws the row of a task given to a subagent, with its status, type and title and, where
 * possible, buttons to open and to stop its session. Activity from the provider comes first; what
 * it lacks is filled in from the call's arguments and the server's metadata, so the row can be
 * drawn without any activity. A request to reveal the call scrolls the row into view and is then
 * cleared.
 */
import { isRecord } from '@vorn/kernel';
import type { ToolCall } from '@vorn/plugin-chat/contracts';
import { focusRing, mergeClasses, Spinner } from '@vorn/ui';
import { CircleStop } from 'lucide-react';
import { useEffect, useId, useRef } from 'react';
import { TooltipIconButton } from '../../common/TooltipIconButton';
import { useSubagentPaneOpener } from '../usePaneOpeners';
import { useServerMessageParts } from '../activity-view/useMessageWork';
import type { PartStatus } from '../activity/messageParts';
import { asText, inOneLine, truncateText } from '../../../shared/text';
import { serverMetadataText } from '../tools/serverParts';
import { isTaskError, toolResultOutput } from '../tools/terminalResults';
import { RowLine, ToolRowLabel, toolRowClass } from '../tools/ToolRow';
import { ToolStatusIcon } from '../tools/ToolStatusIcon';
import { useIsDelegationRowHidden } from './DelegationGroup';
import { isSubagentActive, type SubagentStatus, subagentStatus, subagentTypeLabel } from './subagentActivity';
import { useSubagentActivity } from './SubagentActivityProvider';
import { revealRequest, useRevealRequest } from './toolCallReveal';

/**
 * Failed and cancelled share a type and differ only in the reason.
 */
const SHOWN_STATUS: Record<SubagentStatus, { type: string; reason?: string }> = {
  working: { type: 'running' },
  waiting: { type: 'requires-action' },
  done: { type: 'complete' },
  failed: { type: 'incomplete', reason: 'error' },
  cancelled: { type: 'incomplete', reason: 'cancelled' },
};

/** Folded groups above the row are still opening when it is first asked for. */
const SCROLL_AGAIN_MS = 250;

/**
 * Scrolls in the next frame and once more after 250 ms, which corrects the position if the row has
 * moved in between. Only then is the request cleared.
 */
function useRevealedRow(toolCallId: string) {
  const row = useRef<HTMLDivElement>(null);
  const request = useRevealRequest([toolCallId]);
  useEffect(() => {
    if (!request) return undefined;
    const scroll = () => row.current?.scrollIntoView({ block: 'center', behavior: 'smooth' });
    const frame = requestAnimationFrame(scroll);
    const timer = setTimeout(() => {
      scroll();
      // Clears only the request that this timer was started for; one made during the wait is left
      // in place.
      revealRequest.set((now) => (now === request ? undefined : now));
    }, SCROLL_AGAIN_MS);
    // Cancels both steps when the request changes or the row goes away, so no scroll or clearing
    // happens on behalf of an old request.
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, [request]);
  return row;
}

/** A task that a subagent works on. */
export function TaskActivity(call: ToolCall) {
  // The check is kept apart from TaskRow, so a hidden task runs none of that component's hooks.
  // Its reveal effect starts when the group has expanded and the row is mounted.
  return useIsDelegationRowHidden(call.toolCallId) ? null : <TaskRow {...call} />;
}

function TaskRow({ toolCallId, args, status: callStatus, result }: ToolCall) {
  const serverParts = useServerMessageParts();
  const { activityByToolCallId, stoppingIds, stopSubagent } = useSubagentActivity();
  const openPane = useSubagentPaneOpener();
  const row = useRevealedRow(toolCallId);
  // The button's aria-label takes the place of its content for assistive technology, so the status
  // is tied back in as its description.
  const statusId = useId();
  const activity = activityByToolCallId.get(toolCallId);
  const input = isRecord(args) ? args : {};
  // Uses || and not ??, so that an empty id also moves on to the next source. The metadata is
  // searched under both spellings of the key.
  const childId =
    activity?.childSessionId ||
    serverMetadataText(serverParts, toolCallId, 'sessionId') ||
    serverMetadataText(serverParts, toolCallId, 'sessionID');
  const status = subagentStatus(activity?.status, callStatus as PartStatus, isTaskError(toolResultOutput(result)));
  const isActive = isSubagentActive(status);
  // A task with neither an activity title nor a description is shown as "Delegated task".
  const title = activity?.title || truncateText(inOneLine(input.description), 72) || 'Delegated task';
  const type = activity?.typeLabel ?? subagentTypeLabel(asText(input.subagent_type));
  // Without a session id there is nothing to abort, so an active task whose id is not known yet
  // has no stop button.
  const canStop = isActive && childId !== '';
  const isStopping = stoppingIds.has(childId);

  // Built once, because the same content goes into a button when the session can be opened and
  // into a plain div when it cannot.
  const label = (
    <>
      <span id={statusId} className="contents">
        <ToolStatusIcon status={SHOWN_STATUS[status]} />
      </span>
      <ToolRowLabel
        verbs={{ live: type, done: type }}
        object={title}
        status={SHOWN_STATUS[status]}
        isShimmering={status === 'working'}
      />
      {status === 'waiting' && <span className="flex-none text-warning">Needs input</span>}
      {canStop && <RowLine />}
    </>
  );
  return (
    <div
      ref={row}
      role="listitem"
      data-qa-id={`vorn-delegation-${toolCallId}`}
      data-status={status}
      className="flex items-center gap-2"
    >
      {childId && openPane ? (
        <button
          type="button"
          aria-label={`Open subagent: ${title}`}
          aria-describedby={statusId}
          className={mergeClasses(toolRowClass, 'min-w-0 flex-1 rounded-sm border border-transparent', focusRing)}
          onClick={() => openPane(childId, title)}
        >
          {label}
        </button>
      ) : (
        <div className={mergeClasses(toolRowClass, 'min-w-0 flex-1')}>{label}</div>
      )}
      {canStop && (
        <TooltipIconButton
          tooltip={`Stop subagent: ${title}`}
          disabled={isStopping}
          className="size-6 text-muted-foreground"
          onClick={() =>
            void stopSubagent({
              childSessionId: childId,
              ...(activity?.directory !== undefined && { directory: activity.directory }),
            })
          }
        >
          {isStopping ? <Spinner /> : <CircleStop />}
        </TooltipIconButton>
      )}
    </div>
  );
}
