import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { ifMissing } from '@vorn/kernel';

type Environment = Readonly<Record<string, string | undefined>>;

/** The variables through which this program's own runtime would change how a child starts. */
const RUNTIME_VARIABLES = ['NODE_OPTIONS'];

/** Never inherited, however they are spelled: this program sets them itself, or the agent must not have them. */
const WITHHELD = [
  'VORN_CONFIG_CONTENT',
  'VORN_API_KEY',
  'VORN_ZUDOVUZ_WEBMCP_URL',
  'VORN_ZUDOVUZ_WEBMCP_TOKEN',
  ...RUNTIME_VARIABLES,
];

/** On systems that tell spellings apart, only this one stays. */
const ONE_SPELLING = ['VORN_TELEMETRY_LEVEL', 'VORN_CONFIG_DIR', 'XDG_CONFIG_HOME', 'VORN_MACHINE_ID'];

const RESERVED = new Set(['PATH', 'NO_PROXY', ...RUNTIME_VARIABLES]);
const RESERVED_PREFIXES = ['VORN_', 'XDG_', 'DYLD_', 'LD_'];

/** Whether plugins may not set the variable for the agent server. */
export function isReservedVariable(name: string): boolean {
  const upper = name.toUpperCase();
  return RESERVED.has(upper) || RESERVED_PREFIXES.some((prefix) => upper.startsWith(prefix));
}

/** Programs on this computer are never reached through a proxy. */
export function withLoopbackNoProxy(inherited = ''): string {
  const hosts = inherited
    .split(',')
    .map((host) => host.trim())
    .filter((host) => host !== '');
  return [...new Set([...hosts, '127.0.0.1', 'localhost'])].join(',');
}

const inAnySpelling = (environment: Environment, name: string): string | undefined =>
  environment[name] ?? Object.entries(environment).find(([key]) => key.toUpperCase() === name)?.[1];

export interface ServerEnvironmentInput {
  inherited: Environment;
  contributed: Environment;
  platform: NodeJS.Platform;
  password: string;
  hasTelemetry: boolean;
  installationId?: string | undefined;
  apiUrl: string;
  treeSitterWasmDirectory: string;
  configDirectory: string;
  stateDirectory: string;
  stateFolder: string;
  webMcpEndpoint?: { url: string; token: string } | undefined;
  inlineConfig: string;
}

/** All that the agent server's process sees of the environment. */
export function buildServerEnvironment(input: ServerEnvironmentInput): Record<string, string> {
  const { inherited, platform, installationId, webMcpEndpoint } = input;
  const merged: Environment = {
    ...inherited,
    ...input.contributed,
    VORN_SERVER_PASSWORD: input.password,
    VORN_PARENT_PID: String(process.pid),
    VORN_APP_NAME: 'vorn-desktop',
    VORN_PLATFORM: 'zudovuz',
    VORN_TELEMETRY_LEVEL: input.hasTelemetry ? 'all' : 'off',
    VORN_MACHINE_ID: installationId,
    VORNCODE_FEATURE: 'zudovuz',
    VORN_API_URL: input.apiUrl,
    VORN_ENABLE_QUESTION_TOOL: 'true',
    VORN_EXPERIMENTAL_MCP_APPS: 'true',
    VORN_CLI_MANAGED_ACCOUNT_WIRE: '1',
    VORN_TREE_SITTER_WASM_DIR: input.treeSitterWasmDirectory,
    // Not for the agent itself, but for the programs that it starts.
    VORN_NODE_OPTIONS: inherited.NODE_OPTIONS,
    VORN_CONFIG_DIR: input.configDirectory,
    XDG_CONFIG_HOME: inAnySpelling(inherited, 'XDG_CONFIG_HOME'),
    XDG_STATE_HOME: inherited.XDG_STATE_HOME ?? input.stateDirectory,
    VORN_STATE_DIR: input.stateFolder,
    // Programs differ in which one they read first: with this computer alone it would hide the hosts of the other.
    NO_PROXY: withLoopbackNoProxy(inherited.NO_PROXY || inherited.no_proxy),
    no_proxy: withLoopbackNoProxy(inherited.no_proxy || inherited.NO_PROXY),
  };
  const isPassedOn = (name: string): boolean => {
    const upper = name.toUpperCase();
    if (WITHHELD.includes(upper) || (ONE_SPELLING.includes(upper) && name !== upper)) return false;
    return !(platform === 'linux' && upper === 'LD_PRELOAD') && !(platform === 'darwin' && upper.startsWith('DYLD_'));
  };
  const passedOn = Object.entries(merged).filter(
    (entry): entry is [string, string] => entry[1] !== undefined && isPassedOn(entry[0]),
  );
  return {
    ...Object.fromEntries(passedOn),
    ...(webMcpEndpoint && {
      VORN_ZUDOVUZ_WEBMCP_URL: webMcpEndpoint.url,
      VORN_ZUDOVUZ_WEBMCP_TOKEN: webMcpEndpoint.token,
    }),
    ...(input.inlineConfig !== '' && { VORN_CONFIG_CONTENT: input.inlineConfig }),
  };
}

/** The plugins that the agent loads, in the order of their names. */
export async function listManagedPluginFiles(managedPluginDirectory: string): Promise<string[]> {
  const names = await readdir(managedPluginDirectory).catch(ifMissing([]));
  return names
    .filter((name) => name.endsWith('.js'))
    .toSorted((one, other) => one.localeCompare(other))
    .map((name) => join(managedPluginDirectory, name));
}

/** The configuration that the agent gets with its environment, before any file. */
export function buildInlineConfig(apiUrl: string, pluginFiles: readonly string[]): string {
  return JSON.stringify({
    indexing: { vorn: { baseUrl: apiUrl } },
    permission: { 'bash*': { 'tar *': 'ask', 'unzip *': 'ask', 'gzip *': 'ask', 'gunzip *': 'ask' } },
    ...(pluginFiles.length > 0 && { plugin: pluginFiles.map((file) => pathToFileURL(file).href) }),
  });
}
