import { lstat } from 'node:fs/promises';
import { join, relative } from 'node:path';
import type { GitClient } from '@vorn/git-client';
import { copyAround } from '@vorn/plugin-work-sessions/contracts';
import { mainRootOfCopy } from '../repository/pathIdentity';
import { pickFetchRemote, remoteFetchEnvironment } from '../shared/remoteFetch';
import { hasOwnFiles } from './ownFiles';

const FETCH_PAUSE_MS = 300_000;
const FETCH_LIMIT_MS = 20_000;
const limits = () => ({ successExitCodes: new Set([0, 1, 128]), signal: AbortSignal.timeout(FETCH_LIMIT_MS) });

/** Asks git whether a worktree can go without a loss. What cannot be answered counts as no. */
export class WorktreeInspector {
  readonly #client: GitClient;
  readonly #now: () => number;
  readonly #fetches = new Map<string, number>();

  constructor(client: GitClient, now: () => number) {
    this.#client = client;
    this.#now = now;
  }

  /** The commit of a worktree that has its branch checked out and holds nothing else; undefined for any other. */
  async cleanHead(directory: string, branch: string): Promise<string | undefined> {
    const cwd = copyAround(directory);
    if (!(await isRealFolder(cwd))) return undefined;
    const status = await this.#client.status({ cwd }).catch(() => null);
    if (!status?.exists || status.currentBranch !== branch) return undefined;
    if (await this.#holdsWork(cwd).catch(() => true)) return undefined;
    return status.currentTip ?? '';
  }

  async #holdsWork(cwd: string): Promise<boolean> {
    const main = mainRootOfCopy(cwd);
    if (await hasOwnFiles(this.#client, cwd, main)) return true;
    const args = ['submodule', '--quiet', 'foreach', '--recursive', String.raw`printf '%s\0' "$PWD"`];
    const { stdout } = await this.#client.exec(args, 'listSubmodules', { cwd });
    for (const submodule of stdout.split('\0').filter((path) => path !== '')) {
      if (await this.#hasOwnCommits(submodule)) return true;
      if (await hasOwnFiles(this.#client, submodule, join(main, relative(cwd, submodule)))) return true;
    }
    return false;
  }

  /** Each worktree has its own copy of every submodule: a commit that was not pushed from there is nowhere else. */
  async #hasOwnCommits(submodule: string): Promise<boolean> {
    const args = ['rev-list', '--max-count=1', 'HEAD', '--all', '--not', '--remotes', '--tags'];
    const { stdout } = await this.#client.exec(args, 'findSubmoduleCommits', { cwd: submodule });
    return stdout !== '';
  }

  /** Whether the repository's default branch has every commit of the worktree, as far as its remote tells. */
  async isIntegrated(worktree: string, repository: string, defaultBranch: string): Promise<boolean> {
    if (defaultBranch.startsWith('-')) return false;
    const cwd = copyAround(worktree);
    const remote = await pickFetchRemote(this.#client, repository);
    const tracked = remote && `refs/remotes/${remote}/${defaultBranch}`;
    if (tracked && (await this.#hasRef(repository, tracked))) await this.#fetch(repository, remote, defaultBranch);
    const candidates = [tracked, `refs/heads/${defaultBranch}`];
    for (const ref of candidates) {
      if (ref && (await this.#hasRef(cwd, ref)))
        return this.#succeeds(cwd, ['merge-base', '--is-ancestor', 'HEAD', ref]);
    }
    return false;
  }

  #hasRef(cwd: string, ref: string): Promise<boolean> {
    return this.#succeeds(cwd, ['rev-parse', '--verify', '--quiet', `${ref}^{commit}`]);
  }

  async #succeeds(cwd: string, args: string[]): Promise<boolean> {
    return this.#client.exec(args, `worktreeCleanup:${args[0]}`, { cwd, ...limits() }).then(
      ({ exitCode }) => exitCode === 0,
      () => false,
    );
  }

  async #fetch(cwd: string, remote: string, branch: string): Promise<void> {
    const key = `${cwd}::${remote}::${branch}`;
    if (this.#now() - (this.#fetches.get(key) ?? -Infinity) < FETCH_PAUSE_MS) return;
    // Noted first: a remote that does not answer is not asked again at once either.
    this.#fetches.set(key, this.#now());
    const refspec = `+refs/heads/${branch}:refs/remotes/${remote}/${branch}`;
    const request = { args: ['--quiet', '--no-tags'], remote, refspecs: [refspec] };
    await remoteFetchEnvironment(this.#client, { cwd })
      .then((env) => this.#client.fetch(request, 'worktreeCleanup:fetch', { cwd, env, ...limits() }))
      .catch(() => {});
  }
}

/** A link to a folder is none. */
export const isRealFolder = (path: string): Promise<boolean> =>
  lstat(path).then(
    (found) => found.isDirectory(),
    () => false,
  );
