import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { GitClient } from '@vorn/git-client';
import { KernelError } from '@vorn/kernel';

/** What git keeps in its folder while it waits for the person to go on. A rebase may have the others' files too. */
const UNDER_WAY = [
  ['rebase-merge', 'rebase'],
  ['rebase-apply', 'rebase'],
  ['MERGE_HEAD', 'merge'],
  ['CHERRY_PICK_HEAD', 'cherry-pick'],
  ['REVERT_HEAD', 'revert'],
] as const;

/**
 * Git switches branches in the middle of a merge and forgets that there was one, and leaves commits behind that are on
 * no branch. At a terminal it says so; here nobody would read it.
 */
export async function refuseToLeave(client: GitClient, cwd: string, { takesCommitsAlong = false }): Promise<void> {
  const type = await client.repositoryType(cwd);
  if (type.kind !== 'regular') return;
  const [, operation] = UNDER_WAY.find(([file]) => existsSync(join(type.gitDir, file))) ?? [];
  if (operation) {
    throw new KernelError(
      'BUSINESS',
      `A ${operation} is under way here. Finish or abort it before switching branches.`,
    );
  }
  if (takesCommitsAlong || (await client.symbolicRef('HEAD', { cwd })) !== null) return;
  const { stdout } = await client.exec(
    ['rev-list', '--count', 'HEAD', '--not', '--branches', '--remotes', '--tags'],
    'countLooseCommits',
    { cwd },
  );
  const count = Number(stdout);
  if (count === 0) return;
  const [commits, them] = count === 1 ? ['A commit here is', 'it'] : [`${count} commits here are`, 'them'];
  throw new KernelError('BUSINESS', `${commits} on no branch. Create a branch first to keep ${them}.`);
}
