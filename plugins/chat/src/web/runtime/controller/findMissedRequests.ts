import type { AgentSessionState, SessionEvent } from '../state/AgentSessionState';
import { toPermissionRequest, toQuestionRequest } from '../state/requests';
import type { SessionClient } from './AgentSessionController';

/** What the agent waits for and the session's state does not know, as the events that would have told of it. */
export async function findMissedRequests(
  client: SessionClient,
  getState: () => AgentSessionState,
): Promise<SessionEvent[]> {
  // A list that cannot be read now is read again when the stream next comes back.
  const listed = async <Value>(list: Promise<{ data?: Value[] }>) => (await list.catch(() => undefined))?.data ?? [];
  const [permissions, questions] = await Promise.all([
    listed(client.permission.list()),
    listed(client.question.list()),
  ]);
  const { sessionId, interactions } = getState();
  return [
    ...permissions.flatMap((record): SessionEvent[] => {
      const request = toPermissionRequest(record);
      const isNew = request?.sessionId === sessionId && !interactions.permissions.pending[request.id];
      return isNew ? [{ type: 'permission.asked', request }] : [];
    }),
    ...questions.flatMap((record): SessionEvent[] => {
      const request = toQuestionRequest(record);
      const isNew = request?.sessionID === sessionId && !interactions.questions.pending[request.id];
      return isNew ? [{ type: 'question.asked', request }] : [];
    }),
  ];
}
