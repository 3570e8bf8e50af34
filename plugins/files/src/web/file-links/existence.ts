/*
 * Gathers single questions about whether a file exists and passes them on in batches, one or more
 * for each workspace folder. The first question queues a microtask, which takes over the whole
 * waiting map. Every caller's promise then settles from the answers for its folder.
 */
import type { WorkspaceFileInput } from '../../contracts';

/** The most paths that one call takes. */
const CHUNK = 512;

type Ask = (input: { workspaceDirectory: string; relativePaths: string[] }) => Promise<{ paths: string[] }>;

interface Waiter {
  resolve: (exists: boolean) => void;
  reject: (error: unknown) => void;
}

/** Asks for all the files that a reply names together, and for each of them once. */
export class FileExistenceBatcher {
  readonly #ask: Ask;
  #waiting = new Map<string, Map<string, Waiter[]>>();

  constructor(ask: Ask) {
    this.#ask = ask;
  }

  exists({ workspaceDirectory, relativePath }: WorkspaceFileInput): Promise<boolean> {
    // An empty map means that no flush is queued yet. The promise below fills the map at once,
    // before the microtask can run.
    if (this.#waiting.size === 0) queueMicrotask(() => this.#flush());
    return new Promise((resolve, reject) => {
      const paths = this.#waiting.get(workspaceDirectory) ?? new Map<string, Waiter[]>();
      this.#waiting.set(workspaceDirectory, paths);
      paths.set(relativePath, [...(paths.get(relativePath) ?? []), { resolve, reject }]);
    });
  }

  #flush(): void {
    const waiting = this.#waiting;
    // The map is replaced before any call goes out, so questions that come meanwhile queue a flush
    // of their own.
    this.#waiting = new Map();
    for (const [workspaceDirectory, paths] of waiting) void this.#askFor(workspaceDirectory, paths);
  }

  async #askFor(workspaceDirectory: string, waiters: ReadonlyMap<string, Waiter[]>): Promise<void> {
    const paths = [...waiters.keys()];
    const chunks = Array.from({ length: Math.ceil(paths.length / CHUNK) }, (_none, index) =>
      paths.slice(index * CHUNK, (index + 1) * CHUNK),
    );
    try {
      const answers = await Promise.all(
        chunks.map((relativePaths) => this.#ask({ workspaceDirectory, relativePaths })),
      );
      const existing = new Set(answers.flatMap((answer) => answer.paths));
      for (const [path, all] of waiters) for (const { resolve } of all) resolve(existing.has(path));
    } catch (error) {
      // One failed chunk rejects all waiters of the folder, also those whose own chunk was
      // answered.
      for (const all of waiters.values()) for (const { reject } of all) reject(error);
    }
  }
}
