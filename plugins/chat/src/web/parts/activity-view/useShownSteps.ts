import { useRef } from 'react';
import { toolCallIdOf } from '../activity/messageParts';
import { hasSettledCall, type Segment } from '../activity/segments';
import { useLingeringOpen, useLiveHold } from './timing';
import type { useMessageWork } from './useMessageWork';

type MessageWork = ReturnType<typeof useMessageWork>;

interface SeenStep {
  furthestIndex: number;
  start?: number;
  kind?: Segment['kind'];
  shouldExpand: boolean;
}

export const startOf = (segment: Segment | undefined): number | undefined => segment?.indices[0];

/** The step that the agent is at now, and the last one that was seen at work. */
function useStepAtWork(segments: readonly Segment[], work: MessageWork) {
  const { parts, interactions, hasPendingAsk, hasPendingPermission } = work;
  const last = useRef<SeenStep>({ furthestIndex: -1, shouldExpand: false });
  const [oldest] = interactions.permissions;
  const isOldest = (index: number) => oldest?.tool !== undefined && toolCallIdOf(parts[index]) === oldest.tool.callID;
  // Of several steps at once the one whose question is shown comes first, then any that waits, then the latest that runs.
  const active =
    segments.find(({ indices }) => indices.some(isOldest)) ??
    segments.find(({ kind, requiresAction }) => requiresAction || (kind === 'asking' && hasPendingAsk)) ??
    segments.findLast(({ running }) => running);
  if (active) {
    last.current = {
      furthestIndex: active.indices.at(-1) ?? -1,
      kind: active.kind,
      shouldExpand: active.kind === 'thinking' || active.indices.length > 1 || hasPendingPermission,
      start: active.indices[0] ?? 0,
    };
  }
  return { active, last: last.current };
}

interface ShownSteps {
  /** The step at work, while the header tells of it. */
  live?: Segment | undefined;
  /** The step that has just ended, while the header tells what it did. */
  settling?: Segment | undefined;
  /** The first index of the step that was last at work, until another one is or the person opens the group. */
  settlingStart?: number | undefined;
  /** How far the work has come. */
  furthestIndex: number;
  isOpen: boolean;
  /** A step goes on after a pause, and the header still sums up what had ended by then. */
  holdsSummary: boolean;
  /** Nobody has seen the agent at work here. */
  isOld: boolean;
}

/** What a group shows: the step at work, then for a moment what it did, then as much as the person wants. */
export function useShownSteps(
  segments: readonly Segment[],
  work: MessageWork,
  choice: boolean | undefined,
): ShownSteps {
  const { parts, hasPendingAsk, hasPendingPermission } = work;
  const { active, last } = useStepAtWork(segments, work);
  const { start, kind, shouldExpand, furthestIndex } = last;
  const isLingering = useLingeringOpen(active !== undefined, start !== undefined && choice === undefined);
  const { isLive, holdMode } = useLiveHold<'segment' | 'summary'>({
    isActive: active !== undefined,
    key: start === undefined ? undefined : `${kind}:${startOf(active) ?? start}`,
    mode: isLingering ? 'segment' : 'summary',
    hasSettledCall: active !== undefined && hasSettledCall(parts, active.indices),
    isUrgent: active?.kind === 'thinking' || active?.requiresAction === true || hasPendingAsk || hasPendingPermission,
  });

  const holdsSummary = holdMode === 'summary';
  const shown = { furthestIndex, isOpen: true, holdsSummary, isOld: start === undefined };
  // An only step has a header of its own.
  if (segments.length <= 1) return { ...shown, furthestIndex: -1 };
  if (choice === true) return shown;
  if (isLive) return { ...shown, live: active, isOpen: shouldExpand };
  const settling = isLingering && !holdsSummary ? segments.find((segment) => startOf(segment) === start) : undefined;
  return { ...shown, settling, settlingStart: start, isOpen: choice ?? (shouldExpand && settling !== undefined) };
}
