/*
 * Draws a run of steps of one kind as nothing, bare content, a plain row or a foldable section.
 * The message's work yields a segment, its state passes through the linger and hold hooks, and the
 * results settle openness, wording and shape. The surrounding group takes part through its
 * context: while it is compact, no header is drawn here. All hooks run before the first early
 * return and must stay above it.
 */
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '@vorn/ui';
import { memo, type ReactNode } from 'react';
import { activityStats, pastLabel } from '../activity/activityStats';
import { segmentDiffStats } from '../activity/diffStats';
import { hasFailedCall } from '../activity/failedCalls';
import { hasNothingToExpand } from '../activity/hasNothingToExpand';
import type { ActivityKind } from '../activity/kinds';
import { areSameIndices } from '../activity/isSameWork';
import { activityLabelsOf, WAITING_LABELS } from '../activity/labels';
import { argumentsOf, isBlank } from '../activity/messageParts';
import { hasSettledCall, settledPartOf, subgroupSegment } from '../activity/segments';
import { toolPlace } from '../activity/toolArguments';
import { activityHeaderClass } from './ActivityGroup';
import { ActivityLabel, DisclosureIcon, FailureIcon } from './ActivityLabel';
import { AskedQuestions } from './AskedQuestions';
import { useCollapsibleState } from './collapsibleMemory';
import { DiffStatCounts } from './DiffStatCounts';
import { SubgroupInfoContext, useGroup } from './groupContext';
import { KindAvatar } from './KindAvatar';
import { ThinkingContent } from './ThinkingContent';
import { useLingeringOpen, useLiveHold } from './timing';
import { useMessageWork } from './useMessageWork';

interface ActivitySubgroupProps {
  kind: ActivityKind;
  indices: readonly number[];
  children: ReactNode;
}

/** The children are drawn anew by themselves: which ones there are follows from the indices. */
const areSameProps = (one: ActivitySubgroupProps, other: ActivitySubgroupProps) =>
  one.kind === other.kind && areSameIndices(one.indices, other.indices);

/** Steps of one kind that follow each other. */
export const ActivitySubgroup = memo(function ActivitySubgroup({ kind, indices, children }: ActivitySubgroupProps) {
  const group = useGroup();
  const { parts, serverParts, interactions, hasPendingAsk, hasPendingPermission } = useMessageWork(indices);
  const segment = subgroupSegment(parts, kind, indices, interactions);
  const { running, requiresAction } = segment;
  const asks = kind === 'asking' && hasPendingAsk;
  const start = segment.indices[0];
  const [choice, choose] = useCollapsibleState(`subgroup:${kind}:${indices[0] ?? 0}`);
  // Opening also asks the group to stay open, while closing leaves the group as it is. A live
  // group offers no expand, so then just this subgroup's choice is stored.
  const setOpen = (isOpen: boolean) => {
    choose(isOpen);
    if (isOpen) group.expand?.();
  };

  // A folded group draws one step only; in an open one several may run at once, and each says so.
  const isCurrent = !group.isCompact || segment.indices.at(-1) === group.furthestIndex;
  // In a compact group with furthestIndex 5, a running segment that ends at index 3 counts as idle
  // here, and the one that ends at 5 is active.
  const isActive = isCurrent && (running || requiresAction || asks);
  const isSeveral = segment.indices.length > 1;
  // Once the person has opened or closed the row, lingering no longer applies and their choice
  // stands.
  const isLingering = useLingeringOpen(isActive, (kind === 'thinking' || isSeveral) && choice === undefined);
  const hasSettled = hasSettledCall(parts, segment.indices);
  const { isLive } = useLiveHold({
    isActive,
    key: hasSettled ? kind : undefined,
    mode: 'segment',
    hasSettledCall: hasSettled,
    isUrgent: kind === 'thinking' || requiresAction || asks || hasPendingPermission,
  });
  // The first test matters for a segment without indices: its start is undefined too, and would
  // otherwise match a group in which nothing settles.
  const isSettlingHere = group.settlingStart !== undefined && group.settlingStart === start;
  const needsPerson = isCurrent && (requiresAction || asks || hasPendingPermission);
  // A pending request outranks the stored choice, which outranks the automatic state. With choice
  // false, a row that requires action is open, while one that merely lingers is closed.
  const isOpen = needsPerson || (choice ?? (isSettlingHere || isLingering));
  const isWaiting = isCurrent && hasPendingPermission;
  const isSpinning = isLive && running && !isWaiting;

  if (group.isCompact && !isActive && !isSettlingHere) return null;

  const labels = activityLabelsOf(kind);
  // Active but not live means that the settled header is being held, so the label counts the
  // settled part alone until the hold ends.
  const told = isActive && !isLive ? settledPartOf(parts, segment) : segment;
  const stats = activityStats(parts, told);
  const first = start === undefined ? undefined : parts[start];
  const isLoneCommand =
    kind === 'terminal' && segment.indices.length === 1 && running && !isBlank(argumentsOf(first)?.command);
  // A call that waits for a permission has its row, with the mark that says so.
  const calls = segment.indices.map((index) => parts[index]);
  const hasAsked = kind === 'asking' && !asks && !running;
  // A question stays flat until it is over. Other kinds are flat while they spin, or when their
  // one counted item has nothing to expand. A pending permission rules that out, and so does a
  // lone running command, once its text is no longer blank.
  const isFlat =
    (kind === 'asking' && !hasAsked) ||
    (!hasPendingPermission &&
      !isLoneCommand &&
      ((kind !== 'thinking' && isSpinning) || (stats.count === 1 && hasNothingToExpand(kind, first, serverParts))));
  const isExpandable = kind === 'thinking' || isSeveral || hasPendingPermission;
  // A single step without thoughts or a pending permission adds nothing in a compact group.
  if (group.isCompact && (!isExpandable || (isFlat && !isSeveral))) return null;

  const workLabel = isLive ? labels.liveLabel(activityStats(parts, segment)) : pastLabel(parts, told);
  const label = isWaiting ? WAITING_LABELS.label : workLabel;
  // Calls that share one place leave a set of one, which becomes the label's title. Two different
  // places give no title.
  const places = new Set(calls.map((call) => toolPlace(argumentsOf(call))));
  const place = places.size === 1 ? [...places][0] : undefined;
  const content = (
    <SubgroupInfoContext value={{ kind, size: segment.indices.length, expand: () => setOpen(true) }}>
      {kind === 'thinking' ? (
        <ThinkingContent isStreaming={running}>{children}</ThinkingContent>
      ) : (
        <div className="ml-3.25 flex flex-col border-l border-border-subtle pt-0.5 pb-1.5 pl-5.25">
          {hasAsked ? <AskedQuestions calls={calls} /> : children}
        </div>
      )}
    </SubgroupInfoContext>
  );

  // The group does the folding here, so neither isOpen nor the label is used.
  if (group.isCompact) return content;
  // Without a trigger there is nothing to fold, so the rows of several steps stand open below the
  // header; a question shows its header alone.
  if (isFlat) {
    return (
      <>
        <div className={activityHeaderClass}>
          <KindAvatar labels={labels} isColored={isLive} isLoading={isLive} />
          <ActivityLabel {...{ label, place, isLive }} object={kind === 'skill' ? (stats.skill ?? '') : undefined} />
        </div>
        {kind !== 'asking' && isSeveral && content}
      </>
    );
  }
  const changesFiles = kind === 'editing' || kind === 'writing';
  const diffStats = changesFiles ? segmentDiffStats(parts, segment.indices, serverParts) : undefined;
  return (
    <Collapsible open={isOpen} onOpenChange={setOpen}>
      <CollapsibleTrigger className={activityHeaderClass}>
        <KindAvatar
          labels={isWaiting ? WAITING_LABELS : labels}
          isColored={isLive || isOpen}
          isLoading={isCurrent && isSpinning}
        />
        <ActivityLabel {...{ label, place }} isLive={isSpinning} />
        {diffStats && <DiffStatCounts {...diffStats} />}
        {hasFailedCall(parts, segment.indices) && <FailureIcon />}
        <DisclosureIcon isOpen={isOpen} />
      </CollapsibleTrigger>
      <CollapsibleContent>{content}</CollapsibleContent>
    </Collapsible>
  );
}, areSameProps);
