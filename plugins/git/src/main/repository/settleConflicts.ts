import type { GitClient, GitStatus } from '@vorn/git-client';

/** Of these files, those in which a marker of a conflict is left. Paths count from the top of the working tree. */
export async function findMarked(client: GitClient, cwd: string, paths: readonly string[]): Promise<Set<string>> {
  return listFiles(client, cwd, paths, ['grep', '--no-color', '--full-name', '-lzE', '^(<{7,}|>{7,}) ']);
}

/** Git compares each of its files with each of these, and no program starts with more than two million letters. */
const MOST_PLACES = 1000;

async function listFiles(client: GitClient, cwd: string, paths: readonly string[], args: string[]) {
  const places = paths.length > MOST_PLACES ? [':(top)'] : paths.map((path) => `:(top,literal)${path}`);
  // 1: nothing was found. 128: this git has not written down how it left the files.
  const successExitCodes = new Set([0, 1, 128]);
  const { stdout } = await client.exec([...args, '--', ...places], 'conflicts', { cwd, successExitCodes });
  return new Set(stdout.split('\0'));
}

/**
 * Counts a file as changed, no longer as in conflict, once it has been edited and no marker is left in it. Git itself
 * waits for a `git add`, which a commit from here does anyway.
 */
export async function settleConflicts(client: GitClient, cwd: string, status: GitStatus): Promise<GitStatus> {
  if (!status.doConflictedFilesExist) return status;
  const { files } = status.workingDirectory;
  const conflicts = files.filter((file) => file.status.kind === 'Conflicted').map(({ path }) => path);
  // Else a file counts as edited because git has not looked into it. What a submodule is to be only a `git add` says.
  const settings = ['-c', 'diff.relative=false', '-c', 'diff.autoRefreshIndex=true'];
  const compare = [...settings, 'diff', '--ignore-submodules=all', '--name-only', '--no-renames', '-z', 'AUTO_MERGE'];
  const [edited, marked] = await Promise.all([
    listFiles(client, cwd, conflicts, compare),
    findMarked(client, cwd, conflicts),
  ]);
  const settled = files.map((file): typeof file => {
    if (file.status.kind !== 'Conflicted' || marked.has(file.path)) return file;
    // Both sides have renamed the file: its old name is in nobody's way.
    const isSettled = edited.has(file.path) || file.status.entry.action === 'both-deleted';
    return isSettled ? { ...file, status: { kind: 'Modified' } } : file;
  });
  return {
    ...status,
    workingDirectory: { files: settled },
    doConflictedFilesExist: settled.some((file) => file.status.kind === 'Conflicted'),
  };
}
