import type { GitClient, GitStatus } from '@vorn/git-client';

/**
 * Counts a file as changed, no longer as in conflict, once it has been edited and no marker is left in it. Git itself
 * waits for a `git add`, which a commit from here does anyway.
 */
export async function settleConflicts(client: GitClient, cwd: string, status: GitStatus): Promise<GitStatus> {
  if (!status.doConflictedFilesExist) return status;
  const { files } = status.workingDirectory;
  const conflicts = files.filter((file) => file.status.kind === 'Conflicted').map(({ path }) => path);
  const list = async (args: string[], name: string) => {
    const paths = conflicts.map((path) => `:(top,literal)${path}`);
    // 1: nothing was found. 128: this git has not written down how it left the files.
    const successExitCodes = new Set([0, 1, 128]);
    const { stdout } = await client.exec([...args, '--', ...paths], name, { cwd, successExitCodes });
    return new Set(stdout.split('\0'));
  };
  // Else a file counts as edited because git has not looked into it. What a submodule is to be only a `git add` says.
  const settings = ['-c', 'diff.relative=false', '-c', 'diff.autoRefreshIndex=true'];
  const compare = [...settings, 'diff', '--ignore-submodules=all', '--name-only', '--no-renames', '-z', 'AUTO_MERGE'];
  const [edited, marked] = await Promise.all([
    list(compare, 'editedConflicts'),
    list(['grep', '--full-name', '-lzE', '^(<{7,}|>{7,}) '], 'conflictMarkers'),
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
