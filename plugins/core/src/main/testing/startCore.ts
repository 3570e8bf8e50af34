/*
 * Runs the core plugin in a real kernel for tests, against an agent server started for the same
 * test. A test starts the agent first and passes it to `startCore`, which provides the server's
 * domain object from it and then registers the part under test. Folders, agent and kernel each
 * hand their own clean-up to `onTestFinished`, so these helpers have to be called while a test
 * runs. Vitest runs those hooks in reverse order: the kernel stops first, then the agent closes,
 * and the folders go last.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Logger, PluginManifestInput, PluginRegistration, PluginSdk, StateOf } from '@vorn/kernel';
import { createMainKernel } from '@vorn/kernel/main';
import { memoryStorage, testHost } from '@vorn/kernel/testing';
import { startAgent, type AgentOptions, type RunningAgent } from '@vorn/stand-in-agent';
import { onTestFinished } from 'vitest';
import { corePlugin, serverObject } from '../../contracts';

/** A folder that goes away with the test. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'vorn-core-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));
  return folder;
}

/** An agent that knows nothing of this machine's user. */
export async function startLonelyAgent(options: AgentOptions = {}): Promise<RunningAgent> {
  // Created before the agent, so it is deleted after the agent has closed.
  const home = temporaryFolder();
  // `options` is spread last and one level deep: an `environment` passed in replaces this whole
  // object, `PATH` and the two folders included.
  const agent = await startAgent({
    pace: 0,
    workingDirectory: home,
    environment: {
      PATH: process.env.PATH,
      VORN_SERVER_PASSWORD: 'secret',
      XDG_CONFIG_HOME: join(home, 'config'),
      XDG_STATE_HOME: join(home, 'state'),
    },
    ...options,
  });
  onTestFinished(() => agent.close());
  return agent;
}

interface CoreOptions {
  /**
   * Runs in place of the core plugin's own entry.
   */
  register: (sdk: PluginSdk) => void | Promise<void>;
  /** Provides objects of the operating system before the plugins are there. */
  prepare?: (kernelSdk: PluginSdk) => void;
  /**
   * Without it no server object is provided, and `changeServer` does nothing.
   */
  agent?: RunningAgent;
  fetch?: typeof fetch;
  /** Holds the storage folders of all plugins. */
  pluginsFolder?: string;
  /**
   * Laid over the core manifest key by key; a nested object replaces the one there.
   */
  manifest?: Partial<PluginManifestInput>;
  otherPlugins?: PluginRegistration<{ register(sdk: PluginSdk): void }>[];
}

/** The core plugin in a real kernel, with only the part under test registered and an agent server that runs already. */
export async function startCore({ register, prepare, agent, fetch: fetchFromWeb = fetch, ...options }: CoreOptions) {
  const { pluginsFolder = temporaryFolder(), manifest, otherPlugins = [] } = options;
  const log: string[] = [];
  // The four levels share one list, and what is passed besides the message is dropped.
  const write = (message: string) => void log.push(message);
  const logger: Logger = { debug: write, info: write, warn: write, error: write };
  let changeServer = (_state: StateOf<typeof serverObject>) => {};

  const kernel = createMainKernel({
    registrations: [
      {
        manifest: { ...corePlugin.manifest, ...manifest },
        definitions: corePlugin.definitions,
        source: 'bundled',
        entry: {
          async register(sdk) {
            // The server object has to be there before the part under test registers and looks for
            // it.
            if (agent) changeServer = provideServer(sdk, agent);
            await register(sdk);
          },
        },
      },
      ...otherPlugins,
    ],
    logger,
    host: testHost,
    // Files lie in a folder for each plugin, key-values in memory. Passing the same
    // `pluginsFolder` to a second kernel carries the files over.
    hostServices: (pluginId) => ({
      storage: { dir: join(pluginsFolder, pluginId), kv: memoryStorage().kv },
      net: { fetch: fetchFromWeb },
    }),
  });
  // Set up before the start, so that a kernel whose start fails is stopped too.
  onTestFinished(() => kernel.stop());
  prepare?.(kernel.kernelSdk);
  await kernel.start();
  return {
    kernel,
    log,
    core: kernel.sdkFor('vorn.core'),
    // Looks the variable up at each call, because `register` replaces it.
    changeServer: (state: StateOf<typeof serverObject>) => changeServer(state),
  };
}

function provideServer(sdk: PluginSdk, agent: RunningAgent) {
  const { setState } = sdk.domainObjects.provide(serverObject, () => ({
    initialState: { status: 'ready', version: '1' },
    methods: {
      connect: () => ({
        baseUrl: agent.url,
        username: agent.username,
        password: agent.password ?? '',
        version: '1',
        globalDirectory: tmpdir(),
        gatewayOrigin: 'http://127.0.0.1:9',
      }),
      restart() {},
      disposeInstance() {},
      noteEdit() {},
      userConfigFile: () => ({ path: '', exists: false }),
    },
  }));
  return setState;
}
