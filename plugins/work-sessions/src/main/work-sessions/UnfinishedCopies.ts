import { messageOf, type PluginSdk } from '@vorn/kernel';
import { openStore, type StoreOf, type UnfinishedCopy } from '../storage/stores';

/** Remembers copies for as long as they are made, so that a crash leaves none that belongs to no session. */
export class UnfinishedCopies {
  readonly #sdk: PluginSdk;
  readonly #store: StoreOf<'unfinished-copies'>;
  /** Of an earlier run. */
  readonly leftOver: readonly UnfinishedCopy[];

  constructor(sdk: PluginSdk) {
    this.#sdk = sdk;
    this.#store = openStore(sdk, 'unfinished-copies');
    this.leftOver = this.#store.get('copies');
  }

  begin(copy: UnfinishedCopy): void {
    this.#save([...this.#store.get('copies'), copy]);
  }

  /** The copies have sessions now, or are gone. */
  settle(settled: readonly UnfinishedCopy[]): void {
    if (settled.length === 0) return;
    const directories = new Set(settled.map(({ directory }) => directory));
    this.#save(this.#store.get('copies').filter(({ directory }) => !directories.has(directory)));
  }

  /** A session starts also where this cannot be noted. */
  #save(copies: UnfinishedCopy[]): void {
    try {
      this.#store.set({ copies });
    } catch (error) {
      this.#sdk.logger.warn(`Could not note the copies that are being made: ${messageOf(error)}`);
    }
  }
}
