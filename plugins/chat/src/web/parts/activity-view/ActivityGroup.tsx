import { Collapsible, CollapsibleContent, CollapsibleTrigger, focusRing, mergeClasses } from '@vorn/ui';
import { memo, type ReactNode } from 'react';
import { activityStats, pastLabel } from '../activity/activityStats';
import { segmentDiffStats } from '../activity/diffStats';
import { hasFailedCall } from '../activity/failedCalls';
import { areSameIndices } from '../activity/isSameWork';
import { activityLabelsOf, WAITING_LABELS } from '../activity/labels';
import type { Part } from '../activity/messageParts';
import { beginsWithText } from '../activity/partClasses';
import { activitySummary, hasSettledCall, settledPartOf } from '../activity/segments';
import { ActivityLabel, DisclosureIcon, FailureIcon, LabelTransition } from './ActivityLabel';
import { useCollapsibleState } from './collapsibleMemory';
import { DiffStatCounts } from './DiffStatCounts';
import { GroupContext } from './groupContext';
import { KindAvatarStack } from './KindAvatar';
import { useMessageWork } from './useMessageWork';
import { startOf, useShownSteps } from './useShownSteps';

interface ActivityGroupProps {
  indices: readonly number[];
  children: ReactNode;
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

/** The children are drawn anew by themselves: which ones there are follows from the indices. */
const areSameProps = (one: ActivityGroupProps, other: ActivityGroupProps) => areSameIndices(one.indices, other.indices);

interface GroupHeaderProps {
  indices: readonly number[];
  summary: ReturnType<typeof activitySummary>;
  work: ReturnType<typeof useMessageWork>;
  shown: ReturnType<typeof useShownSteps>;
}

/** Tells of the step at work or of what it did, else sums up the group. */
function GroupHeader({ indices, summary, work, shown }: GroupHeaderProps) {
  const { parts, serverParts, interactions, hasPendingPermission } = work;
  const { live, settling, isOpen, holdsSummary } = shown;
  const isWaiting = live !== undefined && hasPendingPermission;

  const label = () => {
    if (isWaiting) return WAITING_LABELS.label;
    if (live) return activityLabelsOf(live.kind).liveLabel(activityStats(parts, live));
    if (settling) return pastLabel(parts, settledPartOf(parts, settling));
    if (isOpen) return 'Show less';
    if (!holdsSummary) return summary.label;
    const settled = indices.filter((index) => hasSettledCall(parts, [index]));
    return activitySummary(parts, settled, interactions).label;
  };
  const text = label();
  const isPlain = isOpen && !live && !settling;
  const transitionKey = settling ? `settling:${settling.kind}:${startOf(settling)}` : isOpen ? 'expanded' : 'summary';
  const changesFiles = settling?.kind === 'editing' || settling?.kind === 'writing';
  const diffStats = changesFiles ? segmentDiffStats(parts, settling.indices, serverParts) : undefined;

  return (
    <CollapsibleTrigger
      aria-label={text}
      className={mergeClasses(activityHeaderClass, isPlain && 'text-muted-foreground')}
    >
      {!isPlain && (
        <KindAvatarStack
          items={summary.segments.map((segment) => ({
            key: `${segment.kind}:${startOf(segment)}`,
            labels: isWaiting && segment === live ? WAITING_LABELS : activityLabelsOf(segment.kind),
            isColored: segment === live || segment === settling,
            isLoading: segment === live && !isWaiting,
          }))}
        />
      )}
      {live ? (
        <ActivityLabel label={text} isLive={!isWaiting} />
      ) : (
        <LabelTransition transitionKey={transitionKey}>
          {isPlain ? text : <ActivityLabel label={text} />}
        </LabelTransition>
      )}
      {diffStats && <DiffStatCounts {...diffStats} />}
      {hasFailedCall(parts, indices) && <FailureIcon />}
      <DisclosureIcon isOpen={isOpen} />
    </CollapsibleTrigger>
  );
}

/** A burst of work: one line that says what the agent does now, and folds when it is over. */
export const ActivityGroup = memo(function ActivityGroup({ indices, children }: ActivityGroupProps) {
  const work = useMessageWork(indices);
  const summary = activitySummary(work.parts, indices, work.interactions);
  const { segments } = summary;
  const isSingle = segments.length <= 1;
  const [choice, choose] = useCollapsibleState(`activity:${indices[0] ?? 0}`);
  const shown = useShownSteps(segments, work, choice);
  const { live, settlingStart, furthestIndex, isOpen } = shown;
  // What nobody saw at work is over: its only step does not fold away when a second one joins it.
  const isUntouched = shown.isOld && choice === undefined;

  return (
    <Collapsible
      data-slot="activity-group"
      className={groupMargins(work.parts, indices, segments.length === 0)}
      open={isOpen}
      // A click on a live header keeps the group open for good.
      onOpenChange={(open) => choose(live !== undefined || open)}
    >
      {!isSingle && <GroupHeader {...{ indices, summary, work, shown }} />}
      <CollapsibleContent className={mergeClasses((isSingle || isUntouched) && 'transition-none')}>
        <GroupContext
          value={{
            isCompact: live !== undefined || settlingStart !== undefined,
            settlingStart,
            furthestIndex,
            expand: live ? undefined : () => choose(true),
          }}
        >
          <div className="flex flex-col">{children}</div>
        </GroupContext>
      </CollapsibleContent>
    </Collapsible>
  );
}, areSameProps);
