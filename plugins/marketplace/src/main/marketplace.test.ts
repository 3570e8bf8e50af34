/*
 * Exercises the marketplace service from the outside, against an agent started for each test in a
 * temporary home folder. Each test calls startMarketplace, then works through `list` and `call`,
 * which reach the agent over its address as the program would. Only the surroundings are fixed by
 * hand: two workspaces named one and two, the program's own MCP server, the commands on the path
 * and the platform. Faults are planned on the agent, or the agent is closed, to see what the list
 * survives.
 */
import { appendFileSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type AgentOptions, startAgent } from '@vorn/stand-in-agent';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type InstalledItem, type MarketplaceItem, marketplaceObject, mcpConfigContent } from '../contracts';
import { createMarketplaceService } from './service/createMarketplaceService';

const workspace = (home: string, name: string) => {
  const path = join(home, name);
  mkdirSync(path);
  const time = { createdAt: 0, updatedAt: 0 };
  return { id: name, name, ...time, folders: [{ id: name, path, isPrimary: true, position: 0 }] };
};

/** The service over a real agent, with two workspaces. */
async function startMarketplace(environment: AgentOptions['environment'] = {}) {
  const home = mkdtempSync(join(tmpdir(), 'vorn-marketplace-'));
  // Deletion is retried because a folder with files still held open or being written can refuse it
  // at first.
  onTestFinished(() => rmSync(home, { recursive: true, force: true, maxRetries: 5 }));
  // The config and state folders point into the temporary home, so that what a test installs
  // globally lands there. The given environment comes last and can override any of these.
  const agent = await startAgent({
    workingDirectory: home,
    environment: {
      PATH: process.env.PATH,
      VORN_SERVER_PASSWORD: 'secret',
      XDG_CONFIG_HOME: join(home, 'config'),
      XDG_STATE_HOME: join(home, 'state'),
      ...environment,
    },
  });
  onTestFinished(() => agent.close());
  const warn = vi.fn();
  const service = createMarketplaceService({
    connect: async () => ({
      baseUrl: agent.url,
      username: agent.username,
      password: 'secret',
      version: '1',
      globalDirectory: home,
      gatewayOrigin: '',
    }),
    reload: async () => {},
    // These two constants are declared further down. That works because the function runs only
    // when a list or a change is asked for, after both are set.
    workspaces: () => [workspace1, workspace2],
    ownMcpIds: () => ['zudovuz'],
    logger: { warn },
    // Only curl exists here, which decides the answers of the last test.
    hasCommand: (command) => command === 'curl',
    platform: 'linux',
  });
  const [workspace1, workspace2] = [workspace(home, 'one'), workspace(home, 'two')];
  // Parsing with the contract's output schema makes each listing a check of its shape as well.
  const list = async (workspaceId?: string) =>
    marketplaceObject.methods.list.output.parse(await service.list({ workspaceId }, {} as never));
  // The async wrapper turns a plain return, such as that of checkCommands, and a synchronous throw
  // into a promise, so every call can be awaited or tested with `rejects`.
  const call = <Name extends 'install' | 'remove' | 'checkCommands' | 'authenticateMcp'>(
    name: Name,
    input: Parameters<(typeof service)[Name]>[0],
  ) => (async () => (service[name] as (given: typeof input, caller: never) => unknown)(input, {} as never))();
  return { agent, home, list, call, warn };
}

/**
 * Gives `reviewer one` for an item in workspace one and `reviewer global` for a global one, which
 * has no workspaceId.
 */
const placesOf = (installed: InstalledItem[]) =>
  installed.map(({ id, scope, workspaceId }) => `${id} ${workspaceId ?? scope}`);

test('an agent is listed for each place that has it, and what is there anyway only once', async () => {
  const { list, call, home } = await startMarketplace();
  const item = { type: 'agent' as const, id: 'reviewer' };
  for (const workspaceId of ['one', 'two']) await call('install', { item, scope: 'workspace', workspaceId });
  expect(await call('install', { item, scope: 'global' })).toEqual({
    ok: true,
    path: join(home, 'config/vorn/vorn.jsonc'),
  });
  // Written by hand and not through the service, so the agent has to find it by itself.
  const skill = join(home, 'config/vorn/skills/own');
  mkdirSync(skill, { recursive: true });
  writeFileSync(join(skill, 'SKILL.md'), '---\ndescription: Helps\n---\n');
  const listing = await list('one');
  expect(placesOf(listing.installed.filter(({ type }) => type === 'agent'))).toEqual([
    'reviewer global',
    'reviewer one',
    'reviewer two',
  ]);
  // The installed listing knows only type and id. Name and description are merged in from the
  // runtime inventory, the description from the front matter above.
  expect(listing.installed.find(({ id }) => id === 'own')).toMatchObject({ name: 'Own', description: 'Helps' });
  // Neither `reviewer` nor `own` turns up here, because what is installed is left out of the
  // included items.
  expect(listing.included.map(({ id, installedIn }) => `${id}: ${installedIn}`)).toEqual([
    ...['code', 'plan', 'ask', 'debug', 'general'].map((id) => `${id}: Vorn`),
    'zudovuz: Vorn Zudovuz',
  ]);
  expect(listing.targets.map(({ name }) => name)).toEqual(['one', 'two']);

  await call('remove', { item, scope: 'workspace', workspaceId: 'one' });
  expect(placesOf((await list()).installed)).toEqual(expect.not.arrayContaining(['reviewer one']));
  // A second removal must fail and not pass as done.
  await expect(call('remove', { item, scope: 'workspace', workspaceId: 'one' })).rejects.toThrow(
    'reviewer is not installed.',
  );
});

test('each item of the catalog can be installed, and only with the configuration that was seen', async () => {
  const { list, call } = await startMarketplace();
  const { items } = await list();
  expect(new Set(items.map(({ category }) => category)).size).toBe(8);
  const byId = (wanted: string) => items.find(({ id }) => id === wanted) as MarketplaceItem & { type: 'mcp' };
  const memory = { item: { type: 'mcp' as const, id: 'memory' }, scope: 'global' as const };
  // The text that a person would have been shown for the chosen item.
  const seen = mcpConfigContent(byId('memory'))!;
  await expect(call('install', memory)).rejects.toThrow('Review this MCP’s configuration');
  // One added space is enough for a refusal, as the two texts are compared exactly.
  await expect(call('install', { ...memory, reviewedContent: `${seen} ` })).rejects.toThrow('changed since you');
  // The catalog has `memory` as an MCP server, not as a skill, and the lookup needs both type and
  // id to match.
  await expect(call('install', { item: { type: 'skill', id: 'memory' }, scope: 'global' })).rejects.toMatchObject({
    code: 'NOT_FOUND',
  });
  expect(await call('install', { item: { type: 'skill', id: 'glossary' }, scope: 'global' })).toMatchObject({
    ok: true,
  });
  // The glossary alone is listed, so the refused attempts left nothing behind.
  expect((await list()).installed).toMatchObject([{ id: 'glossary', scope: 'global' }]);
});

test('who removes a skill that they had changed learns where their text is', async () => {
  const { call } = await startMarketplace();
  const glossary = { item: { type: 'skill' as const, id: 'glossary' }, scope: 'global' as const };
  const { path } = (await call('install', glossary)) as { path: string };
  appendFileSync(path, 'Mine.');
  const removed = (await call('remove', glossary)) as { path: string };
  // The path in the answer leads to a kept copy with the added text.
  expect(readFileSync(removed.path, 'utf8')).toContain('Mine.');
  await call('install', glossary);
  // Installed again and left unchanged, the skill goes without a path in the answer, since there
  // is nothing to keep.
  expect(await call('remove', glossary)).toEqual({ ok: true });
});

test('a place must be named, and be there', async () => {
  const { call } = await startMarketplace();
  const request = { item: { type: 'agent' as const, id: 'reviewer' }, scope: 'workspace' as const };
  // Without a workspaceId the request fails before the agent is asked to install. An unknown id
  // fails in the same way, with its own message.
  await expect(call('install', request)).rejects.toThrow('Select a workspace before continuing.');
  await expect(call('remove', { ...request, workspaceId: 'gone' })).rejects.toThrow('Workspace not found.');
});

test('only workspaces with MCP servers of their own are asked how these are, and the selected one', async () => {
  const { agent, list, call } = await startMarketplace();
  const asked: string[] = [];
  const send = globalThis.fetch;
  vi.spyOn(globalThis, 'fetch').mockImplementation((request, init) => {
    const { pathname, searchParams } = new URL(request instanceof Request ? request.url : request);
    // Notes the last part of the directory, so `<home>/two` becomes `two`. A status request
    // without a directory is noted as `everywhere`.
    if (pathname === '/mcp') asked.push(searchParams.get('directory')?.split('/').at(-1) ?? 'everywhere');
    return send(request, init);
  });
  onTestFinished(() => void vi.restoreAllMocks());
  await list('one');
  // Workspace two has no MCP server yet and is not selected, so it is not asked.
  expect(asked.toSorted()).toEqual(['everywhere', 'one']);
  const { items } = await list();
  const content = mcpConfigContent(items.find(({ id }) => id === 'own-server') as never)!;
  await call('install', {
    item: { type: 'mcp', id: 'own-server' },
    scope: 'workspace',
    workspaceId: 'two',
    reviewedContent: content,
    parameters: { url: `${agent.url}/nothing` },
  });
  // Emptied in place, because the spy keeps adding to this same array.
  asked.length = 0;
  await list();
  // Nothing is selected now. Workspace two is asked because of the server just installed there,
  // and workspace one no longer is.
  expect(asked.toSorted()).toEqual(['everywhere', 'two']);
  // A server that is still starting has no state.
  await vi.waitFor(async () =>
    expect((await list()).mcpInstallationStatuses).toMatchObject({ 'own-server:two': { status: 'needs_auth' } }),
  );
});

test('the list stands without what the agent cannot tell', async () => {
  const { agent, list, warn } = await startMarketplace();
  agent.planFaults(['app.skills', 'mcp.status'].map((endpoint) => ({ endpoint, status: 500 })));
  // The inventory is lost as a whole. What stays is the server that the program itself names,
  // which needs no answer from the agent.
  expect((await list()).included).toMatchObject([{ id: 'zudovuz' }]);
  expect(warn).toHaveBeenCalledWith('Could not list runtime Vorn inventory.', expect.anything());
  agent.planFaults([{ endpoint: 'vorncode.marketplace.list', status: 503 }]);
  // The pattern ends right after the status: from 500 up the agent's reason is withheld, while the
  // 400 below carries it.
  await expect(list()).rejects.toThrow(/^Vorn Marketplace returned HTTP 503\.$/);
  agent.planFaults([{ endpoint: 'vorncode.marketplace.list', status: 400 }]);
  await expect(list()).rejects.toThrow('Vorn Marketplace returned HTTP 400. This call fails on purpose.');
  await agent.close();
  // With the agent closed there is no response at all, hence a different message from that for an
  // HTTP status.
  await expect(list()).rejects.toMatchObject({ code: 'BUSINESS', message: expect.stringContaining('did not answer') });
});

test('a missing program is named with what installs it here', async () => {
  const { call } = await startMarketplace();
  // curl is found and so not named. For docker there is no install command to offer, and it is
  // still reported as missing.
  expect(await call('checkCommands', { commands: ['curl', 'uvx', 'docker'] })).toEqual({
    missing: [
      { command: 'uvx', installCommands: [expect.stringContaining('| sh')] },
      { command: 'docker', installCommands: [] },
    ],
  });
});
