import { createContext, useContext } from 'react';

export interface ChatFork {
  fork(request: { chatId: string; messageId: string; midTurn: boolean }): void;
  pending: boolean;
}

/** Given by a pane that can open the new chat. */
export const ForkContext = createContext<ChatFork | undefined>(undefined);

export const useChatFork = (): ChatFork | undefined => useContext(ForkContext);
