/*
 * Reads subagent session ids out of `task` tool parts, for one part or for all messages of a
 * state.
 */
import { isRecord } from '@vorn/kernel';
import type { AgentPart } from '@vorn/agent-client';
import type { AgentSessionState } from '../state/AgentSessionState';

/** The session that a tool call started for a subagent, or undefined. */
export function childSessionOf(part: AgentPart): string | undefined {
  if (part.type !== 'tool' || part.tool !== 'task') return undefined;
  const records = [part.state?.metadata, (part as { metadata?: unknown }).metadata].filter(isRecord);
  // The state's metadata goes before the part's own, and `sessionId` before `sessionID`; an empty
  // or non-string id gives way to the next.
  const ids = records.flatMap(({ sessionId, sessionID }) => [sessionId, sessionID]);
  return ids.find((id): id is string => typeof id === 'string' && id !== '');
}

/**
 * Keyed by part id, so two parts may name one session.
 */
export function childSessionsOf({ messagesById }: AgentSessionState): Map<string, string> {
  const sessions = new Map<string, string>();
  for (const { parts } of messagesById.values()) {
    for (const part of parts) {
      const sessionId = childSessionOf(part);
      if (sessionId) sessions.set(part.id, sessionId);
    }
  }
  return sessions;
}
