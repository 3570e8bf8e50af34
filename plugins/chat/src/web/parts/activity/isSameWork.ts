import { isBlank, type Part } from './messageParts';

/** What the headers and counts of groups are made of. The text of a thought is not. */
const FIELDS = ['type', 'toolName', 'toolCallId', 'args', 'result', 'isError'] as const;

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

const isShownText = (part: Part | undefined) => part?.type === 'text' && !isBlank(part.text);

/** Whether a group of the steps at the indices looks the same in two states of its message. */
export function isSameWork(before: readonly Part[], now: readonly Part[], indices: readonly number[]): boolean {
  if (before === now) return true;
  if (before.length !== now.length) return false;
  // The text after a group may have been blank: then the gap between them is new.
  const next = (indices.at(-1) ?? 0) + 1;
  return (
    isShownText(before[next]) === isShownText(now[next]) &&
    indices.every((index) => isSameStep(before[index], now[index]))
  );
}

export const areSameIndices = (one: readonly number[], other: readonly number[]): boolean =>
  one === other || (one.length === other.length && one.every((index, position) => index === other[position]));
