import { createHash } from 'node:crypto';
import { type FlagValue, type KvStore, openRepairedStore, type PluginStorage } from '@vorn/kernel';
import { z } from 'zod';
import type { FlagContext } from './FlagContext';

const CONTEXTS_KEPT = 5;

const Known = z.array(
  z.object({ context: z.string(), values: z.record(z.string(), z.union([z.boolean(), z.string(), z.number()])) }),
);
type Known = z.infer<typeof Known>;

/** The values that each of the last contexts had, so that flags are known before the service answers, and without it. */
export class KnownFlagValues {
  readonly #store: KvStore<{ known: Known }>;

  constructor(storage: Pick<PluginStorage, 'kv'>) {
    this.#store = openRepairedStore(storage, {
      namespace: 'flag-cache',
      fields: { known: Known },
      defaults: { known: [] },
    });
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
