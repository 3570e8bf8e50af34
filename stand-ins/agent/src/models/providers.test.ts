/*
 * Checks how the agent accepts, stores and reports the credentials of model providers, by driving
 * it through its client API. Each test starts an agent of its own. Where a provider has to answer,
 * a small HTTP server on the loopback address plays it and tells the right key from others. A test
 * then changes one thing, such as a key, a sign-in or the configuration, and compares the provider
 * list with what it was before. Some tests keep the state folder at hand, to read the files in it
 * or to start a second agent on them.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { AgentClient } from '@vorn/agent-client';
import { expect, onTestFinished, test } from 'vitest';
import { createFolder, startTestAgent, textOf } from '../testing/testAgent';

const RIGHT_KEY = 'right';

/** An endpoint with one model, for those who know the key. */
async function startEndpoint() {
  const server = createServer((request, response) => {
    // The whole header has to match, so a wrong key and a missing one both end in the 401, whose
    // message the agent is expected to pass on.
    const isRight = request.headers.authorization === `Bearer ${RIGHT_KEY}`;
    const body = isRight ? { data: [{ id: 'one' }] } : { error: { message: 'No such user' } };
    response.writeHead(isRight ? 200 : 401, { 'content-type': 'application/json' }).end(JSON.stringify(body));
  });
  // Port 0 lets the system pick a free one. It is known only once the server listens, so the
  // address must not be read before this.
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  onTestFinished(() => void server.close());
  /** The port stays taken: another program could answer there. */
  const turnOff = () => {
    // New connections are accepted and cut at once, while the next line ends those that are open
    // already.
    server.on('connection', (socket) => socket.destroy());
    server.closeAllConnections();
  };
  return { port: (server.address() as AddressInfo).port, turnOff };
}

const setKey = ({ auth }: AgentClient, providerID: string, key: string) =>
  auth.set({ providerID, auth: { type: 'api', key } });
const listOf = async ({ provider }: AgentClient) => (await provider.list({})).data;

test('a key is kept once its provider has answered it with models', async () => {
  const { port } = await startEndpoint();
  const state = createFolder();
  const { api } = await startTestAgent({
    state: state.path,
    config: { provider: { openai: { options: { baseURL: `http://127.0.0.1:${port}/v1` } } } },
  });
  await expect(setKey(api, 'openai', 'wrong')).rejects.toThrow('OpenAI refused this key: No such user.');
  await expect(setKey(api, 'amazon-bedrock', 'k')).rejects.toThrow('This agent cannot use Amazon Bedrock yet.');
  const { all: offered, connected: before } = await listOf(api);
  // Two keys have just been turned down, so `vorn` alone may be connected here.
  expect([offered.find(({ id }) => id === 'openai')?.description, before]).toEqual(['ChatGPT', ['vorn']]);
  // The key of an endpoint that is about to be added.
  await setKey(api, 'mine', 'k');
  await setKey(api, 'openai', RIGHT_KEY);
  const { all, connected } = await listOf(api);
  // The key for `mine` was stored without a check, but no provider of that name is configured, so
  // it does not show up as connected.
  expect(connected).toEqual(['vorn', 'openai']);
  expect(all.find(({ id }) => id === 'openai')).toMatchObject({ source: 'api', models: { one: { id: 'one' } } });
  const { mine, openai } = JSON.parse(readFileSync(join(state.path, 'vorn/credentials.json'), 'utf8'));
  expect([mine.key, openai.key]).toEqual(['k', RIGHT_KEY]);
});

test('a server that is off keeps its models, and one that never answered is named', async () => {
  const endpoint = await startEndpoint();
  const baseURL = `http://127.0.0.1:${endpoint.port}/v1`;
  const state = createFolder().path;
  const config = { provider: { lmstudio: { options: { baseURL } } } };
  const first = await startTestAgent({ state, config });
  await setKey(first.api, 'lmstudio', RIGHT_KEY);
  // The second agent works on the same state folder, so the first has to be done with it.
  await first.close();
  endpoint.turnOff();

  const { api } = await startTestAgent({ state, config });
  const { all } = await listOf(api);
  // The endpoint cuts every connection by now, so this model can come only from what the first
  // agent left in the state folder.
  expect(all.find(({ id }) => id === 'lmstudio')?.models).toHaveProperty('one');
  const other = setKey(api, 'lmstudio', 'local');
  await expect(other).rejects.toThrow(`Nothing answers at ${baseURL}. Start LM Studio and its server`);
  expect(readFileSync(join(state, 'vorn/models.json'), 'utf8')).not.toContain(RIGHT_KEY);
});

test('a key in the configuration file is no key that could be taken back', async () => {
  const config = { provider: { openai: { options: { apiKey: 'k', baseURL: 'http://127.0.0.1:9/v1' } } } };
  const { api } = await startTestAgent({ config });
  const { all, connected } = await listOf(api);
  expect(connected).toContain('openai');
  expect(all.find(({ id }) => id === 'openai')?.source).toBe('config');
});

test('sample providers sign in to the scripted model, each in its own way', async () => {
  const agent = await startTestAgent({ environment: { VORN_AGENT_DEBUG: '1' } });
  const { api } = agent;
  const begin = async (providerID: string) => (await api.provider.oauth.authorize({ providerID, method: 0 })).data;
  const finish = (providerID: string, code?: string, signal?: AbortSignal) =>
    api.provider.oauth.callback({ providerID, method: 0, ...(code && { code }) }, { signal });
  const connected = async () => (await listOf(api)).connected;

  const device = await begin('sample-device');
  expect(device.instructions).toBe('Enter code: ABCD-1234 in the browser');
  // Each try gives up after 50 ms and then looks at the sign-in page. The poll repeats this until
  // the page is gone.
  const abandon = async () => {
    const left = new AbortController();
    const abandoned = finish('sample-device', undefined, left.signal);
    setTimeout(() => left.abort(), 50);
    await expect(abandoned).rejects.toThrow();
    return (await fetch(device.url)).status;
  };
  // The agent may not have heard of it yet when it is given up.
  await expect.poll(abandon).toBe(404);
  expect(await connected()).toEqual(['vorn']);

  await fetch(`${(await begin('sample-refused')).url}?approve=yes`);
  await expect(finish('sample-refused')).rejects.toThrow('Sample Refused refused the sign-in');
  await begin('sample-paste');
  // A wrong code does not use up the sign-in: the right one is taken next without another `begin`.
  await expect(finish('sample-paste', '1')).rejects.toThrow('This code is not right.');
  await finish('sample-paste', '1234');
  expect(await connected()).toEqual(['vorn', 'sample-paste']);

  const { data: session } = await api.session.create({});
  await api.session.prompt({
    sessionID: session.id,
    parts: [{ type: 'text', text: '!say Here.' }],
    model: { providerID: 'sample-paste', modelID: 'sample' },
  });
  expect(await textOf(agent, session.id)).toBe('Here.');
});

test('a model that somebody takes out of the file is offered no more', async () => {
  const models = (...ids: string[]) => Object.fromEntries(ids.map((id) => [id, {}]));
  const configuredWith = (...ids: string[]) => ({
    'vorn.jsonc': JSON.stringify({
      provider: { own: { options: { baseURL: 'http://127.0.0.1:9' }, models: models(...ids) } },
    }),
  });
  const { path, write } = createFolder(configuredWith('one', 'two'));
  const { api } = await startTestAgent({ environment: { VORN_CONFIG_DIR: path } });
  const offered = async () => {
    const { all } = await listOf(api);
    return Object.keys(all.find(({ id }) => id === 'own')?.models ?? {});
  };
  expect(await offered()).toEqual(['one', 'two']);
  // The agent keeps running, so the list has to follow the file without a restart.
  write(configuredWith('one'));
  expect(await offered()).toEqual(['one']);
});
