import { mkdir, rm } from 'node:fs/promises';
import type { GitClient, WorkingDirectoryPatch } from '@vorn/git-client';

/** A program that was killed has left its patches behind, and they hold source code. */
async function emptyFolder(path: string): Promise<string | undefined> {
  try {
    await rm(path, { recursive: true, force: true });
    await mkdir(path, { recursive: true, mode: 0o700 });
    return path;
  } catch {
    return undefined;
  }
}

/** What has changed in working trees, as files that are there until they have been read. */
export class WorkingTreePatches {
  readonly #client: GitClient;
  readonly #folder: Promise<string | undefined>;
  readonly #patches = new Map<string, WorkingDirectoryPatch>();
  /** Those that git has not begun to hand out. */
  readonly #unfinished = new Set<Promise<unknown>>();
  readonly #disposal = new AbortController();

  constructor(client: GitClient, folder: string | undefined) {
    this.#client = client;
    this.#folder = folder === undefined ? Promise.resolve(undefined) : emptyFolder(folder);
  }

  async create(cwd: string, unlimited: boolean): Promise<WorkingDirectoryPatch | null> {
    const tempDir = await this.#folder;
    const { signal } = this.#disposal;
    signal.throwIfAborted();
    const limit = unlimited && { maxBytes: Infinity };
    const making = this.#client.createWorkingDirectoryPatch({ cwd, signal, ...limit, ...(tempDir && { tempDir }) });
    this.#unfinished.add(making);
    try {
      const patch = await making;
      if (patch) this.#patches.set(patch.patchPath, patch);
      return patch;
    } finally {
      this.#unfinished.delete(making);
    }
  }

  async release(patchPath: string): Promise<void> {
    await rm(patchPath, { force: true });
    this.#patches.delete(patchPath);
  }

  async dispose(): Promise<void> {
    this.#disposal.abort();
    await Promise.allSettled(this.#unfinished);
    const patches = [...this.#patches.values()];
    await Promise.allSettled(patches.map(({ written }) => written));
    await Promise.allSettled(patches.map(({ patchPath }) => this.release(patchPath)));
  }
}
