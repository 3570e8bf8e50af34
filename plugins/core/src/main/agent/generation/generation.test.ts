/*
 * Runs the generation methods against a test agent whose endpoints can be told to fail or hang.
 * Each generation should give a record or a clear error, and the list of sessions shows whether
 * its hidden chat has gone. The setup provides the generation object itself, so a test can shorten
 * the time limit.
 */
import { expect, it } from 'vitest';
import { generationObject, serverObject } from '../../../contracts';
import { startCore, startLonelyAgent, temporaryFolder } from '../../testing/startCore';
import { createVornChatClient } from '../chats/ChatClient';
import { provideGeneration } from './provideGeneration';

const schema = { type: 'object', properties: { subject: { type: 'string' } }, required: ['subject'] };

async function startGeneration(answerLimitMs?: number) {
  const agent = await startLonelyAgent();
  const directory = temporaryFolder();
  const { core } = await startCore({
    agent,
    register(sdk) {
      // The server object is looked up when a call needs it, not during registration.
      const connected = async () => {
        const connection = await sdk.domainObjects.get(serverObject)!.methods.connect();
        return { connection, client: createVornChatClient(connection) };
      };
      const chatClient = async () => ({ ...(await connected()), directory });
      // deleteLater does nothing here, so an empty session list proves that the chat was deleted
      // at once. An undefined limit falls back to the default.
      provideGeneration(sdk, { connected, chatClient, deleteLater() {} }, undefined, answerLimitMs);
    },
  });
  const { methods } = core.domainObjects.get(generationObject)!;
  const sessions = async () => (await agent.client().experimental.session.list({})).data;
  const generate = () => methods.generate({ directory, title: 'Commit', system: 'Be short.', prompt: 'Hi', schema });
  return { agent, methods, sessions, generate, directory };
}

it('answers a record of the wanted shape and leaves no chat behind, also when the model fails', async () => {
  const { agent, generate, sessions } = await startGeneration();
  expect(await generate()).toEqual({ subject: expect.any(String) });
  expect(await sessions()).toEqual([]);

  // The prompt fails after the chat was created, so this is the path where the chat must still be
  // cleaned up.
  agent.planFaults([{ endpoint: 'session.prompt', status: 500 }]);
  await expect(generate()).rejects.toMatchObject({
    code: 'UNAVAILABLE',
    message: expect.stringMatching(/^Could not get an answer: /),
  });
  // The call itself succeeds, but an array is no record, so the check of the shape rejects it.
  agent.planFaults([{ endpoint: 'session.prompt', status: 200, body: { info: { structured: ['a'] }, parts: [] } }]);
  await expect(generate()).rejects.toThrow('The model did not return a structured answer.');
  expect(await sessions()).toEqual([]);

  // Fails a step earlier: no chat exists yet, and the message names the start, not the answer.
  agent.planFaults([{ endpoint: 'session.create', status: 500 }]);
  await expect(generate()).rejects.toThrow(/^Could not start the request: /);
});

it('a model that never answers is given up, and its chat is gone', async () => {
  // With a limit of 1 ms the held prompt runs into the time limit at once.
  const { agent, generate, sessions } = await startGeneration(1);
  agent.planFaults([{ endpoint: 'session.prompt', held: true }]);
  await expect(generate()).rejects.toThrow('The model took too long.');
  expect(await sessions()).toEqual([]);
});

it('names a branch for a chat', async () => {
  const { agent, methods, directory } = await startGeneration();
  // The chat must lie in the same directory that the chatClient of the setup returns.
  const { data: chat } = await agent.client(directory).session.create({});
  const { branch } = await methods.generateBranchName({ chatId: chat.id, prompt: 'Mend the login page' });
  expect(branch).toMatch(/^[a-z0-9/-]+$/);
});
