import { Collapsible, CollapsibleContent, CollapsibleTrigger, focusRing, mergeClasses } from '@vorn/ui';
import { memo, type ReactNode, useRef } from 'react';
import { activityStats } from '../activity/activityStats';
import { segmentDiffStats } from '../activity/diffStats';
import { hasFailedCall } from '../activity/failedCalls';
import { areSameIndices } from '../activity/isSameWork';
import { activityLabelsOf, WAITING_LABELS } from '../activity/labels';
import { type Part, toolCallIdOf } from '../activity/messageParts';
import { beginsWithText } from '../activity/partClasses';
import { activitySummary, hasSettledCall, type Segment, settledPartOf } from '../activity/segments';
import { ActivityLabel, DisclosureIcon, FailureIcon, LabelTransition } from './ActivityLabel';
import { useCollapsibleState } from './collapsibleMemory';
import { DiffStatCounts } from './DiffStatCounts';
import { GroupContext } from './groupContext';
import { KindAvatarStack } from './KindAvatar';
import { useLingeringOpen, useLiveHold } from './timing';
import { useMessageWork } from './useMessageWork';

interface ActivityGroupProps {
  indices: readonly number[];
  children: ReactNode;
}

interface SeenStep {
  furthestIndex: number;
  start?: number;
  kind?: Segment['kind'];
  shouldExpand: boolean;
}

export const activityHeaderClass = mergeClasses(
  'flex min-h-7.5 max-w-full items-center gap-2 rounded-sm border border-transparent text-left text-[calc(var(--text-sm)-1px)]',
  focusRing,
);

/** A gap where the group follows or precedes words, none between it and other work. */
export function groupMargins(parts: readonly Part[], indices: readonly number[], isEmpty: boolean): string {
  const before = parts.slice(0, indices[0]).toReversed();
  const after = parts.slice((indices.at(-1) ?? 0) + 1);
  // Marks that nobody sees stand between what is seen, and make no room at the ends.
  const isAtEnd = [before, after].some((side) => side.every(({ type }) => type === 'data'));
  if (isEmpty) return !isAtEnd && (beginsWithText(before) || beginsWithText(after)) ? 'mt-3' : '';
  return mergeClasses(beginsWithText(before) && 'mt-3', beginsWithText(after) && 'mb-3');
}

const startOf = (segment: Segment | undefined) => segment?.indices[0];

/** The children are drawn anew by themselves: which ones there are follows from the indices. */
const areSameProps = (one: ActivityGroupProps, other: ActivityGroupProps) => areSameIndices(one.indices, other.indices);

/** The step that the agent is at now, and the last one that was seen at work. */
function useStepAtWork(segments: readonly Segment[], work: ReturnType<typeof useMessageWork>) {
  const { parts, interactions, hasPendingAsk, hasPendingPermission } = work;
  const last = useRef<SeenStep>({ furthestIndex: -1, shouldExpand: false });
  const [oldest] = interactions.permissions;
  const isOldest = (index: number) => oldest?.tool !== undefined && toolCallIdOf(parts[index]) === oldest.tool.callID;
  // Of several steps at once the one whose question is shown comes first, then any that waits, then the latest that runs.
  const active =
    segments.find(({ indices }) => indices.some(isOldest)) ??
    segments.find(({ kind, requiresAction }) => requiresAction || (kind === 'asking' && hasPendingAsk)) ??
    segments.findLast(({ running }) => running);
  const shouldExpand =
    active !== undefined && (active.kind === 'thinking' || active.indices.length > 1 || hasPendingPermission);
  if (active) {
    const furthestIndex = active.indices.at(-1) ?? -1;
    last.current = { furthestIndex, kind: active.kind, shouldExpand, start: active.indices[0] ?? 0 };
  }
  return { active, shouldExpand, last: last.current };
}

/** A burst of work: one line that says what the agent does now, and folds when it is over. */
export const ActivityGroup = memo(function ActivityGroup({ indices, children }: ActivityGroupProps) {
  const work = useMessageWork(indices);
  const { parts, serverParts, interactions, hasPendingAsk, hasPendingPermission } = work;
  const summary = activitySummary(parts, indices, interactions);
  const { segments } = summary;
  const isSingle = segments.length <= 1;
  const [choice, choose] = useCollapsibleState(`activity:${indices[0] ?? 0}`);

  const { active, shouldExpand, last } = useStepAtWork(segments, work);
  const { start, kind, furthestIndex } = last;

  const isLingering = useLingeringOpen(active !== undefined, start !== undefined && choice === undefined);
  const { isLive, holdMode } = useLiveHold<'segment' | 'summary'>({
    isActive: active !== undefined,
    key: start === undefined ? undefined : `${kind}:${startOf(active) ?? start}`,
    mode: isLingering ? 'segment' : 'summary',
    hasSettledCall: active !== undefined && hasSettledCall(parts, active.indices),
    isUrgent: active?.kind === 'thinking' || active?.requiresAction === true || hasPendingAsk || hasPendingPermission,
  });

  // What nobody saw at work is over: its only step does not fold away when a second one joins it.
  const isUntouched = start === undefined && choice === undefined;
  const showsLive = !isSingle && isLive && choice !== true;
  const settlingStart = isSingle || showsLive || choice === true ? undefined : start;
  const settling =
    isLingering && holdMode !== 'summary' && settlingStart !== undefined
      ? segments.find((segment) => startOf(segment) === settlingStart)
      : undefined;
  const isOpen = choice ?? (last.shouldExpand && settling !== undefined);
  const isShown = isSingle || (showsLive ? shouldExpand : isOpen);

  const settledLabel = () => {
    if (settling)
      return activityLabelsOf(settling.kind).doneLabel(activityStats(parts, settledPartOf(parts, settling)));
    if (isOpen) return 'Show less';
    if (holdMode !== 'summary') return summary.label;
    const settled = indices.filter((index) => hasSettledCall(parts, [index]));
    return activitySummary(parts, settled, interactions).label;
  };
  const live = showsLive ? active : undefined;
  const isWaiting = live !== undefined && hasPendingPermission;
  const liveLabel = () => live && activityLabelsOf(live.kind).liveLabel(activityStats(parts, live));
  const label = (isWaiting ? WAITING_LABELS.label : liveLabel()) ?? settledLabel();
  const isExpandedHeader = !live && !settling && isOpen;
  const transitionKey = settling ? `settling:${settling.kind}:${settlingStart}` : isOpen ? 'expanded' : 'summary';
  const changesFiles = settling?.kind === 'editing' || settling?.kind === 'writing';
  const diffStats = settling && changesFiles ? segmentDiffStats(parts, settling.indices, serverParts) : undefined;

  return (
    <Collapsible
      data-slot="activity-group"
      className={groupMargins(parts, indices, segments.length === 0)}
      open={isShown}
      // A click on a live header keeps the group open for good.
      onOpenChange={(open) => choose(showsLive || open)}
    >
      {!isSingle && (
        <CollapsibleTrigger
          aria-label={label}
          className={mergeClasses(activityHeaderClass, isExpandedHeader && 'text-muted-foreground')}
        >
          {!isExpandedHeader && (
            <KindAvatarStack
              items={segments.map((segment) => ({
                key: `${segment.kind}:${startOf(segment)}`,
                labels: isWaiting && segment === live ? WAITING_LABELS : activityLabelsOf(segment.kind),
                isColored: segment === live || segment === settling,
                isLoading: segment === live && !isWaiting,
              }))}
            />
          )}
          {live ? (
            <ActivityLabel label={label} isLive={!isWaiting} />
          ) : (
            <LabelTransition transitionKey={transitionKey}>
              {isExpandedHeader ? label : <ActivityLabel label={label} />}
            </LabelTransition>
          )}
          {diffStats && <DiffStatCounts {...diffStats} />}
          {hasFailedCall(parts, indices) && <FailureIcon />}
          <DisclosureIcon isOpen={isShown} />
        </CollapsibleTrigger>
      )}
      <CollapsibleContent className={mergeClasses((isSingle || isUntouched) && 'transition-none')}>
        <GroupContext
          value={{
            isCompact: showsLive || settlingStart !== undefined,
            settlingStart,
            furthestIndex: isSingle ? -1 : furthestIndex,
            expand: showsLive ? undefined : () => choose(true),
          }}
        >
          <div className="flex flex-col">{children}</div>
        </GroupContext>
      </CollapsibleContent>
    </Collapsible>
  );
}, areSameProps);
