/*
 * Works out what a revert took back: the person's prompts from the reverted message on, and the
 * line counts their answers changed. promptsFrom finds its start by position in messageOrder, and
 * revertedMessageRows builds its rows on it. hasToolsFrom compares ids as strings instead, so it
 * relies on ids that sort in the order of the messages.
 */
import type { FileChange } from '@vorn/agent-client';
import { threadMessageText } from '../../runtime/messages/messageContent';
import type { DiffStats } from '../../parts/tools/fileChanges';
import { toThreadPrompt } from '../../runtime/messages/threadMessages';
import { isHidden } from '../../runtime/messages/visibleMessages';
import type { AgentSessionState, SessionMessage } from '../../runtime/state/AgentSessionState';

type Messages = Pick<AgentSessionState, 'messageOrder' | 'messagesById'>;

export interface RevertedMessageRow {
  id: string;
  text: string;
  /** What its answer had changed; undefined when that was nothing. */
  changes: DiffStats | undefined;
}

export function sumOfChanges(diffs: readonly FileChange[] | undefined): DiffStats | undefined {
  // A change that names no file is not counted. If none is left the result is undefined and not
  // zero added and removed, so a row can tell that nothing changed.
  const named = diffs?.filter(({ file }) => file) ?? [];
  if (named.length === 0) return undefined;
  const sum = (count: (change: FileChange) => number) => named.reduce((total, change) => total + count(change), 0);
  return { added: sum(({ additions }) => additions), removed: sum(({ deletions }) => deletions) };
}

/** Whether the agent did more than talk, from a message on. */
export const hasToolsFrom = ({ messageOrder, messagesById }: Messages, messageId: string): boolean =>
  messageOrder.some((id) => id >= messageId && messagesById.get(id)?.parts.some(({ type }) => type === 'tool'));

/** The person's own prompts from a message on. */
export function promptsFrom({ messageOrder, messagesById }: Messages, messageId: string | undefined): SessionMessage[] {
  // No id and an unknown id both give -1 and end in an empty list. Without the check below,
  // slice(-1) would return the last message as if it had been taken back.
  const start = messageId === undefined ? -1 : messageOrder.indexOf(messageId);
  if (start < 0) return [];
  return messageOrder.slice(start).flatMap((id) => {
    const message = messagesById.get(id);
    return message?.info.role === 'user' && !isHidden(message) ? message : [];
  });
}

export const revertedMessageRows = (messages: Messages, revertedId: string | undefined): RevertedMessageRow[] =>
  promptsFrom(messages, revertedId).map((message) => ({
    id: message.id,
    text: threadMessageText(toThreadPrompt(message)),
    changes: message.info.role === 'user' ? sumOfChanges(message.info.summary?.diffs) : undefined,
  }));
