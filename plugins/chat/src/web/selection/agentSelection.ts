import { createContext, useContext } from 'react';
import type { AgentEntry } from './agents';

interface ChatAgentSelection {
  agent: string;
  setAgent(name: string): void;
  /** The agent that was chosen before, and that is not offered any more. */
  replacedAgent?: string;
  /** Undefined until the agent server has answered. */
  catalog: readonly AgentEntry[] | undefined;
  isCatalogPending: boolean;
  isCatalogError: boolean;
}

export const AgentSelectionContext = createContext<ChatAgentSelection | undefined>(undefined);

export const useOptionalChatAgentSelection = (): ChatAgentSelection | undefined => useContext(AgentSelectionContext);

export function useChatAgentSelection(): ChatAgentSelection {
  const selection = useOptionalChatAgentSelection();
  if (!selection) throw new Error('useChatAgentSelection requires ChatAgentSelectionProvider');
  return selection;
}
