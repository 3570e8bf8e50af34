/*
 * Runs changes to conda one at a time and answers reads from a short-lived cache beside them.
 * enqueue records a job and puts it in line, #run takes it through its states, and cancel can end
 * it while it waits or runs. Both work on the same job state, so whichever ends the job first
 * decides its outcome. A change that has run, well or badly, drops the cached reads, as they may
 * no longer be true.
 */
import { createQueue, type Logger, messageOf } from '@vorn/kernel';
import { type CondaJobError, type CondaJobKind, type CondaJobProgress, parseEnvironmentError } from '../../contracts';
import { cancelledError } from '../condaError';
import { ReadCache } from './ReadCache';

const PROVIDER = 'conda';
const READ_LIFETIME_MS = 5000;

interface Job {
  readonly jobId: string;
  readonly kind: CondaJobKind;
  readonly controller: AbortController;
  state: 'queued' | 'running' | 'succeeded' | 'failed' | 'cancelled';
}

type JobWork<Result> = (signal: AbortSignal) => Promise<Result>;

interface QueueOptions {
  emit: (progress: CondaJobProgress) => void;
  logger: Pick<Logger, 'warn'>;
  now?: () => number;
}

/** Runs changes one after another, and reads beside them. */
export class JobQueue {
  readonly #options: QueueOptions;
  /** Those that wait or run. */
  readonly #jobs = new Map<string, Job>();
  readonly #reads: ReadCache;
  readonly #inTurn = createQueue();
  #count = 0;
  #isDisposed = false;

  constructor(options: QueueOptions) {
    this.#options = options;
    this.#reads = new ReadCache(options.now ?? Date.now);
  }

  /** The result comes when the job has ended. */
  enqueue<Result>(kind: CondaJobKind, work: JobWork<Result>): { jobId: string; result: Promise<Result> } {
    this.#requireAlive();
    const job: Job = {
      jobId: `${PROVIDER}-${++this.#count}`,
      kind,
      controller: new AbortController(),
      state: 'queued',
    };
    this.#jobs.set(job.jobId, job);
    this.#emit(job, { status: 'queued' });
    const ended = this.#inTurn(() => this.#run(job, work));
    // A job cancelled while it waits rejects at once through the second promise. Its turn still
    // comes later, and #run then throws without calling the work.
    return { jobId: job.jobId, result: Promise.race([ended, this.#cancelledInQueue(job)]) };
  }

  read<Value>(name: string, args: unknown, run: () => Promise<Value>, lifetimeMs = READ_LIFETIME_MS): Promise<Value> {
    this.#requireAlive();
    // Name and arguments together form the key, such as ["envs.list",null]; the order of
    // properties in args makes a difference.
    return this.#reads.read(JSON.stringify([name, args]), lifetimeMs, run);
  }

  /** Answers whether there was such a job to cancel. */
  cancel(jobId: string): boolean {
    const job = this.#jobs.get(jobId);
    // A running job that was cancelled stays in the map until its work ends, so a second cancel
    // finds it and still answers false.
    if (job?.state !== 'queued' && job?.state !== 'running') return false;
    const wasQueued = job.state === 'queued';
    job.state = 'cancelled';
    // This has to come before the abort, whose listener in #cancelledInQueue takes a missing entry
    // to mean that the job never ran.
    if (wasQueued) this.#jobs.delete(jobId);
    job.controller.abort();
    this.#emit(job, { status: 'cancelled' });
    return true;
  }

  cancelAll(): void {
    // The last first, so that none of them begins.
    for (const jobId of Array.from(this.#jobs.keys()).reverse()) this.cancel(jobId);
  }

  dispose(): void {
    this.#isDisposed = true;
    this.cancelAll();
    this.#reads.drop();
  }

  async #run<Result>(job: Job, work: JobWork<Result>): Promise<Result> {
    const isCancelled = () => job.state === 'cancelled';
    if (isCancelled()) throw cancelledError();
    job.state = 'running';
    this.#emit(job, { status: 'running' });
    try {
      // Also one that failed or was cancelled may have changed something.
      const result = await work(job.controller.signal).finally(() => this.#reads.drop());
      // Work may finish in spite of the abort. Its result is dropped then, because the cancelled
      // event is already out.
      if (isCancelled()) throw cancelledError();
      job.state = 'succeeded';
      this.#emit(job, { status: 'succeeded' });
      return result;
    } catch (error) {
      if (isCancelled()) throw cancelledError();
      job.state = 'failed';
      this.#emit(job, { status: 'failed', error: jobErrorOf(error) });
      throw error;
    } finally {
      this.#jobs.delete(job.jobId);
    }
  }

  /** Who waits for a job that never ran need not wait for those before it. */
  #cancelledInQueue(job: Job): Promise<never> {
    return new Promise((_, reject) => {
      const { signal } = job.controller;
      signal.addEventListener('abort', () => {
        if (!this.#jobs.has(job.jobId)) reject(cancelledError());
      });
    });
  }

  #emit({ jobId, kind }: Job, progress: Progress): void {
    try {
      // An error from the callback is held back here; in #run it would turn a job that succeeded
      // into a failed one.
      this.#options.emit({ jobId, provider: PROVIDER, kind, ...progress });
    } catch (error) {
      const { status } = progress;
      this.#options.logger.warn(`JobQueue: emit callback threw for ${jobId} (${status}): ${messageOf(error)}`);
    }
  }

  #requireAlive(): void {
    if (this.#isDisposed) throw new Error('JobQueue has been disposed.');
  }
}

type Progress =
  | { status: 'queued' | 'running' | 'succeeded' | 'cancelled' }
  | { status: 'failed'; error: CondaJobError };

function jobErrorOf(error: unknown): CondaJobError {
  const message = messageOf(error) || 'The operation failed.';
  // SOLVE_FAILED: No way. is split into that code and the message No way.; text that cannot be
  // parsed is kept whole under PROVIDER_NOT_READY.
  const { code = 'PROVIDER_NOT_READY', detail, policy } = parseEnvironmentError(message) ?? { detail: message };
  return { code, message: detail ?? code, ...(policy && { policy }) };
}
