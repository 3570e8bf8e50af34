/*
 * Turns a call's 'requires-action' status into running once no pending request matches it; other
 * statuses, or missing interactions, leave the status as it is.
 */
import type { PartStatus } from '../parts/activity/messageParts';
import type { ChatInteractions } from './collectChatInteractions';

const RUNNING: PartStatus = { type: 'running' };

function targets(
  request: { tool?: { callID: string } },
  sessionId: string | undefined,
  callId: string | undefined,
  active: string | undefined,
): boolean {
  // A request that names a call is matched by that call alone, whatever its session; an unknown
  // call id matches too.
  if (request.tool) return !callId || request.tool.callID === callId;
  // Without a named call the session decides, and an unknown id on either side counts as a match.
  return !active || !sessionId || sessionId === active;
}

/** A call that asked for something goes on as soon as nothing pending speaks of it. */
export function resolveToolCallStatus(
  status: PartStatus,
  callId: string | undefined,
  interactions: ChatInteractions | undefined,
): PartStatus {
  if (status.type !== 'requires-action' || !interactions) return status;
  const { permissions, questions, activeSessionId } = interactions;
  const isAsked =
    permissions.some((request) => targets(request, request.sessionId, callId, activeSessionId)) ||
    questions.some((request) => targets(request, request.sessionID, callId, activeSessionId));
  return isAsked ? status : RUNNING;
}
