import type { GitClient } from '@vorn/git-client';
import { withTimeout } from '@vorn/kernel';
import { findRef, possibleRefs, toRef } from '../shared/branchRefs';
import { isUsableRemoteName, pickFetchRemote, remoteFetchEnvironment } from '../shared/remoteFetch';
import { invalidBranchName } from './branchNames';

const FETCH_LIFETIME_MS = 60_000;
const FETCH_LIMIT_MS = 120_000;

interface BaseBranchesOptions {
  client: GitClient;
  now: () => number;
  /** Whoever is offline works from what is there. The fetch goes on for the next worktree. */
  baseFetchPatience: number;
}

interface Base {
  name: string;
  /** What was last heard of it from its remote. */
  tracked?: string;
  /** Why its commits may be old. */
  warning?: string;
}

interface BaseFetch {
  startedAt: number;
  finished: Promise<unknown>;
}

/** The branches that worktrees are started from, as new as they can be had. */
export class BaseBranches {
  readonly #options: BaseBranchesOptions;
  /** When each was last fetched. */
  readonly #fetched = new Map<string, number>();
  readonly #fetches = new Map<string, BaseFetch>();

  constructor(options: BaseBranchesOptions) {
    this.#options = options;
  }

  async refresh(cwd: string, mainRoot: string, name: string): Promise<Base> {
    const { client, now, baseFetchPatience } = this.#options;
    if (name.startsWith('-') || !(await client.checkRefFormat(name, { cwd }))) throw invalidBranchName(name);
    const source = await this.#findSource(cwd, name);
    if (!source) return { name };
    const { remote, branch } = source;
    const tracked = `refs/remotes/${remote}/${branch}`;
    const key = `${mainRoot}:${tracked}`;
    if (now() - (this.#fetched.get(key) ?? -Infinity) < FETCH_LIFETIME_MS) return { name, tracked };
    const refspec = `+refs/heads/${branch}:${tracked}`;
    const { startedAt, finished } = this.#fetches.get(key) ?? this.#fetch(key, cwd, remote, refspec);
    const patience = Math.max(0, startedAt + baseFetchPatience - now());
    const warning = `Could not fetch latest ${branch} from ${remote}; branched from local state.`;
    return withTimeout(finished, patience, () => new Error(warning)).then(
      () => ({ name, tracked }),
      () => ({ name, tracked, warning }),
    );
  }

  /** "origin/main" is what that remote calls "main", unless a branch here has the whole name. */
  async #findSource(cwd: string, name: string): Promise<{ remote: string; branch: string } | undefined> {
    const { client } = this.#options;
    if (!(await toRef(client, cwd, name)).startsWith('refs/remotes/')) {
      const here = (await client.branches({ cwd }))?.find((branch) => branch.name === name);
      // Who forks a project calls it "upstream". Their own "origin" often has an old copy of what the branch follows.
      const isOfProject = here?.upstream === `upstream/${name}`;
      const remote = isOfProject ? 'upstream' : await pickFetchRemote(client, cwd);
      return remote === undefined ? undefined : { remote, branch: name };
    }
    const remote = (await client.remotes({ cwd })).find((candidate) => name.startsWith(`${candidate}/`));
    return remote && isUsableRemoteName(remote) ? { remote, branch: name.slice(remote.length + 1) } : undefined;
  }

  #fetch(key: string, cwd: string, remote: string, refspec: string): BaseFetch {
    const { client, now } = this.#options;
    const request = { args: ['--quiet', '--no-tags'], remote, refspecs: [refspec] };
    const options = { cwd, signal: AbortSignal.timeout(FETCH_LIMIT_MS), byPerson: true };
    const finished = remoteFetchEnvironment(client, options)
      .then((env) => client.fetch(request, 'fetchBase', { ...options, env }))
      .then(() => this.#fetched.set(key, now()))
      .finally(() => this.#fetches.delete(key));
    const fetch = { startedAt: now(), finished };
    this.#fetches.set(key, fetch);
    return fetch;
  }

  /** What was just fetched beats a local branch that may be old; a failed fetch leaves the local one. */
  async chooseRef(cwd: string, { name, tracked, warning }: Base): Promise<string> {
    const here = possibleRefs(name);
    const isFresh = tracked !== undefined && warning === undefined;
    const refs = isFresh ? [tracked, ...here] : [...here, tracked ?? `refs/remotes/origin/${name}`];
    return (await findRef(this.#options.client, cwd, refs)) ?? name;
  }
  /** Where work goes on that was merged: by others on the remote, or here, where it may not be pushed yet. */
  async chooseMergedRef(cwd: string, mainRoot: string, name: string): Promise<string> {
    const { tracked } = await this.refresh(cwd, mainRoot, name);
    const args = ['merge-base', '--is-ancestor', `refs/heads/${name}`, `${tracked}`];
    const options = { cwd, successExitCodes: new Set([0, 1, 128]) };
    const holdsAll = tracked && (await this.#options.client.exec(args, 'isAncestor', options)).exitCode === 0;
    return this.chooseRef(cwd, { name, ...(holdsAll && { tracked }) });
  }
}
