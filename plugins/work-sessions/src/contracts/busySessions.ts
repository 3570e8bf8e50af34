import type { ChatRecord } from '@vorn/plugin-core/contracts';
import type { WorkSession } from './sessions';

type Chats = Readonly<Record<string, ChatRecord>>;

const MAX_ANCESTORS = 8;

/** The chat that the person started, for any chat of its agents. */
export function rootChatOf(chats: Chats, chatId: string): string {
  let root = chatId;
  for (let step = 0; step < MAX_ANCESTORS; step++) {
    const parentId = chats[root]?.parentId;
    if (!parentId) break;
    root = parentId;
  }
  return root;
}

const isChatBusy = ({ activity: { status, pendingPermissionIds, pendingQuestionIds } }: ChatRecord): boolean =>
  status !== 'idle' || pendingPermissionIds.length + pendingQuestionIds.length > 0;

/** Tells of each session whether a chat of it, or an agent that one started, works or waits for somebody. */
export function findBusySessions(chats: Chats): (workSession: Pick<WorkSession, 'chatIds'>) => boolean {
  const busy = new Set(
    Object.values(chats)
      .filter(isChatBusy)
      .map(({ id }) => rootChatOf(chats, id)),
  );
  return ({ chatIds }) => chatIds.some((id) => busy.has(id));
}
