import type { AgentPart } from '@vorn/agent-client';
import { expect, test, vi } from 'vitest';
import { createEmptySessionState } from '../state/AgentSessionState';
import { toSessionMessages } from '../state/SessionMessages';
import { takeBackUnanswered } from './takeBackUnanswered';

const message = (id: string, role: 'user' | 'assistant', types: AgentPart['type'][]) =>
  ({ id, info: { id, role }, parts: types.map((type) => ({ type })) }) as never;

test.each([
  ['nothing', ['step-start'], 'new'],
  ['a word', ['step-start', 'text'], undefined],
  ['a tool', ['step-start', 'tool'], undefined],
] as const)('a stopped prompt to which the agent has said %s comes back: %s', async (_what, said, expected) => {
  const messagesById = toSessionMessages([
    message('old', 'user', ['text']),
    message('reply', 'assistant', ['text']),
    message('new', 'user', ['text']),
    message('begun', 'assistant', [...said]),
  ]);
  const ids = [...messagesById.keys()];
  const state = { ...createEmptySessionState('chat'), messagesById, messageOrder: ids };
  const controller = { getState: () => state, revert: vi.fn(async () => {}) };
  const putBack = vi.fn();
  const shown = ids.map((id) => ({ id }) as never);
  await takeBackUnanswered(controller, shown, putBack);
  expect(controller.revert.mock.calls.flat()).toEqual(expected ? [expected] : []);
  expect(putBack.mock.calls.flat()).toEqual(expected ? [{ id: expected }] : []);
});
