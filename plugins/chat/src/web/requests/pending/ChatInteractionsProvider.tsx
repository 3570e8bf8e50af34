import { createContext, type ReactNode, useContext, useMemo, useRef } from 'react';
import { useSessionExtrasValue } from '../../runtime/thread/sessionExtras';
import {
  areInteractionsEqual,
  type ChatInteractions,
  collectChatInteractions,
  NO_INTERACTIONS,
} from './collectChatInteractions';
import { useShownPermissions } from './useShownPermissions';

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
  const permissions = useShownPermissions(collected.permissions);
  // Every row of the transcript reads this: it changes only when something to see does.
  const held = useRef(collected);
  const next = permissions === collected.permissions ? collected : { ...collected, permissions };
  if (!areInteractionsEqual(held.current, next)) held.current = next;
  return <InteractionsContext value={held.current}>{children}</InteractionsContext>;
}
