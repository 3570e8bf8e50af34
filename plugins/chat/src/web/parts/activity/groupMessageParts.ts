import { type GroupKey, groupKeyOfTool } from './kinds';
import { isBlank, isToolCall, type Part } from './messageParts';
import {
  isActivityPart,
  isCompleteHtmlPage,
  isHiddenPart,
  isInlineMedia,
  isSkippablePart,
  isStandaloneToolCall,
  isTaskCall,
  isVisibleWork,
} from './partClasses';

/** The groups that a part stands in, the outermost first. Neighbours with the same first group share it. */
type GroupPath = readonly GroupKey[];
type GroupBy = (part: Part) => GroupPath;

const ACTIVITY: GroupKey = 'group-activity';
const TURN_WORK: GroupKey = 'group-turn-work';
const UNGROUPED: GroupPath = [];

/** Task calls that follow each other with nothing to see between them are one delegation. */
function delegationRuns(parts: readonly Part[]): ReadonlyMap<Part, GroupKey> {
  const keys = new Map<Part, GroupKey>();
  let run = -1;
  let isInRun = false;
  let between: Part[] = [];
  for (const part of parts) {
    if (isTaskCall(part)) {
      if (!isInRun) run++;
      isInRun = true;
      for (const member of [...between, part]) keys.set(member, `group-delegation-${run}`);
      between = [];
    } else if (isInRun && isSkippablePart(part)) {
      between.push(part);
    } else {
      isInRun = false;
      between = [];
    }
  }
  return keys;
}

/** For each hidden part the nearest part before it that is not hidden, if that is work of the agent. */
function activityBefore(parts: readonly Part[]): ReadonlyMap<Part, Part> {
  const neighbours = new Map<Part, Part>();
  let previous: Part | undefined;
  for (const part of parts) {
    if (!isHiddenPart(part)) previous = part;
    else if (previous && isActivityPart(previous)) neighbours.set(part, previous);
  }
  return neighbours;
}

/** Groups the parts of a reply in progress: runs of work, and in them runs of one kind. */
export function groupMessageParts(parts: readonly Part[]): GroupBy {
  const delegations = delegationRuns(parts);
  const before = activityBefore(parts);
  const after = activityBefore(parts.toReversed());

  const activityGroupKeys = (part: Part | undefined): GroupPath => {
    if (!part) return UNGROUPED;
    const delegation = delegations.get(part);
    if (delegation) return [delegation];
    if (part.type === 'reasoning') return [ACTIVITY, 'group-thinking'];
    const isGrouped = isToolCall(part) && !isInlineMedia(part) && !isStandaloneToolCall(part);
    return isGrouped ? [ACTIVITY, groupKeyOfTool(part.toolName)] : UNGROUPED;
  };

  return (part) => {
    const path = activityGroupKeys(part);
    if (path.length > 0 || !isHiddenPart(part)) return path;
    // What nobody sees must not part what stands on both sides of it.
    const paths = [before.get(part), after.get(part)].map(activityGroupKeys);
    return paths.find((neighbour) => neighbour.length > 0) ?? [ACTIVITY];
  };
}

/** The reply's last text, or -1 when work follows the last text. */
function finalTextIndex(parts: readonly Part[]): number {
  const index = parts.findLastIndex((part) => (part.type === 'text' ? !isBlank(part.text) : isVisibleWork(part)));
  return parts[index]?.type === 'text' ? index : -1;
}

/**
 * Puts what leads to the answer into one group before it, which folds when the turn has ended. While the agent works
 * the group is there already, so that the end of the turn moves nothing to another place.
 */
export function groupTurnWork(parts: readonly Part[], isWorking = false): GroupBy {
  const pathInside = groupMessageParts(parts);
  const answer = finalTextIndex(parts);
  const end = answer === -1 ? parts.length : answer;
  const standalone = parts.findIndex((part) => isStandaloneToolCall(part) && !isHiddenPart(part));
  const workEnd = standalone === -1 ? end : Math.min(end, standalone);
  const hasWork =
    isWorking || parts.slice(0, end).some((part) => (part.type === 'text' ? !isBlank(part.text) : isVisibleWork(part)));
  const indices = new Map(parts.map((part, index) => [part, index]));

  const isWork = (index: number | undefined) => hasWork && index !== undefined && index < workEnd;
  const pathOf = (part: Part): GroupPath =>
    isWork(indices.get(part)) ? [TURN_WORK, ...pathInside(part)] : pathInside(part);

  return (part) => {
    const index = indices.get(part);
    if (isWorking || !isInlineMedia(part) || index === undefined || !isWork(index)) return pathOf(part);
    if (isToolCall(part) && !isCompleteHtmlPage(part)) return [TURN_WORK];
    // A picture belongs to the step beside it, and so does not part it.
    const neighbours = [
      parts.slice(0, index).findLast((other) => !isInlineMedia(other)),
      parts.slice(index + 1).find((other) => !isInlineMedia(other)),
    ];
    const paths = neighbours.map((neighbour) => (neighbour ? pathOf(neighbour) : UNGROUPED));
    return paths.find(([first]) => first === TURN_WORK) ?? [TURN_WORK];
  };
}
