import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import type { RunningAgent } from '@vorn/stand-in-agent';
import { expect, onTestFinished, test, vi } from 'vitest';
import { accountObject, initialAccountState, modelsObject, type CustomAiProvider } from '../../contracts';
import { createModelsClient } from './ModelsClient';
import type { ModelsOptions } from './provideModels';
import { registerModels } from './registerModels';
import { startCore, startLonelyAgent, temporaryFolder } from '../testing/startCore';

/**
 * Registers nothing; it exists so that a test can call the models as a plugin other than their
 * owner.
 */
const otherPlugin = {
  source: 'bundled' as const,
  manifest: { manifestVersion: 1 as const, id: 'vorn.other', displayName: 'Other', version: '1.0.0' },
  entry: { register() {} },
};

/**
 * A test that needs its own environment for the agent passes one in; otherwise a new agent is
 * started.
 */
async function startModels(options: Partial<ModelsOptions> = {}, lonelyAgent?: RunningAgent) {
  const agent = lonelyAgent ?? (await startLonelyAgent());
  const started = await startCore({
    agent,
    register: (sdk) => registerModels(sdk, options),
    otherPlugins: [otherPlugin],
  });
  const models = started.core.domainObjects.get(modelsObject)!;
  // Asks the agent directly, so tests see what was really written and not what the state claims.
  const config = async () => (await agent.client().global.config.get()).data;
  // Until the first reading is in, the state holds only empty lists, and a test would race with
  // it.
  await vi.waitFor(() => expect(models.getState().ready).toBe(true));
  return { ...started, agent, config, methods: models.methods, state: () => models.getState() };
}

/**
 * No apiFormat is given, which lets a test see the one that is read back. Only the test that sends
 * a prompt replaces the base URL with a running endpoint.
 */
const provider: CustomAiProvider = {
  aiProviderId: 'mine',
  name: 'Mine',
  baseUrl: 'http://127.0.0.1:9/v1',
  headers: { A: '1', B: '2' },
  models: [
    { modelId: 'm', name: 'M', attachments: true, reasoning: true, contextWindow: 1000 },
    { modelId: 'n', name: 'N' },
  ],
};

test('what the user removes from a custom provider is gone, its key is never shown, and it can be disconnected', async () => {
  const { methods, state, config } = await startModels();
  await methods.saveCustomAiProvider({ ...provider, apiKey: ' secret ' });
  expect(state().aiProviders.mine).toMatchObject({ source: 'custom', connected: true });
  // Everything entered comes back, with the format derived from the stored adapter and the key as
  // its mask.
  expect(await methods.customAiProvider({ aiProviderId: 'mine' })).toEqual({
    ...provider,
    apiFormat: 'openai-compatible',
    apiKey: '********',
  });

  // Leaves out header B, model n, and the reasoning and context window of m. The comparison of the
  // whole section below proves that these are deleted and not merged with the old entry.
  const smaller = { ...provider, headers: { A: '1' }, models: [{ modelId: 'm', name: 'M', attachments: false }] };
  // Sending the mask back, as a form does with an untouched field, must keep the key; the check
  // after the configuration shows it.
  await methods.saveCustomAiProvider({ ...smaller, apiKey: '********' });
  expect((await config()).provider).toEqual({
    mine: {
      npm: '@ai-sdk/openai-compatible',
      name: 'Mine',
      options: { baseURL: provider.baseUrl, headers: { A: '1' } },
      models: { m: { name: 'M', modalities: { input: ['text'], output: ['text'] } } },
    },
  });
  expect((await methods.customAiProvider({ aiProviderId: 'mine' }))?.apiKey).toBe('********');
  // Blank text is the way to remove a stored key.
  await methods.saveCustomAiProvider({ ...smaller, apiKey: '  ' });
  expect(await methods.customAiProvider({ aiProviderId: 'mine' })).not.toHaveProperty('apiKey');

  await methods.disconnectAiProvider({ aiProviderId: 'mine' });
  expect(await config()).not.toHaveProperty('provider.mine');
  expect(state().aiProviders).not.toHaveProperty('mine');
});

test('a custom provider that cannot be used or would replace another one is not written', async () => {
  const { methods, config, agent } = await startModels();
  // Its adapter is none of the known ones, so the entry belongs to somebody else and its id is
  // taken.
  await agent.client().global.config.update({ config: { provider: { theirs: { npm: 'other' } } } });
  const before = await config();
  const save = (change: Partial<CustomAiProvider>) => methods.saveCustomAiProvider({ ...provider, ...change });
  // The key goes along with a bad base URL to show that a refused save does not store it either.
  await expect(save({ baseUrl: 'ftp://x', apiKey: 'k' })).rejects.toMatchObject({
    code: 'VALIDATION',
    message: 'Base URL must start with http:// or https://',
  });
  // One id the test never wrote to the configuration and one that it did: both are refused the
  // same way.
  for (const aiProviderId of ['openai', 'theirs']) {
    await expect(save({ aiProviderId })).rejects.toMatchObject({
      code: 'CONFLICT',
      message: `"${aiProviderId}" is already an AI provider; choose another id.`,
    });
  }
  // This id is refused with a code of its own, not as a conflict.
  await expect(save({ aiProviderId: 'vorn' })).rejects.toMatchObject({ code: 'BUSINESS' });
  expect(await config()).toEqual(before);
  // Keys are stored by a separate call, so an unchanged configuration alone would not prove that
  // none was kept.
  const { data } = await agent.client().provider.list({});
  expect(data.all.filter(({ key }) => key)).toEqual([]);
});

test('a model of a custom provider answers a prompt', async () => {
  // Plays a streaming chat endpoint: a single event carries the whole answer and its end, and the
  // blank line closes the event.
  const endpoint = createServer((_request, response) => {
    const event = { choices: [{ index: 0, delta: { content: 'Recorded.' }, finish_reason: 'stop' }] };
    response.writeHead(200, { 'content-type': 'text/event-stream' }).end(`data: ${JSON.stringify(event)}\n\n`);
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void endpoint.close());
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await once(endpoint, 'listening');

  const { methods, state, agent } = await startModels();
  const baseUrl = `http://127.0.0.1:${(endpoint.address() as AddressInfo).port}/v1`;
  await methods.saveCustomAiProvider({ ...provider, baseUrl });
  // Read without waiting, so the save may return only after the new provider list is in the state.
  expect(state().models['mine/m']).toMatchObject({ name: 'M', attachments: true, contextWindow: 1000 });
  const { session } = agent.client();
  const { data: chat } = await session.create({});
  const parts = [{ type: 'text' as const, text: 'Hello' }];
  const model = { providerID: 'mine', modelID: 'm' };
  const { data: answer } = await session.prompt({ sessionID: chat.id, parts, model });
  expect(answer.parts).toContainEqual(expect.objectContaining({ type: 'text', text: 'Recorded.' }));
});

test('a person reads why the agent refuses a key or its list, and no failure of any other kind', async () => {
  const { methods, state, agent } = await startModels();
  const connect = () => methods.connectAiProvider({ aiProviderId: 'amazon-bedrock', apiKey: 'k' });
  await expect(connect()).rejects.toMatchObject({
    code: 'BUSINESS',
    message: expect.stringContaining('cannot use Amazon Bedrock'),
  });
  // A refused key must not leave the provider looking connected.
  expect(state().aiProviders['amazon-bedrock']?.connected).toBe(false);
  // A status of 500 is a fault inside the agent, so its words are not presented as a refusal.
  agent.planFaults([{ endpoint: 'auth.set', status: 500, body: { message: 'Internal words' } }]);
  await expect(connect()).rejects.not.toMatchObject({ message: 'Internal words', code: 'BUSINESS' });
  // The disk is full.
  agent.planFaults([{ endpoint: 'auth.set', status: 507 }]);
  await expect(connect()).rejects.toMatchObject({ message: 'This call fails on purpose.', code: 'BUSINESS' });
  // A refusal to list providers reaches the caller and also stays in the state as the problem.
  agent.planFaults([{ endpoint: 'provider.list', status: 400 }]);
  await expect(methods.refresh()).rejects.toMatchObject({ message: 'This call fails on purpose.' });
  expect(state().problem).toBe('This call fails on purpose.');
  agent.planFaults([]);
  // A reading that succeeds takes the problem away again.
  await methods.refresh();
  expect(state().problem).toBeUndefined();
});

test('an edit of the configuration by hand counts after a reload', async () => {
  const folder = temporaryFolder();
  // Both folders point to a temporary place, so the agent finds the file written below and not a
  // real configuration.
  const environment = { VORN_SERVER_PASSWORD: 'secret', XDG_CONFIG_HOME: folder, XDG_STATE_HOME: folder };
  const { methods, state } = await startModels({}, await startLonelyAgent({ environment }));
  mkdirSync(join(folder, 'vorn'), { recursive: true });
  const own = { npm: '@ai-sdk/openai-compatible', name: 'By hand', options: { baseURL: provider.baseUrl } };
  // The server already runs when the file appears, so it counts only after reload has disposed the
  // instances and read again.
  writeFileSync(join(folder, 'vorn', 'vorn.jsonc'), JSON.stringify({ provider: { own } }));
  await methods.reload();
  expect(state().aiProviders.own).toMatchObject({ name: 'By hand' });
});

test('credentials are in the hands of the settings only', async () => {
  // A blank variable counts as absent, and the names come back in the order asked for, B_KEY
  // before A_KEY.
  const { kernel, methods } = await startModels({ environment: { A_KEY: 'x', BLANK: ' ', B_KEY: 'y' } });
  await expect(methods.presentEnv({ names: ['B_KEY', 'MISSING', 'BLANK', 'A_KEY'] })).resolves.toEqual({
    names: ['B_KEY', 'A_KEY'],
  });
  // The same object seen through another plugin's sdk; the refusal depends on who calls.
  const { methods: foreign } = kernel.sdkFor('vorn.other').domainObjects.get(modelsObject)!;
  const refusal = { code: 'PERMISSION_DENIED' };
  await expect(foreign.connectAiProvider({ aiProviderId: 'openai', apiKey: 'k' })).rejects.toMatchObject(refusal);
  // Even a question about no names at all is refused, so the caller is checked whatever the input.
  await expect(foreign.presentEnv({ names: [] })).rejects.toMatchObject(refusal);
});

test('a cancelled sign-in says so, and a new one takes the place of the one before', async () => {
  // Never settles by itself: only the abort signal ends it, so each sign-in here can end in no way
  // but by being cancelled.
  const completeAiProviderOAuth = (_id: string, _method: number, _code?: string, signal?: AbortSignal) =>
    new Promise<void>((_done, fail) => signal?.addEventListener('abort', () => fail(new Error('aborted'))));
  const { methods } = await startModels({
    createClient: (connection) => ({ ...createModelsClient(connection), completeAiProviderOAuth }),
  });
  const signIn = () => methods.completeAiProviderOAuth({ aiProviderId: 'openai', method: 0 });
  const cancelled = { code: 'BUSINESS', message: 'Authorization cancelled.' };
  // Not awaited yet, because the first sign-in ends only when the second one begins.
  const first = expect(signIn()).rejects.toMatchObject(cancelled);
  const second = expect(signIn()).rejects.toMatchObject(cancelled);
  await first;
  await methods.cancelAiProviderOAuth({ aiProviderId: 'openai' });
  await second;
});

test('the last five models are remembered, newest first, and favourites in the order they were marked', async () => {
  const { methods, state } = await startModels();
  const ref = (modelId: string) => ({ aiProviderId: 'p', modelId });
  // After '6' the list is 6, 5, 4, 3, 2, and the second '3' moves to the front without pushing
  // anything out.
  for (const id of ['1', '2', '3', '4', '5', '6', '3']) await methods.recordRecent(ref(id));
  // Marking 'a' again moves it behind 'b'.
  for (const id of ['a', 'b', 'a']) await methods.setFavorite({ ...ref(id), favorite: true });
  expect(state().preferences).toMatchObject({
    recent: ['3', '6', '5', '4', '2'].map(ref),
    favorites: ['b', 'a'].map(ref),
  });
  // Without a variant, '' is stored under the key of agent and model. Model 1 enters at the front
  // and pushes 2 out.
  await methods.remember({ agent: 'build', model: ref('1') });
  expect(state().preferences).toMatchObject({
    byAgent: { build: ref('1') },
    preferred: { ...ref('1'), variant: '' },
    variants: { 'build/p/1': '' },
    recent: ['1', '3', '6', '5', '4'].map(ref),
  });
});

test('a reading that began before the account changed does not count for the new account', async () => {
  // Each listing of providers waits here until the test lets it go, which allows an account change
  // in the middle of a reading.
  const waiting: (() => void)[] = [];
  let setSignedIn = (_signedIn: boolean) => {};
  const agent = await startLonelyAgent();
  const { core } = await startCore({
    agent,
    async register(sdk) {
      const { setState } = sdk.domainObjects.provide(accountObject, () => ({
        initialState: initialAccountState,
        methods: {
          signIn: () => ({ signedIn: true }),
          cancelSignIn() {},
          signOut() {},
          refresh() {},
          setOrganization() {},
        },
      }));
      // Hands the account's setter to the test, which can then change the account whenever it
      // likes.
      setSignedIn = (signedIn) => setState({ ...initialAccountState, signedIn });
      registerModels(sdk, {
        createClient(connection) {
          const client = createModelsClient(connection);
          const listAiProviders = async () => {
            await new Promise<void>((go) => waiting.push(go));
            return client.listAiProviders();
          };
          return { ...client, listAiProviders };
        },
      });
    },
  });
  const state = () => core.domainObjects.get(modelsObject)!.getState();
  await expect.poll(() => waiting.length).toBe(1);
  // The first reading is still held at its listing when the account changes.
  setSignedIn(true);
  waiting[0]?.();
  await expect.poll(() => waiting.length).toBe(2);
  // The first reading has made the state ready, but it began under the old account, so the state
  // still waits for the new one.
  expect(state()).toMatchObject({ ready: true, followingAccount: true });
  // The second reading began after the change, so its end settles the matter.
  waiting[1]?.();
  await expect.poll(() => state().followingAccount).toBe(false);
});
