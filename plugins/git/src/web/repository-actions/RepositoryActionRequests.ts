import { Listeners } from '@vorn/kernel';

export type RequestedAction = 'commit' | 'push' | 'create-pr';

/** Leads from the commands of the palette to the bar that is shown. */
export class RepositoryActionRequests {
  readonly #listeners = new Listeners<[action: RequestedAction]>();

  /** Whether anybody listened. */
  request(action: RequestedAction): boolean {
    this.#listeners.notify(action);
    return this.#listeners.size > 0;
  }

  listen(listener: (action: RequestedAction) => void): () => void {
    return this.#listeners.add(listener);
  }
}
