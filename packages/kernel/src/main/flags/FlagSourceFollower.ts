/*
 * Holds the winning implementation of the flag source point, hands out its values, and calls back
 * when they may have changed. An event for that point runs #follow, which releases sources that
 * are gone and passes a new winner to #change. That moves the subscription over, tells the source
 * about the user and calls back, upon which the owner can read values() again. Once disposed, it
 * follows no further events.
 */
import { kernelFlagSourcePoint, type FlagSource } from '../../builtin/flags';
import { kernelIdentityObject } from '../../builtin/identity';
import type { KernelCore } from '../../core/types';

/** Keeps to the flag source that wins its extension point, and releases those that are no longer implemented. */
export class FlagSourceFollower {
  readonly #core: Pick<KernelCore, 'extensions' | 'kernelSdk'>;
  readonly #onChange: () => void;
  /**
   * Holds losing sources too, so that these are also released when they go or at the end.
   */
  readonly #known = new Set<FlagSource>();
  #current: FlagSource | undefined;
  #unsubscribe: (() => void) | undefined;
  #identifies = false;
  #disposed = false;

  constructor(core: Pick<KernelCore, 'extensions' | 'kernelSdk'>, onChange: () => void) {
    this.#core = core;
    this.#onChange = onChange;
    core.extensions.subscribe((pointId) => {
      if (pointId === kernelFlagSourcePoint.id) this.#follow();
    });
    core.kernelSdk.domainObjects.track(kernelIdentityObject, {
      added: (identity) => void identity.on('changed', () => this.#identify()),
    });
  }

  /** Null while the source has no values yet. */
  values(): ReturnType<FlagSource['values']> {
    // Without a source there is nothing to wait for, so the answer is an empty object and not
    // null.
    if (!this.#current) return {};
    try {
      return this.#current.values();
    } catch (error) {
      this.#logger.error('The flag source failed', error);
      return null;
    }
  }

  /** From now on the source learns who the user is. */
  start(): void {
    if (this.#identifies || this.#disposed) return;
    this.#identifies = true;
    this.#identify();
  }

  async dispose(): Promise<void> {
    if (this.#disposed) return;
    // Set before the first await, so a second call returns at once and releases nothing twice.
    this.#disposed = true;
    this.#unsubscribe?.();
    this.#current = undefined;
    const sources = Array.from(this.#known);
    this.#known.clear();
    await Promise.all(sources.map((source) => this.#release(source)));
  }

  get #logger() {
    return this.#core.kernelSdk.logger;
  }

  #follow(): void {
    if (this.#disposed) return;
    const { extensions } = this.#core;
    const implemented = new Set(extensions.all(kernelFlagSourcePoint).flatMap((c) => c.implementation ?? []));
    for (const source of implemented) this.#known.add(source);
    for (const source of this.#known) {
      if (implemented.has(source)) continue;
      this.#known.delete(source);
      // Can go unawaited because #release catches what the source throws.
      void this.#release(source);
    }
    const winner = extensions.exclusive(kernelFlagSourcePoint).winner?.implementation;
    if (winner !== this.#current) this.#change(winner);
  }

  #change(source: FlagSource | undefined): void {
    this.#unsubscribe?.();
    // Cleared first: if subscribe throws, the old function would otherwise be called again at the
    // next change.
    this.#unsubscribe = undefined;
    this.#current = source;
    try {
      this.#unsubscribe = source?.subscribe(this.#onChange);
    } catch (error) {
      this.#logger.error('The flag source failed', error);
    }
    this.#identify();
    this.#onChange();
  }

  #identify(): void {
    const source = this.#current;
    const identity = this.#core.kernelSdk.domainObjects.get(kernelIdentityObject)?.getState();
    if (!this.#identifies || !source || !identity) return;
    // The async wrapper turns a synchronous throw into a rejection, so one catch logs both.
    const identify = async () => source.identify(identity);
    identify().catch((error: unknown) => this.#logger.error('The flag source failed to identify', error));
  }

  async #release(source: FlagSource): Promise<void> {
    try {
      await source.dispose?.();
    } catch (error) {
      this.#logger.error('The flag source failed to dispose', error);
    }
  }
}
