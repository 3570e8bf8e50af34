import type { DomainObjectHandle } from '@vorn/kernel';
import { useContributions } from '@vorn/kernel/react';
import { HTML_RENDER_TOOL_KEY } from '@vorn/plugin-chat/contracts';
import { type ChatFolder, type chatsObject, toolPoint } from '@vorn/plugin-core/contracts';
import { buildChatSystemText } from './workspaceContext';

interface ChatPlace {
  chatId: string;
  workSessionId: string | null;
  workspaceId: string | null;
  directory: string | null;
}

/** What the system text has to know of the tools that the agent has. */
export function useSystemTextTools(): { hasPages: boolean } {
  const tools = useContributions(toolPoint);
  return { hasPages: tools.some((tool) => tool.key === HTML_RENDER_TOOL_KEY && tool.implementedRemotely) };
}

/** The system text of a chat. Without the instructions when they cannot be had: the prompt must still go out. */
export async function chatSystemText(
  chats: DomainObjectHandle<typeof chatsObject> | undefined,
  place: ChatPlace,
  folders: readonly ChatFolder[],
  tools: { hasPages: boolean },
): Promise<string> {
  const config = await chats?.methods.chatConfig(place).catch(() => undefined);
  return buildChatSystemText(folders, config?.instructions ?? [], tools);
}
