interface Pending {
  value: Promise<unknown>;
  generation: number;
}

/** Keeps what was read for a while, and asks once for all who want the same at the same time. */
export class ReadCache {
  readonly #now: () => number;
  readonly #values = new Map<string, { value: unknown; readAt: number }>();
  readonly #pending = new Map<string, Pending>();
  /** Grows with every change, so that a read that began before it is not kept. */
  #generation = 0;

  constructor(now: () => number) {
    this.#now = now;
  }

  read<Value>(key: string, lifetimeMs: number, run: () => Promise<Value>): Promise<Value> {
    const cached = this.#values.get(key);
    if (cached && this.#now() - cached.readAt < lifetimeMs) return Promise.resolve(cached.value as Value);
    const pending = this.#pending.get(key);
    if (pending?.generation === this.#generation) return pending.value as Promise<Value>;
    return this.#start(key, run);
  }

  /** Something has changed: all that was read before is old. */
  drop(): void {
    this.#generation++;
    this.#values.clear();
  }

  #start<Value>(key: string, run: () => Promise<Value>): Promise<Value> {
    const generation = this.#generation;
    const started: Pending = {
      generation,
      value: run()
        .then((value) => {
          if (generation === this.#generation) this.#values.set(key, { value, readAt: this.#now() });
          return value;
        })
        .finally(() => {
          if (this.#pending.get(key) === started) this.#pending.delete(key);
        }),
    };
    this.#pending.set(key, started);
    return started.value as Promise<Value>;
  }
}
