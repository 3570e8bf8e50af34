export type RequestedAction = 'commit' | 'push' | 'create-pr';

/** Leads from the commands of the palette to the bar that is shown. */
export class RepositoryActionRequests {
  readonly #listeners = new Set<(action: RequestedAction) => void>();

  /** Whether anybody listened. */
  request(action: RequestedAction): boolean {
    for (const listener of this.#listeners) listener(action);
    return this.#listeners.size > 0;
  }

  listen(listener: (action: RequestedAction) => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }
}
