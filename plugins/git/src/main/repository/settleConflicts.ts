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
  const [edited, marked] = await Promise.all([
    list(['-c', 'diff.relative=false', 'diff', '--name-only', '--no-renames', '-z', 'AUTO_MERGE'], 'editedConflicts'),
    list(['grep', '--full-name', '-lzE', '^(<{7,}|>{7,}) '], 'conflictMarkers'),
  ]);
  const isSettled = (path: string) => edited.has(path) && !marked.has(path);
  return {
    ...status,
    workingDirectory: {
      files: files.map((file) =>
        file.status.kind === 'Conflicted' && isSettled(file.path) ? { ...file, status: { kind: 'Modified' } } : file,
      ),
    },
    doConflictedFilesExist: !conflicts.every(isSettled),
  };
}
