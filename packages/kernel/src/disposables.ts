export type Disposer = () => void | Promise<void>;

/** Collects what has to be undone later, in reverse order. */
export class DisposableStore {
  #disposers: Disposer[] = [];
  #disposed = false;
  #onError?: (error: unknown) => void;

  get size(): number {
    return this.#disposers.length;
  }

  get disposed(): boolean {
    return this.#disposed;
  }

  /** Answers a function that undoes it now. What is added to a disposed store is undone at once. */
  add(disposer: Disposer): Disposer {
    // An entry of its own, so that an undo takes out its own registration even when one disposer was added twice.
    const entry: Disposer = () => disposer();
    if (this.#disposed) {
      void this.#run(entry);
      return () => {};
    }
    this.#disposers.push(entry);
    return () => {
      const index = this.#disposers.indexOf(entry);
      if (index < 0) return;
      this.#disposers.splice(index, 1);
      return entry();
    };
  }

  /** Runs every disposer, the last first and each after the one before has settled; failures go to `onError`. */
  async dispose(onError?: (error: unknown) => void): Promise<void> {
    if (this.#disposed) return;
    this.#disposed = true;
    this.#onError = onError;
    const disposers = this.#disposers.reverse();
    this.#disposers = [];
    for (const disposer of disposers) await this.#run(disposer);
  }

  async #run(disposer: Disposer): Promise<void> {
    try {
      await disposer();
    } catch (error) {
      this.#onError?.(error);
    }
  }
}
