import { AGENT_PANE_KIND, paneChatId } from '@vorn/plugin-chat/contracts';
import type { ChatRecord } from '@vorn/plugin-core/contracts';
import { type Pane, sessionChatsOf, type WorkSession } from '@vorn/plugin-work-sessions/contracts';

type Chats = Readonly<Record<string, ChatRecord>>;

export interface OpenChat {
  chat: ChatRecord;
  pane: Pane;
}

/** Which chats of a session stand in a pane, in the order of the panes, and which do not. */
export function sortChatsByPane(
  workSession: Pick<WorkSession, 'id' | 'chatIds'>,
  panes: readonly Pane[],
  chats: Chats,
): { open: OpenChat[]; closed: ChatRecord[] } {
  const open = new Map<string, OpenChat>();
  for (const pane of panes) {
    const chat = pane.kind === AGENT_PANE_KIND ? chats[paneChatId(pane) ?? ''] : undefined;
    if (chat && !open.has(chat.id)) open.set(chat.id, { chat, pane });
  }
  const closed = sessionChatsOf(workSession, chats).filter(({ id }) => !open.has(id));
  return { open: [...open.values()], closed };
}
