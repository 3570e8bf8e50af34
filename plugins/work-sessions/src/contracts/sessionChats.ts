import type { ChatRecord } from '@vorn/plugin-core/contracts';
import type { WorkSession } from './sessions';

/** The session's own chats without those of subagents, the newest first. */
export const sessionChatsOf = (
  { id, chatIds }: Pick<WorkSession, 'id' | 'chatIds'>,
  chats: Readonly<Record<string, ChatRecord>>,
): ChatRecord[] =>
  Object.values(chats)
    .filter((chat) => chat.parentId === null && (chatIds.includes(chat.id) || chat.workSessionId === id))
    .sort((one, other) => other.updatedAt - one.updatedAt);
