import { existsSync } from 'node:fs';
import { basename, dirname, join, relative } from 'node:path';
import {
  GitFileTooLargeError,
  type GitClient,
  type GitLogger,
  type GitStatus,
  isGitError,
  type WorkingDirectoryPatch,
} from '@vorn/git-client';
import { KernelError, shareRuns } from '@vorn/kernel';
import { copyAround } from '@vorn/plugin-work-sessions/contracts';
import {
  type BranchList,
  explainLeftOut,
  type OperationUnderWay,
  type PullRequestContext,
  type StagedChanges,
  type StatusSummary,
  summarizeStatus,
  type WorktreeRecord,
} from '../../contracts';
import type { GitHubCli } from '../github/GitHubCli';
import { PullRequests } from '../github/PullRequests';
import { reachedAddress } from '../github/reachedAddress';
import { findRef, toRef } from '../shared/branchRefs';
import { mapFailure, toCheckoutError, toCommandError, toServiceError } from '../shared/gitErrors';
import { createPluginGitClient, withReadiness } from '../shared/pluginGitClient';
import { findRemoteBranches, remoteFetchEnvironment, SILENCE_ENVIRONMENT } from '../shared/remoteFetch';
import { invalidBranchName } from './branchNames';
import { findDefaultBranch } from './findDefaultBranch';
import { defaultPathIdentity, isManagedWorktree, type PathIdentity } from './pathIdentity';
import { describePullRequest, describeStagedChanges } from './describeChanges';
import { isSameProject } from './isSameProject';
import { KeyedQueue } from './KeyedQueue';
import { refuseToLeave } from './refuseToLeave';
import {
  folderGone,
  isGone,
  patchUnderWay,
  refuseUnreadable,
  refuseWithReason,
  repositoryWithin,
} from './repositoryFailures';
import { findMarked, settleConflicts } from './settleConflicts';
import { findFollowers, findLeftBehind, findLeftOver, findTop } from './submodules';
import { findUnderWay } from './underWay';
import { WorkingTreePatches } from './WorkingTreePatches';
import { readWorkingTreeStats } from './workingTreeStats';
import { assertInsideWorkingDirectory, assertWorkspaceDirectory, type WorkspaceGuard } from './workspaceGuard';
import { gitDirOf, WorktreeManager } from './WorktreeManager';
import { hasOwnCommits, hasWork, type WorkRequest } from './worktreeWork';

interface GitServiceOptions {
  logger: GitLogger;
  workspaces: WorkspaceGuard;
  createClient?: () => GitClient;
  /** Settles when the person's login shell has given its environment. */
  environmentReady?: () => Promise<unknown>;
  pathIdentity?: PathIdentity;
  now?: () => number;
  gh: GitHubCli;
  /** Holds patches and nothing else. Without it, or where it cannot be used, the system's temporary folder does. */
  patchFolder?: string;
}

/** Windows ask of every folder, whether it is one or not. */
const OUTSIDE_REPOSITORY = new Set(['NotAGitRepository'] as const);
const RECENT_BRANCHES = 5;
const FETCH_PAUSE_MS = 60_000;
/** A remote that never answers would leave every later fetch waiting for this one. */
const FETCH_LIMIT_MS = 5 * 60_000;
/** Nothing else can be done with the repository meanwhile. Hooks and large files may take long, but not for ever. */
const COMMAND_LIMIT_MS = 30 * 60_000;

function refuseOption(...names: (string | undefined)[]) {
  for (const name of names) if (name?.startsWith('-')) throw invalidBranchName(name);
}

/** The plugin's one way to git: every folder is checked, every failure gets its sentence. */
export class GitService {
  readonly #client: GitClient;
  readonly #workspaces: WorkspaceGuard;
  readonly #paths: PathIdentity;
  readonly #now: () => number;
  readonly #worktreeManager: WorktreeManager;
  readonly #patches: WorkingTreePatches;
  readonly pullRequests: PullRequests;
  /** How to end the command of a person that runs in a folder. */
  readonly #stops = new Map<string, AbortController>();
  /** A worktree stays, and its branch keeps its name, while it is pushed: else commits get lost, or nobody finds them. */
  readonly #branchQueue = new KeyedQueue();
  /** Who marks one file after the other does not wait for git in between. */
  readonly #resolveQueue = new KeyedQueue();
  readonly #fetches = new Map<string, { running?: Promise<void>; stop?: AbortController; settledAt?: number }>();
  #othersFetching = 0;

  constructor(options: GitServiceOptions) {
    const { logger, workspaces, environmentReady, pathIdentity = defaultPathIdentity, now = Date.now } = options;
    const client = options.createClient?.() ?? createPluginGitClient(logger);
    this.#client = environmentReady ? withReadiness(client, environmentReady) : client;
    this.#patches = new WorkingTreePatches(this.#client, options.patchFolder);
    this.#workspaces = workspaces;
    this.#paths = pathIdentity;
    this.#now = now;
    this.#worktreeManager = new WorktreeManager({
      client: this.#client,
      logger,
      pathIdentity,
      resolveDefaultBranch: (directory) => this.#defaultBranch(directory),
    });
    this.pullRequests = new PullRequests({
      client: this.#client,
      gh: options.gh,
      authorize: (directory) => assertWorkspaceDirectory(this.#workspaces, directory),
      originUrl: (directory) => this.originUrl(directory),
      defaultBranch: (directory) => this.defaultBranch(directory),
      now,
    });
  }

  available(): Promise<boolean> {
    return this.#client.version().then(
      (version) => version !== '',
      () => false,
    );
  }

  // What git looks at all files for takes seconds in a large folder, and every pane asks again when one has changed.

  readonly status = shareRuns((directory: string) => this.#read(directory, () => this.#status(directory)));

  /** What a commit from here would take, for windows. */
  readonly statusSummary = shareRuns((directory: string) =>
    this.#read(directory, async (): Promise<StatusSummary | null> => {
      const status = await this.#status(directory, { includeSubmoduleFiles: false });
      const leftOver = await findLeftOver(this.#client, directory, status);
      return status && summarizeStatus(status, leftOver);
    }),
  );

  readonly workingTreeStats = shareRuns((directory: string) =>
    this.#run(directory, toCommandError, () => readWorkingTreeStats(this.#client, directory)),
  );

  readonly branches = shareRuns((directory: string) => this.#branches(directory));

  async #status(
    cwd: string,
    options?: { includeSubmoduleFiles: boolean },
  ): Promise<(GitStatus & { underWay?: OperationUnderWay }) | null> {
    const status = await this.#client.status({ cwd, ...options });
    if (!status) return null;
    const isClean = status.workingDirectory.files.length === 0;
    // In the middle of a rebase no branch is checked out.
    const underWay = isClean || !status.currentBranch ? await findUnderWay(this.#client, cwd) : undefined;
    // A rebase goes on only once git itself has been told that its conflicts are resolved.
    if (isClean || underWay?.operation === 'rebase') return { ...status, ...(underWay && { underWay }) };
    return settleConflicts(this.#client, cwd, status);
  }

  #branches(directory: string): Promise<BranchList | null> {
    return this.#read(directory, async () => {
      const cwd = directory;
      const [all, head, originHead, configured, recent] = await Promise.all([
        this.#client.branches({ cwd, prefixes: ['refs/heads', 'refs/remotes'] }),
        this.#client.headBranch({ cwd }),
        this.#originHead(cwd),
        this.#client.globalConfigValue('init.defaultBranch'),
        this.#client.recentBranches(RECENT_BRANCHES + 1, { cwd }),
      ]).catch(refuseWithReason(directory));
      if (!all) {
        await refuseUnreadable(this.#client, directory);
        return null;
      }
      const kinds = all.map((branch) => {
        const kind = branch.ref.startsWith('refs/remotes/') ? ('remote' as const) : ('local' as const);
        return { ...branch, kind };
      });
      const local = kinds.filter(({ kind }) => kind === 'local');
      const localNames = new Set(local.map(({ name }) => name));
      // A remote branch that a local one tracks is shown through the local one.
      const tracked = new Set(local.map(({ upstream }) => upstream));
      const branches = kinds.filter(({ kind, name }) => kind === 'local' || !tracked.has(name));
      const defaultBranch = findDefaultBranch(branches, originHead, configured);
      return {
        ...(head && { currentBranch: head.name }),
        branches,
        ...(defaultBranch !== undefined && { defaultBranch }),
        recentBranches: recent
          .filter((name) => name !== defaultBranch && localNames.has(name))
          .slice(0, RECENT_BRANCHES),
      };
    });
  }

  repositoryType(directory: string) {
    return this.#read(directory, async () => {
      // Git takes it for a folder without a repository, in which one could be made.
      if (!existsSync(directory)) throw folderGone(directory);
      const type = await this.#client.repositoryType(directory);
      if (type.kind === 'missing') await refuseUnreadable(this.#client, directory);
      return type;
    });
  }

  defaultBranch(directory: string): Promise<string | null> {
    return this.#read(directory, () => this.#defaultBranch(directory));
  }

  async #defaultBranch(cwd: string): Promise<string | null> {
    const ofOrigin = await this.#originHead(cwd);
    if (ofOrigin) return ofOrigin;
    const names = new Set((await this.#client.branches({ cwd }))?.map(({ name }) => name));
    return ['main', 'master'].find((name) => names.has(name)) ?? null;
  }

  /**
   * The main branch, as git noted it with the clone. Who forks that calls it "upstream", and the fork is the new origin.
   * A project that has renamed its main branch since no longer has the old one, nor has one that began as a copy of another:
   * most call theirs "main".
   */
  async #originHead(cwd: string): Promise<string | null> {
    const places = { origin: ['refs/remotes/origin'], upstream: ['refs/heads', 'refs/remotes/origin'] };
    for (const [remote, own] of Object.entries(places)) {
      const head = await this.#client.remoteHead(remote, { cwd });
      if (!head) continue;
      for (const name of [head, 'main']) {
        const refs = own.map((place) => `${place}/${name}`);
        if (await findRef(this.#client, cwd, refs)) return name;
      }
    }
    return null;
  }

  /** The worktrees with a branch that lie inside workspace folders; null outside a repository. */
  worktrees(directory: string): Promise<WorktreeRecord[] | null> {
    return this.#read(directory, async () => {
      try {
        const listed = await this.#client.worktrees({ cwd: directory });
        const canonical = (path: string) => this.#paths.canonical(path);
        const data = await canonical(await this.#client.gitCommonDir({ cwd: directory }));
        const mainRoot = await canonical(listed[0]?.path ?? directory);
        const folders = await Promise.all((this.#workspaces.folderPaths() ?? []).map(canonical));
        const records = await Promise.all(
          listed.map(async ({ path, branch, isDetached, isPrunable, type }) => {
            if (!branch || isDetached || isPrunable) return undefined;
            const ownData = type === 'linked' && (await gitDirOf(path));
            // A copied repository still lists the worktrees of the one that it was copied from.
            if (ownData && !this.#paths.within(data, await canonical(ownData))) return undefined;
            const real = await canonical(path);
            // A workspace may be a folder within its repository, and the copies of its sessions lie outside of it.
            const isOwn = isManagedWorktree(this.#paths, real, mainRoot);
            if (!isOwn && !folders.some((folder) => this.#paths.within(folder, real))) return undefined;
            return { path, name: basename(path), branch: branch.replace('refs/heads/', ''), isMain: type === 'main' };
          }),
        );
        return records.filter((record) => record !== undefined);
      } catch (error) {
        if (isGitError(error, 'NotAGitRepository')) return null;
        throw error;
      }
    });
  }

  async resolveWorktree(request: { workingDirectory: string; directory: string }) {
    const [listed, wanted] = await Promise.all([
      this.worktrees(request.workingDirectory),
      this.#paths.canonical(request.directory),
    ]);
    for (const { path, branch, isMain } of listed ?? []) {
      if (isMain || !this.#paths.same(await this.#paths.canonical(path), wanted)) continue;
      return { directory: await this.#sameFolderIn(path, request.workingDirectory), branch };
    }
    throw new KernelError('NOT_FOUND', 'That worktree no longer exists.');
  }

  checkout(
    directory: string,
    branch: string,
    create = false,
    startPoint?: string,
    kind: 'local' | 'remote' = 'local',
  ): Promise<void> {
    return this.#run(directory, toCheckoutError, async () => {
      refuseOption(branch, startPoint);
      const cwd = directory;
      await refuseToLeave(this.#client, cwd, { takesCommitsAlong: create && startPoint === undefined });
      const start = startPoint && (await toRef(this.#client, cwd, startPoint));
      if (create) await mapFailure(toCommandError, () => this.#client.createBranch(branch, start, { cwd }));
      await this.#withSubmodules(cwd, async () => {
        try {
          await this.#client.checkoutBranch(branch, { cwd, track: kind === 'remote' });
        } catch (error) {
          // A failing post-checkout hook ends git with an error, but it runs only on the new branch.
          const head = await this.#client.headBranch({ cwd }).catch(() => undefined);
          if (head && (kind === 'remote' ? head.upstream : head.name) === branch) return;
          // Or the next try fails, because the branch exists.
          if (create) await this.#client.deleteBranch(branch, { cwd }).catch(() => {});
          throw error;
        }
      });
    });
  }

  init(directory: string): Promise<void> {
    return this.#read(directory, () => this.#client.initRepository({ cwd: directory }));
  }

  getDiffContents({ workingDirectory, path, oldPath }: { workingDirectory: string; path: string; oldPath?: string }) {
    return this.#read(workingDirectory, async () => {
      assertInsideWorkingDirectory(workingDirectory, path);
      if (oldPath !== undefined) assertInsideWorkingDirectory(workingDirectory, oldPath);
      try {
        return await this.#client.getFileContents({ cwd: workingDirectory, path, oldPath });
      } catch (error) {
        if (!(error instanceof GitFileTooLargeError)) throw error;
        throw new KernelError('BUSINESS', `"${error.path}" is too large to expand.`, { cause: error });
      }
    });
  }

  /** Windows ask often: one run serves all who ask meanwhile, and nothing runs within a minute of the last. */
  async fetch(directory: string, { byPerson = false } = {}): Promise<void> {
    await assertWorkspaceDirectory(this.#workspaces, directory);
    const last = this.#fetches.get(directory);
    if (last?.running) return last.running;
    if (this.#othersFetching > 0) return;
    if (this.#now() - (last?.settledAt ?? -Infinity) < FETCH_PAUSE_MS) return;
    const stop = new AbortController();
    const running = this.#run(directory, toCommandError, async () => {
      const remoteBranches = await findRemoteBranches(this.#client, directory);
      if (!remoteBranches) return;
      await this.#client.fetch(remoteBranches, 'fetch', {
        cwd: directory,
        expectedErrors: OUTSIDE_REPOSITORY,
        env: await remoteFetchEnvironment(this.#client, { cwd: directory, byPerson }),
        byPerson,
        signal: AbortSignal.any([stop.signal, AbortSignal.timeout(FETCH_LIMIT_MS)]),
      });
    }).finally(() => this.#fetches.set(directory, stop.signal.aborted ? {} : { settledAt: this.#now() }));
    this.#fetches.set(directory, { running, stop });
    return running;
  }

  resolveConflict(directory: string, path: string): Promise<void> {
    const resolve = async () => {
      const marked = await findMarked(this.#client, directory, [path]);
      if (marked.has(path))
        throw new KernelError('BUSINESS', 'The file still has conflict markers. Remove them and save it first.');
      // The old name of a file that both sides have renamed is on no list, but a rebase would wait for it.
      const status = await this.#client.status({ cwd: directory, includeUntracked: false });
      const oldNames = status?.workingDirectory.files.filter(
        (file) => file.status.kind === 'Conflicted' && file.status.entry.action === 'both-deleted',
      );
      const places = [path, ...(oldNames ?? []).map((file) => file.path)].map((name) => `:(top,literal)${name}`);
      await this.#execLimited(directory, ['add', '--all', '--', ...places]);
    };
    return this.#run(directory, toCommandError, () => this.#resolveQueue.run(directory, resolve));
  }

  stageChanges(directory: string): Promise<StagedChanges> {
    return this.#run(directory, toCommandError, async () => {
      // Staging a file marks its conflict as resolved, with the markers in it.
      const status = await this.#status(directory, { includeSubmoduleFiles: false });
      if (status?.doConflictedFilesExist) throw new KernelError('BUSINESS', 'Resolve the conflicts before committing.');
      // A commit would have the person for its author, and other words.
      if ((await findUnderWay(this.#client, directory))?.operation === 'am') throw patchUnderWay();
      // Of a repository within this one only the name would be committed, and nobody else could get its files.
      const leftOver = await findLeftOver(this.#client, directory, status);
      const inner = status?.workingDirectory.files.find(({ path }) => path.endsWith('/') && !leftOver.includes(path));
      if (inner) throw repositoryWithin(inner.path.slice(0, -1));
      const leftOut = await findLeftBehind(this.#client, directory, status);
      const others = [...leftOver, ...leftOut].map((path) => `:(top,exclude,literal)${path}`);
      const places = others.length > 0 ? [':(top)', ...others] : [];
      await this.#execLimited(directory, ['add', '--all', '--', ...places]);
      const staged = await describeStagedChanges(this.#client, directory, places);
      const isNothingLeft = leftOut.length > 0 && staged.diffPatch === '' && !staged.message;
      if (isNothingLeft) throw new KernelError('BUSINESS', explainLeftOut(leftOut));
      return { ...staged, leftOut };
    });
  }

  /** What the text of a pull request into the base is written from. */
  pullRequestContext(directory: string, base: string): Promise<PullRequestContext> {
    return this.#run(directory, toCommandError, async () => {
      const baseInProject = await this.pullRequests.baseInProject(directory, base);
      return describePullRequest(this.#client, directory, { base, baseInProject });
    });
  }

  commit(directory: string, message: string): Promise<void> {
    return this.#run(directory, toCommandError, () => this.#execLimited(directory, ['commit', '-m', message]));
  }

  push(directory: string): Promise<void> {
    return this.#branchQueue.run(copyAround(directory), () => this.#push(directory));
  }

  #push(directory: string): Promise<void> {
    return this.#run(directory, toCommandError, async () => {
      const status = await this.#client.status({ cwd: directory, includeUntracked: false });
      const branch = status?.currentBranch;
      if (!branch) throw new KernelError('BUSINESS', 'Checkout a branch before pushing.');
      refuseOption(branch);
      const target = status.currentUpstreamBranch ? [] : await this.#findFirstTarget(directory, branch);
      try {
        await this.#execLimited(directory, ['push', ...target]);
      } catch (error) {
        // What others have pushed decides what the person can do next, who has just gone the same way.
        if (isGitError(error, 'PushNotFastForward')) {
          this.#fetches.delete(directory);
          await this.fetch(directory, { byPerson: true }).catch(() => {});
        }
        throw error;
      }
    });
  }

  /** Where a branch goes that follows none of the remotes' branches that are known here. */
  async #findFirstTarget(cwd: string, branch: string): Promise<string[]> {
    const source = `refs/heads/${branch}`;
    const options = { cwd, successExitCodes: new Set([0, 1]) };
    const read = async (setting: string) =>
      (await this.#client.exec(['config', '--get', setting], 'findPushTarget', options)).stdout.trim();
    const [remote, counterpart] = [await read(`branch.${branch}.remote`), await read(`branch.${branch}.merge`)];
    // "gh pr checkout" names the fork by its address. Nobody can push to what GitHub keeps in refs/pull.
    if (remote && remote !== 'origin' && counterpart.startsWith('refs/heads/')) {
      refuseOption(remote);
      return ['--set-upstream', remote, `${source}:${counterpart}`];
    }
    const remotes = await this.#client.remotes({ cwd });
    // Where "origin" is the project itself, this is one's own fork.
    const own = await read('remote.pushDefault');
    if (remotes.includes(own)) {
      refuseOption(own);
      return ['--set-upstream', own, source];
    }
    if (!remotes.includes('origin')) {
      const advice = 'Add one with "git remote add origin <address>".';
      throw new KernelError('BUSINESS', `This repository has no remote "origin" to push to. ${advice}`);
    }
    return ['--set-upstream', 'origin', source];
  }

  pull(directory: string): Promise<void> {
    const work = async () => {
      const { args, env, puttingAside } = await this.#client.planPull({ cwd: directory });
      await this.#withSubmodules(directory, () =>
        this.#execLimited(directory, args, env).catch((error: unknown) => {
          // Only where it must be: meanwhile no changed file is as the person has left it.
          if (!puttingAside || !isGitError(error, 'MergeWithLocalChanges')) throw error;
          return this.#execLimited(directory, args, puttingAside);
        }),
      );
    };
    return this.#withoutFetches(() => this.#run(directory, toCommandError, work));
  }

  /** Git leaves submodules where they were. Those that stood where the folder had them come along. */
  async #withSubmodules(directory: string, work: () => Promise<void>): Promise<void> {
    const followers = await findFollowers(this.#client, [await findTop(this.#client, directory)], work);
    // The folder itself is where it was to go, and a commit leaves out what could not follow.
    await this.#bringAlong(directory, followers).catch(() => {});
  }

  /** With their own submodules, which would not fit otherwise. */
  async #bringAlong(directory: string, followers: Awaited<ReturnType<typeof findFollowers>>): Promise<void> {
    for (const { top, paths } of followers) {
      const args = ['-C', top, 'submodule', 'update', '--', ...paths.map((path) => `:(literal)${path}`)];
      const update = () =>
        this.#execLimited(directory, args).catch((error: unknown) => {
          // One with changes that would be overwritten stays, and the others come along.
          if (!isGitError(error) || error.result.exitCode !== 1) throw error;
        });
      const folders = paths.map((path) => join(top, path));
      await this.#bringAlong(directory, await findFollowers(this.#client, folders, update));
    }
  }

  /** Git fails when it fetches twice at once, also in two worktrees of a repository. What nobody waits for gives way. */
  async #withoutFetches<T>(work: () => Promise<T>): Promise<T> {
    this.#othersFetching++;
    try {
      for (const { running, stop } of this.#fetches.values()) {
        stop?.abort();
        await running?.catch(() => {});
      }
      return await work();
    } finally {
      this.#othersFetching--;
    }
  }

  /** Ends the command of a person that runs in the folder, with its hooks. */
  stop(directory: string): void {
    this.#stops.get(directory)?.abort();
  }

  originUrl(directory: string): Promise<string | null> {
    return this.#run(directory, toCommandError, async () => {
      const { exitCode, stdout } = await this.#client.exec(['remote', 'get-url', 'origin'], 'originUrl', {
        cwd: directory,
        successExitCodes: new Set([0, 2]),
        expectedErrors: OUTSIDE_REPOSITORY,
      });
      return exitCode === 0 && stdout.trim() ? reachedAddress(stdout.trim()) : null;
    });
  }

  /** The caller releases the patch when it has been read. */
  createPatch({ cwd, unlimited }: { cwd: string; unlimited: boolean }): Promise<WorkingDirectoryPatch | null> {
    return this.#read(cwd, async () => {
      const patch = await this.#patches.create(cwd, unlimited).catch(refuseWithReason(cwd));
      if (!patch) await refuseUnreadable(this.#client, cwd);
      return patch;
    });
  }

  releasePatch(patchPath: string): Promise<void> {
    return this.#patches.release(patchPath);
  }

  dispose(): Promise<void> {
    return this.#patches.dispose();
  }

  /** Whether deleting a worktree would lose work. */
  async hasWorktreeWork(request: WorkRequest): Promise<boolean> {
    await assertWorkspaceDirectory(this.#workspaces, request.directory);
    return hasWork(this.#client, request);
  }

  /**
   * Removes a worktree whose making was cut short, unless there is work in it. No session has it, so it may lie outside
   * of every workspace folder.
   */
  async removeUnusedWorktree({ directory, branch }: { directory: string; branch: string }): Promise<boolean> {
    // Git may have taken the folder back itself and left the branch.
    const isThere = existsSync(directory);
    const cwd = isThere ? directory : dirname(directory);
    if (!existsSync(cwd)) return true;
    // Of one that git was still making, the missing files would count as deleted.
    const isWhole = await this.#worktreeManager.isWhole(directory);
    if (isWhole && (await hasWork(this.#client, { directory, strict: true }))) return false;
    if (await hasOwnCommits(this.#client, cwd, branch)) return false;
    await this.removeWorktree({ path: directory });
    return true;
  }

  /** One of them may not be in a workspace yet. */
  isSameProject(one: string, other: string): Promise<boolean> {
    return isSameProject(this.#client, one, other);
  }

  async createWorktree(request: Parameters<WorktreeManager['createWorktree']>[0]) {
    const created = await this.#withoutFetches(() => this.#worktreeManager.createWorktree(request));
    return { ...created, directory: await this.#sameFolderIn(created.directory, request.workingDirectory) };
  }

  /** A folder within the repository has its like in each worktree, unless the branch does not know it. */
  async #sameFolderIn(worktree: string, folder: string): Promise<string> {
    const type = await this.#client.repositoryType(folder);
    if (type.kind !== 'regular') return worktree;
    const [top, real] = await Promise.all(
      [type.topLevelWorkingDirectory, folder].map((path) => this.#paths.canonical(path)),
    );
    const like = join(worktree, relative(top!, real!));
    return existsSync(like) ? like : worktree;
  }

  renameWorktreeBranch(request: Parameters<WorktreeManager['renameWorktreeBranch']>[0]) {
    return this.#branchQueue.run(copyAround(request.path), () => this.#worktreeManager.renameWorktreeBranch(request));
  }

  removeWorktree(request: Parameters<WorktreeManager['removeWorktree']>[0]) {
    return this.#branchQueue.run(copyAround(request.path), () => this.#worktreeManager.removeWorktree(request));
  }

  restoreWorktree(...args: Parameters<WorktreeManager['restoreWorktree']>) {
    return this.#worktreeManager.restoreWorktree(...args);
  }

  linkAgentManagerSession(...args: Parameters<WorktreeManager['linkAgentManagerSession']>) {
    return this.#worktreeManager.linkAgentManagerSession(...args);
  }

  async #run<T>(directory: string, toError: (error: unknown) => unknown, work: () => Promise<T>): Promise<T> {
    await assertWorkspaceDirectory(this.#workspaces, directory);
    try {
      return await mapFailure(toError, work);
    } catch (error) {
      // That of an archived session, for example.
      if (await isGone(directory, error)) throw folderGone(directory);
      throw error;
    }
  }

  #read<T>(directory: string, work: () => Promise<T>): Promise<T> {
    return this.#run(directory, toServiceError, work);
  }

  async #execLimited(directory: string, args: string[], env?: Record<string, string | undefined>): Promise<void> {
    const stop = new AbortController();
    const limit = setTimeout(() => stop.abort(), COMMAND_LIMIT_MS);
    this.#stops.set(directory, stop);
    try {
      const { signal } = stop;
      const options = { cwd: directory, env: { ...SILENCE_ENVIRONMENT, ...env }, signal, byPerson: true };
      await this.#client.exec(args, args[0] ?? 'git', options);
    } finally {
      clearTimeout(limit);
      if (this.#stops.get(directory) === stop) this.#stops.delete(directory);
    }
  }
}
