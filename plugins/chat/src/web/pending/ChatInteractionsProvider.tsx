import { createContext, type ReactNode, useContext, useMemo, useRef } from 'react';
import { useSessionExtrasValue } from '../runtime/thread/sessionExtras';
import {
  interactionsEqual,
  type ChatInteractions,
  collectChatInteractions,
  NO_INTERACTIONS,
} from './collectChatInteractions';
import { useHeldPermissionFilter } from './useHeldPermissionFilter';

const InteractionsContext = createContext<ChatInteractions>(NO_INTERACTIONS);

/** What the agent of the chat around the view waits for. */
export const useChatInteractions = (): ChatInteractions => useContext(InteractionsContext);

interface ChatInteractionsProviderProps {
  /** Only this subagent's session and those below it. */
  sessionId?: string;
  children: ReactNode;
}

export function ChatInteractionsProvider({ sessionId, children }: ChatInteractionsProviderProps) {
  const state = useSessionExtrasValue((extras) => extras.state);
  const collected = useMemo(() => collectChatInteractions(state, sessionId), [state, sessionId]);
  const permissions = useHeldPermissionFilter(collected.permissions);
  // Every row of the transcript reads this: it changes only when something to see does.
  const held = useRef(collected);
  const next = permissions === collected.permissions ? collected : { ...collected, permissions };
  if (!interactionsEqual(held.current, next)) held.current = next;
  return <InteractionsContext value={held.current}>{children}</InteractionsContext>;
}
