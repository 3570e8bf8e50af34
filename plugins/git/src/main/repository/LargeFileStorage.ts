/*
 * Refuses a directory whose repository uses Git LFS while `git lfs version` does not succeed.
 * Signs of use are looked up on every call, and only where there are some does the probe matter.
 * Its result is shared across directories.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { GitClient } from '@vorn/git-client';
import { KernelError } from '@vorn/kernel';
import { readText } from '@vorn/kernel/files';

interface LargeFileStorageOptions {
  client: GitClient;
  now: () => number;
  lfsReprobeTtl: number;
}

interface Probe {
  startedAt: number;
  available: Promise<boolean>;
  /** Known once the probe has ended. */
  isAvailable?: boolean;
}

/** Git LFS, which some repositories need: without it git cannot fill their worktrees. */
export class LargeFileStorage {
  readonly #options: LargeFileStorageOptions;
  #lastProbe?: Probe;

  constructor(options: LargeFileStorageOptions) {
    this.#options = options;
  }

  async assertUsable(directory: string, topFolder: string): Promise<void> {
    if (!(await this.#isUsedIn(directory, topFolder)) || (await this.#isInstalled())) return;
    throw new KernelError(
      'BUSINESS',
      'This repository uses Git LFS, but git-lfs was not found. Install Git LFS to create worktrees here.',
    );
  }

  async #isUsedIn(directory: string, topFolder: string): Promise<boolean> {
    const commonDir = await this.#options.client.gitCommonDir({ cwd: directory });
    const attributes = await Promise.all([
      readText(join(topFolder, '.gitattributes')),
      readText(join(commonDir, 'info', 'attributes')),
    ]);
    // Attributes in deeper folders are not read; the `lfs` folder can still give such a repository
    // away.
    return attributes.some((text) => text.includes('filter=lfs')) || existsSync(join(commonDir, 'lfs'));
  }

  /** Looks again after a while when it was missing: the person may have installed it. */
  #isInstalled(): Promise<boolean> {
    const { client, now, lfsReprobeTtl } = this.#options;
    const last = this.#lastProbe;
    // Success is kept for good. Otherwise, with a limit of 300,000, a probe begun at 0 still
    // answers at 299,999 and is replaced at 300,000.
    if (last && (last.isAvailable || now() - last.startedAt < lfsReprobeTtl)) return last.available;
    // A rejected call counts as missing, so `available` itself never rejects.
    const available = client.exec(['lfs', 'version'], 'lfsVersion', { successExitCodes: new Set([0, 1]) }).then(
      ({ exitCode }) => exitCode === 0,
      () => false,
    );
    const probe: Probe = { startedAt: now(), available };
    // Stored before anything is awaited, so that calls arriving meanwhile join this probe.
    this.#lastProbe = probe;
    void available.then((isAvailable) => (probe.isAvailable = isAvailable));
    return available;
  }
}
