/*
 * Keeps a set of the busy notebooks, refreshed by polling between `follow` and `stop`. Listeners
 * hear only that the set has changed and ask `has` for the rest.
 */
import { type Disposer, Listeners, type Logger } from '@vorn/kernel';

const LOOK_AGAIN_MS = 10_000;

/** Which notebooks have cells that run or wait. They need no page for that, so the runtime is asked now and then. */
export class RunningNotebooks {
  readonly #list: () => Promise<{ notebookId: string; busy: boolean }[]>;
  readonly #changed: Listeners;
  #running: ReadonlySet<string> = new Set();
  #timer: NodeJS.Timeout | undefined;

  constructor(list: () => Promise<{ notebookId: string; busy: boolean }[]>, logger: Logger) {
    this.#list = list;
    this.#changed = new Listeners((error) => logger.error('A listener of running notebooks failed.', error));
  }

  has(notebookId: string): boolean {
    return this.#running.has(notebookId);
  }

  subscribe(listener: () => void): Disposer {
    return this.#changed.add(listener);
  }

  /** From now on, until `stop`. */
  readonly follow = (): void => {
    if (this.#timer) return;
    // `unref` lets the process exit although the timer runs; the first look doesn't wait for it.
    this.#timer = setInterval(() => void this.#look(), LOOK_AGAIN_MS).unref();
    void this.#look();
  };

  readonly stop = (): void => {
    clearInterval(this.#timer);
    this.#timer = undefined;
  };

  async #look(): Promise<void> {
    // A listing that fails counts as none busy until a later look succeeds.
    const notebooks = await this.#list().catch(() => []);
    const running = new Set(notebooks.filter(({ busy }) => busy).map(({ notebookId }) => notebookId));
    const isSame = running.size === this.#running.size && [...running].every((id) => this.#running.has(id));
    // Replaced before the notice, so a listener that asks `has` gets the new answer.
    this.#running = running;
    if (!isSame) this.#changed.notify();
  }
}
