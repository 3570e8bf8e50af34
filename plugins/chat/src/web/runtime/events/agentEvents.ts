// Workers load this: the kernel's other door would bring its schemas.
import { isRecord } from '@vorn/kernel/records';

/** What the runtime itself says when a new connection takes an earlier one's place: something may have been missed. */
export const STREAM_RECONNECTED = 'stream.reconnected';

/** An event of the agent server, addressed to a session. */
export interface AgentEvent {
  type: string;
  properties: Record<string, unknown>;
  directory?: string;
  sessionId?: string;
}

export interface AgentEventSource {
  subscribe(listener: (event: AgentEvent) => void): () => void;
  dispose(): void;
}

type Fields = Record<string, unknown>;

const SESSION_RECORD_EVENTS = new Set(['session.created', 'session.updated', 'session.deleted']);

/** The session that an event speaks of, wherever its type names it. */
function sessionIdOf(type: string, { sessionID, info, part }: Fields): string | undefined {
  const candidates = [
    sessionID,
    isRecord(info) ? info.sessionID : undefined,
    isRecord(info) && SESSION_RECORD_EVENTS.has(type) ? info.id : undefined,
    isRecord(part) ? part.sessionID : undefined,
  ];
  return candidates.find((id): id is string => typeof id === 'string');
}

/** Undefined for an item that is no event. */
export function normalizeAgentEvent(item: unknown): AgentEvent | undefined {
  if (!isRecord(item)) return undefined;
  const body = isRecord(item.payload) ? item.payload : item;
  const { type, properties } = body;
  if (typeof type !== 'string' || !isRecord(properties)) return undefined;
  const sessionId = sessionIdOf(type, properties);
  return {
    type,
    properties,
    ...(typeof item.directory === 'string' && { directory: item.directory }),
    ...(sessionId !== undefined && { sessionId }),
  };
}
