/*
 * Starts a core with made-up plugins, connects so that the agent runs, and then reads back what
 * their contributions became. The first test starts twice on the same plugins folder, with two
 * plugins and then with none, so the second start has to clear what the first one wrote. The
 * second test asks the running server for its environment and compares it with the provider
 * section of the configuration file.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { PluginSdk } from '@vorn/kernel';
import { parse } from 'jsonc-parser';
import { expect, it } from 'vitest';
import { aiProviderPoint, serverEnvPoint, type ServerConnection } from '../../../contracts';
import { temporaryFolder } from '../../testing/startCore';
import { otherPlugin, runCore } from '../../testing/runCore';

/**
 * Syntax errors end up in the discarded array instead of being thrown, so a damaged file shows as
 * a failed expectation further down.
 */
const readConfig = (file: string) => parse(readFileSync(file, 'utf8'), [], { allowTrailingComma: true });

it("keeps what plugins contribute in the agent's configuration, as long as they are there", async () => {
  const [pluginsFolder, skill] = [join(temporaryFolder(), 'plugins'), temporaryFolder()];
  writeFileSync(join(skill, 'SKILL.md'), '---\nname: review\ndescription: Reviews.\n---\n');
  writeFileSync(join(skill, 'helper.js'), 'export default async () => ({});');
  const model = { aiProviderId: 'x', modelId: 'y' };
  // Good and bad contributions are mixed: "empty" has neither command nor source, "nowhere" has a
  // relative path, and "not-packaged" has an absolute path to a file that is not written here.
  const one = otherPlugin(
    'acme.one',
    {
      register({ extensions }) {
        extensions.implement(aiProviderPoint, 'mine', { read: () => ({ entry: { name: 'Mine' } }) });
      },
    },
    {
      'vorn.core/mcp-server': [{ id: 'tool', command: 'mcp-tool', args: ['a', 'b'] }, { id: 'empty' }],
      'vorn.core/agent-extension': [
        { id: 'review', type: 'skill', path: skill },
        { id: 'helper', type: 'vorn-plugin', path: join(skill, 'helper.js') },
        { id: 'nowhere', type: 'skill', path: 'skills/nowhere' },
        { id: 'not-packaged', type: 'vorn-plugin', path: join(skill, 'gone.js') },
        { id: 'critic', type: 'agent', description: 'Criticises', prompt: 'Be strict.', model },
        { id: 'tidy', type: 'command', template: 'Tidy up.' },
      ],
      'vorn.core/ai-provider': [{ id: 'mine', aiProviderId: 'mine' }],
    },
  );
  // Claims the id "tool" a second time. The entry of acme.one has to stay, and acme.two gets the
  // warning.
  const two = otherPlugin(
    'acme.two',
    { register() {} },
    { 'vorn.core/mcp-server': [{ id: 'tool', command: 'other' }] },
  );
  const { kernel, server, log, configFile } = await runCore({ plugins: [one, two], pluginsFolder });
  await server.methods.connect();

  const config = readConfig(configFile);
  // Command and arguments become one list: "mcp-tool" and ["a", "b"] give three items.
  expect(config.mcp.tool).toEqual({ type: 'local', command: ['mcp-tool', 'a', 'b'], enabled: true });
  expect(config.agent.critic).toEqual({
    description: 'Criticises',
    prompt: 'Be strict.',
    mode: 'subagent',
    model: 'x/y',
  });
  expect(config.command).toEqual({ tidy: { template: 'Tidy up.' } });
  // The first ".." takes off the file name, so the skills folder lies beside the configuration
  // file.
  const link = join(configFile, '../skills/review');
  // Three steps up drop the file name and two folders, which leads to the runtime folder.
  const helper = join(configFile, '../../../vorn-plugins/fernhold-helper.js');
  // existsSync follows links, so a link to a wrong place would give false here.
  expect([join(link, 'SKILL.md'), helper].map(existsSync)).toEqual([true, true]);
  for (const warning of [
    'Skipped MCP server "acme.one/empty": it names no command and implements no source.',
    'Skipped agent extension "acme.one/nowhere": its path must be absolute (start it with "${resources}/").',
    `Left MCP server "tool" alone for "acme.two": that name is already taken in Vorn's config.`,
  ]) {
    // Exactly one line each: applying the contributions must not repeat a warning.
    expect(log.filter((line) => line === warning)).toHaveLength(1);
  }
  expect(log.filter((line) => line.startsWith('Could not'))).toEqual([]);

  // Turned off, a plugin is missing from the next start on.
  await kernel.stop();
  // Without the plugins but with the same folder, so this start finds the configuration of the one
  // before.
  const next = await runCore({ pluginsFolder });
  await next.server.methods.connect();
  // The whole file is compared: the sections stay as empty objects, and just the program's own
  // server and permission are left in it.
  expect(readConfig(configFile)).toEqual({
    mcp: { zudovuz: expect.anything() },
    permission: { suggest: 'deny' },
    agent: {},
    command: {},
    provider: {},
  });
  expect([link, helper].map(existsSync)).toEqual([false, false]);
  // Removal takes away the link and must not reach through it into the plugin's own folder.
  expect(existsSync(join(skill, 'SKILL.md'))).toBe(true);
});

const environmentOf = async ({ baseUrl, username, password }: ServerConnection): Promise<Record<string, string>> => {
  const Authorization = `Basic ${btoa(`${username}:${password}`)}`;
  return (await fetch(`${baseUrl}/debug/environment`, { headers: { Authorization } })).json();
};

it('gives the agent the AI providers of plugins and their variables, but none that would lead it astray', async () => {
  const entry = { npm: '@ai-sdk/openai-compatible', name: 'Mine', models: {} };
  const contributor = otherPlugin(
    'acme.one',
    {
      register({ extensions }: PluginSdk) {
        // SHARED comes from both sources. The value "2" of the server variables has to win over
        // the "1" given here.
        extensions.implement(aiProviderPoint, 'mine', { read: () => ({ entry, env: { MINE_KEY: 'k', SHARED: '1' } }) });
        // The lower-case spelling must not get "path" and "vorn_debug" past the check of reserved
        // names.
        extensions.implement(serverEnvPoint, 'more', { read: () => ({ SHARED: '2', path: '/evil', vorn_debug: '1' }) });
      },
    },
    { 'vorn.core/ai-provider': [{ id: 'mine', aiProviderId: 'mine' }], 'vorn.core/server-env': [{ id: 'more' }] },
  );
  const { server, log, configFile } = await runCore({
    plugins: [contributor],
    environment: { VORN_AGENT_DEBUG: '1', VORN_API_KEY: 'theirs' },
  });
  const environment = await environmentOf(await server.methods.connect());
  expect(environment).toMatchObject({ MINE_KEY: 'k', SHARED: '2', VORN_PLATFORM: 'zudovuz' });
  // VORN_API_KEY was set in the surrounding environment, not by a plugin, and must not reach the
  // agent either.
  for (const name of ['path', 'vorn_debug', 'VORN_API_KEY']) expect(environment).not.toHaveProperty(name);
  expect(log).toContain('Contributed env key "path" is reserved and will be ignored.');
  // The provider's variables stay out of the file: just its entry is written.
  expect(readConfig(configFile).provider).toEqual({ mine: entry });
});
