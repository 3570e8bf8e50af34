import type { GitClient } from '@vorn/git-client';
import { withTimeout } from '@vorn/kernel';
import { pickFetchRemote, remoteFetchEnvironment } from '../shared/remoteFetch';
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
  remote?: string;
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
    const remote = await pickFetchRemote(client, cwd);
    if (!remote) return { name };
    const key = `${mainRoot}:${remote}:${name}`;
    if (now() - (this.#fetched.get(key) ?? -Infinity) < FETCH_LIFETIME_MS) return { name, remote };
    const { startedAt, finished } = this.#fetches.get(key) ?? this.#fetch(key, cwd, remote, name);
    const patience = Math.max(0, startedAt + baseFetchPatience - now());
    const warning = `Could not fetch latest ${name} from ${remote}; branched from local state.`;
    return withTimeout(finished, patience, () => new Error(warning)).then(
      () => ({ name, remote }),
      () => ({ name, remote, warning }),
    );
  }

  #fetch(key: string, cwd: string, remote: string, name: string): BaseFetch {
    const { client, now } = this.#options;
    const refspec = `+refs/heads/${name}:refs/remotes/${remote}/${name}`;
    const finished = client
      .fetch(['--quiet', '--no-tags', remote, refspec], 'fetchBase', {
        cwd,
        env: remoteFetchEnvironment(),
        signal: AbortSignal.timeout(FETCH_LIMIT_MS),
        byPerson: true,
      })
      .then(() => this.#fetched.set(key, now()))
      .finally(() => this.#fetches.delete(key));
    const fetch = { startedAt: now(), finished };
    this.#fetches.set(key, fetch);
    return fetch;
  }

  /** What was just fetched beats a local branch that may be old; a failed fetch leaves the local one. */
  async chooseRef(cwd: string, { name, remote, warning }: Base): Promise<string> {
    const { client } = this.#options;
    const [local, remotes] = await Promise.all([
      client.branches({ cwd }),
      client.branches({ cwd, prefixes: ['refs/remotes'] }),
    ]);
    const isRemote = (ref: string) => (remotes ?? []).some((branch) => branch.name === ref);
    const tracked = remote && isRemote(`${remote}/${name}`) ? `${remote}/${name}` : undefined;
    if (tracked && warning === undefined) return tracked;
    if (local?.some((branch) => branch.name === name)) return name;
    return tracked ?? (isRemote(`origin/${name}`) ? `origin/${name}` : name);
  }
}
