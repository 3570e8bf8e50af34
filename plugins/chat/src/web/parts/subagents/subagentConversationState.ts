import { walkSessionTree } from '../../pending/sessionTree';
import type { AgentSessionState } from '../../runtime/state/AgentSessionState';

type SubagentConversation = { type: 'loading' | 'error' | 'unavailable' } | { type: 'ready'; child: AgentSessionState };

/** More tasks of the session may come to light. */
const isLoading = ({ loadState: { type }, olderHistory }: AgentSessionState) =>
  (type !== 'ready' && type !== 'error') || olderHistory?.type === 'loading';

/** What a chat knows of the conversation of one of its subagents, or of theirs. */
export function subagentConversationState(
  parent: AgentSessionState | undefined,
  childId: string,
): SubagentConversation {
  if (!parent) return { type: 'loading' };
  const sessions = [...walkSessionTree(parent)].map(({ state }) => state);
  const child = sessions.find((state) => state !== parent && state.sessionId === childId);
  const { type } = (child ?? parent).loadState;
  if (type === 'error') return { type: 'error' };
  if (child) return type === 'ready' ? { type, child } : { type: 'loading' };
  return { type: sessions.some(isLoading) ? 'loading' : 'unavailable' };
}
