import { activityKindOfPart } from './kinds';
import type { Part } from './messageParts';
import { beginsWithText } from './partClasses';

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
  beginsWithText(parts.slice((indices.at(-1) ?? 0) + 1));

/** Whether a group of the steps at the indices looks the same in two states of its message. */
export function isSameWork(before: readonly Part[], now: readonly Part[], indices: readonly number[]): boolean {
  if (before === now) return true;
  if (!indices.every((index) => isSameStep(before[index], now[index]))) return false;
  // A question may be that of a later call, once there is one.
  const asks = indices.some((index) => activityKindOfPart(now[index]) === 'asking');
  if (asks && before.length !== now.length) return false;
  return isFollowedByText(before, indices) === isFollowedByText(now, indices);
}

export const areSameIndices = (one: readonly number[], other: readonly number[]): boolean =>
  one === other || (one.length === other.length && one.every((index, position) => index === other[position]));
