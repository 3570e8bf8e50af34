/*
 * Keeps environment files on the disk under random handles, each in a folder of its own, with
 * their digests in memory. `stage` writes a file, `resolve` claims and checks it, and `release`
 * deletes it. The first two begin with a `sweep` of what has expired. Handles do not outlast the
 * process, so folders left by an earlier one are judged by their age alone.
 */
import { createHash, randomUUID } from 'node:crypto';
import { mkdir, readdir, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { KernelError } from '@vorn/kernel';
import { readFileCapped } from './readFileCapped';

export const MAX_ENVIRONMENT_FILE_BYTES = 1024 ** 2;

const LIFETIME_MS = 30 * 60 * 1000;
const MAX_ENTRIES = 32;

export interface StagedFile {
  handle: string;
  stagedPath: string;
  digest: string;
  createdAt: number;
}

interface StagingOptions {
  lifetimeMs?: number;
  maxEntries?: number;
  now?: () => number;
}

const digestOf = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');
/** What cannot be removed now is swept away later. */
const remove = (path: string) => rm(path, { recursive: true, force: true }).catch(() => {});
const refusal = (sentence: string) => new KernelError('VALIDATION', sentence);
const notFound = () => refusal('Staged file not found — re-select the file.');

/** Holds copies of environment files, so that what is created is what the person has reviewed. */
export class ImportStaging {
  readonly #folder: string;
  readonly #lifetimeMs: number;
  readonly #maxEntries: number;
  readonly #now: () => number;
  /** The oldest first. */
  readonly #files = new Map<string, StagedFile>();
  /** Those from which an environment is being created. */
  readonly #importing = new Set<string>();

  constructor(
    root: string,
    { lifetimeMs = LIFETIME_MS, maxEntries = MAX_ENTRIES, now = Date.now }: StagingOptions = {},
  ) {
    this.#folder = join(root, 'import-staging');
    this.#lifetimeMs = lifetimeMs;
    this.#maxEntries = maxEntries;
    this.#now = now;
  }

  async stage(bytes: Uint8Array): Promise<StagedFile> {
    await this.sweep();
    // A Map is walked in the order of insertion and allows deleting on the way. With 32 of 32
    // held, one goes and the loop ends. When all are being imported none goes, and the map grows
    // past its limit.
    for (const handle of this.#files.keys()) {
      if (this.#files.size < this.#maxEntries) break;
      if (!this.#importing.has(handle)) await this.#drop(handle);
    }
    const handle = randomUUID();
    const stagedPath = join(this.#folder, handle, 'env.yml');
    await mkdir(join(this.#folder, handle), { recursive: true, mode: 0o700 });
    await writeFile(stagedPath, bytes, { mode: 0o600 });
    const staged = { handle, stagedPath, digest: digestOf(bytes), createdAt: this.#now() };
    // Noted only once written, so a failed write gives out no handle, and `sweep` later clears its
    // folder.
    this.#files.set(handle, staged);
    return staged;
  }

  /** Answers the file when it is still what was staged. It is kept until `release`. */
  async resolve(handle: string): Promise<StagedFile> {
    await this.sweep();
    const staged = this.#files.get(handle);
    if (!staged) throw notFound();
    // Thrown outside the `try`, whose `catch` releases the handle and would delete the file under
    // the import that holds it.
    if (this.#importing.has(handle)) throw refusal('This file is already being imported.');
    // Nothing is awaited between the check and this claim, so two calls at once cannot both pass.
    this.#importing.add(handle);
    try {
      const bytes = await readFileCapped(staged.stagedPath, MAX_ENVIRONMENT_FILE_BYTES).catch(() => {
        throw notFound();
      });
      if (digestOf(bytes) !== staged.digest) {
        throw refusal('Staged file failed an integrity check — re-select the file.');
      }
      return staged;
    } catch (error) {
      await this.release(handle);
      throw error;
    }
  }

  async release(handle: string): Promise<void> {
    this.#importing.delete(handle);
    await this.#drop(handle);
  }

  /** Deletes what has expired, also what an earlier run of the program left. */
  async sweep(): Promise<void> {
    // An age equal to the lifetime has expired: with 30 minutes, a file staged at 10:00 is gone in
    // a sweep at 10:30.
    const cutOff = this.#now() - this.#lifetimeMs;
    for (const { handle, createdAt } of this.#files.values()) {
      if (createdAt <= cutOff && !this.#importing.has(handle)) await this.#drop(handle);
    }
    for (const name of await readdir(this.#folder).catch(() => [])) {
      // A folder not in the map may also belong to a `stage` that is still writing. Its recent
      // change time keeps it from being removed below.
      if (this.#files.has(name)) continue;
      const path = join(this.#folder, name);
      const changed = await stat(path).catch(() => undefined);
      if (changed && changed.mtimeMs <= cutOff) await remove(path);
    }
  }

  async dispose(): Promise<void> {
    this.#files.clear();
    this.#importing.clear();
    await remove(this.#folder);
  }

  async #drop(handle: string): Promise<void> {
    // Forgotten first, so the handle is dead even if the removal fails. `sweep` then finds the
    // folder as an unknown one.
    this.#files.delete(handle);
    await remove(join(this.#folder, handle));
  }
}
