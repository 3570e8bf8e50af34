import type {
  AgentError,
  AgentMessageInfo,
  AgentPart,
  AgentSession,
  PermissionRecord,
  PermissionReply,
  QuestionRecord,
  SessionStatus,
} from './records';

/** What each type of event carries. */
export type AgentEventProperties = {
  'server.connected': Record<string, never>;
  'server.instance.disposed': { directory: string };
  /** A file of the agent's own that is damaged or cannot be read. A stream begins with those from before it. */
  'file.unusable': { sentence: string; reason: string };
  /** Why what is said in sessions cannot be saved yet; null once it is. A stream begins with it. */
  'sessions.unsaved': { reason: string | null };
  'session.created': { info: AgentSession };
  'session.updated': { info: AgentSession };
  'session.deleted': { sessionID: string; info: AgentSession };
  'session.status': { sessionID: string; status: SessionStatus };
  'session.idle': { sessionID: string };
  'session.error': { sessionID: string; error: AgentError };
  'session.compacted': { sessionID: string };
  'session.drained': { sessionID: string; token: string };
  'message.updated': { info: AgentMessageInfo };
  'message.removed': { sessionID: string; messageID: string };
  'message.part.updated': { part: AgentPart };
  'message.part.delta': {
    sessionID: string;
    messageID: string;
    partID: string;
    field: 'text';
    delta: string;
    /** How long the text was before. */
    offset?: number;
  };
  'message.part.removed': { sessionID: string; messageID: string; partID: string };
  'permission.asked': PermissionRecord;
  'permission.replied': { sessionID: string; requestID: string; reply: PermissionReply };
  'question.asked': QuestionRecord;
  'question.replied': { sessionID: string; requestID: string; answers: string[][] };
  'question.rejected': { sessionID: string; requestID: string };
};

export type AgentEventType = keyof AgentEventProperties;

export type AgentEventPayload = {
  [Type in AgentEventType]: { type: Type; properties: AgentEventProperties[Type] };
}[AgentEventType];

/** An item of the global event stream. */
export type GlobalAgentEvent = { directory?: string; payload: AgentEventPayload };
