/*
 * Draws a collapsible group of delegated tasks under a header that sums them up. The rows are
 * worked out from the message's parts and the subagents' activity, and they decide the label, the
 * failure icon and which tasks wait behind the "more" button. The children are rendered as given:
 * a task row learns from a context that it is hidden and then draws nothing. A request to reveal
 * one of the tasks opens the group and shows all rows.
 */
import { Button, Collapsible, CollapsibleContent, CollapsibleTrigger } from '@vorn/ui';
import { createContext, memo, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { activityHeaderClass, groupMargins } from '../activity-view/ActivityGroup';
import { ActivityLabel, DisclosureIcon, FailureIcon } from '../activity-view/ActivityLabel';
import { useCollapsibleState } from '../activity-view/collapsibleMemory';
import { KindAvatarStack } from '../activity-view/KindAvatar';
import { useLingeringOpen } from '../activity-view/timing';
import { useMessageWork } from '../activity-view/useMessageWork';
import { activityStats } from '../activity/activityStats';
import { areSameIndices } from '../activity/isSameWork';
import { activityLabelsOf } from '../activity/labels';
import { delegationRows, hiddenDelegationRows } from './delegationRows';
import { isSubagentActive } from './subagentActivity';
import { useSubagentActivity } from './SubagentActivityProvider';
import { useRevealRequest } from './toolCallReveal';

/**
 * The default is an empty set, so a task row outside a group is not hidden.
 */
const HiddenRowsContext = createContext<ReadonlySet<string>>(new Set());

export const useIsDelegationRowHidden = (toolCallId: string): boolean => useContext(HiddenRowsContext).has(toolCallId);

interface DelegationGroupProps {
  /**
   * The memo compares only these, so new children alone do not render the group again.
   */
  indices: readonly number[];
  children: ReactNode;
}

const labels = activityLabelsOf('subagent');

/** The tasks that the agent gave to others, one after the other. */
export const DelegationGroup = memo(
  function DelegationGroup({ indices, children }: DelegationGroupProps) {
    const { parts } = useMessageWork(indices);
    const { activityByToolCallId } = useSubagentActivity();
    const { rows, taskIndices } = delegationRows(parts, indices, activityByToolCallId);
    const isActive = rows.some(({ status }) => isSubagentActive(status));
    const stats = activityStats(parts, { kind: 'subagent', indices: taskIndices });
    const label = isActive ? labels.liveLabel(stats) : labels.doneLabel(stats);

    const isRevealed = useRevealRequest(rows.map(({ toolCallId }) => toolCallId)) !== undefined;
    const [isExpanded, setExpanded] = useState(false);
    // Setting state while rendering makes React start over with all rows before anything is
    // painted. The check of isExpanded ends the loop, and the rows stay shown after the request is
    // gone.
    if (isRevealed && !isExpanded) setExpanded(true);
    // The ids are joined into a string so that the memo below can compare them by content and keep
    // the same set, which spares the rows that read the context a render. An empty key needs its
    // own case, because splitting it would give one empty id and a count of 1.
    const hiddenKey = isExpanded ? '' : [...hiddenDelegationRows(rows)].join('\n');
    const hidden = useMemo(() => new Set(hiddenKey === '' ? [] : hiddenKey.split('\n')), [hiddenKey]);

    const [choice, choose] = useCollapsibleState(`delegation:${indices[0] ?? 0}`);
    const isLingering = useLingeringOpen(isActive, choice === undefined);
    // A reveal beats the person's choice, and the choice beats the automatic opening: a group
    // closed by hand stays closed while its tasks run, but opens for a reveal.
    const isOpen = isRevealed || (choice ?? isLingering);
    // Turns the reveal into a stored choice, since the request is cleared soon after and the group
    // could fold again. Once the choice is true, the effect does nothing more.
    useEffect(() => {
      if (isRevealed && choice !== true) choose(true);
    });

    return (
      <div data-slot="activity-group" className={groupMargins(parts, indices, false)}>
        <Collapsible data-slot="delegation-group" open={isOpen} onOpenChange={choose}>
          <CollapsibleTrigger data-qa-id="vorn-delegation-group-toggle" className={activityHeaderClass}>
            <KindAvatarStack
              items={[{ key: 'subagent', labels, isColored: isActive || isOpen, isLoading: isActive }]}
            />
            <ActivityLabel label={label} isLive={isActive} />
            {rows.some(({ status }) => status === 'failed') && <FailureIcon />}
            <DisclosureIcon isOpen={isOpen} />
          </CollapsibleTrigger>
          <CollapsibleContent>
            <div
              role="list"
              aria-label={label}
              className="ml-3.25 flex flex-col border-l border-border-subtle pt-0.5 pb-1.5 pl-5.25"
            >
              <HiddenRowsContext value={hidden}>{children}</HiddenRowsContext>
              {hidden.size > 0 && (
                <div role="listitem" className="-ml-2 flex">
                  <Button
                    size="xs"
                    variant="ghost"
                    data-qa-id="vorn-delegation-group-more"
                    className="text-muted-foreground"
                    onClick={() => setExpanded(true)}
                  >
                    +{hidden.size} more
                  </Button>
                </div>
              )}
            </div>
          </CollapsibleContent>
        </Collapsible>
      </div>
    );
  },
  (one, other) => areSameIndices(one.indices, other.indices),
);
