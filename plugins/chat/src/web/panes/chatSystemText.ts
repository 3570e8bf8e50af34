import type { DomainObjectHandle } from '@vorn/kernel';
import type { ChatFolder, chatsObject } from '@vorn/plugin-core/contracts';
import { buildChatSystemText } from './workspaceContext';

interface ChatPlace {
  chatId: string;
  workSessionId: string | null;
  workspaceId: string | null;
  directory: string | null;
}

/** The system text of a chat. Without the instructions when they cannot be had: the prompt must still go out. */
export async function chatSystemText(
  chats: DomainObjectHandle<typeof chatsObject> | undefined,
  place: ChatPlace,
  folders: readonly ChatFolder[],
): Promise<string> {
  const config = await chats?.methods.chatConfig(place).catch(() => undefined);
  return buildChatSystemText(folders, config?.instructions ?? []);
}
