import { walkSessionTree } from '../../pending/sessionTree';
import type { AgentSessionState } from '../../runtime/state/AgentSessionState';

type SubagentConversation = { type: 'loading' | 'error' | 'unavailable' } | { type: 'ready'; child: AgentSessionState };

/** What a chat knows of the conversation of one of its subagents, or of theirs. */
export function subagentConversationState(
  parent: AgentSessionState | undefined,
  childId: string,
): SubagentConversation {
  if (!parent) return { type: 'loading' };
  const child = [...walkSessionTree(parent)].find(
    ({ state }) => state !== parent && state.sessionId === childId,
  )?.state;
  const { type } = (child ?? parent).loadState;
  if (type === 'error') return { type: 'error' };
  if (type !== 'ready') return { type: 'loading' };
  return child ? { type: 'ready', child } : { type: 'unavailable' };
}
