/*
 * Walks a tree of agent sessions and finds titles for subagents in the tool calls of their
 * parents. The walk is lazy and hands out each state with its parent, which is what taskTitleOf
 * needs to look up the call that belongs to a child.
 */
import type { AgentPart } from '@vorn/agent-client';
import { isRecord } from '@vorn/kernel';
import { childSessionOf } from '../runtime/controller/childSessions';
import type { AgentSessionState } from '../runtime/state/AgentSessionState';
import { inOneLine } from '../../shared/text';

interface SessionInTree {
  state: AgentSessionState;
  parent?: AgentSessionState;
}

/** A session and its subagents' sessions, each once, parents first. */
export function* walkSessionTree(root: AgentSessionState): Generator<SessionInTree> {
  const visited = new Set<string>();
  const stack: SessionInTree[] = [{ state: root }];
  for (let next = stack.pop(); next; next = stack.pop()) {
    const { state } = next;
    // A session reachable twice, or through a cycle, is yielded only at its first visit.
    if (visited.has(state.sessionId)) continue;
    visited.add(state.sessionId);
    yield next;
    const children = Object.values(state.childSessionsById).map((child) => ({ state: child, parent: state }));
    // The stack pops from its end, so children A and B are pushed as B, A and A comes out first.
    stack.push(...children.toReversed());
  }
}

/** What a task call asks for, in one line. */
export function taskDescription(part: AgentPart | undefined): string | undefined {
  const input = part?.type === 'tool' && isRecord(part.state?.input) ? part.state.input : {};
  return inOneLine(input.description) || inOneLine(input.prompt) || undefined;
}

/** What a subagent was asked to do. */
export function taskTitleOf({ messagesById, messageOrder }: AgentSessionState, childId: string): string | undefined {
  // Parts are searched in message order and the first match wins; an id without a message adds no
  // parts.
  const parts = messageOrder.flatMap((id) => messagesById.get(id)?.parts ?? []);
  return taskDescription(parts.find((part) => childSessionOf(part) === childId));
}
