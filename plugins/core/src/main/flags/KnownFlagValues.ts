import { createHash } from 'node:crypto';
import type { FlagValue, KvStore, PluginStorage } from '@vorn/kernel';
import type { FlagContext } from './FlagContext';

const CONTEXTS_KEPT = 5;

type Known = { context: string; values: Record<string, FlagValue> };

/** The values that each of the last contexts had, so that flags are known before the service answers, and without it. */
export class KnownFlagValues {
  readonly #store: KvStore<{ known: Known[] }>;

  constructor(storage: Pick<PluginStorage, 'kv'>) {
    this.#store = storage.kv({ namespace: 'flag-cache', defaults: { known: [] } });
  }

  get(context: FlagContext): Record<string, FlagValue> | undefined {
    const key = keyOf(context);
    return this.#store.get('known').find((known) => known.context === key)?.values;
  }

  set(context: FlagContext, values: Record<string, FlagValue>): void {
    const key = keyOf(context);
    const others = this.#store.get('known').filter((known) => known.context !== key);
    this.#store.set({ known: [{ context: key, values }, ...others].slice(0, CONTEXTS_KEPT) });
  }
}

/** Tells contexts apart without writing down who they are. */
function keyOf(context: FlagContext): string {
  return createHash('sha256').update(JSON.stringify(context)).digest('hex');
}
