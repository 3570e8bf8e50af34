import { type Logger, messageOf } from '@vorn/kernel';
import type { FileChange, FileChangeBatch, WatchedFolder } from '../../contracts';
import { isWatchResourceExhausted, type Subscription, type TreeCallback } from './watchTree';

export interface WorkspaceWatcherOptions {
  subscribe: (folder: string, callback: TreeCallback, isWanted: () => boolean) => Promise<Subscription>;
  realPath: (path: string) => Promise<string>;
  logger: Pick<Logger, 'warn' | 'error'>;
  onChanges: (batch: FileChangeBatch) => void;
  onStatus: (folders: WatchedFolder[]) => void;
  retryDelayMs?: number;
  maxRetries?: number;
}

interface Entry {
  state: WatchedFolder['state'];
  /** How often it has been started again in a row. */
  retryCount: number;
  activeSince?: number;
  retryTimer?: NodeJS.Timeout;
  /** Tells the callbacks of an earlier attempt from those of this one. */
  generation: number;
  subscription?: Subscription;
  /** Where the folder's link leads, when it is one. */
  realRoot?: string;
}

/** What has watched for so long has recovered. A computer that sleeps interrupts the watching each time it wakes. */
const RECOVERED_AFTER_MS = 10_000;

/** Keeps watching a set of folders: starts again what fails, and says how each of them stands. */
export class WorkspaceWatcher {
  readonly #options: WorkspaceWatcherOptions;
  readonly #entries = new Map<string, Entry>();
  readonly #pending = new Set<Promise<unknown>>();
  #isDisposed = false;

  constructor(options: WorkspaceWatcherOptions) {
    this.#options = options;
  }

  /** Watches these folders and no others. One that had failed gets a new chance. */
  reconcile(folders: ReadonlySet<string>): void {
    if (this.#isDisposed) return;
    for (const [path, entry] of this.#entries) {
      if (folders.has(path)) continue;
      this.#entries.delete(path);
      this.#stop(path, entry);
    }
    for (const path of folders) {
      const entry = this.#entries.get(path);
      if (entry && entry.state !== 'failed') continue;
      const fresh: Entry = {
        state: 'starting',
        retryCount: 0,
        generation: entry?.generation ?? 0,
      };
      this.#entries.set(path, fresh);
      this.#start(path, fresh);
    }
    this.#tellStatus();
  }

  /** Something may have changed also in the folders that cannot be watched. */
  tellOfUnwatched(): void {
    for (const [path, { state }] of this.#entries) if (state === 'failed') this.#tellOfAnything(path);
  }

  async dispose(): Promise<void> {
    this.#isDisposed = true;
    for (const [path, entry] of this.#entries) this.#stop(path, entry);
    this.#entries.clear();
    while (this.#pending.size > 0) await Promise.allSettled(this.#pending);
  }

  #tellStatus(): void {
    this.#options.onStatus(Array.from(this.#entries, ([path, { state }]) => ({ path, state })));
  }

  #tellOfAnything(path: string): void {
    this.#options.onChanges({ root: path, changes: [{ path, type: 'create' }] });
  }

  #track(work: Promise<unknown>): void {
    this.#pending.add(work);
    void work.finally(() => this.#pending.delete(work));
  }

  #stop(path: string, entry: Entry): void {
    entry.generation++;
    clearTimeout(entry.retryTimer);
    if (entry.subscription) this.#unsubscribe(path, entry.subscription);
    entry.subscription = undefined;
  }

  #unsubscribe(path: string, subscription: Subscription): void {
    this.#track(
      subscription.unsubscribe().catch((error: unknown) => {
        this.#options.logger.warn(`Unsubscribing the watcher for ${path} failed: ${messageOf(error)}`);
      }),
    );
  }

  #start(path: string, entry: Entry): void {
    this.#stop(path, entry);
    entry.state = 'starting';
    this.#track(this.#subscribe(path, entry, entry.generation));
  }

  async #subscribe(path: string, entry: Entry, generation: number): Promise<void> {
    const { subscribe, realPath } = this.#options;
    const isCurrent = () => entry.generation === generation;
    const real = await realPath(path).catch(() => path);
    if (!isCurrent()) return;
    entry.realRoot = real === path ? undefined : real;
    try {
      // The system does not watch through a link.
      const receive: TreeCallback = (error, events) => {
        if (isCurrent()) this.#receive(path, entry, error, events);
      };
      const subscription = await subscribe(real, receive, isCurrent);
      if (!isCurrent()) return this.#unsubscribe(path, subscription);
      entry.subscription = subscription;
      entry.state = 'active';
      entry.activeSince = Date.now();
      this.#tellStatus();
      // Nobody knows what has changed in it before. To look through a large one first takes a while.
      this.#tellOfAnything(path);
    } catch (error) {
      if (isCurrent()) this.#fail(path, entry, error);
    }
  }

  #receive(path: string, entry: Entry, error: Error | null, events: readonly FileChange[]): void {
    if (error) return this.#fail(path, entry, error);
    const changes = events.map(({ path: changed, type }) => ({
      path: mapRealRoot(normalizePath(changed), entry.realRoot, path),
      type,
    }));
    this.#options.onChanges({ root: path, changes });
    // What comes in its place, or back, is watched anew.
    const isGone = changes.some((change) => change.type === 'delete' && change.path === path);
    if (isGone) this.#fail(path, entry, new Error('the folder is gone'));
  }

  #fail(path: string, entry: Entry, error: unknown): void {
    const { logger, retryDelayMs = 5000, maxRetries = 5 } = this.#options;
    this.#stop(path, entry);
    if (Date.now() - (entry.activeSince ?? Infinity) >= RECOVERED_AFTER_MS) entry.retryCount = 0;
    entry.activeSince = undefined;
    if (isWatchResourceExhausted(error)) {
      entry.state = 'failed';
      logger.error(
        `Watcher for ${path} failed: the host has run out of watch resources (inotify limit or open files). ` +
          'On Linux, raise fs.inotify.max_user_watches; on macOS, close apps holding open files.',
      );
    } else if (entry.retryCount >= maxRetries) {
      entry.state = 'failed';
      logger.error(`Watcher for ${path} failed after ${maxRetries} retries. ${failureHint(path)}`);
    } else {
      entry.retryCount++;
      entry.state = 'retrying';
      logger.warn(
        `Watch failed for ${path} (${messageOf(error)}); retrying in ${retryDelayMs}ms ` +
          `(attempt ${entry.retryCount} of ${maxRetries}).`,
      );
      entry.retryTimer = setTimeout(() => {
        this.#start(path, entry);
        this.#tellStatus();
      }, retryDelayMs);
    }
    this.#tellStatus();
  }
}

function failureHint(path: string): string {
  return /^\\\\wsl(?:\.localhost|\$)\\/i.test(path)
    ? 'WSL folders do not support Windows file-change notifications, so changes in this folder will not be detected automatically.'
    : 'The directory may have been deleted or is on a filesystem without native file events (network mounts); use a local directory.';
}

function normalizePath(path: string): string {
  if (process.platform === 'win32') return path.replace(/^([a-z]:)\\+$/i, '$1\\');
  return process.platform === 'darwin' ? path.normalize('NFC') : path;
}

/** People know a folder by the path they gave, not by where its link leads. */
function mapRealRoot(path: string, realRoot: string | undefined, root: string): string {
  if (!realRoot || path === realRoot) return realRoot ? root : path;
  const separator = realRoot.includes('\\') ? '\\' : '/';
  return path.startsWith(realRoot + separator) ? root + path.slice(realRoot.length) : path;
}
