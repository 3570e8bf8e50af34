/*
 * Finds the pull request that belongs to the branch checked out in a folder, and opens new drafts,
 * by combining local git facts with answers from the gh tool. A folder is first resolved to a
 * target or to a final answer without a pull request; targets are then looked up alone or in
 * batches by repository, and the candidates go through one common choice. An open pull request
 * wins, while a closed or merged one counts only if it still fits the checked-out commit.
 * Repository names are remembered per folder for a limited time.
 */
import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { GitClient } from '@vorn/git-client';
import { isRecord, KernelError } from '@vorn/kernel';
import { githubWebUrl, type PullRequest, type PullRequestSnapshot } from '../../contracts';
import { gitHubCliError, mapFailure, toServiceError } from '../shared/gitErrors';
import type { GitHubCli, GitHubRun } from './GitHubCli';
import {
  BATCH_SIZE,
  type BatchAnswer,
  buildPullRequestBatchQuery,
  parsePullRequestBatchResult,
} from './pullRequestBatch';
import { type Candidate, isCommitId, parseJson, pullRequestFields, readCandidate, recordsOf } from './pullRequestJson';
import { reachedAddress } from './reachedAddress';

/**
 * How long the names of a repository hold: five minutes when gh named it, half a minute when it
 * did not, so that a passing failure is soon asked about again.
 */
const FOUND_MS = 300_000;
const NOT_FOUND_MS = 30_000;
/**
 * Upper bound for the folders whose repository names are remembered.
 */
const KNOWN_REPOSITORIES = 100;
/**
 * How many folders snapshots resolves side by side, each of which may start several git and gh
 * processes.
 */
const RESOLVED_AT_ONCE = 4;

interface PullRequestsOptions {
  client: GitClient;
  gh: GitHubCli;
  /** Fails for a folder that is in no workspace. */
  authorize: (directory: string) => Promise<void>;
  /**
   * The result goes through githubWebUrl; null is treated like an empty address.
   */
  originUrl: (directory: string) => Promise<string | null>;
  /**
   * Compared with the local branch name when no candidate is open; null matches no branch.
   */
  defaultBranch: (directory: string) => Promise<string | null>;
  now?: () => number;
}

interface RepositoryNames {
  /** `<owner>/<name>` */
  repository: string | null;
  /** What it was forked from. */
  parent: string | null;
}

/** A branch about whose pull request GitHub can be asked. */
interface Target {
  directory: string;
  branch: string;
  /**
   * The followed branch with its remote in front, such as origin/fix, or null when none is
   * followed.
   */
  upstream: string | null;
  /**
   * What HEAD points to. It is not empty, because a folder without a commit is settled before a
   * target is made.
   */
  commit: string;
  host: string;
  names: RepositoryNames;
  /** The answer as long as no pull request is found. */
  snapshot: PullRequestSnapshot;
}

/**
 * Wraps an answer that needs no lookup. Callers tell it from a Target by the key settled, so a
 * Target must not get a field of that name.
 */
const settled = (
  branch: string | null,
  githubStatus: PullRequestSnapshot['githubStatus'],
): { settled: PullRequestSnapshot } => ({
  settled: { identity: null, branch, repository: null, parentRepository: null, pullRequest: null, githubStatus },
});

/**
 * Gives acme for acme/app, and null when the repository is unknown.
 */
const ownerOf = (repository: string | null) => repository?.split('/')[0] ?? null;

/** Another company's GitHub is named with its host. */
const repositoryArgument = (host: string, repository: string) =>
  host === 'github.com' ? repository : `${host}/${repository}`;

/** The name that the branch has on origin; undefined when it goes somewhere else, null when it goes nowhere. */
function nameOnOrigin({ upstream }: Pick<Target, 'upstream'>): string | null | undefined {
  // Null and undefined must stay apart: isBatchable accepts a branch that follows nothing but
  // refuses one that follows another remote.
  if (upstream === null) return null;
  // Only the first part is cut off, so origin/fix/login gives fix/login.
  return upstream.startsWith('origin/') ? upstream.slice('origin/'.length) : undefined;
}

/** Finds and opens the pull requests of the branches that are checked out in folders. */
export class PullRequests {
  readonly #options: PullRequestsOptions;
  readonly #now: () => number;
  /**
   * Keyed by folder. An entry counts only while origin still has the same web address and its time
   * has not run out.
   */
  readonly #names = new Map<string, { webUrl: string; names: RepositoryNames; until: number }>();

  constructor(options: PullRequestsOptions) {
    this.#options = options;
    this.#now = options.now ?? Date.now;
  }

  async snapshot(directory: string): Promise<PullRequestSnapshot> {
    // Stands outside mapFailure, so a refusal reaches the caller unchanged and before git or gh is
    // asked.
    await this.#options.authorize(directory);
    return mapFailure(toGitHubError, async () => {
      const found = await this.#resolve(directory);
      return 'settled' in found ? found.settled : this.#choose(found, await this.#lookUp(found));
    });
  }

  /** Many folders with few questions. Null: the folder has to be asked about alone. */
  async snapshots(directories: readonly string[]): Promise<Map<string, PullRequestSnapshot | null>> {
    // Every folder starts with null, so whatever is skipped or fails below stays marked for being
    // asked about alone. A folder given twice is handled once.
    const answers = new Map<string, PullRequestSnapshot | null>(directories.map((directory) => [directory, null]));
    const groups = new Map<string, Target[]>();
    const waiting = [...answers.keys()];
    const resolveNext = async (): Promise<void> => {
      // Taking a folder off the list happens without a pause, so two of the parallel runs can't
      // get the same one.
      const directory = waiting.shift();
      if (directory === undefined) return;
      try {
        await this.#options.authorize(directory);
        const found = await this.#resolve(directory);
        if ('settled' in found) answers.set(directory, found.settled);
        else if (isBatchable(found)) {
          // Targets are grouped because one batch question is about a single repository on a
          // single host.
          const key = `${found.host}/${found.names.repository}`;
          groups.set(key, [...(groups.get(key) ?? []), found]);
        }
      } catch {
        // The folder is asked about alone, and then says why.
      }
      return resolveNext();
    };
    // With fewer folders than runs, the spare ones find the list empty and end at once.
    await Promise.all(Array.from({ length: RESOLVED_AT_ONCE }, resolveNext));

    for (const targets of groups.values()) {
      // Groups and chunks go one after another, so a single batch question is under way at a time.
      for (let start = 0; start < targets.length; start += BATCH_SIZE) {
        const chunk = targets.slice(start, start + BATCH_SIZE);
        const found = await this.#askAbout(chunk);
        for (const [index, target] of chunk.entries()) {
          // Answers are matched to targets by position. A missing answer or a null from #settle
          // leaves the folder to be asked about alone.
          const answer = found[index];
          // One that fails leaves the others their answers.
          if (answer) answers.set(target.directory, await this.#settle(target, answer).catch(() => null));
        }
      }
    }
    return answers;
  }

  /** Opens a draft. In a fork it goes to the repository that it was forked from. */
  async create(request: {
    directory: string;
    baseBranch: string;
    headBranch: string;
    title: string;
    body: string;
  }): Promise<PullRequest> {
    const { directory, baseBranch, headBranch, title, body } = request;
    await this.#options.authorize(directory);
    // The random part keeps two drafts that are opened at the same time from sharing a file.
    const bodyFile = join(tmpdir(), `vorn-desktop-pr-${randomUUID()}.md`);
    return mapFailure(toGitHubError, async () => {
      try {
        const { webUrl, repository, parent } = await this.#origin(directory);
        // A remote beside origin that holds the branch decides the owner. Otherwise a fork uses
        // the owner of origin, and a repository without a parent gets none.
        const owner = (await this.#ownerBesideOrigin(directory, headBranch)) ?? (parent && ownerOf(repository));
        // Set only for a fork. For a fork me/app of acme/app on github.com this is acme/app.
        const target = parent && webUrl ? repositoryArgument(new URL(webUrl).host, parent) : undefined;
        // The default branch that GitHub reports goes before the one passed in, which serves when
        // GitHub gives no answer.
        const base = (webUrl && (await this.#defaultBranchOf(target ?? webUrl, directory))) ?? baseBranch;
        // With an owner the head reads me:fix, which lets gh find the branch in another repository
        // than the one receiving the pull request.
        const head = owner ? `${owner}:${headBranch}` : headBranch;
        // The text goes through a file that only the current user can read and write, which keeps
        // it off the command line.
        await writeFile(bodyFile, body, { mode: 0o600 });
        const args = ['pr', 'create', '--draft', '--base', base, '--head', head, '--title', title];
        const place = target ? ['-R', target] : [];
        const created = await this.#run(directory, [...args, ...place, '--body-file', bodyFile]);
        if (created.exitCode !== 0) throw gitHubCliError(created);

        // gh prints the address of the new pull request, perhaps among other words. The first word
        // that ends in /pull/ and a number is taken.
        const address = created.stdout.split(/\s+/).find((word) => /^https?:\/\/\S+\/pull\/\d+$/.test(word));
        const seen =
          address && (await this.#run(directory, ['pr', 'view', address, '--json', pullRequestFields.plain]));
        if (seen && seen.exitCode === 0) return readCandidate(parseJson(seen.stdout)).pullRequest;
        // The pull request exists by now, so a missing address or a failed view is no reason to
        // give up; the usual lookup gets a try first.
        const { pullRequest } = await this.snapshot(directory);
        if (!pullRequest) throw new KernelError('BUSINESS', 'GitHub did not return the created pull request.');
        return pullRequest;
      } finally {
        // Runs after success and failure alike. With force it also passes when an earlier step
        // failed before the file was written.
        await rm(bodyFile, { force: true });
      }
    });
  }

  /** What GitHub says: forks and clones keep the name of the default branch when the repository changes its own. */
  async #defaultBranchOf(repository: string, directory: string): Promise<string | undefined> {
    const { exitCode, stdout } = await this.#run(directory, ['repo', 'view', repository, '--json', 'defaultBranchRef']);
    // A failed run, unreadable output or an empty name all end as undefined, so callers can fall
    // back with ??.
    const answer = exitCode === 0 ? parseJson(stdout) : undefined;
    const branch = isRecord(answer) && isRecord(answer.defaultBranchRef) ? answer.defaultBranchRef.name : undefined;
    return typeof branch === 'string' && branch !== '' ? branch : undefined;
  }

  /** The branch into which pull requests go, from a fork that of its parent, as far as one of the remotes leads there. */
  async baseInProject(directory: string, ownDefault: string): Promise<string | undefined> {
    const { webUrl, repository, parent } = await this.#origin(directory);
    // A fork's pull requests go to its parent, so the parent is preferred over the repository
    // itself.
    const project = parent ?? repository;
    if (!webUrl || !project) return undefined;
    const projectUrl = new URL(`/${project}`, webUrl).href.toLowerCase();
    const remotes = await this.#remotes(directory);
    const remote = remotes.find((other) => other.webUrl?.toLowerCase() === projectUrl);
    if (!remote) return undefined;
    const target = repositoryArgument(new URL(webUrl).host, project);
    // For a remote called upstream and the default branch main this gives
    // refs/remotes/upstream/main. It is not checked here whether that ref has been fetched.
    return `refs/remotes/${remote.name}/${(await this.#defaultBranchOf(target, directory)) ?? ownDefault}`;
  }

  /** Whose repository the branch that is checked out was pushed to, where that is another than origin. */
  async #ownerBesideOrigin(directory: string, branch: string): Promise<string | undefined> {
    const head = await this.#options.client.headBranch({ cwd: directory });
    // Where a push goes counts before what the branch follows, since a branch may follow acme/main
    // and still be pushed to a fork.
    const place = (await this.#pushedTo(directory, branch)) ?? head?.upstream;
    const remotes = await this.#remotes(directory);
    // The whole place has to match, so a branch fix that follows me/other is not taken as pushed
    // to me.
    const remote = remotes.find(({ name }) => name !== 'origin' && place === `${name}/${branch}`);
    // The path /me/app splits into an empty part, me and app, so the owner stands at index 1.
    return remote?.webUrl ? new URL(remote.webUrl).pathname.split('/')[1] : undefined;
  }

  /** Where a push takes the branch, which may be another place than what it follows, once it is there. */
  async #pushedTo(cwd: string, branch: string): Promise<string | undefined> {
    const { client } = this.#options;
    // Git itself works out the push remote from its settings and prints just the name of it.
    const question = ['for-each-ref', '--format=%(push:remotename)', `refs/heads/${branch}`];
    const { stdout } = await client.exec(question, 'pushRemote', { cwd });
    const place = `${stdout.trim()}/${branch}`;
    // Looks for the local record of the pushed branch. Exit code 1 means that there is none, which
    // is an answer here and not a failure.
    const { exitCode } = await client.exec(['rev-parse', '--verify', '--quiet', `refs/remotes/${place}`], 'pushedTo', {
      cwd,
      successExitCodes: new Set([0, 1]),
    });
    return exitCode === 0 ? place : undefined;
  }

  async #remotes(directory: string): Promise<{ name: string; webUrl: string | null }[]> {
    const { stdout } = await this.#options.client.exec(['remote', '-v'], 'remoteUrls', { cwd: directory });
    // Git lists a remote once for fetch and once for push; only the fetch line is read, so each
    // name comes up once.
    const lines = stdout.matchAll(/^(\S+)\t(.+) \(fetch\)/gm);
    const remotes = Array.from(lines, async ([, name = '', url = '']) => ({
      name,
      webUrl: githubWebUrl(await reachedAddress(url)),
    }));
    // The addresses are worked out side by side, and the result keeps the order in which git
    // listed the remotes.
    return Promise.all(remotes);
  }

  async #origin(directory: string): Promise<RepositoryNames & { webUrl: string | null }> {
    const webUrl = githubWebUrl((await this.#options.originUrl(directory)) ?? '');
    // Without a web address for origin there is nothing to ask gh, so both names are null.
    const names = webUrl ? await this.#repositoryNames(directory, webUrl) : { repository: null, parent: null };
    return { webUrl, ...names };
  }

  /**
   * The folder is passed as cwd, so gh can find the repository and branch by itself when the
   * arguments name none.
   */
  #run(directory: string, args: readonly string[]): Promise<GitHubRun> {
    return this.#options.gh.run(args, { cwd: directory });
  }

  /** What is checked out, or the answer when there can be no pull request for it. */
  async #resolve(directory: string): Promise<Target | { settled: PullRequestSnapshot }> {
    const { client, gh, originUrl } = this.#options;
    // A folder that has vanished is no error and ends as unsupported; a failure in one that still
    // exists is thrown.
    const head = await client.headBranch({ cwd: directory }).catch((error: unknown) => {
      if (!existsSync(directory)) return null;
      throw toServiceError(error);
    });
    if (!head) return settled(null, 'unsupported');
    const webUrl = githubWebUrl((await originUrl(directory)) ?? '');
    if (!webUrl) return settled(head.name, 'unsupported');
    // Asked after the checks that need git alone, so a folder without a GitHub origin doesn't
    // start the tool.
    const status = await gh.status();
    if (status !== 'ready') return settled(head.name, status);
    const { stdout } = await client.exec(['rev-parse', '--verify', '--quiet', 'HEAD'], 'headCommit', {
      cwd: directory,
      successExitCodes: new Set([0, 1]),
    });
    const commit = stdout.trim();
    // A new repository has no commit yet. The tool works, but no pull request can exist, so the
    // answer is ready and empty.
    if (!commit) return settled(head.name, 'ready');
    const names = await this.#repositoryNames(directory, webUrl);
    return {
      directory,
      branch: head.name,
      upstream: head.upstream,
      commit,
      host: new URL(webUrl).host,
      names,
      snapshot: {
        identity: `${head.upstream ?? head.name}|${commit}`,
        branch: head.name,
        repository: names.repository,
        parentRepository: names.parent,
        pullRequest: null,
        githubStatus: 'ready',
      },
    };
  }

  async #repositoryNames(directory: string, webUrl: string): Promise<RepositoryNames> {
    // Checked against the current address as well, so pointing origin at another repository makes
    // the entry void at once.
    const known = this.#names.get(directory);
    // Who forks a repository that they have cloned leads origin there.
    if (known?.webUrl === webUrl && known.until > this.#now()) return known.names;
    const { exitCode, stdout } = await this.#run(directory, ['repo', 'view', webUrl, '--json', 'nameWithOwner,parent']);
    // When gh fails both names are null, and that result is remembered too, for the shorter time.
    const names = readRepositoryNames(exitCode === 0 ? parseJson(stdout) : undefined);
    // A Map keeps the order of insertion. Removing the entry first puts the renewed one at the
    // end, so the first key is the one stored longest ago.
    this.#names.delete(directory);
    const [oldest] = this.#names.keys();
    // The folder's own entry is already gone, so at 100 others one makes room and the size stays
    // at 100 or below.
    if (this.#names.size >= KNOWN_REPOSITORIES && oldest !== undefined) this.#names.delete(oldest);
    this.#names.set(directory, { webUrl, names, until: this.#now() + (names.repository ? FOUND_MS : NOT_FOUND_MS) });
    return names;
  }

  /** Asks in every way that leads to the pull request of one branch. */
  async #lookUp(target: Target): Promise<Candidate[]> {
    // The ways go from the most exact to the broadest, and the first that finds something ends the
    // search.
    const { directory, branch, commit, names, host } = target;
    const owner = ownerOf(names.repository);
    const view = async (...which: string[]) => {
      const { exitCode, stdout } = await this.#run(directory, [
        'pr',
        'view',
        ...which,
        '--json',
        pullRequestFields.lookup,
      ]);
      // Undefined means that gh found nothing or failed. Either way the next question gets its
      // turn.
      return exitCode === 0 ? [readCandidate(parseJson(stdout))] : undefined;
    };
    // From a fork me/app of acme/app, the branch fix is looked for as me:fix in acme/app.
    if (names.parent && owner) {
      const upstream = await view(`${owner}:${branch}`, '-R', repositoryArgument(host, names.parent));
      if (upstream) return upstream;
    }
    // A number would be read as that of a pull request.
    const byName = /^\d+$/.test(branch) ? undefined : await view(branch);
    // Without an argument gh works from the checked-out branch, which also covers a branch whose
    // name is a number.
    const direct = byName ?? (await view());
    if (direct) return direct;

    const list = (fields: string, ...which: string[]) =>
      this.#run(directory, ['pr', 'list', ...which, '--json', fields]);
    // The search can also bring up pull requests that merely contain the commit, so the hits are
    // checked again below.
    const search = [`--state`, 'open', '--search', `${commit} is:pr`, '--limit', '5'];
    const byCommit = await list(pullRequestFields.lookup, ...search);
    const ofCommit =
      byCommit.exitCode === 0 &&
      readList(byCommit.stdout).find((node) => node.headRefOid === commit && isHeadOf(target, node));
    // Accepted only if the commit is the head of the pull request and the head's name fits the
    // branch or what it follows.
    if (ofCommit) return [readCandidate(ofCommit)];

    const byHead = ['--head', branch, '--state', 'all', '--limit', '20'];
    const listed = await list(pullRequestFields.lookupWithOwner, ...byHead);
    // This is the last question, so its failure is thrown; passing it over would look like a
    // branch without a pull request.
    if (listed.exitCode !== 0) throw gitHubCliError(listed);
    // Forks may use the same branch name, so the head's owner has to match, whatever the case.
    // With no known owner nothing is filtered out.
    const isOwn = ({ headRepositoryOwner }: Record<string, unknown>) =>
      !owner ||
      (isRecord(headRepositoryOwner) && String(headRepositoryOwner.login).toLowerCase() === owner.toLowerCase());
    return readList(listed.stdout).filter(isOwn).map(readCandidate);
  }

  async #askAbout(targets: readonly Target[]): Promise<(BatchAnswer | null)[]> {
    const [first] = targets;
    // All targets of a chunk come from one group, so the first one names the repository for them
    // all.
    const [owner = '', name = ''] = first?.names.repository?.split('/') ?? [];
    if (!first) return [];
    const entries = targets.map((target) => {
      // The name on origin is added only where it differs: local fix following origin/fix-2 is
      // asked about under both names.
      const onOrigin = nameOnOrigin(target);
      return {
        branch: target.branch,
        commit: target.commit,
        ...(onOrigin && onOrigin !== target.branch && { upstreamBranch: onOrigin }),
      };
    });
    const { stdout } = await this.#run(
      first.directory,
      buildPullRequestBatchQuery({ host: first.host, owner, name, entries }),
    );
    // The expected number goes along because snapshots pairs the answers with the targets by
    // index.
    return parsePullRequestBatchResult(stdout, targets.length);
  }

  async #settle(target: Target, answer: BatchAnswer): Promise<PullRequestSnapshot | null> {
    // Pull requests from forks are dropped, since a branch of the same name there is another
    // branch. An open one is preferred, otherwise the first is used.
    const pick = (nodes: Record<string, unknown>[]) => {
      const own = nodes.filter(({ isCrossRepository }) => isCrossRepository === false);
      return own.find(({ state }) => state === 'OPEN') ?? own[0];
    };
    // The local name goes first, then the name on origin. A match by commit comes last and must be
    // open with exactly this head.
    const found =
      pick(answer.byBranch) ??
      pick(answer.byUpstream) ??
      answer.byHeadCommit.find(
        (node) => node.state === 'OPEN' && node.headRefOid === target.commit && isHeadOf(target, node),
      );
    // Goes through #choose as in a single lookup, so an old pull request is not shown just because
    // the branch names agree.
    if (found) return this.#choose(target, [readCandidate(found)]);
    // Null sends the folder back for a lookup of its own; the target's snapshot says firmly that
    // there is no pull request.
    return (await this.#publishesElsewhere(target)) ? null : target.snapshot;
  }

  /** The branch is pushed to another repository, whose pull requests the question was not about. */
  async #publishesElsewhere({ directory, branch }: Target): Promise<boolean> {
    // The name becomes part of a pattern, so fix.1 is written as fix\.1 and doesn't match fix-1.
    const name = branch.replace(/[.*+?^${}()[\]|\\]/g, '\\$&');
    // Git compares the pattern with section and setting names in lower case, hence pushremote and
    // pushdefault. The branch name keeps its case.
    const keys = `^(branch\\.${name}\\.(merge|pushremote)|remote\\.pushdefault)$`;
    // With -z an entry ends in a NUL and its key ends at a line break, so spaces in values do no
    // harm. Exit code 1 means that nothing is set.
    const { stdout } = await this.#options.client.exec(['config', '-z', '--get-regexp', keys], 'publishingRemote', {
      cwd: directory,
      successExitCodes: new Set([0, 1]),
    });
    return stdout.split('\0').some((entry) => {
      // The NUL after the last entry leaves an empty piece when the output is split.
      if (entry === '') return false;
      const end = entry.indexOf('\n');
      const [key, value] = [entry.slice(0, end), entry.slice(end + 1)];
      // A merge setting such as refs/pull/12/head marks a checked-out pull request. The two push
      // settings count as soon as they name anything but origin.
      return key.endsWith('.merge') ? value.startsWith('refs/pull/') : value !== 'origin';
    });
  }

  async #choose(target: Target, candidates: readonly Candidate[]): Promise<PullRequestSnapshot> {
    const answer = (pullRequest: PullRequest) => ({ ...target.snapshot, pullRequest });
    const open = candidates.find(({ pullRequest }) => pullRequest.state === 'open');
    // An open pull request is taken without looking at commits, so local work that is not pushed
    // yet doesn't hide it.
    if (open) return answer(open.pullRequest);
    // An old pull request of the branch that others start from says nothing about what is done there now.
    if (candidates.length === 0 || (await this.#options.defaultBranch(target.directory)) === target.branch) {
      return target.snapshot;
    }
    // The candidates are tried in the order in which they came, and the first that fits is the
    // answer.
    for (const candidate of candidates) {
      if (await this.#appliesToHead(target.directory, candidate)) return answer(candidate.pullRequest);
    }
    return target.snapshot;
  }

  /** Whether what is checked out is still what the closed pull request was about. */
  async #appliesToHead(directory: string, { headSha, mergeSha }: Candidate): Promise<boolean> {
    // Without a head commit there is nothing to compare, so the candidate is accepted.
    if (!headSha) return true;
    const isAncestor = async (one: string, other: string) => {
      const args = ['merge-base', '--is-ancestor', one, other];
      // Git ends with 1 for no, and with 128 for instance when a commit is not in this clone. Both
      // count as not an ancestor.
      const options = { cwd: directory, successExitCodes: new Set([0, 1, 128]) };
      return (await this.#options.client.exec(args, 'isAncestor', options)).exitCode === 0;
    };
    // Either direction will do: HEAD may have commits on top of the pull request or lag behind it.
    // Histories that have parted mean the branch name was used again.
    if (!(await isAncestor(headSha, 'HEAD')) && !(await isAncestor('HEAD', headSha))) return false;
    // Once HEAD contains the merge commit, the branch has moved on to new work and the merged pull
    // request no longer describes it. One that was closed without a merge has no such commit and
    // still applies.
    return !mergeSha || !(await isAncestor(mergeSha, 'HEAD'));
  }
}

/** A fork's pull requests stand in another repository, so its branches are asked about one by one. */
const isBatchable = (target: Target) =>
  target.names.repository !== null &&
  target.names.parent === null &&
  isCommitId(target.commit) &&
  nameOnOrigin(target) !== undefined;

/**
 * The followed branch is compared by its ending, so origin/fix-2 fits a head called fix-2 although
 * the local branch is called fix.
 */
const isHeadOf = ({ branch, upstream }: Target, { headRefName }: Record<string, unknown>) =>
  headRefName === branch || (upstream !== null && upstream.endsWith(`/${String(headRefName)}`));

function readList(text: string): Record<string, unknown>[] {
  const list = parseJson(text);
  // Output that can't be read is an error and must not pass for an empty list, which would mean
  // that no pull request exists.
  if (list === undefined) throw new KernelError('BUSINESS', 'GitHub CLI returned invalid pull request data.');
  return recordsOf(list);
}

function readRepositoryNames(json: unknown): RepositoryNames {
  // Missing or oddly shaped parts turn into null one by one, so a repository without a parent
  // still keeps its own name.
  const { nameWithOwner, parent } = isRecord(json) ? json : {};
  const { owner, name } = isRecord(parent) ? parent : {};
  const login = isRecord(owner) ? owner.login : undefined;
  return {
    repository: typeof nameWithOwner === 'string' ? nameWithOwner : null,
    parent: typeof login === 'string' && typeof name === 'string' ? `${login}/${name}` : null,
  };
}

/** What the tool or git says reaches the person in their own words. */
function toGitHubError(error: unknown): unknown {
  const known = toServiceError(error);
  // Errors that are already a KernelError keep their message; the rest are worded from their
  // stderr as failures of the tool.
  return known instanceof KernelError ? known : gitHubCliError(error as { stderr?: string });
}
