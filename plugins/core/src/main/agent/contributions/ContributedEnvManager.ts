/*
 * Collects environment variables per contribution key and merges them on request. Contributing
 * replaces what the key held before and hands back a function that withdraws it. The change
 * callback tells the owner when to ask for the merged result again.
 */
import { isDeepStrictEqual } from 'node:util';
import type { Logger } from '@vorn/kernel';

type Variables = Readonly<Record<string, string>>;

/** The variables that contributions add to the agent server's environment. Later ones win. */
export class ContributedEnvManager {
  readonly #variables = new Map<string, Variables>();
  readonly #onChange: () => void;
  readonly #logger: Pick<Logger, 'warn'>;

  constructor(onChange: () => void, logger: Pick<Logger, 'warn'>) {
    this.#onChange = onChange;
    this.#logger = logger;
  }

  /** Answers what takes exactly this back. */
  contribute(key: string, variables: Variables): () => void {
    const copy = { ...variables };
    const previous = this.#variables.get(key);
    // Setting an existing key would keep its old place in the map. Deleting it first moves it to
    // the end, so it wins over the others.
    this.#variables.delete(key);
    this.#variables.set(key, copy);
    if (!isDeepStrictEqual(previous, copy)) this.#onChange();
    return () => {
      // Compares identity, not content: after a replacement the older withdrawal does nothing,
      // even if both sets are equal.
      if (this.#variables.get(key) !== copy) return;
      this.#variables.delete(key);
      this.#onChange();
    };
  }

  getMergedEnv(): Record<string, string> {
    const merged: Record<string, string> = {};
    const keyOf = new Map<string, string>();
    for (const [key, variables] of this.#variables) {
      for (const [name, value] of Object.entries(variables)) {
        const earlier = keyOf.get(name);
        if (earlier !== undefined) {
          const [quotedName, quotedEarlier, quotedKey] = [name, earlier, key].map((text) => JSON.stringify(text));
          this.#logger.warn(
            `Env key ${quotedName} contributed by both ${quotedEarlier} and ${quotedKey}; using ${quotedKey} (last-write-wins).`,
          );
        }
        keyOf.set(name, key);
        merged[name] = value;
      }
    }
    return merged;
  }
}
