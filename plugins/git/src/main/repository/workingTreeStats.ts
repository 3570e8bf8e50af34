import { lstat } from 'node:fs/promises';
import { join } from 'node:path';
import type { GitClient } from '@vorn/git-client';
import type { WorkingTreeStats } from '../../contracts';

const MAX_FILES = 500;
const MAX_BYTES = 1024 * 1024;

/**
 * Changed files, and added and deleted lines, against the last commit. Untracked text files count as added, and a file
 * that was only moved counts once, without lines: as in the patch.
 */
export async function readWorkingTreeStats(client: GitClient, cwd: string): Promise<WorkingTreeStats> {
  const [base, others] = await Promise.all([
    baseOf(client, cwd),
    // From the top of the working tree, like the changes: the folder may lie below it.
    client.exec(['ls-files', '--others', '--exclude-standard', '-z', '--', ':/'], 'untrackedFiles', { cwd }),
  ]);
  const untracked = others.stdout.split('\0').filter((path) => path !== '');
  const small = await Promise.all(untracked.slice(0, MAX_FILES).map((path) => isSmallFile(join(cwd, path))));
  const read = untracked.filter((_path, index) => small[index]);
  const diff = ['-c', 'diff.relative=false', 'diff', '--numstat', '-M', '--no-color', base, '--'];
  const { stdout } =
    read.length === 0
      ? await client.exec(diff, 'workingTreeStats', { cwd })
      : await client.withOwnIndex(cwd, async (run) => {
          // Git compares only files that it knows of. One that is gone by now makes it refuse them all.
          const add = ['--literal-pathspecs', 'add', '--intent-to-add', '--ignore-errors', '--', ...read];
          await run(add, 'noteUntrackedFiles', new Set([0, 1, 128]));
          return run(diff, 'workingTreeStats');
        });
  const stats = { files: untracked.length - read.length, additions: 0, deletions: 0 };
  for (const line of stdout.split('\n').filter(Boolean)) {
    const [, additions, deletions] = /^(\d+)\t(\d+)\t/.exec(line) ?? [];
    stats.files += 1;
    stats.additions += Number(additions ?? 0);
    stats.deletions += Number(deletions ?? 0);
  }
  return stats;
}

/** The last commit, or the empty tree before the first one. */
async function baseOf(client: GitClient, cwd: string): Promise<string> {
  const head = await client.exec(['rev-parse', '--verify', '--quiet', 'HEAD'], 'resolveHead', {
    cwd,
    successExitCodes: new Set([0, 1]),
  });
  if (head.exitCode === 0) return head.stdout.trim();
  const tree = await client.exec(['hash-object', '-t', 'tree', '--stdin'], 'emptyTree', { cwd, stdin: '' });
  return tree.stdout.trim();
}

const isSmallFile = (path: string): Promise<boolean> =>
  lstat(path).then(
    (entry) => entry.isFile() && entry.size <= MAX_BYTES,
    () => false,
  );
