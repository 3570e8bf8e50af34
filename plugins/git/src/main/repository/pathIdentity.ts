import { realpath as realpathOfSystem } from 'node:fs/promises';
import { posix, win32 } from 'node:path';
import { COPIES_FOLDER_SEGMENTS } from '@vorn/plugin-work-sessions/contracts';

/** One way to compare paths that come from people, from git and from the disk. */
export interface PathIdentity {
  /** The real path. What does not exist keeps its name below the deepest folder that does. */
  canonical(path: string): Promise<string>;
  same(one: string, other: string): boolean;
  /** Whether the path is the folder itself or lies below it. */
  within(folder: string, path: string): boolean;
}

interface PathIdentityOptions {
  platform?: NodeJS.Platform;
  realpath?: (path: string) => Promise<string>;
}

export function createPathIdentity({
  platform = process.platform,
  realpath = realpathOfSystem,
}: PathIdentityOptions = {}): PathIdentity {
  const rules = platform === 'win32' ? win32 : posix;
  const ignoresCase = platform === 'win32' || platform === 'darwin';
  const keyOf = (path: string) => (ignoresCase ? rules.resolve(path).toLowerCase() : rules.resolve(path));

  const canonical = async (path: string): Promise<string> => {
    const resolved = rules.resolve(path);
    try {
      return await realpath(resolved);
    } catch {
      const parent = rules.dirname(resolved);
      return parent === resolved ? resolved : rules.join(await canonical(parent), rules.basename(resolved));
    }
  };

  return {
    canonical,
    same: (one, other) => keyOf(one) === keyOf(other),
    within: (folder, path) => {
      const relative = rules.relative(keyOf(folder), keyOf(path));
      return relative !== '..' && !relative.startsWith(`..${rules.sep}`) && !rules.isAbsolute(relative);
    },
  };
}

export const defaultPathIdentity = createPathIdentity();

const rulesHere = process.platform === 'win32' ? win32 : posix;

/** The folder below a repository's main worktree that holds the copies of work sessions. */
export const copiesFolderOf = (mainRoot: string): string => rulesHere.join(mainRoot, ...COPIES_FOLDER_SEGMENTS);

/** The main worktree to which a copy of a work session belongs, by the copy's place alone. */
export const mainRootOfCopy = (path: string): string =>
  rulesHere.resolve(path, '..', ...COPIES_FOLDER_SEGMENTS.map(() => '..'));

export const isManagedWorktree = (identity: PathIdentity, path: string, mainRoot: string): boolean =>
  identity.same(rulesHere.dirname(rulesHere.resolve(path)), copiesFolderOf(mainRoot));

export const MANAGED_BRANCH_PREFIX = 'vorn/';

export const isManagedBranch = (branch: string): boolean => branch.startsWith(MANAGED_BRANCH_PREFIX);
