import { type KvStore, type PluginStorage, openRepairedStore } from '@vorn/kernel';
import { z } from 'zod';

const UnfinishedFork = z.object({ id: z.string(), directory: z.string() });
export type UnfinishedFork = z.infer<typeof UnfinishedFork>;

/** Forks that were made but never became what they should be. They are deleted as soon as that is possible. */
export class UnfinishedForksStore {
  readonly #stored: KvStore<{ forks: UnfinishedFork[] }>;
  /** Forks that are not on disk, or not yet. */
  readonly #inMemory = new Map<string, UnfinishedFork>();

  constructor(storage: Pick<PluginStorage, 'kv'>) {
    const fields = { forks: z.array(UnfinishedFork) };
    this.#stored = openRepairedStore(storage, { namespace: 'unfinished-forks', fields, defaults: { forks: [] } });
  }

  add(fork: UnfinishedFork): void {
    if (this.has(fork.id)) return;
    this.#inMemory.set(fork.id, fork);
    this.#stored.set({ forks: [...this.#stored.get('forks'), fork] });
    this.#inMemory.delete(fork.id);
  }

  remove(id: string): void {
    this.#inMemory.delete(id);
    const forks = this.#stored.get('forks');
    if (forks.some((fork) => fork.id === id)) this.#stored.set({ forks: forks.filter((fork) => fork.id !== id) });
  }

  has(id: string): boolean {
    return this.list().some((fork) => fork.id === id);
  }

  list(): UnfinishedFork[] {
    return [...this.#stored.get('forks'), ...this.#inMemory.values()];
  }
}
