import type { Disposer } from '@vorn/kernel';
import { TaskLimit } from './TaskLimit';

const ACTIVE_MS = 15_000;
const ALL_MS = 120_000;
/** Many sessions have many folders. Those that nobody looks at wait until the program has started. */
const CALM_MS = 10_000;
const LOADS_AT_ONCE = 3;
const FAILURES_BEFORE_LONG_PAUSE = 5;
const LONG_PAUSE_MS = 900_000;
/** GitHub takes a while to show a change. */
const SETTLE_MS = [2000, 8000];

export interface PullRequestTarget {
  directory: string;
  /** A window that can be seen shows it. */
  active: boolean;
  /** A session that is not archived uses it. */
  live: boolean;
}

/** `unavailable`: GitHub cannot be asked, which is no failure of the folder. */
export type LoadResult = 'unavailable' | 'loaded';

interface SchedulerOptions {
  getTargets: () => readonly PullRequestTarget[];
  /** Looks up the pull request of one folder. */
  load: (directory: string) => Promise<LoadResult>;
  /** The same for many; the answer holds those that could be looked up together. */
  loadMany: (directories: readonly string[]) => Promise<ReadonlyMap<string, LoadResult>>;
  isVisible: () => boolean;
  shouldPollInBackground: () => boolean;
}

/** After how long a folder is looked up again that failed so many times in a row. */
const pauseAfter = (failures: number) =>
  failures >= FAILURES_BEFORE_LONG_PAUSE ? LONG_PAUSE_MS : Math.min(ACTIVE_MS * 2 ** failures, ALL_MS);

/** Decides when the pull request of each folder is looked up. */
export class PullRequestScheduler {
  readonly #options: SchedulerOptions;
  readonly #limit = new TaskLimit(LOADS_AT_ONCE);
  readonly #failures = new Map<string, { count: number; retryAt: number }>();
  readonly #inFlight = new Map<string, Promise<void>>();
  /** Folders that are looked up once more when the present look-up has ended. */
  readonly #again = new Set<string>();
  readonly #timers = new Set<NodeJS.Timeout>();
  #known = new Set<string>();
  #isRunning = false;

  constructor(options: SchedulerOptions) {
    this.#options = options;
  }

  get isRunning(): boolean {
    return this.#isRunning;
  }

  start(): Disposer {
    this.#isRunning = true;
    this.#known = new Set(this.#options.getTargets().map(({ directory }) => directory));
    void this.#refreshActive();
    const timers = [
      setTimeout(() => void this.refreshAll(), CALM_MS),
      setInterval(() => void this.#refreshActive(), ACTIVE_MS),
      setInterval(() => void this.refreshAll(), ALL_MS),
    ];
    for (const timer of timers) this.#timers.add(timer.unref());
    return () => this.stop();
  }

  stop(): void {
    this.#isRunning = false;
    for (const timer of this.#timers) clearTimeout(timer);
    this.#timers.clear();
    this.#again.clear();
  }

  /** Takes the folders that there are now. New ones are looked up at once. */
  async syncTargets(targets: readonly PullRequestTarget[]): Promise<void> {
    if (targets.length === 0) return;
    const added = targets.filter(({ directory }) => !this.#known.has(directory));
    this.#known = new Set(targets.map(({ directory }) => directory));
    await this.#loadAll(this.#wanted(added));
  }

  async refreshAll(): Promise<void> {
    await this.#loadAll(this.#wanted(this.#options.getTargets()));
  }

  /** Looks a folder up now, and with `settle` again a little later. */
  request(directory: string, settle = false): void {
    void this.#refresh(directory);
    for (const delay of settle ? SETTLE_MS : []) {
      const timer = setTimeout(() => {
        this.#timers.delete(timer);
        void this.#refresh(directory);
      }, delay);
      this.#timers.add(timer.unref());
    }
  }

  /** Without the pause after failures. */
  async #refresh(directory: string): Promise<void> {
    if (!this.#isTarget(directory)) return;
    this.#failures.delete(directory);
    if (this.#inFlight.has(directory)) this.#again.add(directory);
    else await this.#track(directory, this.#loadOne(directory));
  }

  async #refreshActive(): Promise<void> {
    if (!this.#isRunning || !this.#options.isVisible()) return;
    await this.#loadAll(this.#options.getTargets().filter(({ active }) => active));
  }

  /** Of these folders those that anybody waits for. */
  #wanted(targets: readonly PullRequestTarget[]): readonly PullRequestTarget[] {
    if (!this.#isRunning) return [];
    if (this.#options.isVisible()) return targets;
    return this.#options.shouldPollInBackground() ? targets.filter(({ live }) => live) : [];
  }

  #isTarget(directory: string): boolean {
    return this.#options.getTargets().some((target) => target.directory === directory);
  }

  #isPaused(directory: string): boolean {
    return (this.#failures.get(directory)?.retryAt ?? 0) > Date.now();
  }

  async #loadAll(targets: readonly PullRequestTarget[]): Promise<void> {
    const directories = [...new Set(targets.map(({ directory }) => directory))];
    const waiting = directories.flatMap((directory) => this.#inFlight.get(directory) ?? []);
    const free = directories.filter((directory) => !this.#inFlight.has(directory) && !this.#isPaused(directory));
    if (free.length > 0) {
      const batch = this.#limit.run(async () =>
        this.#isRunning ? this.#options.loadMany(free).catch(() => new Map<string, LoadResult>()) : new Map(),
      );
      waiting.push(
        ...free.map((directory) =>
          this.#track(
            directory,
            batch.then((results) => {
              const result = results.get(directory);
              if (result === undefined) return this.#loadOne(directory);
              if (result !== 'unavailable') this.#failures.delete(directory);
              return undefined;
            }),
          ),
        ),
      );
    }
    await Promise.all(waiting);
  }

  /** The folder counts as being looked up until the work ends. */
  #track(directory: string, work: Promise<void>): Promise<void> {
    const tracked = work.finally(() => {
      if (this.#inFlight.get(directory) === tracked) this.#inFlight.delete(directory);
      if (this.#again.delete(directory) && this.#isRunning) void this.#refresh(directory);
    });
    this.#inFlight.set(directory, tracked);
    return tracked;
  }

  #loadOne(directory: string): Promise<void> {
    return this.#limit.run(async () => {
      if (!this.#isRunning) return;
      try {
        if ((await this.#options.load(directory)) !== 'unavailable') this.#failures.delete(directory);
      } catch {
        // Asked again after a pause that grows.
        const count = (this.#failures.get(directory)?.count ?? 0) + 1;
        this.#failures.set(directory, { count, retryAt: Date.now() + pauseAfter(count) });
      }
    });
  }
}
