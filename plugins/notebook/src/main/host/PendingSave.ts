import type { NotebookSaveResult } from '../../contracts';

const CONFIRMATION_MS = 30_000;

/** A save that a page was asked for, and whoever waits for how it ends. */
export class PendingSave {
  #waiting: { result: Promise<NotebookSaveResult>; resolve: (result: NotebookSaveResult) => void } | undefined;
  #timer: NodeJS.Timeout | undefined;

  /** Joins the save that runs already, or begins one with `ask`. */
  request(ask: () => void): Promise<NotebookSaveResult> {
    if (this.#waiting) return this.#waiting.result;
    const { promise, resolve } = withResolvers<NotebookSaveResult>();
    this.#waiting = { result: promise, resolve };
    this.expectConfirmation();
    ask();
    return promise;
  }

  expectConfirmation(): void {
    if (!this.#waiting || this.#timer) return;
    this.#timer = setTimeout(
      () => this.settle({ outcome: 'failed', reason: 'The notebook did not confirm the save completed.' }),
      CONFIRMATION_MS,
    ).unref();
  }

  /** A person may think as long as they like about the name of a file. */
  rest(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }

  settle(result: NotebookSaveResult): void {
    this.rest();
    this.#waiting?.resolve(result);
    this.#waiting = undefined;
  }
}

/** `Promise.withResolvers` is not in Node.js 20. */
function withResolvers<Value>() {
  let resolve!: (value: Value) => void;
  const promise = new Promise<Value>((settle) => (resolve = settle));
  return { promise, resolve };
}
