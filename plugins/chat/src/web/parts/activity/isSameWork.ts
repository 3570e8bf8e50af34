import { activityKindOfPart } from './kinds';
import type { Part } from './messageParts';
import { beginsWithText, isSkippablePart } from './partClasses';

/** What the headers and counts of groups are made of. The text of a thought is not. */
const FIELDS = ['type', 'toolName', 'toolCallId', 'args', 'result', 'isError', 'artifact'] as const;

const fieldOf = (part: Part | undefined, field: (typeof FIELDS)[number]): unknown =>
  (part as Partial<Record<typeof field, unknown>> | undefined)?.[field];

const reasonOf = ({ status }: Part) => (status && 'reason' in status ? status.reason : undefined);

function isSameStep(one: Part | undefined, other: Part | undefined): boolean {
  if (one === other || !one || !other) return one === other;
  return (
    one.status?.type === other.status?.type &&
    reasonOf(one) === reasonOf(other) &&
    FIELDS.every((field) => fieldOf(one, field) === fieldOf(other, field))
  );
}

/** Words after a group keep a distance from it. */
const isFollowedByText = (parts: readonly Part[], indices: readonly number[]): boolean =>
  beginsWithText(parts, (indices.at(-1) ?? 0) + 1);

const asksIn = (parts: readonly Part[], indices: readonly number[]) =>
  indices.some((index) => activityKindOfPart(parts[index]) === 'asking');

/** Whether a group of the steps at the indices looks the same in two states of its message. */
export function isSameWork(before: readonly Part[], now: readonly Part[], indices: readonly number[]): boolean {
  if (before === now) return true;
  if (!indices.every((index) => isSameStep(before[index], now[index]))) return false;
  // A question may be that of a later call, once there is one.
  if (asksIn(now, indices) && before.length !== now.length) return false;
  return isFollowedByText(before, indices) === isFollowedByText(now, indices);
}

const UNSEEN: Part = { type: 'data', name: 'vazureza-step-start', data: null, status: { type: 'complete' } };

/**
 * The parts of a message, without those that a group of the steps at the indices has nothing to do with. Each group keeps
 * the state in which it was drawn last, and a long turn has hundreds of both.
 */
export function partsOfWork(parts: readonly Part[], indices: readonly number[]): readonly Part[] {
  // Which question is the last one takes all of them.
  if (asksIn(parts, indices)) return parts;
  const [first = 0] = indices;
  const last = indices.at(-1) ?? 0;
  const isSeen = (part: Part) => part.type !== 'data' && !isSkippablePart(part);
  const before = parts.findLastIndex((part, index) => index < first && isSeen(part));
  const after = parts.findIndex((part, index) => index > last && isSeen(part));
  return parts.map((part, index) => (index < before || (after >= 0 && index > after) ? UNSEEN : part));
}

export const areSameIndices = (one: readonly number[], other: readonly number[]): boolean =>
  one === other || (one.length === other.length && one.every((index, position) => index === other[position]));
