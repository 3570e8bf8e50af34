import { mkdir, rm } from 'node:fs/promises';
import type { GitClient, WorkingDirectoryPatch } from '@vorn/git-client';
import { shareRuns } from '@vorn/kernel';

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
  /** By their paths, each with the number of those who still read it. */
  readonly #patches = new Map<string, { patch: WorkingDirectoryPatch; readers: number }>();
  /** Those that git has not begun to hand out. */
  readonly #unfinished = new Set<Promise<unknown>>();
  readonly #disposal = new AbortController();

  constructor(client: GitClient, folder: string | undefined) {
    this.#client = client;
    this.#folder = folder === undefined ? Promise.resolve(undefined) : emptyFolder(folder);
  }

  async create(cwd: string, unlimited: boolean): Promise<WorkingDirectoryPatch | null> {
    const patch = await this.#make({ cwd, unlimited });
    const kept = patch && this.#patches.get(patch.patchPath);
    if (kept) kept.readers++;
    return patch;
  }

  readonly #make = shareRuns(async ({ cwd, unlimited }: { cwd: string; unlimited: boolean }) => {
    const tempDir = await this.#folder;
    const { signal } = this.#disposal;
    signal.throwIfAborted();
    const limit = unlimited && { maxBytes: Infinity };
    const making = this.#client.createWorkingDirectoryPatch({ cwd, signal, ...limit, ...(tempDir && { tempDir }) });
    this.#unfinished.add(making);
    try {
      const patch = await making;
      if (patch) this.#patches.set(patch.patchPath, { patch, readers: 0 });
      return patch;
    } finally {
      this.#unfinished.delete(making);
    }
  });

  async release(patchPath: string): Promise<void> {
    const kept = this.#patches.get(patchPath);
    if (kept && --kept.readers > 0) return;
    await rm(patchPath, { force: true });
    this.#patches.delete(patchPath);
  }

  async dispose(): Promise<void> {
    this.#disposal.abort();
    await Promise.allSettled(this.#unfinished);
    const patches = [...this.#patches.values()].map(({ patch }) => patch);
    await Promise.allSettled(patches.map(({ written }) => written));
    await Promise.allSettled(patches.map(({ patchPath }) => rm(patchPath, { force: true })));
  }
}
