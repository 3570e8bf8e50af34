import { AgentCallError } from '@vorn/agent-client';
import { expect, it, vi } from 'vitest';
import type { ChatClient } from './ChatClient';
import { startChats } from './testing/startChats';

/** Chats whose first prompt meets a fault. */
async function startFaulty(sendFirst: (send: () => Promise<void>) => Promise<void>) {
  let attempts = 0;
  const started = await startChats((client) => ({
    prompt: (...args: Parameters<ChatClient['prompt']>) => {
      const send = () => client.prompt(...args);
      return attempts++ === 0 ? sendFirst(send) : send();
    },
  }));
  const { id } = await started.chats.methods.create({ directory: started.directory });
  return { ...started, id, attempts: () => attempts };
}

const connectionLost = () => Promise.reject(new TypeError('fetch failed'));

it.each([
  ['before the agent heard it', connectionLost],
  ['before the agent could answer', (send: () => Promise<void>) => send().then(connectionLost)],
])('a prompt arrives once when its connection breaks %s', async (_when, sendFirst) => {
  const { agent, events, say, id, attempts } = await startFaulty(sendFirst);
  await say(id, 'Hello');
  await vi.waitFor(() => expect(events).toContain('work-completed'));
  expect(attempts()).toBe(2);
  const { data: messages } = await agent.client().session.messages({ sessionID: id });
  expect(messages?.map(({ info }) => info.role)).toEqual(['user', 'assistant']);
});

it('a prompt that the agent refuses is not sent again', async () => {
  const { say, id, attempts } = await startFaulty(() =>
    Promise.reject(new AgentCallError('No room.', new Response(null, { status: 507 }))),
  );
  await expect(say(id, 'Hello')).rejects.toThrow('Could not send the prompt: No room.');
  expect(attempts()).toBe(1);
});
