/*
 * Runs the plugin in a real kernel for a test and offers helpers to fill it with models and talk
 * to it. A test writes a model file, starts the kernel, adds the file by its path, waits for the
 * connection and then sends chat requests over HTTP. The server is either the played one, which is
 * the default, or the real one, and each has its own kind of model file. Folders, environment
 * variables and the kernel are cleaned up when the test finishes, so the functions that create
 * them must be called inside a running test.
 */
import { mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Logger, PluginEntry, PluginRegistration } from '@vorn/kernel';
import { createMainKernel } from '@vorn/kernel/main';
import { memoryStorage, testHost } from '@vorn/kernel/testing';
import { chatPlugin } from '@vorn/plugin-chat/contracts';
import { aiProviderPoint, corePlugin } from '@vorn/plugin-core/contracts';
import { shellPlugin } from '@vorn/plugin-shell/contracts';
import { createTinyModel } from '@vorn/stand-in-tiny-model';
import { onTestFinished, vi } from 'vitest';
import { type LocalModel, localInferencePlugin, localModelsObject, modelServerObject } from '../../contracts';
import { createLocalInferenceMainPlugin } from '../entry';

/** Where `scripts/llama-server.mjs` leaves the real server. */
export const REAL_SERVER = join(process.env.XDG_CACHE_HOME || join(homedir(), '.cache'), 'vorn-zudovuz/llama-server');

export const PLAYED_SERVER = fileURLToPath(
  new URL('../../../../../stand-ins/llama-server/llama-server.mjs', import.meta.url),
);

/** A folder that goes away with the test. */
export function temporaryFolder(): string {
  // The system's temporary folder can be a symbolic link, as on macOS. The resolved path is the
  // one to compare with paths that a program reports after resolving them.
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'vorn-models-')));
  // Removal is retried because files can stay locked for a moment after a process ends, above all
  // on Windows.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));
  return folder;
}

/** A model for the real server. Answers its path. */
export function writeTinyModel(path: string, says?: string): string {
  // The key is left out when nothing is given, so that the default of the tiny model applies.
  writeFileSync(path, createTinyModel(says === undefined ? {} : { says })[0]!);
  return path;
}

interface PlayedModel {
  says?: string;
  answerMs?: number;
  loadMs?: number;
  breaksOffAfter?: number;
  diesOnce?: boolean;
}

/** A model for the played server, which does what it is told. Answers its path. */
export function writePlayedModel(path: string, does: PlayedModel = {}): string {
  // The file starts with the four letters that mark a GGUF file; the instructions follow as JSON.
  writeFileSync(path, `GGUF${JSON.stringify(does)}`);
  return path;
}

interface RunOptions {
  /** The path of the llama.cpp server. */
  server?: string;
  /**
   * Give the folder of an earlier run to find its files again. Stored values live in memory and
   * are new in each run, so its models have to come through the next option.
   */
  storageFolder?: string;
  /** What an earlier run has stored. */
  models?: readonly LocalModel[];
  /** Other plugins beside it. */
  plugins?: readonly PluginRegistration<PluginEntry>[];
}

/** The whole plugin in a real kernel, with a server as its child process. */
export async function runLocalInference(options: RunOptions = {}) {
  const { server = PLAYED_SERVER, storageFolder = temporaryFolder(), models: stored = [], plugins = [] } = options;
  // Both variables are set before the kernel is created, so they are in place for whatever the
  // plugin reads as it starts.
  vi.stubEnv('LOCAL_LLAMA_SERVER_PATH', server);
  // Nobody's own models are taken over.
  vi.stubEnv('XDG_CONFIG_HOME', storageFolder);
  const log: string[] = [];
  const write = (message: string) => void log.push(message);
  const logger: Logger = { debug: write, info: write, warn: write, error: write };
  const { kv } = memoryStorage({ models: { models: stored } });
  // These plugins get a source but no entry here, unlike the plugin under test.
  const declared = [corePlugin, shellPlugin, chatPlugin].map((plugin) => ({ ...plugin, source: 'bundled' as const }));
  const kernel = createMainKernel({
    registrations: [
      ...declared,
      { ...localInferencePlugin, source: 'bundled', entry: createLocalInferenceMainPlugin() },
      ...plugins,
    ],
    logger,
    host: testHost,
    // The plugin under test gets the storage folder itself, so a test can look for its files right
    // there. Other plugins get a subfolder by their id, but all share the same stored values.
    hostServices: (pluginId) => ({
      storage: { dir: join(storageFolder, pluginId === localInferencePlugin.manifest.id ? '' : pluginId), kv },
      net: { fetch },
    }),
  });
  // Vitest runs these callbacks in reverse order. The kernel therefore stops before the default
  // folder, which was registered earlier, is deleted from under it.
  onTestFinished(async () => {
    await kernel.stop();
    vi.unstubAllEnvs();
  });
  await kernel.start();
  void kernel.windowShown();
  const { domainObjects, extensions } = kernel.kernelSdk;
  const models = domainObjects.get(localModelsObject)!;
  const modelServer = domainObjects.get(modelServerObject)!;

  /** What the agent is told of the models. */
  const provider = () =>
    extensions.list(aiProviderPoint)[0]?.implementation?.read()?.entry as
      | { options: { baseURL: string }; models: Record<string, object> }
      | undefined;

  // Throws instead of answering with nothing, because the wait below tries again only after an
  // error. The message with the last status is what a test shows when the time runs out.
  const ready = async () => {
    const { status } = modelServer.getState();
    if (status.status !== 'ready' || !status.connection) throw new Error(`The server is not ready: ${status.status}.`);
    return status.connection;
  };

  return {
    kernel,
    log,
    storageFolder,
    models,
    modelServer,
    provider,
    /** Waits until other programs can reach the models. */
    connection: () => vi.waitFor(ready),
    // The flags are set in a second step, once the id is known. Flags that are passed replace the
    // default of one thread and are not merged with it.
    async add(path: string, llamaFlags: Record<string, string> = { threads: '1' }): Promise<string> {
      const { id } = await models.methods.addModel({ path });
      await models.methods.updateModel({ id, settings: { llamaFlags } });
      return id;
    },
  };
}

export type RunningInference = Awaited<ReturnType<typeof runLocalInference>>;

type Connection = Awaited<ReturnType<RunningInference['connection']>>;

/** Sends a chat request as other programs do. */
export const postChat = ({ baseUrl, apiKey }: Connection, body: object | string, init: RequestInit = {}) =>
  fetch(`${baseUrl}/chat/completions`, {
    method: 'POST',
    headers: { authorization: `Bearer ${apiKey}`, 'content-type': 'application/json' },
    body: typeof body === 'string' ? body : JSON.stringify(body),
    ...init,
  });

/** What a model answers. */
export async function ask(connection: Connection, model: string): Promise<string> {
  const response = await postChat(connection, { model, messages: [{ role: 'user', content: 'Hello' }] });
  const answer = (await response.json()) as {
    choices?: { message: { content: string } }[];
    error?: { message: string };
  };
  // An error becomes text, such as a status of 404 followed by its message, so a test can compare
  // it like an answer. An empty answer stays an empty string.
  return answer.choices?.[0]?.message.content.trim() ?? `${response.status} ${answer.error?.message}`;
}
