import { createHash } from 'node:crypto';
import type { FlagValue, KvStore, PluginStorage } from '@vorn/kernel';
import { z } from 'zod';
import type { FlagContext } from './FlagContext';

const CONTEXTS_KEPT = 5;

/** Someone may have edited the file, and the flags must not depend on that. */
const Known = z
  .array(
    z.object({ context: z.string(), values: z.record(z.string(), z.union([z.boolean(), z.string(), z.number()])) }),
  )
  .catch([]);
type Known = z.infer<typeof Known>;

/** The values that each of the last contexts had, so that flags are known before the service answers, and without it. */
export class KnownFlagValues {
  readonly #store: KvStore<{ known: Known }>;

  constructor(storage: Pick<PluginStorage, 'kv'>) {
    this.#store = storage.kv({ namespace: 'flag-cache', defaults: { known: [] } });
  }

  get(context: FlagContext): Record<string, FlagValue> | undefined {
    const key = keyOf(context);
    return this.#read().find((known) => known.context === key)?.values;
  }

  set(context: FlagContext, values: Record<string, FlagValue>): void {
    const key = keyOf(context);
    const others = this.#read().filter((known) => known.context !== key);
    this.#store.set({ known: [{ context: key, values }, ...others].slice(0, CONTEXTS_KEPT) });
  }

  #read(): Known {
    return Known.parse(this.#store.get('known'));
  }
}

/** Tells contexts apart without writing down who they are. */
function keyOf(context: FlagContext): string {
  return createHash('sha256').update(JSON.stringify(context)).digest('hex');
}
