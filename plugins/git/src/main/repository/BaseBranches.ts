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

interface Source {
  remote: string;
  branch: string;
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
    const { client } = this.#options;
    if (name.startsWith('-') || !(await client.checkRefFormat(name, { cwd }))) throw invalidBranchName(name);
    const source = await this.#findSource(cwd, name);
    if (!source) return { name };
    const followed = await this.#findFollowed(cwd, name, source.remote);
    if (!followed) return this.#refreshFrom(cwd, mainRoot, name, source);
    const [base, project] = await Promise.all([
      this.#refreshFrom(cwd, mainRoot, name, source),
      this.#refreshFrom(cwd, mainRoot, name, { remote: followed, branch: name }),
    ]);
    // A fork often has nothing but an old copy of what the branch follows.
    const args = ['rev-list', '--left-right', '--count', `${base.tracked}...${project.tracked}`, '--'];
    const { stdout } = await client.exec(args, 'compareFork', { cwd, successExitCodes: new Set([0, 128]) });
    return /^0\s+[1-9]/.test(stdout) ? project : base;
  }

  /** Another remote that the branch here follows under the same name, or from which it has what `usual` lacks. */
  async #findFollowed(cwd: string, name: string, usual: string): Promise<string | undefined> {
    const { client } = this.#options;
    const branch = `refs/heads/${name}`;
    const remotes = (await client.remotes({ cwd })).filter(isUsableRemoteName);
    if (remotes.length < 2) return undefined;
    const list = async (args: string[]) => {
      // Without such a branch here git fails.
      const options = { cwd, successExitCodes: new Set([0, 129]) };
      const { stdout } = await client.exec(['for-each-ref', ...args], 'findFollowedBranch', options);
      return remotes.filter((remote) => stdout.split('\n').includes(`refs/remotes/${remote}/${name}`));
    };
    const [followed] = await list(['--format=%(upstream)', branch]);
    if (followed && followed !== usual) return followed;
    const holders = await list(['--format=%(refname)', '--contains', branch, 'refs/remotes']);
    return holders.includes(usual) ? undefined : holders[0];
  }

  async #refreshFrom(cwd: string, mainRoot: string, name: string, { remote, branch }: Source): Promise<Base> {
    const { now, baseFetchPatience } = this.#options;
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
  async #findSource(cwd: string, name: string): Promise<Source | undefined> {
    const { client } = this.#options;
    if (!(await toRef(client, cwd, name)).startsWith('refs/remotes/')) {
      const remote = await pickFetchRemote(client, cwd);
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
}
