/*
 * Starts a real kernel with the core plugin and the built agent, for tests that need the actual
 * child process. The agent is launched through a small shell script that notes its process id,
 * which lets a test see restarts. Storage folders and the agent's home are temporary by default,
 * and what is logged is collected in an array. The kernel is stopped when the test finishes.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Logger, PluginEntry, PluginManifestInput, PluginRegistration } from '@vorn/kernel';
import { createMainKernel } from '@vorn/kernel/main';
import { onTestFinished, vi } from 'vitest';
import { corePlugin, serverObject } from '../../contracts';
import type { AgentHostOptions } from '../agent/host/startAgentHost';
import { createCoreMainPlugin } from '../entry';
import { temporaryFolder } from './startCore';
import { memoryStorage, testHost } from '@vorn/kernel/testing';

/**
 * The agent has to be built before, at this path, for Linux on x64.
 */
const program = fileURLToPath(
  new URL('../../../../../dist/resources/vorn/linux-x64-baseline/bin/vorn', import.meta.url),
);

interface RunCoreOptions extends Omit<AgentHostOptions, 'signedIn' | 'server'> {
  /** Runs without asking for the terms. */
  hasAcceptedTerms?: boolean;
  /** Holds the storage folders of all plugins. */
  pluginsFolder?: string;
  plugins?: PluginRegistration<PluginEntry>[];
  /** What the agent's process inherits besides. */
  environment?: Record<string, string>;
}

export function otherPlugin(
  id: string,
  entry: PluginEntry,
  extensions: NonNullable<PluginManifestInput['contributes']>['extensions'] = {},
): PluginRegistration<PluginEntry> {
  // The id also serves as the display name, and the version is fixed.
  const manifest = { manifestVersion: 1 as const, id, displayName: id, version: '1.0.0', contributes: { extensions } };
  return { source: 'bundled', manifest, entry };
}

/** The whole core plugin in a real kernel, with the built agent as its child process. */
export async function runCore(options: RunCoreOptions = {}) {
  const {
    hasAcceptedTerms = true,
    pluginsFolder = join(temporaryFolder(), 'plugins'),
    plugins = [],
    environment,
    ...agentOptions
  } = options;
  // Has to be set before the kernel starts, because the terms read it while they are being
  // provided. With '1' they count as accepted in memory.
  vi.stubEnv('VORN_SKIP_ONBOARDING', hasAcceptedTerms ? '1' : '');
  // Nobody answers there.
  vi.stubEnv('VORN_FLAG_SERVICE_URL', 'http://127.0.0.1:9');
  const home = temporaryFolder();
  const launches = join(home, 'launches');
  // exec replaces the shell but keeps its process id, so the number noted with $$ is the agent's
  // own. The mode makes the script executable.
  const executablePath = join(home, 'noting-vorn');
  // Notes each process, then becomes the agent.
  writeFileSync(executablePath, `#!/bin/sh\necho $$ >> '${launches}'\nexec '${program}' "$@"\n`, { mode: 0o755 });
  // Creates the file empty, so launches() can read it and answer an empty list before the agent
  // has run.
  writeFileSync(launches, '');
  const log: string[] = [];
  // All levels end up in one list. Only the message is kept; further arguments such as an error
  // are dropped.
  const write = (message: string) => void log.push(message);
  const logger: Logger = { debug: write, info: write, warn: write, error: write };

  const kernel = createMainKernel({
    registrations: [
      {
        ...corePlugin,
        source: 'bundled',
        entry: createCoreMainPlugin({
          server: {
            // Points the core at the noting script instead of an installed agent. The environment
            // starts from PATH and folders below the temporary home, so the user's own
            // configuration is not picked up; the caller's entries come last and can replace
            // these.
            installation: () => ({ executablePath, treeSitterWasmDirectory: home, custom: false }),
            environment: {
              PATH: process.env.PATH,
              HOME: home,
              XDG_CONFIG_HOME: home,
              XDG_STATE_HOME: home,
              ...environment,
            },
          },
          envRestartDebounceMs: 20,
          chatReconnectDelayMs: 20,
          ...agentOptions,
        }),
      },
      ...plugins,
    ],
    logger,
    host: testHost,
    // Each plugin gets a real folder named after its id, while its key-value data stays in memory.
    // Two runs with the same pluginsFolder therefore share files, but not that data.
    hostServices: (pluginId) => ({
      storage: { dir: join(pluginsFolder, pluginId), kv: memoryStorage().kv },
      net: { fetch },
      assets: { resolve: (path) => path },
    }),
  });
  // Registered before the start, so a kernel that fails to start is stopped as well. The stubs go
  // last, so they still hold while it stops.
  onTestFinished(async () => {
    await kernel.stop();
    vi.unstubAllEnvs();
  });
  await kernel.start();
  const core = kernel.sdkFor('vorn.core');
  return {
    kernel,
    core,
    log,
    server: core.domainObjects.get(serverObject)!,
    /** The ids of all agent processes so far. */
    launches: () => readFileSync(launches, 'utf8').split('\n').filter(Boolean).map(Number),
    configFile: join(pluginsFolder, 'vorn.core/agent/runtime/config/vorn/vorn.jsonc'),
  };
}
