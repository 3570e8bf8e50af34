import { randomUUID } from 'node:crypto';
import { appendFile, chmod, cp, lstat, mkdir, readdir, rename, rm, stat, writeFile } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { type GitClient, type GitLogger, isGitError, type WorktreeEntry } from '@vorn/git-client';
import { ifMissing, KernelError, messageOf } from '@vorn/kernel';
import { exists, readText } from '@vorn/kernel/files';
import { copyAround } from '@vorn/plugin-work-sessions/contracts';
import { shortNameOf } from '../shared/branchRefs';
import { mapFailure, toWorktreeError } from '../shared/gitErrors';
import { BaseBranches } from './BaseBranches';
import { managedBranchName, randomName, uniqueName } from './branchNames';
import { KeyedQueue } from './KeyedQueue';
import { LargeFileStorage } from './LargeFileStorage';
import {
  copiesFolderOf,
  defaultPathIdentity,
  isManagedBranch,
  isManagedWorktree,
  mainRootOfCopy,
  MANAGED_BRANCH_PREFIX,
  type PathIdentity,
} from './pathIdentity';
import { folderGone } from './repositoryFailures';

interface CreateWorktreeRequest {
  workingDirectory: string;
  baseBranch?: string;
  /** A wish in free text. */
  branch?: string;
  /** Where worktrees were that may be made again. */
  reserved?: readonly string[];
  /** Called before there is anything to see of the worktree. */
  onBegin?: (worktree: Pick<CreatedWorktree, 'directory' | 'branch'>) => void;
}

interface CreatedWorktree {
  directory: string;
  branch: string;
  /** The ref that the branch was started from. */
  baseRef?: string;
  warning?: string;
}

interface RestoreWorktreeRequest {
  path: string;
  branch: string;
  onMissing?: () => void;
  /** Told when the branch was gone, too, and now begins anew from this one. */
  onNewBranch?: (base: string) => void;
}

interface WorktreeManagerOptions {
  client: GitClient;
  logger: GitLogger;
  resolveDefaultBranch: (directory: string) => Promise<string | null>;
  random?: () => number;
  renameDirectory?: (from: string, to: string) => Promise<void>;
  removeDirectory?: (path: string) => Promise<void>;
  sleep?: (milliseconds: number) => Promise<unknown>;
  now?: () => number;
  lfsReprobeTtl?: number;
  baseFetchPatience?: number;
  pathIdentity?: PathIdentity;
}

const FOLDER_PREFIX = 'vorn-';
const ASIDE_PREFIX = '.vorn-delete-';
const EXCLUDED = '.vorn/worktrees/';
const METADATA_FILE = 'vorn-agent-manager-metadata.json';
/** The reason with which git locks a worktree while it makes it. */
const MAKING_LOCK = 'initializing';
const ATTEMPTS = 8;
const RETRY_MS = 250;
const MAX_SUFFIX = 10_001;

const codeOf = (error: unknown) => (error as NodeJS.ErrnoException | null)?.code ?? '';
const business = (message: string) => new KernelError('BUSINESS', message);
const folderNameOf = (branch: string) => branch.replaceAll('/', '-');
/** Others have no use for one around their worktrees: "next build" would take it for the project's own. */
const hasEslintrc = async (folder: string) =>
  (await readdir(folder)).some((name) => name.startsWith('.eslintrc')) ||
  (await readText(join(folder, 'package.json'))).includes('"eslintConfig"');

/** Makes, renames and removes the git worktrees that isolated work sessions run in. Everything else it leaves alone. */
export class WorktreeManager {
  readonly #options: Required<WorktreeManagerOptions>;
  /** Keeps the worktree operations of one repository apart; the key is its main worktree. */
  readonly #worktreeQueue = new KeyedQueue();
  readonly #bases: BaseBranches;
  readonly #lfs: LargeFileStorage;

  constructor(options: WorktreeManagerOptions) {
    this.#options = {
      random: Math.random,
      renameDirectory: rename,
      removeDirectory: (path) => rm(path, { recursive: true, force: true, maxRetries: 3, retryDelay: 200 }),
      sleep: (milliseconds) => delay(milliseconds),
      now: Date.now,
      lfsReprobeTtl: 300_000,
      baseFetchPatience: 10_000,
      pathIdentity: defaultPathIdentity,
      ...options,
    };
    this.#bases = new BaseBranches(this.#options);
    this.#lfs = new LargeFileStorage(this.#options);
  }

  createWorktree(request: CreateWorktreeRequest): Promise<CreatedWorktree> {
    return mapFailure(toWorktreeError, async () => {
      const { workingDirectory } = request;
      await this.#assertUsable(workingDirectory);
      const [main] = await this.#client.worktrees({ cwd: workingDirectory });
      if (!main) throw business('Could not resolve the main worktree of this repository.');
      return this.#worktreeQueue.run(main.path, () => this.#create(request, main.path));
    });
  }

  renameWorktreeBranch(request: {
    path: string;
    currentBranch: string;
    requestedBranch: string;
  }): Promise<{ branch: string } | null> {
    return mapFailure(toWorktreeError, async () => {
      const path = await this.#options.pathIdentity.canonical(copyAround(request.path));
      return this.#worktreeQueue.run(await this.#mainRootOf(path), () => this.#rename({ ...request, path }));
    });
  }

  /** `branch` is that of a worktree which is gone already. Answers the branch that was deleted with it. */
  removeWorktree(request: {
    path: string;
    branch?: string | undefined;
    deleteBranch?: boolean;
  }): Promise<string | undefined> {
    const { path: given, branch, deleteBranch = true } = request;
    return mapFailure(toWorktreeError, async () => {
      const path = await this.#options.pathIdentity.canonical(copyAround(given));
      return this.#worktreeQueue.run(await this.#mainRootOf(path), () => this.#remove(path, deleteBranch, branch));
    });
  }

  /** Makes a worktree again at the place where it was. Answers whether it was missing. */
  restoreWorktree(request: RestoreWorktreeRequest): Promise<boolean> {
    const { path: given, onMissing } = request;
    return mapFailure(toWorktreeError, async () => {
      const path = await this.#options.pathIdentity.canonical(copyAround(given));
      const mainRoot = mainRootOfCopy(path);
      if (!this.#isManaged(path, mainRoot) || (await this.isWhole(path))) return false;
      if (!(await exists(mainRoot))) throw folderGone(mainRoot);
      onMissing?.();
      return this.#worktreeQueue.run(await this.#mainRootOf(mainRoot), () =>
        this.#restore({ ...request, path }, mainRoot),
      );
    });
  }

  /** Notes in the worktree's git folder which chat works in it, for agent managers in code editors. The first stays. */
  async linkAgentManagerSession(request: { path: string; sessionId: string; baseRef?: string }): Promise<boolean> {
    const path = await this.#options.pathIdentity.canonical(copyAround(request.path));
    if (!(await exists(path))) return false;
    const listed = await this.#client.worktrees({ cwd: path }).catch(() => []);
    const [main] = listed;
    if (!main || !this.#isManaged(path, main.path) || !this.#entryOf(path, listed)) return false;

    const gitDir = await gitDirOf(path);
    if (!gitDir) return false;
    const record = { sessionId: request.sessionId, ...(await this.#parentOf(path, request.baseRef)) };
    try {
      await writeFile(join(gitDir, METADATA_FILE), JSON.stringify(record), { flag: 'wx' });
      return true;
    } catch (error) {
      if (codeOf(error) === 'EEXIST') return false;
      throw error;
    }
  }

  get #client(): GitClient {
    return this.#options.client;
  }

  #isManaged(path: string, mainRoot: string): boolean {
    return isManagedWorktree(this.#options.pathIdentity, path, mainRoot);
  }

  #entryOf(path: string, listed: WorktreeEntry[]): WorktreeEntry | undefined {
    return listed.find((entry) => this.#options.pathIdentity.same(entry.path, path));
  }

  async #mainRootOf(path: string): Promise<string> {
    const [main] = await this.#listAround(path);
    return main?.path ?? resolve(path);
  }

  /** The worktrees of the repository that a worktree belongs to, also when its folder is gone. */
  #listAround(path: string): Promise<WorktreeEntry[]> {
    return this.#client
      .worktrees({ cwd: path })
      .catch(() => this.#client.worktrees({ cwd: dirname(path) }))
      .catch(() => this.#client.worktrees({ cwd: mainRootOfCopy(path) }))
      .catch(() => []);
  }

  // --- creating -----------------------------------------------------------------------------------------------------

  async #assertUsable(directory: string): Promise<void> {
    const type = await this.#client.repositoryType(directory);
    if (type.kind === 'unsafe') throw business(`Git detected dubious ownership in repository at "${type.path}".`);
    if (type.kind !== 'regular') throw business('Worktrees need a regular git repository.');
    // Of a worktree that git has only begun, `--all` by itself would meet a HEAD that names no commit.
    const findCommit = ['rev-list', '--single-worktree', '--all', '-n', '1'];
    const newest = await this.#client.exec(findCommit, 'findCommit', { cwd: directory });
    if (newest.stdout === '') {
      throw business('This repository has no commits yet. Create an initial commit to use worktrees.');
    }
    await this.#lfs.assertUsable(directory, type.topLevelWorkingDirectory);
  }

  async #create(request: CreateWorktreeRequest, mainRoot: string): Promise<CreatedWorktree> {
    const { workingDirectory } = request;
    const baseBranch = request.baseBranch ?? (await this.#options.resolveDefaultBranch(workingDirectory));
    const base = baseBranch ? await this.#bases.refresh(workingDirectory, mainRoot, baseBranch) : undefined;
    const warning = base?.warning;

    for (let isSecondAttempt = false; ; isSecondAttempt = true) {
      const branch = await this.#chooseBranch(request, copiesFolderOf(mainRoot));
      const directory = join(copiesFolderOf(mainRoot), folderNameOf(branch));
      const baseRef = base && (await this.#bases.chooseRef(workingDirectory, base));
      await this.#excludeCopies(workingDirectory, mainRoot);
      request.onBegin?.({ directory, branch });
      try {
        await this.#client.addWorktree(directory, {
          cwd: workingDirectory,
          createBranch: branch,
          ...(baseRef && { commitish: `${baseRef}^{commit}` }),
        });
      } catch (error) {
        if (!(await this.#wasMadeAllTheSame(error, workingDirectory, directory))) {
          const isTaken = /already exists/i.test(messageOf(error));
          if (isTaken && !isSecondAttempt) continue;
          // Git takes back the folder and leaves the branch that it has made.
          if (!isTaken) await this.#deleteBranch(branch, mainRoot).catch(() => {});
          if (baseBranch && /not a valid object name|invalid reference/i.test(messageOf(error))) {
            throw business(`The branch "${baseBranch}" no longer exists.`);
          }
          throw error;
        }
      }
      await this.#completeHooks(directory, mainRoot);
      return { directory, branch, ...(warning && { warning }), ...(baseRef && { baseRef: shortNameOf(baseRef) }) };
    }
  }

  /** The hooks of Husky 8 begin with a file that its installation makes and git ignores. Without it no commit succeeds. */
  async #completeHooks(directory: string, mainRoot: string): Promise<void> {
    // Elsewhere than in the repository's own settings the client names another folder, so that no hook runs.
    const options = { cwd: mainRoot, successExitCodes: new Set([0, 1]) };
    try {
      const asked = ['config', '--local', '--get', 'core.hooksPath'];
      const hooks = (await this.#client.exec(asked, 'findHooks', options)).stdout.trim();
      const [made, missing] = [mainRoot, directory].map((root) => join(root, hooks, '_')) as [string, string];
      const isMissing = (await exists(dirname(missing))) && !(await exists(missing));
      if (hooks !== '' && isMissing && (await exists(made))) await cp(made, missing, { recursive: true });
    } catch (error) {
      // The worktree is whole, but for its hooks.
      this.#options.logger.error(`Failed to complete the hooks of ${directory}: ${messageOf(error)}`);
    }
  }

  /** A failing post-checkout hook ends git with an error, whatever it says, but it runs only once the worktree is whole. */
  async #wasMadeAllTheSame(error: unknown, workingDirectory: string, directory: string): Promise<boolean> {
    // A hook may say the same of a database or a link.
    const isAnother = /^(fatal: .+|A branch with that name) already exists/m.test(messageOf(error));
    if (isAnother || !(await this.isWhole(directory))) return false;
    const listed = await this.#client.worktrees({ cwd: workingDirectory }).catch(() => []);
    return this.#entryOf(directory, listed) !== undefined;
  }

  async #chooseBranch(request: CreateWorktreeRequest, copiesFolder: string): Promise<string> {
    const [branches, folders] = await Promise.all([
      this.#client.branches({ cwd: request.workingDirectory }),
      readdir(copiesFolder).catch(() => []),
    ]);
    for (const folder of folders) if (folder.startsWith(ASIDE_PREFIX)) this.#removeLater(join(copiesFolder, folder));
    const taken = new Set([
      ...(branches ?? [])
        .filter(({ name }) => isManagedBranch(name))
        .map(({ name }) => name.slice(MANAGED_BRANCH_PREFIX.length)),
      ...[...folders, ...(request.reserved ?? []).map((path) => basename(copyAround(path)))]
        .filter((name) => name.startsWith(FOLDER_PREFIX))
        .map((name) => name.slice(FOLDER_PREFIX.length)),
    ]);
    const wished = managedBranchName(request.branch?.trim() ?? '').slice(MANAGED_BRANCH_PREFIX.length);
    return MANAGED_BRANCH_PREFIX + uniqueName(wished || randomName(taken, this.#options.random), taken);
  }

  async #excludeCopies(workingDirectory: string, mainRoot: string): Promise<void> {
    const info = join(await this.#client.gitCommonDir({ cwd: workingDirectory }), 'info');
    const file = join(info, 'exclude');
    const copies = copiesFolderOf(mainRoot);
    for (const path of [info, file, dirname(copies), copies]) {
      const isLink = (await lstat(path).catch(ifMissing(undefined)))?.isSymbolicLink();
      if (isLink) throw business(`"${path}" is a link, and a worktree would change what lies behind it.`);
    }
    for (const folder of [dirname(copies), copies]) await makeShared(folder, mainRoot);
    const writeFence = (name: string, text: string) =>
      writeFile(join(copies, name), text, { flag: 'wx' }).catch((error) => {
        if (codeOf(error) !== 'EEXIST') throw error;
      });
    // For the git of another computer that gets the folder without this one's git data: a commit there would take them.
    await writeFence('.gitignore', '*\n');
    // ESLint also goes by the settings of all folders above, and refuses to work where both load a plugin of their own.
    // In YAML, as there no formatter's settings want it otherwise.
    if (await hasEslintrc(mainRoot)) await writeFence('.eslintrc.yml', 'root: true\n');
    const text = await readText(file);
    if (text.includes(EXCLUDED)) return;
    await mkdir(info, { recursive: true });
    const gap = text !== '' && !text.endsWith('\n') ? '\n' : '';
    await appendFile(file, `${gap}\n# Vorn chat session worktrees\n${EXCLUDED}\n`);
  }

  // --- making again -------------------------------------------------------------------------------------------------

  /** Git locks a worktree while it makes it. A lock that is left over tells that this was cut short. */
  async isWhole(path: string): Promise<boolean> {
    if (!(await exists(path))) return false;
    const gitDir = await gitDirOf(path);
    return !gitDir || (await readText(join(gitDir, 'locked'))).trim() !== MAKING_LOCK;
  }

  async #restore(request: RestoreWorktreeRequest, mainRoot: string): Promise<boolean> {
    const { path, branch, onNewBranch } = request;
    // Somebody else may have been quicker.
    if (await this.isWhole(path)) return false;
    await this.#excludeCopies(mainRoot, mainRoot);
    // Git may still know one there whose folder has gone.
    await this.#remove(path, false);
    const add = async (from: { createBranch?: string; commitish?: string }) => {
      try {
        await this.#client.addWorktree(path, { cwd: mainRoot, ...from });
      } catch (error) {
        if (!(await this.#wasMadeAllTheSame(error, mainRoot, path))) throw error;
      }
    };
    try {
      await add({ commitish: branch });
    } catch (error) {
      if (!/not a valid object name|invalid reference/i.test(messageOf(error))) throw error;
      // Somebody has merged and deleted it.
      const name = await this.#options.resolveDefaultBranch(mainRoot);
      const [main] = await this.#client.worktrees({ cwd: mainRoot });
      const ref = name ? await this.#bases.chooseMergedRef(mainRoot, mainRoot, name) : (main?.branch ?? 'HEAD');
      await add({ createBranch: branch, commitish: `${ref}^{commit}` });
      onNewBranch?.(shortNameOf(ref));
    }
    await this.#completeHooks(path, mainRoot);
    return true;
  }

  // --- renaming -----------------------------------------------------------------------------------------------------

  async #rename(request: { path: string; currentBranch: string; requestedBranch: string }) {
    const { path: cwd, currentBranch, requestedBranch } = request;
    const [main] = await this.#client.worktrees({ cwd });
    if (!main || !this.#isManaged(cwd, main.path)) return null;
    if ((await this.#client.status({ cwd }))?.currentBranch !== currentBranch) return null;

    const [local, remote] = await Promise.all([
      this.#client.branches({ cwd }),
      this.#client.branches({ cwd, prefixes: ['refs/remotes'] }),
    ]);
    if (!local || !remote) return null;
    // A published branch keeps its name.
    const isPublished =
      local.some(({ name, upstream }) => name === currentBranch && upstream !== null) ||
      remote.some(({ name }) => name.endsWith(`/${currentBranch}`));
    if (isPublished) return null;

    const wished = managedBranchName(requestedBranch.trim());
    if (!wished || wished === currentBranch || !(await this.#client.checkRefFormat(wished, { cwd }))) return null;
    const taken = new Set([
      ...local.map(({ name }) => name),
      ...remote.map(({ name }) => name.slice(name.indexOf('/') + 1)),
    ]);
    const branch = uniqueName(wished, taken);
    if (Number(branch.slice(wished.length + 1)) > MAX_SUFFIX) return null;
    await this.#client.renameBranch(currentBranch, branch, { cwd });
    return { branch };
  }

  // --- removing -----------------------------------------------------------------------------------------------------

  async #remove(path: string, deleteBranch: boolean, knownBranch?: string): Promise<string | undefined> {
    // A folder that git cannot look into is not gone.
    const listed = (await exists(path)) ? await this.#client.worktrees({ cwd: path }) : await this.#listAround(path);
    const [main] = listed;
    if (!main) return undefined;
    const entry = this.#entryOf(path, listed);
    if (!this.#isManaged(path, main.path)) {
      if (!entry) return undefined;
      throw business('Refusing to remove this directory: it is not a Vorn-managed worktree.');
    }

    // Git would keep the branch of a locked worktree, after its folder has gone.
    if (entry?.isLocked) await this.#unlock(entry, main.path);
    if (entry) await this.#removeFolder(path, main.path);

    const branch = entry?.branch?.replace('refs/heads/', '') ?? knownBranch ?? branchOfFolder(path);
    if (!deleteBranch || !branch || !isManagedBranch(branch)) return undefined;
    await this.#deleteBranch(branch, main.path);
    return branch;
  }

  /** Git locks a worktree while it makes it, and cannot free it when it is cut short. Any other lock is a person's. */
  async #unlock({ path, lockReason }: WorktreeEntry, mainRoot: string): Promise<void> {
    if (lockReason !== MAKING_LOCK) {
      const reason = lockReason && ` (${lockReason})`;
      throw business(`"${basename(path)}" is locked${reason}. Run "git worktree unlock" to be able to delete it.`);
    }
    await this.#client.exec(['worktree', 'unlock', path], 'unlockWorktree', { cwd: mainRoot });
  }

  /** Moves the folder aside first: the worktree is gone at once, however long its files take to delete. */
  async #removeFolder(path: string, mainRoot: string): Promise<void> {
    const aside = join(dirname(path), ASIDE_PREFIX + randomUUID());
    const isAside = await this.#moveAside(path, aside);
    // Git forgets this one alone. A prune would cut off the person's own, too, where their disk is not there just now.
    await this.#client.removeWorktree(path, { cwd: mainRoot, force: true });
    this.#removeLater(isAside ? aside : path);
  }

  async #moveAside(path: string, aside: string): Promise<boolean> {
    for (let attempt = 1; attempt <= ATTEMPTS; attempt++) {
      try {
        await this.#options.renameDirectory(path, aside);
        return true;
      } catch (error) {
        if (!['EBUSY', 'EPERM', 'EACCES', 'ENOTEMPTY'].includes(codeOf(error))) return false;
        if (attempt < ATTEMPTS) await this.#options.sleep(RETRY_MS);
      }
    }
    return false;
  }

  async #deleteBranch(branch: string, mainRoot: string): Promise<void> {
    for (let attempt = 1; ; attempt++) {
      try {
        return await this.#client.deleteBranch(branch, { cwd: mainRoot });
      } catch (error) {
        const text = messageOf(error);
        if (/not found|no such branch/i.test(text)) return;
        const isBusy =
          isGitError(error, 'LockFileAlreadyExists') || /another git process seems to be running/i.test(text);
        if (!isBusy || attempt === ATTEMPTS) throw error;
        await this.#options.sleep(RETRY_MS);
      }
    }
  }

  #removeLater(path: string): void {
    this.#options
      .removeDirectory(path)
      .catch((error: unknown) => this.#options.logger.error(`Failed to delete ${path}: ${messageOf(error)}`));
  }

  async #parentOf(cwd: string, baseRef: string | undefined) {
    if (!baseRef) return {};
    const remotes = await this.#client.remotes({ cwd }).catch(() => []);
    const remote = remotes.find((name) => baseRef.startsWith(`${name}/`));
    return remote ? { parentBranch: baseRef.slice(remote.length + 1), remote } : { parentBranch: baseRef };
  }
}

/** Makes a folder, unless it is there. Whoever may add something to the project can do so in this folder, too. */
async function makeShared(folder: string, project: string): Promise<void> {
  try {
    await mkdir(folder);
  } catch (error) {
    if (codeOf(error) === 'EEXIST') return;
    throw error;
  }
  const { mode } = await stat(project);
  // Some disks know no modes, and refuse.
  await chmod(folder, mode).catch(() => {});
}

/** The folder in which git keeps what it knows of a worktree. */
export async function gitDirOf(worktree: string): Promise<string | undefined> {
  const [, gitDir] = /^gitdir:\s*(.+)$/m.exec(await readText(join(worktree, '.git'))) ?? [];
  return gitDir && resolve(worktree, gitDir.trim());
}

function branchOfFolder(path: string): string | undefined {
  const name = basename(path);
  return name.length > FOLDER_PREFIX.length && name.startsWith(FOLDER_PREFIX)
    ? MANAGED_BRANCH_PREFIX + name.slice(FOLDER_PREFIX.length)
    : undefined;
}
