import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, delimiter, dirname, join, relative, resolve, sep } from 'node:path';
import { registrationOf } from '../config/mainWorktree';
import { ANSWER_LIMIT_MS, git } from '../git';
import { realPath, requirePlace } from './paths';
import type { Target } from './paths';
import type { ToolContext } from './tool';

/** What the login shell reads at each start of the program, and what git, ssh and GitHub's tool are told to run. */
const PERSONAL_FILES =
  '.bash_login .bash_profile .bashrc .profile .zlogin .zprofile .zshenv .zshrc .config/fish .gitconfig .config/git .config/gh .ssh';

/** A repository's own data, and the Python that notebooks run in a folder. */
const OWN_FOLDERS = new Set(['.git', '.conda', '.venv']);

/**
 * Like `requirePlace`, for a change. Of the agent's own configuration, and of what runs without anybody who starts it,
 * the person decides every time, whatever the rules allow.
 */
export async function requirePlaceToChange(
  target: Target,
  context: ToolContext,
  /** The real paths of all that is changed in one go with it. */
  together: readonly string[] = [],
): Promise<void> {
  const path = realPath(target.path);
  const isProtected =
    context.protectedPaths.some((place) => isWithin(realPath(place), path)) ||
    runsUnasked(path, [path, ...together]) ||
    (await isHook(path)) ||
    isHiddenInHome(path, realPath(context.directory));
  if (!isProtected) return requirePlace(target, context);
  await context.require({
    permission: 'edit',
    patterns: [target.path],
    // The change itself may be asked for next, in a card that says the same otherwise.
    metadata: {
      filePath: target.path,
      configProtected: true,
      title: 'Allow changing a file that takes effect by itself?',
    },
    mustAsk: true,
  });
}

/** In any capitals: some disks know none. */
const isWithin = (place: string, path: string) =>
  join(path, sep).toLowerCase().startsWith(join(place, sep).toLowerCase());

/** Whether the program, or git for it, will run or obey a file by itself. */
function runsUnasked(path: string, written: readonly string[]): boolean {
  const folders = foldersInWorktree(path);
  if ([path, ...folders].some((place) => OWN_FOLDERS.has(basename(place).toLowerCase()))) return true;
  if (folders.some((folder) => isRepositoryData(folder, written))) return true;
  const personal = PERSONAL_FILES.split(' ').map((name) => realPath(join(homedir(), name)));
  if (personal.some((place) => isWithin(place, path))) return true;
  const programs = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  return programs.some((folder) => realPath(resolve(folder)) === dirname(path));
}

/** Whether git runs it by itself, from a folder that the repository has named for its hooks. */
async function isHook(path: string): Promise<boolean> {
  const folder = foldersAbove(path).find((above) => existsSync(above)) ?? '/';
  const signal = AbortSignal.timeout(ANSWER_LIMIT_MS);
  const asked = ['rev-parse', '--git-path', 'hooks/x'];
  const answer = await git(asked, folder, { isGuarded: false, signal }).catch(() => undefined);
  // Where git waits for a pipe, it may be one.
  if (answer === undefined) return signal.aborted;
  const named = realPath(dirname(resolve(folder, answer.trimEnd())));
  // Husky's own lie in such a folder, and run those that people write in the one above.
  const hooks = basename(named) === '_' ? dirname(named) : named;
  // Git takes an empty name, which people give to have no hooks, for the root, and below that lies everything.
  return isWithin(hooks, path) && (hooks !== '/' || dirname(path) === hooks);
}

/**
 * Where somebody works in their whole home, programs keep there what they run later by themselves: what starts with the
 * desktop or with Python, packages that `npx` has fetched, and what this program begins with.
 */
function isHiddenInHome(path: string, directory: string): boolean {
  const home = realPath(homedir());
  return isWithin(directory, home) && isWithin(home, path) && relative(home, path).startsWith('.');
}

export function foldersAbove(path: string): string[] {
  const folder = dirname(path);
  return folder === path ? [] : [folder, ...foldersAbove(folder)];
}

/**
 * Those above a path, up to the worktree that it lies in. That may lie among the data of its repository, as beside a bare
 * clone or in a session of a submodule, and is none of it.
 */
function foldersInWorktree(path: string): string[] {
  const folders = foldersAbove(path);
  const worktree = folders.findIndex((folder) => registrationOf(folder) !== undefined);
  return worktree < 0 ? folders : folders.slice(0, worktree + 1);
}

/** Git knows such a folder by what lies in it, whatever its name: a bare repository, or the data of a worktree. */
function isRepositoryData(folder: string, written: readonly string[]): boolean {
  const has = (name: string) => {
    const place = join(folder, name);
    // What is written may be what makes it a repository.
    return written.some((path) => isWithin(place, path)) || existsSync(place);
  };
  return has('HEAD') && (has('commondir') || (has('objects') && has('refs')));
}
