/*
 * Splits parts of a message into runs of one kind and tells for each run whether something in it
 * still runs or waits. The indices go through activitySegments, which groups them, and then
 * segmentOf, which reads the statuses together with the pending interactions. A segment holds only
 * indices, so it must be read with the same parts array it was made from.
 */
import type { ChatInteractions } from '../../pending/collectChatInteractions';
import { resolveToolCallStatus } from '../../pending/resolveToolCallStatus';
import { type ActivityKind, activityKindOfPart } from './kinds';
import { toolCallIdOf, isOpen, type Part, type PartStatus } from './messageParts';
import { pluralize } from '../../../shared/text';

/** Steps of one kind that follow each other. */
export interface Segment {
  kind: ActivityKind;
  indices: readonly number[];
  /**
   * Both flags are true at once when one call runs while another one waits.
   */
  running: boolean;
  requiresAction: boolean;
}

/**
 * A part without a status counts as ended.
 */
const COMPLETE: PartStatus = { type: 'complete' };

const statusOf = (part: Part | undefined, interactions?: ChatInteractions): PartStatus =>
  resolveToolCallStatus(part?.status ?? COMPLETE, toolCallIdOf(part), interactions);

function segmentOf(
  kind: ActivityKind,
  indices: readonly number[],
  parts: readonly Part[],
  interactions?: ChatInteractions,
): Segment {
  const types = indices.map((index) => statusOf(parts[index], interactions).type);
  return { kind, indices, running: types.includes('running'), requiresAction: types.includes('requires-action') };
}

export function activitySegments(
  parts: readonly Part[],
  indices: readonly number[],
  interactions?: ChatInteractions,
): Segment[] {
  const runs: { kind: ActivityKind; indices: number[] }[] = [];
  for (const index of indices) {
    const kind = activityKindOfPart(parts[index]);
    // A part without a kind is left out but does not end the run: skill, none, skill at 0, 1, 2
    // give one segment with the indices [0, 2].
    if (!kind) continue;
    const last = runs.at(-1);
    if (last?.kind === kind) last.indices.push(index);
    else runs.push({ kind, indices: [index] });
  }
  return runs.map((run) => segmentOf(run.kind, run.indices, parts, interactions));
}

/** The calls of one kind among the indices, as one segment. */
export const subgroupSegment = (
  parts: readonly Part[],
  kind: ActivityKind,
  indices: readonly number[],
  interactions?: ChatInteractions,
): Segment => {
  // When none matches, the segment has no indices and both flags are false.
  const ofKind = indices.filter((index) => activityKindOfPart(parts[index]) === kind);
  return segmentOf(kind, ofKind, parts, interactions);
};

/** The calls that have ended; all of them when none has. */
export function settledPartOf(parts: readonly Part[], segment: Segment): Segment {
  // This goes by the status of the part itself; pending interactions play no role here.
  const settled = segment.indices.filter((index) => !isOpen(parts[index]?.status ?? COMPLETE));
  if (settled.length === 0) return segment;
  return { ...segment, indices: settled, running: false, requiresAction: false };
}

export const hasSettledCall = (parts: readonly Part[], indices: readonly number[]): boolean =>
  indices.some((index) => !isOpen(parts[index]?.status ?? COMPLETE));

const toolsUsed = (segments: readonly Segment[]): string => {
  // Thinking is not counted: thinking at [0] and skill at [1, 2] make 2.
  const calls = segments.filter(({ kind }) => kind !== 'thinking').flatMap(({ indices }) => indices);
  return `${pluralize(calls.length, 'tool')} used`;
};

interface ActivitySummary {
  segments: readonly Segment[];
  label: string;
}

export function activitySummary(
  parts: readonly Part[],
  indices: readonly number[],
  interactions?: ChatInteractions,
): ActivitySummary {
  const segments = activitySegments(parts, indices, interactions);
  return { segments, label: toolsUsed(segments) };
}
