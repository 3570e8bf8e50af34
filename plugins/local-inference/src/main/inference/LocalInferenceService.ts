import { networkInterfaces } from 'node:os';
import { type Logger, messageOf } from '@vorn/kernel';
import {
  listenHostFor,
  type LocalModel,
  LOOPBACK_HOST,
  type ModelServerStatus,
  type ModelSettings,
  type ServerSettings,
} from '../../contracts';
import { deleteManagedModel } from '../models/deleteManagedModel';
import type { AddedModel, LocalModelRegistry } from '../models/LocalModelRegistry';
import { type LocalChatProxy, PortTakenError } from '../proxy/LocalChatProxy';
import { type NetworkInterfaces, pickLanAddress } from '../proxy/pickLanAddress';
import { CancelledError } from '../runtime/CancelledError';
import type { LlamaRouterManager } from '../runtime/LlamaRouterManager';
import type { ProviderBridge } from './createProviderBridge';

const NOT_CONFIGURED = 'Local inference could not be configured. Check the app logs and try again.';
const SWITCHED_OFF = 'The Local Model Server was switched off.';
const DISCONNECTED = 'Local inference is disconnected.';
const NO_SUCH_MODEL = 'The selected local model is unavailable.';
const NOT_FOUND = 'Local model not found.';

const ACTIVE: readonly ModelServerStatus['status'][] = [
  'preparing-runtime',
  'starting',
  'ready',
  'loading-model',
  'stopping',
];

export interface InferenceOptions {
  registry: LocalModelRegistry;
  router: LlamaRouterManager;
  proxy: LocalChatProxy;
  bridge: Pick<ProviderBridge, 'publish' | 'withdraw'>;
  /** Lays over the models what plugins recommend for them. */
  withRecipes: (models: LocalModel[]) => Promise<LocalModel[]>;
  modelsFolder: string;
  originModelsFolder?: string;
  /** The status or the models have changed. */
  onChange: () => void;
  logger: Logger;
  networkInterfaces?: () => NetworkInterfaces;
}

/** Keeps the server, the proxy and the agent's list in line with the models and settings that are stored. */
export class LocalInferenceService {
  readonly #options: InferenceOptions;
  #publishing: Promise<unknown> = Promise.resolve();
  #error: string | undefined;
  /** The server starts with the first window. */
  #mayRun = false;
  #isStopped = false;
  #isWaitingForAnswers = false;

  constructor(options: InferenceOptions) {
    this.#options = options;
  }

  get status(): ModelServerStatus {
    const { registry, router, proxy } = this.#options;
    if (this.#error !== undefined) return { status: 'error', message: this.#error };
    const { status } = router;
    if (!registry.isEnabled()) return { status: ACTIVE.includes(status.status) ? 'stopping' : 'disconnected' };
    const isRunning = status.status === 'ready' || status.status === 'loading-model' || status.status === 'error';
    if (!isRunning || !router.endpoint || proxy.port === undefined) return status;
    const baseUrl = `http://${this.#host()}:${proxy.port}/v1`;
    return { ...status, connection: { port: proxy.port, baseUrl, apiKey: router.apiKey } };
  }

  list(): LocalModel[] {
    return this.#options.registry.list();
  }

  formerNames(): Record<string, string> {
    return this.#options.registry.formerNames();
  }

  serverSettings(): ServerSettings {
    return this.#options.registry.serverSettings();
  }

  /** Looks for the models' files, which may take as long as a disk needs to wake up. */
  async initialize(): Promise<void> {
    const { registry, onChange } = this.#options;
    // What is known is there at once.
    if (registry.list().length > 0) registry.setEnabled(true);
    this.reconcileLater();
    await registry.refresh();
    onChange();
    this.reconcileLater();
  }

  start(): Promise<void> {
    this.#mayRun = true;
    this.#isStopped = false;
    return this.reconcile();
  }

  /** The agent keeps its entry: the next start of the program offers the same models. */
  async stop(): Promise<void> {
    this.#mayRun = false;
    this.#isStopped = true;
    this.#options.proxy.close();
    await this.#options.router.stop();
  }

  dispose(): void {
    this.#isStopped = true;
    this.#options.router.dispose();
    this.#options.proxy.close();
  }

  async add(model: AddedModel): Promise<LocalModel> {
    const { registry } = this.#options;
    const added = await registry.add(model);
    registry.setEnabled(true);
    this.#announceChange();
    return added;
  }

  /** Answers whether there was such a model. */
  async remove(id: string, mode: 'registry-only' | 'delete-managed-file'): Promise<boolean> {
    const { registry, router, modelsFolder, originModelsFolder, logger } = this.#options;
    const model = registry.list().find((one) => one.id === id);
    if (!model) return false;
    if (mode === 'delete-managed-file' && model.managedFile) {
      const models = registry.list();
      // The server must not hold the file. It starts again without it.
      if (router.serves(id)) await router.stop();
      try {
        await deleteManagedModel(model, { modelsFolder, originModelsFolder, models, logger });
      } catch (error) {
        this.reconcileLater();
        throw error;
      }
    }
    const isRemoved = registry.remove(id);
    this.#announceChange();
    return isRemoved;
  }

  update(id: string, settings: ModelSettings): LocalModel {
    this.#requireKnownFlags(settings);
    const model = this.#options.registry.update(id, settings);
    if (!model) throw new Error(NOT_FOUND);
    this.#announceChange();
    return model;
  }

  updateServerSettings(settings: ServerSettings): ServerSettings {
    this.#requireKnownFlags(settings);
    const stored = this.#options.registry.setServerSettings(settings);
    this.reconcileLater();
    return stored;
  }

  async connect(): Promise<void> {
    this.#options.registry.setEnabled(true);
    await this.reconcile();
  }

  async disconnect(): Promise<void> {
    this.#options.registry.setEnabled(false);
    this.#error = undefined;
    this.#options.onChange();
    await this.reconcile();
  }

  retry(): void {
    this.reconcileLater(true);
  }

  /** Settles when the model is loaded, whatever happens to the server meanwhile. It stays so until `use` has settled. */
  async prepareModel(id: string, use?: () => Promise<unknown>): Promise<void> {
    const { registry, router, proxy } = this.#options;
    for (;;) {
      if (this.#isStopped || !registry.isEnabled()) throw new Error(DISCONNECTED);
      const models = await this.#models();
      if (!models.some((model) => model.id === id && model.available)) {
        throw new Error(NO_SUCH_MODEL);
      }
      try {
        if (!router.serves(id)) {
          // A server that does not know the model yet has to start anew.
          if (router.endpoint) await proxy.whenAnswered();
          await this.#run(models);
          // Another answer has begun in the meantime, or the server was given up.
          if (this.#mayRun && !router.serves(id)) continue;
        }
        return await router.prepareModel(id, use);
      } catch (error) {
        if (!(error instanceof CancelledError)) throw error;
      }
    }
  }

  /** Whether the server still has a model. Its process may have died, and the server with it. */
  isLoaded(id: string): Promise<boolean> {
    return this.#options.router.isLoaded(id);
  }

  /** What applies to the model's requests: its own settings over those that are recommended. */
  async settingsOf(id: string): Promise<ModelSettings> {
    const model = (await this.#models()).find((one) => one.id === id);
    return { ...model?.launchRecipe?.sampling, ...model?.settings };
  }

  /** Brings everything in line with what is stored. */
  async reconcile(mustRestart = false): Promise<void> {
    try {
      // Whoever wanted the one before has heard of its failure.
      await (this.#publishing = this.#publishing.catch(() => {}).then(() => this.#publish()));
      await this.#run(await this.#models(), mustRestart);
      this.#error = undefined;
    } catch (error) {
      if (!this.#isStopped) this.#report(error);
      throw error;
    } finally {
      this.#options.onChange();
    }
  }

  #announceChange(): void {
    this.#options.onChange();
    this.reconcileLater();
  }

  /** The same, for whoever does not wait for it. What fails is told by the status. */
  reconcileLater(mustRestart = false): void {
    void this.reconcile(mustRestart).catch(() => {});
  }

  #report(error: unknown): void {
    const { logger, router } = this.#options;
    logger.error(`Local inference reconcile failed: ${messageOf(error)}`);
    if (error instanceof PortTakenError) this.#error = error.message;
    else if (router.status.status !== 'error') this.#error = NOT_CONFIGURED;
  }

  #models(): Promise<LocalModel[]> {
    return this.#options.withRecipes(this.#options.registry.list());
  }

  /** Opens the proxy and tells the agent, before the server runs: a model can be chosen at once. */
  async #publish(): Promise<void> {
    const { registry, proxy, bridge } = this.#options;
    if (this.#isStopped) return;
    const models = registry.list().filter(({ available }) => available);
    if (models.length === 0 || !registry.isEnabled()) {
      proxy.close(registry.isEnabled() ? NO_SUCH_MODEL : SWITCHED_OFF);
      bridge.withdraw();
      return;
    }
    const { port, serveOnLocalNetwork = false } = registry.serverSettings();
    const { baseUrl } = await proxy.ensureListening(port, listenHostFor(serveOnLocalNetwork));
    bridge.publish(models, baseUrl);
  }

  /** Has the server run with these models. Answers that are under way end first. */
  async #run(models: LocalModel[], mustRestart = false): Promise<void> {
    const { registry, router, proxy } = this.#options;
    if (this.#isStopped) return;
    const isWanted = registry.isEnabled() && this.#mayRun;
    const served = isWanted ? models : [];
    const settings = registry.serverSettings();
    if (mustRestart) await this.#unlessNewer(router.restart(served, settings));
    else if (isWanted && proxy.isAnswering && router.mustRestartFor(served, settings)) {
      this.#runWhenAnswered();
    } else await this.#unlessNewer(router.ensureRunning(served, settings));
  }

  /** Whoever has taken the place of a start that was given up goes on with it, also for those who wait here. */
  async #unlessNewer(start: Promise<unknown>): Promise<void> {
    try {
      await start;
    } catch (error) {
      if (!(error instanceof CancelledError) || this.#isStopped) throw error;
      await this.#run(await this.#models());
    }
  }

  #runWhenAnswered(): void {
    if (this.#isWaitingForAnswers) return;
    this.#isWaitingForAnswers = true;
    void this.#options.proxy.whenAnswered().then(() => {
      this.#isWaitingForAnswers = false;
      this.reconcileLater();
    });
  }

  #requireKnownFlags({ llamaFlags = {} }: ModelSettings | ServerSettings): void {
    const unknown = this.#options.router.unknownFlag(Object.keys(llamaFlags));
    if (unknown !== undefined) throw new Error(`llama.cpp has no flag "${unknown}".`);
  }

  #host(): string {
    if (!this.serverSettings().serveOnLocalNetwork) return LOOPBACK_HOST;
    try {
      return pickLanAddress((this.#options.networkInterfaces ?? networkInterfaces)()) ?? LOOPBACK_HOST;
    } catch {
      return LOOPBACK_HOST;
    }
  }
}
