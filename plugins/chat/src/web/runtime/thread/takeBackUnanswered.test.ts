/*
 * Covers when a stopped prompt is taken back, and in which order takeBack keeps, reverts and then
 * gives back or drops the prompt. Both tests use a fake controller and note the calls made on it.
 */
import type { AgentPart } from '@vorn/agent-client';
import { expect, test, vi } from 'vitest';
import { createEmptySessionState } from '../state/AgentSessionState';
import { toSessionMessages } from '../state/SessionMessages';
import { takeBack } from './revertTo';
import { takeBackUnanswered } from './takeBackUnanswered';

const message = (id: string, role: 'user' | 'assistant', types: AgentPart['type'][]) =>
  ({ id, info: { id, role }, parts: types.map((type) => ({ type })) }) as never;

// A reply whose parts are all step-start counts as no answer; one part of another type is enough
// to leave the prompt in the chat.
test.each([
  ['nothing', ['step-start'], 'new'],
  ['a word', ['step-start', 'text'], undefined],
  ['a tool', ['step-start', 'tool'], undefined],
] as const)('a stopped prompt to which the agent has said %s comes back: %s', async (_what, said, expected) => {
  // The older, answered pair makes sure that the search stops at the newest prompt and looks only
  // at what follows it.
  const messagesById = toSessionMessages([
    message('old', 'user', ['text']),
    message('reply', 'assistant', ['text']),
    message('new', 'user', ['text']),
    message('begun', 'assistant', [...said]),
  ]);
  const ids = [...messagesById.keys()];
  const state = { ...createEmptySessionState('chat'), messagesById, messageOrder: ids };
  const controller = { getState: () => state, revert: vi.fn(async () => {}) };
  const giveBack = vi.fn();
  const keepSent = (prompt: object) => ({ giveBack: () => giveBack(prompt), drop() {} });
  const shown = ids.map((id) => ({ id }) as never);
  await takeBackUnanswered(controller, shown, keepSent, {} as never);
  expect(controller.revert.mock.calls.flat()).toEqual(expected ? [expected] : []);
  expect(giveBack.mock.calls.flat()).toEqual(expected ? [{ id: expected }] : []);
});

// The failing row takes about 100 ms, because unlessLeft waits before it passes the error on.
test.each([
  ['stands in the composer afterwards', async () => {}, 'giveBack'],
  ['stays in the chat when that fails', () => Promise.reject(new Error('busy')), 'drop'],
])('a prompt is kept while its chat is taken back, and %s', async (_what, answer, end) => {
  const done: string[] = [];
  const note = (what: string) => () => void done.push(what);
  // The note comes before the answer, so a revert that fails is in the list too.
  const revert = () => (note('revert')(), answer());
  const keepSent = () => (note('keep')(), { giveBack: note('giveBack'), drop: note('drop') });
  const controller = { getState: () => createEmptySessionState('chat'), revert };
  // takeBack throws again after it has dropped the prompt; the error is swallowed here so that the
  // order can still be checked.
  await takeBack(controller, { id: 'm', content: [] }, keepSent, {} as never).catch(() => {});
  expect(done).toEqual(['keep', 'revert', end]);
});
