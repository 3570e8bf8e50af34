import { existsSync } from 'node:fs';
import { dirname } from 'node:path';
import type { GitClient } from '@vorn/git-client';
import { toRef } from '../shared/branchRefs';
import { isGone } from './repositoryFailures';

export interface WorkRequest {
  directory: string;
  baseBranch?: string;
  /** Counts what cannot be told as work. */
  strict?: boolean;
}

/** Undefined where git does not know what the range names. */
async function countCommits(client: GitClient, cwd: string, ...range: string[]): Promise<number | undefined> {
  const successExitCodes = new Set([0, 128]);
  const args = ['rev-list', '--count', ...range];
  const { exitCode, stdout } = await client.exec(args, 'countCommits', { cwd, successExitCodes });
  return exitCode === 0 ? Number(stdout) : undefined;
}

/** Whether there are changes in the worktree, or commits that its base lacks. */
export async function hasWork(
  client: GitClient,
  { directory, baseBranch, strict = false }: WorkRequest,
): Promise<boolean> {
  try {
    const status = await client.status({ cwd: directory });
    if (!status) return strict;
    if (status.workingDirectory.files.length > 0 || status.doConflictedFilesExist) return true;
    if (!baseBranch) return false;
    if (baseBranch.startsWith('-')) return strict;
    const base = await toRef(client, directory, baseBranch);
    const commits = await countCommits(client, directory, `${base}..HEAD`);
    return commits === undefined ? strict : commits > 0;
  } catch (error) {
    // One that went together with the folder around it may lie on a disk that is not plugged in.
    if (strict && !((await isGone(directory, error)) && existsSync(dirname(directory)))) throw error;
    return false;
  }
}

/** Whether the branch has commits that no other branch or tag leads to. */
export async function hasOwnCommits(client: GitClient, cwd: string, branch: string): Promise<boolean> {
  const others = [`--exclude=${branch}`, '--branches', '--remotes', '--tags'];
  return ((await countCommits(client, cwd, branch, '--not', ...others)) ?? 0) > 0;
}
