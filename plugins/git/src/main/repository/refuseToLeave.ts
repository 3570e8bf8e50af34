import type { GitClient } from '@vorn/git-client';
import { KernelError } from '@vorn/kernel';
import { findUnderWay } from './underWay';

/** How many commits a switch would leave behind, with nothing that leads to them. */
export async function countLooseCommits(client: GitClient, cwd: string): Promise<number> {
  const args = ['rev-list', '--count', 'HEAD', '--not', '--branches', '--remotes', '--tags'];
  return Number((await client.exec(args, 'countLooseCommits', { cwd })).stdout);
}

/**
 * Git switches branches in the middle of a merge and forgets that there was one, and leaves commits behind that are on
 * no branch. At a terminal it says so; here nobody would read it.
 */
export async function refuseToLeave(client: GitClient, cwd: string, { takesCommitsAlong = false }): Promise<void> {
  const underWay = await findUnderWay(client, cwd);
  if (underWay) {
    throw new KernelError(
      'BUSINESS',
      `A "git ${underWay.operation}" is under way here. Finish or abort it before switching branches.`,
    );
  }
  if (takesCommitsAlong || (await client.symbolicRef('HEAD', { cwd })) !== null) return;
  const count = await countLooseCommits(client, cwd);
  if (count === 0) return;
  const [commits, them] = count === 1 ? ['A commit here is', 'it'] : [`${count} commits here are`, 'them'];
  throw new KernelError('BUSINESS', `${commits} on no branch. Create a branch first to keep ${them}.`);
}
