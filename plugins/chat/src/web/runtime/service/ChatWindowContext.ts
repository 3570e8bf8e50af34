import type { AgentClient } from '@vorn/agent-client';
import { createContext, useCallback, useContext } from 'react';
import type { ChatSelections } from './ChatSelections';
import type { ChatWindowService } from './ChatWindowService';

/** The window's chat service, given by the views that show chats. */
export const ChatWindowContext = createContext<ChatWindowService | undefined>(undefined);

export const useChatWindow = (): ChatWindowService | undefined => useContext(ChatWindowContext);

export const useChatSelections = (): ChatSelections | undefined => useChatWindow()?.selections;

export const useGlobalAgentClient = (): AgentClient | undefined => useChatWindow()?.globalClient;

/** Drops a permission request that was answered elsewhere from every view of the window. */
export function usePermissionSettler(): ((requestId: string, sessionId: string) => void) | undefined {
  const service = useChatWindow();
  const settle = useCallback(
    (requestId: string, sessionId: string) => service?.settlePermission(requestId, sessionId),
    [service],
  );
  return service && settle;
}
