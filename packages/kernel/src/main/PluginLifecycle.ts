import type { KernelCore } from '../core/types';
import type { Logger } from '../logger';
import type { PluginEntry } from '../sdk/types';
import { waitForStop } from './waitForStop';

const STOP_TIMEOUT_MS = 3000;

export interface PluginLifecycleOptions {
  core: Pick<KernelCore, 'discovery' | 'pluginState' | 'onPluginStateChange' | 'sdkFor'>;
  logger: Logger;
  /** How long one plugin's stop is waited for. */
  stopTimeoutMs?: number;
}

/** Runs the plugins' `start` once the whole app is up, and their `stop` before what they registered is undone. */
export class PluginLifecycle {
  readonly #core: PluginLifecycleOptions['core'];
  readonly #logger: Logger;
  readonly #stopTimeoutMs: number;
  /** In the order of activation. */
  readonly #entries: ReadonlyMap<string, PluginEntry>;
  readonly #started = new Set<string>();
  /** The stop of each plugin since it last became active. */
  readonly #stops = new Map<string, Promise<void>>();
  #phase: 'booting' | 'ready' | 'stopping' = 'booting';
  #hasGivenUp = false;
  #giveUp = () => {};
  readonly #givenUp = new Promise<void>((resolve) => {
    this.#giveUp = resolve;
  });

  constructor({ core, logger, stopTimeoutMs = STOP_TIMEOUT_MS }: PluginLifecycleOptions) {
    this.#core = core;
    this.#logger = logger;
    this.#stopTimeoutMs = stopTimeoutMs;
    this.#entries = new Map(
      core.discovery.plugins.flatMap(({ manifest, entry }) => (entry ? [[manifest.id, entry] as const] : [])),
    );
    core.onPluginStateChange((pluginId, state) => {
      if (state !== 'active') return;
      this.#started.delete(pluginId);
      this.#stops.delete(pluginId);
      this.#start(pluginId);
    });
  }

  /** Starts the active plugins, side by side, and from now on each that becomes active. */
  markReady(): void {
    if (this.#phase !== 'booting') return;
    this.#phase = 'ready';
    for (const pluginId of this.#entries.keys()) this.#start(pluginId);
  }

  /** No plugin is started any more. */
  markStopping(): void {
    this.#phase = 'stopping';
  }

  /** Nothing is waited for any more. */
  markStopTimedOut(): void {
    this.#hasGivenUp = true;
    this.#giveUp();
  }

  /** Settles when the plugin has stopped, or when it is no longer waited for. Never fails. */
  stopPlugin(pluginId: string): Promise<void> {
    if (this.#hasGivenUp) return Promise.resolve();
    const known = this.#stops.get(pluginId);
    if (known) return known;
    const entry = this.#entries.get(pluginId);
    const state = this.#core.pluginState(pluginId);
    if (!entry?.stop || (state !== 'active' && state !== 'deactivating')) return Promise.resolve();
    const report = {
      timedOut: () => this.#logger.warn(`Plugin "${pluginId}" did not stop within ${this.#stopTimeoutMs} ms.`),
      failed: (error: unknown) => this.#logger.error(`Plugin "${pluginId}" failed to stop cleanly`, error),
    };
    const stop = waitForStop(() => entry.stop?.(), this.#stopTimeoutMs, report, this.#givenUp);
    this.#stops.set(pluginId, stop);
    return stop;
  }

  /** Stops the plugins one after another, the last activated first. */
  async stopAll(): Promise<void> {
    this.markStopping();
    for (const pluginId of Array.from(this.#entries.keys()).reverse()) {
      if (this.#hasGivenUp) return;
      await this.stopPlugin(pluginId);
    }
  }

  #start(pluginId: string): void {
    const entry = this.#entries.get(pluginId);
    if (this.#phase !== 'ready' || this.#started.has(pluginId) || !entry?.start) return;
    if (this.#core.pluginState(pluginId) !== 'active') return;
    this.#started.add(pluginId);
    const sdk = this.#core.sdkFor(pluginId);
    const start = async () => entry.start?.(sdk);
    start().catch((error: unknown) => this.#logger.error(`Plugin "${pluginId}" failed to start`, error));
  }
}
