/*
 * Checks that useSentPrompts keeps showing a prompt with two photos while its message has just one
 * file, and drops it once both are there or a later message exists.
 */
import { expect, it } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { type AgentSessionState, createEmptySessionState, type SessionMessage } from '../state/AgentSessionState';
import { Prompts, useSentPrompts } from './Prompts';

const photo = { type: 'image' as const, image: 'data:image/png;base64,' };
const [text, file] = [{ type: 'text' }, { type: 'file' }];

/**
 * Ids follow the order of the arguments, so the first message is msg_0, the one the prompt names.
 * The busy status makes removal due after 0 ms instead of START_LIMIT_MS.
 */
function sessionWith(...messages: { role: string; parts: object[] }[]): AgentSessionState {
  const known = messages.map(({ role, parts }, index) => ({ id: `msg_${index}`, info: { role }, parts }));
  return {
    ...createEmptySessionState('chat'),
    loadState: { type: 'ready' },
    sessionStatus: { type: 'busy' },
    messageOrder: known.map(({ id }) => id),
    messagesById: new Map(known.map((message) => [message.id, message as unknown as SessionMessage])),
  };
}

// The first end state has two files for two photos. The second has none, but msg_1 follows msg_0.
it.each([
  ['is whole', sessionWith({ role: 'user', parts: [text, file, file] })],
  ['is answered', sessionWith({ role: 'user', parts: [text] }, { role: 'assistant', parts: [] })],
])('a prompt keeps its photos while the agent tells of them one after the other, until it %s', async (_name, end) => {
  const prompts = new Prompts();
  const message = { content: [{ type: 'text' as const, text: 'Look' }, photo, photo] };
  prompts.add({ id: 'p', chatId: 'chat', createdAt: 0, message, isWaiting: false, messageId: 'msg_0', isOver: true });
  const place = { threadKey: 'thread', chatId: 'chat', sent: undefined };
  const { result, rerender } = await renderHook((state = end) => useSentPrompts(prompts, place, state), {
    initialProps: sessionWith({ role: 'user', parts: [text, file] }),
  });
  // Long enough for a removal that came too early to show.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(result.current).toHaveLength(1);
  await rerender(end);
  await expect.poll(() => result.current).toHaveLength(0);
});
