type Job<Value> = (signal: AbortSignal) => Promise<Value>;

/** Runs one job at a time. Of those that come meanwhile only the latest waits, and answers for all of them. */
export class Throttler<Value = void> {
  readonly #abort = new AbortController();
  #running: Promise<unknown> | undefined;
  #waiting: { job: Job<Value>; result: Promise<Value | undefined> } | undefined;

  /** Answers nothing when the job was given up before its turn. */
  async queue(job: Job<Value>): Promise<Value | undefined> {
    if (this.#abort.signal.aborted) throw new Error('Throttler is disposed');
    if (this.#waiting) this.#waiting.job = job;
    else if (!this.#running) return this.#run(job);
    else {
      const runWaiting = () => {
        const next = this.#waiting;
        this.#waiting = undefined;
        return next && !this.#abort.signal.aborted ? this.#run(next.job) : undefined;
      };
      this.#waiting = { job, result: this.#running.then(runWaiting, runWaiting) };
    }
    return this.#waiting.result;
  }

  /** Ends the running job through its signal, and gives up the waiting one. */
  dispose(): void {
    this.#abort.abort();
  }

  #run(job: Job<Value>): Promise<Value> {
    const run = (async () => job(this.#abort.signal))();
    const running = run.finally(() => {
      if (this.#running === running) this.#running = undefined;
    });
    this.#running = running;
    return running;
  }
}
