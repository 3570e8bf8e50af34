import { Throttler } from '../stream/Throttler';

const QUIET_MS = 1000;
const PAUSE_MS = 5000;

interface RefreshCycleOptions {
  refresh: () => Promise<void>;
  whenVisible: (signal: AbortSignal) => Promise<void>;
}

const pause = (milliseconds: number, signal: AbortSignal) =>
  new Promise<void>((resolve) => {
    const done = () => {
      clearTimeout(timer);
      signal.removeEventListener('abort', done);
      resolve();
    };
    const timer = setTimeout(done, milliseconds);
    signal.addEventListener('abort', done);
    if (signal.aborted) done();
  });

/** Refreshes after changes: once a second has passed without one, in view only, and then not again for five seconds. */
export class RefreshCycle {
  readonly #options: RefreshCycleOptions;
  readonly #throttler = new Throttler();
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isStale = false;

  constructor(options: RefreshCycleOptions) {
    this.#options = options;
  }

  changed(): void {
    this.#isStale = true;
    clearTimeout(this.#timer);
    // It is broken off with its view; what else fails, the queries tell.
    this.#timer = setTimeout(() => void this.#throttler.queue((signal) => this.#run(signal)).catch(() => {}), QUIET_MS);
  }

  /** What has changed so far needs no refresh. */
  forget(): void {
    clearTimeout(this.#timer);
    this.#isStale = false;
  }

  dispose(): void {
    this.forget();
    this.#throttler.dispose();
  }

  async #run(signal: AbortSignal): Promise<void> {
    await this.#options.whenVisible(signal);
    if (signal.aborted || !this.#isStale) return;
    this.#isStale = false;
    await this.#options.refresh();
    await pause(PAUSE_MS, signal);
  }
}
