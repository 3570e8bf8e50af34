import { closeSync, constants, openSync, readSync, realpathSync, statSync } from 'node:fs';
import { dirname, join, relative, resolve } from 'node:path';

const LONGEST_PATH_BYTES = 5000;

/** What lies there. In a folder that is closed to the person it is nothing. */
function statIfOpen(path: string) {
  try {
    return statSync(path, { throwIfNoEntry: false });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EACCES') return undefined;
    throw error;
  }
}

/**
 * Enough for the path that git keeps in such a file; nothing where it can't be read. All chats wait meanwhile, and what has
 * its name may have no end.
 */
function readStart(file: string): string {
  const bytes = Buffer.alloc(LONGEST_PATH_BYTES);
  let opened: number | undefined;
  try {
    if (!statSync(file).isFile()) return '';
    opened = openSync(file, constants.O_RDONLY | constants.O_NONBLOCK);
    return bytes.toString('utf8', 0, readSync(opened, bytes));
  } catch {
    return '';
  } finally {
    if (opened !== undefined) closeSync(opened);
  }
}

/** The folder as it lies in the repository itself, when it lies in one of its worktrees. */
export function inMainWorktree(directory: string): string {
  for (let folder = directory; ; folder = dirname(folder)) {
    const git = statIfOpen(join(folder, '.git'));
    if (git?.isFile()) {
      const repository = repositoryOfWorktree(folder);
      return repository === undefined ? directory : join(repository, relative(folder, directory));
    }
    if (git || dirname(folder) === folder) return directory;
  }
}

function repositoryOfWorktree(worktree: string): string | undefined {
  return /^(.*)[/\\]\.git[/\\]worktrees[/\\][^/\\]+$/.exec(registrationOf(worktree) ?? '')?.[1];
}

/**
 * What the repository of a worktree keeps of it. The two name each other, so a folder that only claims to be one has nothing
 * there.
 */
export function registrationOf(worktree: string): string | undefined {
  const mark = join(worktree, '.git');
  const [, named] = /^gitdir: (.*)/.exec(readStart(mark)) ?? [];
  if (named === undefined) return undefined;
  const registration = resolve(worktree, named);
  const registered = readStart(join(registration, 'gitdir')).trim();
  return registered && resolve(registration, registered) === realpathSync(mark) ? registration : undefined;
}
