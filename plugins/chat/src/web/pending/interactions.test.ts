/*
 * Checks two steps that build on each other: gathering pending requests from a session tree, and
 * deciding from them whether a tool call still waits. The sessions are empty states with only
 * pending permissions filled in, and casts stand in for the fields that the tested code does not
 * read.
 */
import { expect, it } from 'vitest';
import { type AgentSessionState, createEmptySessionState } from '../runtime/state/AgentSessionState';
import { collectChatInteractions, subagentOrigin } from './collectChatInteractions';
import { resolveToolCallStatus } from './resolveToolCallStatus';

const asking = { type: 'requires-action', reason: 'tool-calls' } as never;

const request = (id: string, sessionId: string, askedAt: number, callID?: string) =>
  ({ id, sessionId, askedAt, ...(callID && { tool: { callID } }) }) as never;

/**
 * Requests are keyed by id, so two with the same id would collapse into one.
 */
function sessionWith(sessionId: string, ...requests: ReturnType<typeof request>[]): AgentSessionState {
  const state = createEmptySessionState(sessionId);
  const pending = Object.fromEntries(requests.map((one: { id: string }) => [one.id, one]));
  return { ...state, interactions: { ...state.interactions, permissions: { pending, resolved: {} } } } as never;
}

it('gathers what the agent and its subagents ask, the oldest first, and says who asks', () => {
  // The child asked at 1 and the root at 2, so 'b' must come before 'a' although the walk visits
  // the root first.
  const child: AgentSessionState = {
    ...sessionWith('child', request('b', 'child', 1)),
    session: { id: 'child', title: 'Find it' } as never,
  };
  const root: AgentSessionState = { ...sessionWith('root', request('a', 'root', 2)), childSessionsById: { child } };
  const interactions = collectChatInteractions(root);
  expect(interactions.permissions.map(({ id }) => id)).toEqual(['b', 'a']);
  expect(subagentOrigin(interactions, 'child')).toEqual({ title: 'Find it' });
  expect(subagentOrigin(interactions, 'root')).toBeUndefined();
  // With the child as scope the root's request 'a' drops out and one remains.
  expect(collectChatInteractions(root, 'child').permissions).toHaveLength(1);
});

it('only the call that a request names waits for the person', () => {
  const interactions = collectChatInteractions(sessionWith('root', request('a', 'root', 1, 'X')));
  expect(resolveToolCallStatus(asking, 'X', interactions)).toBe(asking);
  expect(resolveToolCallStatus(asking, 'Y', interactions)).toEqual({ type: 'running' });
  // A request without a tool is matched by session instead, so even call 'Y' goes on waiting.
  const unnamed = collectChatInteractions(sessionWith('root', request('a', 'root', 1)));
  expect(resolveToolCallStatus(asking, 'Y', unnamed)).toBe(asking);
});
