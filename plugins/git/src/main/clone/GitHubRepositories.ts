/*
 * Lists, looks up and clones GitHub repositories by running the GitHub CLI. The list is kept in
 * memory and in a store; a call gets the known one at once while an outdated list is renewed in
 * the background, and waits only if none is known or a refresh is asked for. All commands go
 * through one runner that turns timeouts and a missing executable into errors, while other exit
 * codes are left to the caller, which knows what was attempted.
 */
import { KernelError, type KvStore } from '@vorn/kernel';
import { GitHubRepository, type GitHubRepositoryList, githubWebUrl } from '../../contracts';
import type { GitHubCli, GitHubRun } from '../github/GitHubCli';
import { parseJson } from '../github/pullRequestJson';
import { gitHubCliError } from '../shared/gitErrors';
import { describeCloneFailure, githubCloneFailures } from './cloneFailures';
import { CLONE_LIMIT_MS } from './cloneFromGitUrl';

const FRESH_MS = 300_000;
/**
 * Counted from the start of the last fetch, successful or not, so a failing fetch is not repeated
 * with each call to list.
 */
const REFRESH_PAUSE_MS = 60_000;
const LIST_LIMIT_MS = 60_000;

/**
 * The schema decides what is requested, both in the query and for repo view. A new field must
 * therefore exist under the same name in both and need no sub-selection in GraphQL.
 */
const FIELDS = Object.keys(GitHubRepository.shape);
const ROLES = '[OWNER, COLLABORATOR, ORGANIZATION_MEMBER]';
/**
 * The CLI's --paginate relies on the $endCursor variable and on pageInfo; without them it could
 * not fetch further pages.
 */
const LIST_QUERY = `query($endCursor: String) { viewer { repositories(first: 100, after: $endCursor, affiliations: ${ROLES}, ownerAffiliations: ${ROLES}, orderBy: { field: PUSHED_AT, direction: DESC }) { nodes { ${FIELDS.join(' ')} } pageInfo { hasNextPage endCursor } } } }`;

const NAME = /^[A-Za-z0-9][A-Za-z0-9-]{0,38}\/[\w.-]+$/;

/** Reads `owner/name` or an address on GitHub. */
export function normalizeGitHubRepository(text: string): string {
  // The suffix is removed only for the short form, so "owner/tool.git" gives "owner/tool"; an
  // address is handed on as it was typed.
  const name = text.trim().replace(/\.git$/i, '');
  const reference = NAME.test(name) ? name : githubWebUrl(text);
  if (reference) return reference;
  throw new KernelError('VALIDATION', 'Enter a GitHub repository as owner/name or a URL.');
}

const nameOf = (reference: string) => reference.replace(/^https:\/\/[^/]+\//, '');

/** Only what is whole, each repository once. */
function readRepositories(values: readonly unknown[]): GitHubRepository[] {
  const repositories = new Map<string, GitHubRepository>();
  for (const value of values) {
    const { data } = GitHubRepository.safeParse(value);
    // The first entry for a name wins, and the map keeps the order in which GitHub sent them.
    if (data && !repositories.has(data.nameWithOwner)) repositories.set(data.nameWithOwner, data);
  }
  return [...repositories.values()];
}

interface StoredList {
  repositories: GitHubRepository[];
  fetchedAt: number;
}

interface GitHubRepositoriesOptions {
  store: Pick<KvStore<StoredList>, 'snapshot' | 'set'>;
  gh: GitHubCli;
  onRefreshed: () => void;
  now?: () => number;
}

/** The repositories that the signed-in person can reach. The last list is kept and shown at once. */
export class GitHubRepositories {
  readonly #options: GitHubRepositoriesOptions;
  readonly #now: () => number;
  #known: StoredList | undefined;
  #refresh: Promise<void> | undefined;
  /**
   * Makes the pause count as over before the first fetch.
   */
  #startedAt = -Infinity;

  constructor(options: GitHubRepositoriesOptions) {
    this.#options = options;
    this.#now = options.now ?? Date.now;
    const stored = options.store.snapshot();
    // A fetchedAt of 0 stands for a list that was never fetched, so the first call to list waits
    // for one.
    if (stored.fetchedAt > 0) this.#known = stored;
  }

  /**
   * A list fetched 6 minutes ago is due for renewal, but if a fetch started 30 seconds ago the
   * known list is returned without another. A failure reaches the caller only when the call waits
   * for the refresh.
   */
  async list(refresh = false): Promise<GitHubRepositoryList> {
    if (refresh || !this.#known) await this.#refreshList();
    else if (this.#now() - this.#known.fetchedAt >= FRESH_MS && this.#now() - this.#startedAt >= REFRESH_PAUSE_MS) {
      // The list that is known serves until the next time.
      this.#refreshList().catch(() => {});
    }
    const { repositories = [], fetchedAt = 0 } = this.#known ?? {};
    return { repositories, fetchedAt, refreshing: this.#refresh !== undefined };
  }

  async resolve(repository: string): Promise<GitHubRepository> {
    const reference = normalizeGitHubRepository(repository);
    const run = await this.#run(['repo', 'view', reference, '--json', FIELDS.join(',')]);
    if (run.exitCode !== 0) throw this.#describe(run, reference, 'The repository could not be looked up.');
    const [found] = readRepositories([parseJson(run.stdout)]);
    if (!found) throw new KernelError('BUSINESS', 'GitHub returned an unexpected response.');
    return found;
  }

  async clone(repository: string, destination: string, signal: AbortSignal): Promise<void> {
    const reference = normalizeGitHubRepository(repository);
    const run = await this.#run(['repo', 'clone', reference, destination], CLONE_LIMIT_MS, signal);
    if (run.exitCode !== 0) throw this.#describe(run, reference, 'The repository could not be cloned.');
  }

  #refreshList(): Promise<void> {
    // Callers that come during a fetch share its promise. It is cleared before the callback, so a
    // listener that calls list again does not see the finished fetch as running. The callback also
    // follows a failed fetch if a list is known.
    this.#refresh ??= this.#fetchList().finally(() => {
      this.#refresh = undefined;
      if (this.#known) this.#options.onRefreshed();
    });
    return this.#refresh;
  }

  async #fetchList(): Promise<void> {
    this.#startedAt = this.#now();
    // Puts each repository on a line of its own, so the output of several pages can be split at
    // line breaks.
    const jq = '.data.viewer.repositories.nodes[] | @json';
    const run = await this.#run(
      ['api', 'graphql', '--paginate', '-f', `query=${LIST_QUERY}`, '--jq', jq],
      LIST_LIMIT_MS,
    );
    // Thrown before anything is replaced, so a failed fetch leaves the known and the stored list
    // as they were.
    if (run.exitCode !== 0) throw gitHubCliError(run);
    const repositories = readRepositories(run.stdout.split('\n').map(parseJson));
    this.#known = { repositories, fetchedAt: this.#now() };
    this.#options.store.set(this.#known);
  }

  async #run(args: readonly string[], timeoutMs?: number, signal?: AbortSignal): Promise<GitHubRun> {
    // With GIT_TERMINAL_PROMPT set to 0 git fails instead of waiting for credentials that nobody
    // can type.
    const run = await this.#options.gh.run(args, {
      env: { GIT_TERMINAL_PROMPT: '0' },
      ...(timeoutMs !== undefined && { timeoutMs }),
      ...(signal && { signal }),
    });
    if (run.timedOut) throw new KernelError('BUSINESS', 'The GitHub CLI took too long to respond.');
    if (run.code === 'ENOENT') throw gitHubCliError(run);
    return run;
  }

  #describe({ stderr }: GitHubRun, reference: string, fallback: string): KernelError {
    return describeCloneFailure(
      stderr,
      { repository: nameOf(reference), host: 'GitHub' },
      githubCloneFailures,
      fallback,
    );
  }
}
