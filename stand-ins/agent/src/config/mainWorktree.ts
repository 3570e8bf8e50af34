import { realpathSync, statSync } from 'node:fs';
import { dirname, join, relative, resolve } from 'node:path';
import { readTextIfThere } from '../sessions/files';

/** What lies there. In a folder that is closed to the person it is nothing. */
function statIfOpen(path: string) {
  try {
    return statSync(path, { throwIfNoEntry: false });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EACCES') return undefined;
    throw error;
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

/** A worktree and its repository name each other. A folder that only claims to be one gets nothing of the repository. */
function repositoryOfWorktree(worktree: string): string | undefined {
  const mark = join(worktree, '.git');
  const [, named] = /^gitdir: (.*)/.exec(readTextIfThere(mark) ?? '') ?? [];
  if (named === undefined) return undefined;
  const registration = resolve(worktree, named);
  const [, repository] = /^(.*)[/\\]\.git[/\\]worktrees[/\\][^/\\]+$/.exec(registration) ?? [];
  const entry = join(registration, 'gitdir');
  // A pipe would be waited for without end.
  const registered = statSync(entry, { throwIfNoEntry: false })?.isFile() && readTextIfThere(entry)?.trim();
  return registered && resolve(registration, registered) === realpathSync(mark) ? repository : undefined;
}
