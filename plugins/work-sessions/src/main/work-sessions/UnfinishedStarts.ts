import { messageOf, type PluginSdk } from '@vorn/kernel';
import { openStore, type StoreOf, type UnfinishedCopy } from '../storage/stores';

/**
 * Remembers what is made for new sessions, so that a crash leaves nothing that nobody uses: copies until their sessions
 * are there, and sessions until they have the prompt for which they were made.
 */
export class UnfinishedStarts {
  readonly #sdk: PluginSdk;
  readonly #store: StoreOf<'unfinished-copies'>;
  /** Of an earlier run. */
  readonly leftOver: { readonly copies: readonly UnfinishedCopy[]; readonly sessions: readonly string[] };

  constructor(sdk: PluginSdk) {
    this.#sdk = sdk;
    this.#store = openStore(sdk, 'unfinished-copies');
    this.leftOver = this.#store.snapshot();
  }

  get sessions(): readonly string[] {
    return this.#store.get('sessions');
  }

  beginCopy(copy: UnfinishedCopy): void {
    this.#save({ copies: [...this.#store.get('copies'), copy] });
  }

  /** The copies have sessions now, or are gone. */
  settleCopies(settled: readonly UnfinishedCopy[]): void {
    if (settled.length === 0) return;
    const directories = new Set(settled.map(({ directory }) => directory));
    this.#save({ copies: this.#store.get('copies').filter(({ directory }) => !directories.has(directory)) });
  }

  beginSession(id: string): void {
    this.#save({ sessions: [...this.sessions, id] });
  }

  /** The sessions are in use now, or gone. */
  settleSessions(settled: readonly string[]): void {
    const sessions = this.sessions.filter((id) => !settled.includes(id));
    if (sessions.length < this.sessions.length) this.#save({ sessions });
  }

  /** A session starts also where this cannot be noted. */
  #save(change: { copies?: UnfinishedCopy[]; sessions?: string[] }): void {
    try {
      this.#store.set(change);
    } catch (error) {
      this.#sdk.logger.warn(`Could not note what is being made for a session: ${messageOf(error)}`);
    }
  }
}
