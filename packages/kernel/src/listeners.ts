/** Those who hear of something, in the order in which they asked. One that throws keeps nobody else from hearing it. */
export class Listeners<Arguments extends unknown[] = []> {
  #entries: readonly { listener: (...args: Arguments) => void }[] = [];
  readonly #onError: (error: unknown) => void;

  constructor(onError: (error: unknown) => void = (error) => console.error('A listener failed', error)) {
    this.#onError = onError;
  }

  get size(): number {
    return this.#entries.length;
  }

  /** Answers what ends it. */
  add(listener: (...args: Arguments) => void): () => void {
    const entry = { listener };
    this.#entries = [...this.#entries, entry];
    return () => {
      this.#entries = this.#entries.filter((other) => other !== entry);
    };
  }

  /** Nobody who listens now hears of anything more. */
  clear(): void {
    this.#entries = [];
  }

  /** Calls those who listen now; who joins or leaves meanwhile counts from the next time on. */
  notify(...args: Arguments): void {
    for (const { listener } of this.#entries) {
      try {
        listener(...args);
      } catch (error) {
        this.#onError(error);
      }
    }
  }
}
