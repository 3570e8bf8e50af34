import { existsSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { type GitClient, GitExecError, isGitError, toText } from '@vorn/git-client';
import { KernelError } from '@vorn/kernel';

export const folderGone = (directory: string) => new KernelError('NOT_FOUND', `The folder "${directory}" is gone.`);

export const repositoryWithin = (path: string) =>
  new KernelError(
    'BUSINESS',
    `"${path}" is a repository of its own, so its files can't be committed here. Add it to .gitignore, or as a submodule.`,
  );

export const patchUnderWay = () =>
  new KernelError(
    'BUSINESS',
    'A "git am" is under way. Run "git add --all" and "git am --continue" in a terminal to commit the patch in its author\'s name, or "git am --quit" if the changes are your own.',
  );

/** With the reason in git's own words, and the command that it names for a repository of somebody else. */
function unreadableRepository(directory: string, stderr: string, cause?: unknown): KernelError {
  const [, reason] = /^fatal: (.+)$/m.exec(stderr) ?? [];
  const [, exception] = /^\t(git config .+)$/m.exec(stderr) ?? [];
  const message = `Git can't read the repository in "${basename(directory)}"${reason ? `: ${reason}` : ''}.`;
  const help = exception ? ` If you trust it, run: ${exception}` : '';
  return new KernelError('BUSINESS', message + help, { cause });
}

export const refuseWithReason = (directory: string) => (error: unknown) => {
  throw isGitError(error) ? unreadableRepository(directory, toText(error.result.stderr), error) : error;
};

/**
 * What git cannot read is not the same as what isn't there: nobody is to make another repository in it, and a session
 * that was to have a worktree must not start.
 */
export async function refuseUnreadable(client: GitClient, directory: string): Promise<void> {
  const successExitCodes = new Set([0, 128]);
  const { exitCode, stderr } = await client.exec(['status'], 'findRefusal', { cwd: directory, successExitCodes });
  if (exitCode === 0) return;
  const isNone = /^fatal: (?:not a git repository|this operation must be run in a work tree)/im.test(stderr);
  if (!isNone || existsSync(join(directory, '.git'))) throw unreadableRepository(directory, stderr);
}

/** Whether git failed for want of its folder. */
export async function isGone(directory: string, error: unknown): Promise<boolean> {
  if (!(error instanceof GitExecError) || !['ENOENT', 'ENOTDIR'].includes(error.code ?? '')) return false;
  return stat(directory).then(
    () => false,
    () => true,
  );
}
