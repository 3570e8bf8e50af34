/*
 * Translates one event of the agent server into the change that a session takes, and leaves the
 * state as it is. Fields arrive as unknown and are checked just far enough to place them; what
 * lies deeper passes on as it came. The state is asked where parts are updated, removed or written
 * on: there, a message or part that is not held gives `missing`. Malformed events and unknown
 * types both end as undefined.
 */
import { isRecord } from '@vorn/kernel';
import type { AgentMessageInfo, AgentPart, AgentSession, PermissionReply, SessionStatus } from '@vorn/agent-client';
import type { AgentEvent } from '../events/agentEvents';
import type { AgentSessionState, SessionEvent } from '../state/AgentSessionState';
import { isTextLikePart } from '../state/reduceSessionEvent';
import { toPermissionRequest, toQuestionRequest } from '../state/requests';

const REPLIES = ['once', 'always', 'reject'];
const isText = (value: unknown): value is string => typeof value === 'string';

/**
 * What an event of the server means to a session: a change, `missing` when it speaks of something that this window does
 * not hold, `refresh` when all that it holds is old, or nothing.
 */
export function toSessionEvent(
  { type, properties }: AgentEvent,
  state: AgentSessionState,
): SessionEvent | 'missing' | 'refresh' | undefined {
  const { info, status, error, part, messageID, partID, field, delta, offset, requestID, reply, answers } = properties;
  // Undefined for an unreadable id as well as for a message that is not held, so the cases that
  // use it test the id too and keep the two apart.
  const message = isText(messageID) ? state.messagesById.get(messageID) : undefined;
  switch (type) {
    case 'session.updated':
      return isRecord(info) ? { type, session: info as unknown as AgentSession } : undefined;
    case 'session.status':
      return isRecord(status) ? { type, status: status as unknown as SessionStatus } : undefined;
    case 'session.idle':
      return { type };
    case 'session.compacted':
      return 'refresh';
    case 'session.error':
      return error === undefined ? undefined : { type: 'run.failed', error };

    case 'message.updated':
      return isRecord(info) && isText(info.id) ? { type, info: info as unknown as AgentMessageInfo } : undefined;
    case 'message.removed':
      return isText(messageID) ? { type, messageId: messageID } : undefined;
    case 'message.part.updated': {
      if (!isRecord(part) || !isText(part.messageID)) return undefined;
      // The id comes from the part itself, not from the `messageID` beside it, so `message` is of
      // no use here.
      if (!state.messagesById.get(part.messageID)) return 'missing';
      return { type: 'part.updated', messageId: part.messageID, part: part as unknown as AgentPart };
    }
    case 'message.part.delta': {
      if (!isText(messageID) || !isText(partID) || !isText(field) || !isText(delta)) return undefined;
      const written = message?.parts.find(({ id }) => id === partID);
      // A readable delta that finds no place is not dropped: another field, an unknown part or a
      // part without text asks for what is missing.
      if (field !== 'text' || !written || !isTextLikePart(written)) return 'missing';
      // Without a numeric offset the key is left out altogether, not set to undefined.
      const place = typeof offset === 'number' ? { offset } : {};
      return { type: 'part.delta', messageId: messageID, partId: partID, field, delta, ...place };
    }
    case 'message.part.removed':
      if (!isText(messageID) || !isText(partID)) return undefined;
      return message ? { type: 'part.removed', messageId: messageID, partId: partID } : 'missing';

    case 'permission.asked': {
      const request = toPermissionRequest(properties);
      return request && { type, request };
    }
    case 'permission.replied':
      if (!isText(requestID) || !isText(reply) || !REPLIES.includes(reply)) return undefined;
      return { type, permissionId: requestID, reply: reply as PermissionReply };
    case 'question.asked': {
      const request = toQuestionRequest(properties);
      return request && { type, request };
    }
    case 'question.replied':
      // The answers must be a list for the event to count, though the change carries just the id.
      return isText(requestID) && Array.isArray(answers) ? { type, questionId: requestID } : undefined;
    case 'question.rejected':
      return isText(requestID) ? { type, questionId: requestID } : undefined;
    default:
      return undefined;
  }
}
