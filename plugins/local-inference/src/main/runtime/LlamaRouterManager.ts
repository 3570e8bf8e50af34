import { type ChildProcess, spawn } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as delay } from 'node:timers/promises';
import { type Logger, messageOf } from '@vorn/kernel';
import { replaceFile } from '@vorn/kernel/files';
import {
  buildRouterArguments,
  compactServerSettings,
  type LocalModel,
  type ModelServerStatus,
  type ServerSettings,
} from '../../contracts';
import { allocatePort } from './allocatePort';
import { queryFlagNames, queryVersion } from './askLlamaServer';
import { CancelledError } from './CancelledError';
import { llamaFlagName, type PresetSection, presetSectionOf, writePreset } from './preset';
import { boundToThisProgram, hasExited, killAndWait, signalProcessTree } from './processes';
import { reclaimStaleRouters } from './reclaimStaleRouters';
import { RouterClient, type RouterEndpoint } from './RouterClient';

const START_FAILED = 'Local inference could not start. Check the model files and try again.';
const TROUBLE = /\b(error|fatal|fail|panic)/i;
const REFUSED_VALUE = /error while handling argument "(.+?)"/;
/** What llama.cpp says first is the nearest to the cause: lines about its consequences follow. */
const LOAD_PROBLEM = /(?:\bgguf_init\w*|error loading model|failed to initialize the context): (.+)/;
const NO_REASON = 'llama.cpp ended without a reason. There may be too little memory.';

/** The server knows that a model is gone before it has passed on what that one said at its end. */
const REASON_WAIT_MS = 1000;

const FIRST_PAUSE_MS = 20;

const TIMES = { healthTimeoutMs: 60_000, healthRetryDelayMs: 250, modelLoadTimeoutMs: 300_000, stopTimeoutMs: 5000 };

export interface RouterOptions extends Partial<typeof TIMES> {
  /** The plugin's storage folder. */
  storageDir: string;
  /** Answers the path of the llama.cpp server, which may have to be installed first. */
  resolveExecutable: () => Promise<string>;
  fetch: typeof fetch;
  logger: Logger;
  onStatusChange?: (status: ModelServerStatus) => void;
}

interface Configuration {
  /** Equal where the same process can serve. */
  key: string;
  sections: PresetSection[];
  settings: ServerSettings;
  /** What people call the models, by id. */
  names: ReadonlyMap<string, string>;
}

/** One process of the server, from its first step to its end. */
interface Run extends Configuration {
  /** Aborted when the run is given up. */
  ending: AbortController;
  started: Promise<RouterEndpoint>;
  child?: ChildProcess;
  endpoint?: RouterEndpoint;
  loaded: readonly string[];
  loads: Map<string, Promise<void>>;
  lastLoad: Promise<unknown>;
  /** What llama.cpp says about the model that is loading. */
  problem?: string | undefined;
}

interface Executable {
  path: string;
  flagNames: ReadonlySet<string> | undefined;
}

/** Runs the one llama.cpp server that knows all models, and has it load them. */
export class LlamaRouterManager {
  /** Whoever has it may use the models. */
  readonly apiKey = randomBytes(24).toString('base64url');
  readonly #options: RouterOptions & typeof TIMES;
  readonly #folder: string;
  #status: ModelServerStatus = { status: 'idle' };
  /** Under way or done. */
  #finding: Promise<Executable> | undefined;
  #executable: Executable | undefined;
  #run: Run | undefined;
  /** Settles when the processes before have gone. */
  #stopped: Promise<void> = Promise.resolve();
  #isDisposed = false;

  constructor(options: RouterOptions) {
    this.#options = { ...TIMES, ...options };
    this.#folder = join(options.storageDir, 'runtime');
  }

  get status(): ModelServerStatus {
    return structuredClone(this.#status);
  }

  /** Where the server answers, while it runs. */
  get endpoint(): RouterEndpoint | undefined {
    return this.#run?.endpoint;
  }

  /** Whether the server that runs or starts knows the model. */
  serves(id: string): boolean {
    return this.#run?.sections.some((section) => section.id === id) === true;
  }

  /** The flag as it was given, when llama.cpp is there and does not know it. */
  unknownFlag(names: readonly string[]): string | undefined {
    return names.find((name) => this.#executable?.flagNames?.has(llamaFlagName(name)) === false);
  }

  /** Whether the running server would have to end for these models and settings. */
  mustRestartFor(models: readonly LocalModel[], settings: ServerSettings): boolean {
    return this.#run?.endpoint !== undefined && this.#run.key !== configure(models, settings)?.key;
  }

  /**
   * Has the server run with these models. Another configuration ends the running one at once, and whoever waits for
   * that learns that it was cancelled. Without an available model there is no server, and null.
   */
  ensureRunning(models: readonly LocalModel[], settings: ServerSettings = {}): Promise<RouterEndpoint | null> {
    if (this.#isDisposed) return Promise.reject(new Error('Local inference has been disposed.'));
    const configuration = configure(models, settings);
    if (!configuration) return this.#rest();
    if (this.#run?.key === configuration.key) return this.#run.started;
    this.#stop();
    const run: Run = {
      ...configuration,
      ending: new AbortController(),
      started: Promise.reject(new CancelledError('startup')),
      loaded: [],
      loads: new Map(),
      lastLoad: Promise.resolve(),
    };
    // It only stands in until the start below.
    run.started.catch(() => {});
    this.#run = run;
    run.started = this.#start(run).catch((error: unknown) => this.#failStart(run, error));
    // Nobody has to wait for it: the status tells of a failure, too.
    run.started.catch(() => {});
    return run.started;
  }

  restart(models: readonly LocalModel[], settings: ServerSettings = {}): Promise<RouterEndpoint | null> {
    this.#stop();
    return this.ensureRunning(models, settings);
  }

  /**
   * Settles when the running server has loaded the model and `use` was called. Where one model is kept loaded, the next
   * one waits until that use has ended: the server itself may send a model away whose request has only just come.
   */
  async prepareModel(id: string, use?: () => Promise<unknown>): Promise<void> {
    const run = this.#run;
    if (!run || !this.serves(id)) throw new Error('The selected local model is unavailable.');
    await run.started;
    const hasOnePlace = run.settings.modelLoadMode !== 'all';
    const isThere = run.loaded.includes(id) && !(hasOnePlace && run.loads.size > 0);
    // Another model could not be loaded, which is no trouble of this one.
    if (isThere && this.#status.status === 'error') this.#showLoaded(run, id);
    let ended: Promise<unknown> | undefined;
    const prepared = (isThere ? Promise.resolve() : this.#loadInTurn(run, id)).then(() => {
      // The server may have been given up in this very moment.
      run.ending.signal.throwIfAborted();
      ended = use?.();
    });
    const free = hasOnePlace ? prepared.then(() => ended) : prepared;
    run.lastLoad = Promise.allSettled([run.lastLoad, free]);
    await prepared;
  }

  /** Looks whether the server still has the model: its process may have died. */
  async isLoaded(id: string): Promise<boolean> {
    const run = this.#run;
    if (!run?.endpoint) return false;
    try {
      run.loaded = (await this.#client(run.endpoint).models(run.ending.signal)).loaded;
    } catch {
      // One that does not even answer this is of no use any more.
      if (this.#run === run) this.#stop('quietly');
      return false;
    }
    return run.loaded.includes(id);
  }

  /** Settles when no process is left. */
  async stop(): Promise<void> {
    this.#stop();
    await this.#stopped;
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#stop();
    this.#setStatus({ status: 'idle' });
  }

  #setStatus(status: ModelServerStatus): void {
    this.#status = status;
    this.#options.onStatusChange?.(structuredClone(status));
  }

  #client({ baseUrl }: RouterEndpoint): RouterClient {
    return new RouterClient(baseUrl, this.apiKey, this.#options.fetch);
  }

  // --- starting -----------------------------------------------------------------------------------------------------

  async #start(run: Run): Promise<RouterEndpoint> {
    const { signal } = run.ending;
    const executable = await this.#findExecutable(signal);
    this.#setStatus({ status: 'starting' });
    await this.#stopped;
    const files = await this.#writeFiles(run, executable);
    await reclaimStaleRouters(files.presetPath, this.#options.logger);
    const port = await allocatePort();
    signal.throwIfAborted();

    const settings = { ...run.settings, llamaFlags: this.#usableServerFlags(run.settings, executable) };
    const parameters = buildRouterArguments({ ...files, port, modelCount: run.sections.length, settings });
    const child = this.#spawn(run, executable.path, parameters);
    await once(child, 'spawn');
    const endpoint = { baseUrl: `http://127.0.0.1:${port}`, port };
    await this.#waitUntilHealthy(endpoint, child, signal);
    run.endpoint = endpoint;
    this.#setStatus({ status: 'ready', loadedModelIds: [] });
    this.#options.logger.info(`llama-server router ready with ${run.sections.length} model(s).`);
    return endpoint;
  }

  #failStart(run: Run, error: unknown): never {
    const { logger } = this.#options;
    if (run.ending.signal.aborted) throw run.ending.signal.reason;
    if (this.#run === run) this.#stop('quietly');
    // It may have been removed or replaced.
    this.#finding = undefined;
    logger.error(`llama-server startup failed: ${messageOf(error)}`);
    this.#setStatus({ status: 'error', message: error instanceof RuntimeMissingError ? error.message : START_FAILED });
    throw error;
  }

  async #findExecutable(signal: AbortSignal): Promise<Executable> {
    if (!this.#executable) this.#setStatus({ status: 'preparing-runtime' });
    this.#finding ??= this.#resolveExecutable().catch((error: unknown) => {
      this.#finding = undefined;
      throw new RuntimeMissingError(messageOf(error), { cause: error });
    });
    // Installing goes on for the next start when this one is given up.
    const givenUp = once(signal, 'abort').then(() => {
      throw signal.reason;
    });
    // It counts only in the race below.
    givenUp.catch(() => {});
    signal.throwIfAborted();
    return Promise.race([this.#finding, givenUp]);
  }

  async #resolveExecutable(): Promise<Executable> {
    const { logger, resolveExecutable } = this.#options;
    const path = await resolveExecutable();
    logger.info(`llama-server executable: ${path}`);
    const [version, flagNames] = await Promise.allSettled([queryVersion(path), queryFlagNames(path)]);
    if (version.status === 'fulfilled') logger.info(`llama-server version: ${version.value}`);
    else logger.warn('llama-server: could not determine version.');
    // Without its list every flag is passed on.
    const isListed = flagNames.status === 'fulfilled' && flagNames.value.size > 0;
    return (this.#executable = { path, flagNames: isListed ? flagNames.value : undefined });
  }

  async #writeFiles({ sections }: Run, { flagNames }: Executable) {
    const folder = this.#folder;
    const [presetPath, apiKeyPath] = [join(folder, 'models.ini'), join(folder, 'api-key')];
    await mkdir(folder, { recursive: true });
    const warn = (sentence: string) => this.#options.logger.warn(sentence);
    await replaceFile(presetPath, await writePreset(sections, { knownFlags: flagNames, folder, warn }));
    await replaceFile(apiKeyPath, this.apiKey, { mode: 0o600 });
    return { presetPath, apiKeyPath };
  }

  #usableServerFlags({ llamaFlags = {} }: ServerSettings, { flagNames }: Executable) {
    const flags = Object.entries(llamaFlags).map(([name, value]) => [llamaFlagName(name), value] as const);
    const isKnown = ([name]: readonly [string, string]) => flagNames?.has(name) !== false;
    for (const [name] of flags.filter((flag) => !isKnown(flag))) {
      this.#options.logger.warn(`Left out the flag "${name}" of the server: llama.cpp does not know it.`);
    }
    return Object.fromEntries(flags.filter(isKnown));
  }

  #spawn(run: Run, path: string, parameters: string[]): ChildProcess {
    const { logger } = this.#options;
    const child = spawn(...boundToThisProgram(path, parameters), {
      cwd: this.#folder,
      // A group of its own, so that the models' processes end with it.
      detached: process.platform !== 'win32',
      stdio: ['ignore', 'pipe', 'pipe'],
      windowsHide: true,
    });
    run.child = child;
    for (const output of [child.stdout, child.stderr]) {
      createInterface({ input: output }).on('line', (line) => {
        if (TROUBLE.test(line)) logger.error(`llama-server: ${line.trim()}`);
        const flag = REFUSED_VALUE.exec(line)?.[1];
        run.problem ??= flag ? `llama.cpp refuses the value of ${flag}.` : LOAD_PROBLEM.exec(line)?.[1]?.trim();
      });
    }
    // A failed start is seen by whoever waits for it.
    child.on('error', () => {});
    child.on('exit', (code) => {
      signalProcessTree(child, 'SIGKILL');
      if (this.#run !== run || !run.endpoint) return;
      this.#stop('quietly');
      logger.error(`llama-server exited unexpectedly with code ${code}.`);
      this.#setStatus({ status: 'error', message: START_FAILED });
    });
    return child;
  }

  async #waitUntilHealthy(endpoint: RouterEndpoint, child: ChildProcess, signal: AbortSignal): Promise<void> {
    const { healthTimeoutMs } = this.#options;
    const client = this.#client(endpoint);
    const pause = this.#pauses(signal);
    const deadline = performance.now() + healthTimeoutMs;
    while (performance.now() < deadline) {
      if (await client.isHealthy(signal).catch(() => false)) return;
      signal.throwIfAborted();
      if (hasExited(child)) throw new Error('llama-server exited before becoming healthy.');
      await pause();
    }
    throw new Error('llama-server did not become healthy in time.');
  }

  // --- loading ------------------------------------------------------------------------------------------------------

  #loadInTurn(run: Run, id: string): Promise<void> {
    const known = run.loads.get(id);
    if (known) return known;
    const load = run.lastLoad.then(() => this.#load(run, id)).finally(() => run.loads.delete(id));
    run.loads.set(id, load);
    return load;
  }

  async #load(run: Run, id: string): Promise<void> {
    const { signal } = run.ending;
    // Those before it in the turn may have left it where it was.
    if (run.loaded.includes(id)) return this.#showLoaded(run, id);
    try {
      signal.throwIfAborted();
      run.problem = undefined;
      this.#setStatus({ status: 'loading-model', modelId: id, loadedModelIds: [...run.loaded] });
      const client = this.#client(await run.started);
      const pause = this.#pauses(signal);
      while ((await client.load(id, signal)) === 'busy') await pause();
      await this.#waitUntilLoaded(run, client, id);
      this.#showLoaded(run, id);
    } catch (error) {
      if (signal.aborted) throw new CancelledError('model load');
      const reason = messageOf(error).replace(/\.?$/, '.');
      const message = `The model "${run.names.get(id) ?? id}" could not be loaded: ${reason}`;
      this.#options.logger.error(message);
      this.#setStatus({ status: 'error', message });
      throw new Error(message, { cause: error });
    }
  }

  async #waitUntilLoaded(run: Run, client: RouterClient, id: string): Promise<void> {
    const { signal } = run.ending;
    const pause = this.#pauses(signal);
    const deadline = performance.now() + this.#options.modelLoadTimeoutMs;
    while (performance.now() < deadline) {
      const models = await client.models(signal).catch(() => undefined);
      signal.throwIfAborted();
      if (models) run.loaded = models.loaded;
      const state = models?.stateOf(id);
      if (state === 'loaded') return;
      if (state === 'unloaded') {
        const latest = performance.now() + REASON_WAIT_MS;
        while (!run.problem && performance.now() < latest) await pause();
        throw new Error(run.problem ?? NO_REASON);
      }
      await pause();
    }
    throw new Error(`llama-server did not finish loading model "${id}" in time.`);
  }

  /** Short at first: a small model is there at once. */
  #pauses(signal: AbortSignal): () => Promise<void> {
    let duration = FIRST_PAUSE_MS;
    return async () => {
      await delay(duration, undefined, { signal });
      duration = Math.min(duration * 2, this.#options.healthRetryDelayMs);
    };
  }

  #showLoaded({ loaded }: Run, id: string): void {
    this.#setStatus({ status: 'ready', loadedModelId: id, loadedModelIds: [...loaded] });
  }

  // --- ending -------------------------------------------------------------------------------------------------------

  async #rest(): Promise<null> {
    await this.stop();
    if (!this.#run) this.#setStatus({ status: 'idle' });
    return null;
  }

  /** Gives up what runs. The process is told to end before this returns. */
  #stop(mood?: 'quietly'): void {
    const run = this.#run;
    this.#run = undefined;
    if (!run) return;
    run.ending.abort(new CancelledError('startup'));
    const { child, started } = run;
    if (child && !hasExited(child) && mood !== 'quietly') this.#setStatus({ status: 'stopping' });
    const killed = child && killAndWait(child, this.#options.stopTimeoutMs);
    // Until it has settled, it may still write its files.
    const settled = started.catch(() => {});
    this.#stopped = Promise.all([this.#stopped, killed, settled]).then(() => {});
  }
}

/** llama.cpp cannot be had. The person reads why. */
class RuntimeMissingError extends Error {}

function configure(models: readonly LocalModel[], settings: ServerSettings): Configuration | undefined {
  const sections = models.filter(({ available }) => available).map(presetSectionOf);
  if (sections.length === 0) return undefined;
  const { modelLoadMode, llamaFlags } = compactServerSettings(settings) ?? {};
  const ofRouter = { ...(modelLoadMode && { modelLoadMode }), ...(llamaFlags && { llamaFlags }) };
  const names = new Map(models.map(({ id, name }) => [id, name]));
  return { key: JSON.stringify([sections, ofRouter]), sections, settings: ofRouter, names };
}
