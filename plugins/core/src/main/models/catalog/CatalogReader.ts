import type { Catalog } from './deriveCatalog';

const EMPTY_LISTS_RETRIED = 5;

interface CatalogReaderOptions {
  /**
   * Reads what the server has now. Null when there is nothing to read from, which an unforced reading accepts: it never
   * starts the server.
   */
  read: (forced: boolean) => Promise<{ catalog: Catalog; isEmptyList: boolean } | null>;
  /** Called before each reading; answers what stores its result. */
  begin: () => (catalog: Catalog) => void;
  emptyListRetryMs: number;
  onRetryFailed: (error: unknown) => void;
}

/**
 * Reads the providers, one reading at a time. Whoever asks while one runs gets the result of a later one, so that no
 * answer is older than the question.
 */
export class CatalogReader {
  readonly #options: CatalogReaderOptions;
  #running: Promise<void> | undefined;
  #next: { forced: boolean } | undefined;
  #emptyLists = 0;
  #retryTimer: NodeJS.Timeout | undefined;
  #disposed = false;

  constructor(options: CatalogReaderOptions) {
    this.#options = options;
  }

  request(forced: boolean): Promise<void> {
    if (this.#disposed) return Promise.resolve();
    this.#next = { forced: forced || (this.#next?.forced ?? false) };
    return (this.#running ??= this.#run());
  }

  dispose(): void {
    this.#disposed = true;
    this.#next = undefined;
    clearTimeout(this.#retryTimer);
  }

  async #run(): Promise<void> {
    let failure: { error: unknown } | undefined;
    while (this.#next) {
      const { forced } = this.#next;
      this.#next = undefined;
      failure = await this.#pass(forced).then(
        () => undefined,
        (error: unknown) => ({ error }),
      );
    }
    // At once, not when the promise has settled: a request in between would be forgotten.
    this.#running = undefined;
    if (failure) throw failure.error ?? new Error('The AI providers could not be read.');
  }

  async #pass(forced: boolean): Promise<void> {
    const store = this.#options.begin();
    const result = await this.#options.read(forced);
    if (!result || this.#disposed) return;
    // An agent that has just started may not know its providers yet.
    if (result.isEmptyList && this.#emptyLists < EMPTY_LISTS_RETRIED) {
      this.#emptyLists += 1;
      this.#retryLater();
      return;
    }
    this.#emptyLists = 0;
    store(result.catalog);
  }

  #retryLater(): void {
    clearTimeout(this.#retryTimer);
    this.#retryTimer = setTimeout(
      () => void this.request(false).catch(this.#options.onRetryFailed),
      this.#options.emptyListRetryMs,
    );
  }
}
