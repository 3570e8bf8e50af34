/** Reverts that are under way, which takes a while in a large repository. What is said meanwhile comes after them. */
export class Reverts {
  readonly #running = new Map<string, Promise<unknown>>();

  /** Of several that are asked for at once, each begins when the one before has ended. */
  async run<Result>(sessionID: string, revert: () => Promise<Result>): Promise<Result> {
    const previous = this.#running.get(sessionID) ?? Promise.resolve();
    const result = previous.catch(() => {}).then(revert);
    this.#running.set(sessionID, result);
    try {
      return await result;
    } finally {
      if (this.#running.get(sessionID) === result) this.#running.delete(sessionID);
    }
  }

  async whenOver(sessionID: string): Promise<void> {
    for (let running = this.#running.get(sessionID); running; running = this.#running.get(sessionID)) {
      // Whoever asked for it learns how it ended.
      await running.catch(() => {});
    }
  }
}
