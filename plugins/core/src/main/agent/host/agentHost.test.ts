/*
 * Starts the whole core with a test agent and drives it through its domain objects, as a plugin
 * would. The list of launches holds one process id per start, so its length tells whether the
 * agent was restarted. Two helpers stand in for plugins whose contributions change while the agent
 * runs. The tests cover the start, recovery after a kill, restarts that wait for running work, and
 * the end of the program.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { PluginSdk } from '@vorn/kernel';
import { expect, it, vi } from 'vitest';
import {
  type AiProviderEntry,
  aiProviderPoint,
  chatsObject,
  CURRENT_TERMS_VERSION,
  generationObject,
  mcpServerPoint,
  modelsObject,
  serverEnvPoint,
  serverObject,
  termsObject,
} from '../../../contracts';
import { temporaryFolder } from '../../testing/startCore';
import { otherPlugin, runCore } from '../../testing/runCore';
import { isRunning } from '../../../../../../tests/support/isRunning';

/** A source whose value changes from outside. */
function changing<Value>(value: Value) {
  // Does nothing until someone subscribes, so a change before the start just sets the value that
  // is read later.
  let onChange = () => {};
  return {
    read: () => value,
    subscribe(listener: () => void) {
      onChange = listener;
      return () => {};
    },
    change(next: Value) {
      // The value is set before the listener hears of it, because the listener may read it at
      // once.
      value = next;
      onChange();
    },
  };
}

/** A plugin with an MCP server and a variable for the agent. */
function contributor() {
  // Begins without a value, so the tool is missing from the configuration until a test changes it.
  const tool = changing<unknown>(undefined);
  const variables = changing<Record<string, string>>({ COLOUR: 'red' });
  const plugin = otherPlugin(
    'acme.one',
    {
      register({ extensions }: PluginSdk) {
        extensions.implement(mcpServerPoint, 'tool', tool);
        extensions.implement(serverEnvPoint, 'colour', variables);
      },
    },
    { 'vorn.core/mcp-server': [{ id: 'tool' }], 'vorn.core/server-env': [{ id: 'colour' }] },
  );
  return { plugin, tool, variables };
}

const toolEntry = { type: 'local', command: ['true'], enabled: false };

it('starts the agent once the terms are accepted, and not before', async () => {
  const { core, server, launches } = await runCore({ hasAcceptedTerms: false });
  await expect(server.methods.connect()).rejects.toMatchObject({
    code: 'UNAVAILABLE',
    message: "The Vorn server isn't available yet.",
  });
  // The refused call must not have started a process either.
  expect(launches()).toEqual([]);
  await core.domainObjects.get(termsObject)?.methods.accept({ version: CURRENT_TERMS_VERSION });
  // Two calls at the same time have to share one start: equal connections and a single launch.
  const [one, other] = await Promise.all([server.methods.connect(), server.methods.connect()]);
  expect(one).toEqual(other);
  expect(launches()).toHaveLength(1);
});

it('tells its address to no other plugin', async () => {
  const { kernel } = await runCore({ plugins: [otherPlugin('acme.one', { register() {} })] });
  // The connection holds the password of the server, so another plugin gets a refusal instead of
  // an address.
  await expect(kernel.sdkFor('acme.one').domainObjects.get(serverObject)?.methods.connect()).rejects.toMatchObject({
    code: 'PERMISSION_DENIED',
  });
});

it('brings back an agent that was killed', async () => {
  const { server, launches } = await runCore();
  const { password } = await server.methods.connect();
  const seen: string[] = [];
  // Subscribes after the first start, so the list begins with the effect of the kill.
  server.subscribe(({ status }) => void seen.push(status));
  process.kill(launches()[0]!, 'SIGKILL');
  await vi.waitFor(() => expect(seen).toEqual(['error', 'starting', 'ready']));
  expect(launches()).toHaveLength(2);
  // A start after a crash gives a new password, so a connection fetched earlier no longer fits.
  expect((await server.methods.connect()).password).not.toBe(password);
});

it('ends without an error while the agent is away', async () => {
  const { kernel, server, launches } = await runCore();
  await server.methods.connect();
  // Listens before the kill, so the error status cannot be missed.
  const failed = new Promise<void>((resolve) => {
    server.subscribe(({ status }) => {
      if (status === 'error') resolve();
    });
  });
  process.kill(launches()[0]!, 'SIGKILL');
  await failed;
  // One that nobody catches would end the program, and fails the test run.
  await kernel.stop();
  // Stopping the kernel has to call off the restart that would follow the kill.
  expect(launches()).toHaveLength(1);
});

it('restarts the agent once for all that changed, and only when no chat works', async () => {
  const { plugin, tool, variables } = contributor();
  const own = temporaryFolder();
  // The agent's own user configuration is looked up in the "vorn" folder below XDG_CONFIG_HOME. It
  // allows bash, which the chat below uses.
  mkdirSync(join(own, 'vorn'));
  writeFileSync(join(own, 'vorn', 'vorn.jsonc'), '{"permission":{"bash":"allow"}}');
  const environment = { XDG_CONFIG_HOME: own };
  const { core, server, launches, configFile } = await runCore({ plugins: [plugin], environment });
  const connection = await server.methods.connect();
  const chats = core.domainObjects.get(chatsObject)!;
  await vi.waitFor(() => expect(chats.getState().ready).toBe(true));
  const { id: chatId } = await chats.methods.create({});
  // A chat missing from the state gives undefined, which also counts as working.
  const isWorking = () => chats.getState().chats[chatId]?.activity.status !== 'idle';
  const completed: string[] = [];
  chats.on('work-completed', (work) => void completed.push(work.chatId));
  const mayEnd = join(temporaryFolder(), 'may-end');
  // The shell loops until the file exists, so the chat stays busy for as long as the test wants.
  const command = JSON.stringify({ command: `until [ -e '${mayEnd}' ]; do sleep 0.02; done` });
  await chats.methods.prompt({ chatId, parts: [{ type: 'text', text: `!tool bash ${command}` }] });
  await vi.waitFor(() => expect(isWorking()).toBe(true));

  tool.change(toolEntry);
  // The file is written right away, even though the restart that makes the agent read it has to
  // wait.
  await vi.waitFor(() => expect(readFileSync(configFile, 'utf8')).toContain('"tool"'));
  // With the tool this makes three changes, which together may cause one restart.
  for (const COLOUR of ['green', 'blue']) {
    variables.change({ COLOUR });
    await delay(60);
  }
  // Makes sure that the missing restart is due to the busy chat and not to work that ended early.
  expect(isWorking()).toBe(true);
  expect(launches()).toHaveLength(1);

  // Lets the shell loop end. The chat comes to rest, and the held restart may follow.
  writeFileSync(mayEnd, '');
  await vi.waitFor(() => expect(launches()).toHaveLength(2));
  // One entry: the restart neither cut the work off nor reported it a second time.
  expect(completed).toEqual([chatId]);
  // Unlike after a kill, address and password stay the same, so clients can go on with the
  // connection they have.
  expect(await server.methods.connect()).toEqual(connection);
  // Both sources report a change, but the values equal those the agent was started with, so no
  // restart may follow.
  variables.change({ COLOUR: 'blue' });
  tool.change(toolEntry);
  // Leaves time for an unwanted restart to show up, since nothing can be awaited for one that must
  // not come.
  await delay(400);
  expect(launches()).toHaveLength(2);
});

it('offers new models of a plugin while a chat works, without a restart', async () => {
  // The provider has no entry at first, so its model can appear in the list just through the later
  // change.
  const models = changing<AiProviderEntry | undefined>(undefined);
  const plugin = otherPlugin(
    'acme.models',
    { register: ({ extensions }) => void extensions.implement(aiProviderPoint, 'own', models) },
    { 'vorn.core/ai-provider': [{ id: 'own', aiProviderId: 'own' }] },
  );
  const { core, server, launches } = await runCore({ plugins: [plugin] });
  await server.methods.connect();
  const chats = core.domainObjects.get(chatsObject)!;
  await vi.waitFor(() => expect(chats.getState().ready).toBe(true));
  const { id: chatId } = await chats.methods.create({});
  // Keeps the chat from being idle, which would hold back a restart. The new model has to arrive
  // without one.
  await chats.methods.prompt({ chatId, parts: [{ type: 'text', text: '!ask' }] });
  const isWorking = () => chats.getState().chats[chatId]?.activity.status !== 'idle';
  await vi.waitFor(() => expect(isWorking()).toBe(true));
  const listed = () => Object.keys(core.domainObjects.get(modelsObject)!.getState().models);
  models.change({ entry: { options: { baseURL: 'http://127.0.0.1:9/v1' }, models: { small: {} } } });
  // The name joins provider and model: "own" and "small" give "own/small".
  await vi.waitFor(() => expect(listed()).toContain('own/small'));
  expect(isWorking()).toBe(true);
  // Still the first process, so the agent took in the new provider while running.
  expect(launches()).toHaveLength(1);
});

it('lets a plugin have the answer that it waits for before the agent restarts', async () => {
  const { plugin, tool } = contributor();
  const { core, server, launches } = await runCore({ plugins: [plugin], environment: { VORN_AGENT_DEBUG: '1' } });
  const { baseUrl, username, password } = await server.methods.connect();
  // Delays the reply to a prompt by 600 ms, which leaves time to change the configuration while
  // the answer is pending.
  await fetch(`${baseUrl}/debug/faults`, {
    method: 'POST',
    headers: { authorization: `Basic ${btoa(`${username}:${password}`)}`, 'content-type': 'application/json' },
    body: JSON.stringify({ faults: [{ endpoint: 'session.prompt', delay: 600 }] }),
  });
  // Not awaited yet: the change below has to fall into the time when the generation is running.
  const answer = core.domainObjects.get(generationObject)!.methods.generate({
    directory: temporaryFolder(),
    title: 'Commit',
    system: '',
    prompt: 'Hello',
    schema: { type: 'object', properties: { subject: { type: 'string' } }, required: ['subject'] },
  });
  tool.change(toolEntry);
  expect(await answer).toEqual({ subject: expect.any(String) });
  // The restart follows a moment after the work has ended, so directly after the answer there is
  // still one launch.
  expect(launches()).toHaveLength(1);
  await vi.waitFor(() => expect(launches()).toHaveLength(2));
});

it('keeps what plugins contribute when the program ends', async () => {
  const { plugin, tool } = contributor();
  // Set before the core starts, so the first configuration already holds the tool.
  tool.change(toolEntry);
  const { kernel, server, launches, configFile } = await runCore({ plugins: [plugin] });
  await server.methods.connect();
  const before = readFileSync(configFile, 'utf8');
  expect(before).toContain('"tool"');
  await kernel.stop();
  // Gives a late write the chance to show up before the file is compared.
  await delay(100);
  // Ending the program is not the same as turning a plugin off: its entries must stay for the next
  // start.
  expect(readFileSync(configFile, 'utf8')).toBe(before);
  expect(isRunning(launches()[0]!)).toBe(false);
});

it('starts the agent although a plugin fails to tell of its changes', async () => {
  const broken = otherPlugin(
    'acme.broken',
    {
      register({ extensions }) {
        // Reading works and just the subscription throws, so the failure has to be logged without
        // stopping the start.
        const subscribe = () => {
          throw new Error('Broken.');
        };
        extensions.implement(serverEnvPoint, 'none', { read: () => ({}), subscribe });
      },
    },
    { 'vorn.core/server-env': [{ id: 'none' }] },
  );
  const { server, log } = await runCore({ plugins: [broken] });
  await expect(server.methods.connect()).resolves.toMatchObject({ username: 'vorn' });
  expect(log.join()).toContain('Broken.');
});
