import type { ChatInteractions } from '../../pending/collectChatInteractions';
import { activityKindOfPart } from './kinds';
import { toolCallIdOf, type Part } from './messageParts';

/** Whether a question that waits for an answer was asked by one of the calls. */
export function hasPendingQuestion(
  parts: readonly Part[],
  indices: readonly number[],
  { questions }: ChatInteractions,
  doesMessageAsk: boolean,
): boolean {
  if (questions.length === 0) return false;
  const calls = new Set(questions.flatMap(({ tool }) => tool?.callID ?? []));
  const isAsking = (index: number) => activityKindOfPart(parts[index]) === 'asking';
  if (calls.size > 0) return indices.some((index) => isAsking(index) && calls.has(toolCallIdOf(parts[index]) ?? ''));
  // No question says which call it belongs to: it is the last one that asks.
  const last = parts.findLastIndex((_part, index) => isAsking(index));
  return doesMessageAsk && indices.includes(last);
}

/** Whether one of the calls waits for a permission. */
export function hasPendingPermissionFor(
  parts: readonly Part[],
  indices: readonly number[],
  { permissions }: ChatInteractions,
  messageIds: ReadonlySet<string>,
): boolean {
  const calls = new Set(indices.map((index) => toolCallIdOf(parts[index])));
  return permissions.some(
    ({ tool }) => tool && calls.has(tool.callID) && (!tool.messageID || messageIds.has(tool.messageID)),
  );
}
