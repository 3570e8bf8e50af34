import { AUTO_ANSWER_REVEAL_MS } from '@vorn/plugin-work-sessions/contracts';

/** Windows hear of the answer a little later than this process. */
const RELEASE_AFTER_ANSWER_MS = 1000;

/** Permission requests that stay out of sight while they are answered for the person. */
export class HeldRequests {
  readonly #timers = new Map<string, NodeJS.Timeout>();
  readonly #publish: (ids: string[]) => void;

  constructor(publish: (ids: string[]) => void) {
    this.#publish = publish;
  }

  hold(id: string): void {
    if (this.#timers.has(id)) return;
    this.#releaseIn(id, AUTO_ANSWER_REVEAL_MS);
    this.#publish([...this.#timers.keys()]);
  }

  resolved(id: string): void {
    if (!this.#timers.has(id)) return;
    clearTimeout(this.#timers.get(id));
    this.#releaseIn(id, RELEASE_AFTER_ANSWER_MS);
  }

  release(id: string): void {
    if (!this.#timers.has(id)) return;
    clearTimeout(this.#timers.get(id));
    this.#timers.delete(id);
    this.#publish([...this.#timers.keys()]);
  }

  releaseAll(): void {
    if (this.#timers.size === 0) return;
    this.dispose();
    this.#publish([]);
  }

  dispose(): void {
    for (const timer of this.#timers.values()) clearTimeout(timer);
    this.#timers.clear();
  }

  #releaseIn(id: string, delay: number): void {
    this.#timers.set(
      id,
      setTimeout(() => this.release(id), delay),
    );
  }
}
