/*
 * Checks how often a prompt or command is sent when its first attempt goes wrong. A wrapped client
 * counts the attempts and hands the first to a fault chosen by the test, while later ones go
 * straight through. A broken connection must lead to a second attempt but a single message,
 * whereas a refusal must end the sending at once.
 */
import { AgentCallError } from '@vorn/agent-client';
import { expect, it, vi } from 'vitest';
import type { ChatClient } from './ChatClient';
import { startChats } from './testing/startChats';

/** Chats whose first prompt or command meets a fault. */
async function startFaulty(sendFirst: (send: () => Promise<void>) => Promise<void>) {
  let attempts = 0;
  // The counter is read before it rises, so the call that sees 0 meets the fault, be it a prompt
  // or a command.
  const send = (call: () => Promise<void>) => (attempts++ === 0 ? sendFirst(call) : call());
  const started = await startChats((client) => ({
    prompt: (...args: Parameters<ChatClient['prompt']>) => send(() => client.prompt(...args)),
    command: (...args: Parameters<ChatClient['command']>) => send(() => client.command(...args)),
  }));
  const { id } = await started.chats.methods.create({ directory: started.directory });
  return { ...started, id, attempts: () => attempts };
}

/**
 * `fetch` reports a broken connection as a TypeError, and the sender goes by that type when it
 * decides to try again.
 */
const connectionLost = () => Promise.reject(new TypeError('fetch failed'));
const requests = {
  prompt: { parts: [{ type: 'text' as const, text: 'Hello' }] },
  command: { parts: [], command: { name: 'review', arguments: '' } },
};

it.each([
  ['prompt', 'before the agent heard it', connectionLost],
  ['prompt', 'before the agent could answer', (send: () => Promise<void>) => send().then(connectionLost)],
  ['command', 'before the agent heard it', connectionLost],
] as const)('a %s arrives once when its connection breaks %s', async (kind, _when, sendFirst) => {
  const { agent, chats, events, id, attempts } = await startFaulty(sendFirst);
  await chats.methods.prompt({ chatId: id, ...requests[kind] });
  await vi.waitFor(() => expect(events).toContain('work-completed'));
  // The failed attempt and its repeat make 2. Both carry the same message id, so even a first
  // attempt that did arrive leaves one user message.
  expect(attempts()).toBe(2);
  const { data: messages } = await agent.client().session.messages({ sessionID: id });
  expect(messages?.map(({ info }) => info.role)).toEqual(['user', 'assistant']);
});

it('a prompt that the agent refuses is not sent again', async () => {
  const { chats, id, attempts } = await startFaulty(() =>
    Promise.reject(new AgentCallError('No room.', new Response(null, { status: 507 }))),
  );
  await expect(chats.methods.prompt({ chatId: id, ...requests.prompt })).rejects.toThrow(
    'Could not send the prompt: No room.',
  );
  expect(attempts()).toBe(1);
});

it.each(['prompt', 'command'] as const)('a %s for an agent that was removed is refused as such', async (kind) => {
  const { chats, id } = await startFaulty((send) => send());
  await expect(chats.methods.prompt({ chatId: id, ...requests[kind], agent: 'writer' })).rejects.toMatchObject({
    code: 'NOT_FOUND',
    message: 'There is no agent called writer.',
  });
});
