import { lstat, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { GitClient } from '@vorn/git-client';

const MAX_FILES = 500;
const MAX_BYTES = 1024 * 1024;
const LINE_FEED = 10;

export interface WorkingTreeStats {
  additions: number;
  deletions: number;
}

/** Added and deleted lines against the last commit, untracked text files counting as added. */
export async function readWorkingTreeStats(client: GitClient, cwd: string): Promise<WorkingTreeStats> {
  const stats = { additions: 0, deletions: 0 };
  const base = await baseOf(client, cwd);
  if (base === null) return stats;
  const [changes, others] = await Promise.all([
    client.exec(
      ['-c', 'diff.relative=false', 'diff', '--numstat', '--no-renames', '--no-color', base, '--'],
      'workingTreeStats',
      { cwd },
    ),
    // From the top of the working tree, like the changes: the folder may lie below it.
    client.exec(['ls-files', '--others', '--exclude-standard', '-z', '--', ':/'], 'untrackedFiles', { cwd }),
  ]);
  for (const line of changes.stdout.split('\n')) {
    const [, additions, deletions] = /^(\d+)\t(\d+)\t/.exec(line) ?? [];
    stats.additions += Number(additions ?? 0);
    stats.deletions += Number(deletions ?? 0);
  }
  const untracked = others.stdout.split('\0').filter((path) => path !== '');
  for (const path of untracked.slice(0, MAX_FILES)) stats.additions += await countTextLines(join(cwd, path));
  return stats;
}

/** The last commit, or the empty tree before the first one; null outside a repository. */
async function baseOf(client: GitClient, cwd: string): Promise<string | null> {
  const head = await client.exec(['rev-parse', '--verify', '--quiet', 'HEAD'], 'resolveHead', {
    cwd,
    successExitCodes: new Set([0, 1]),
    expectedErrors: new Set(['NotAGitRepository'] as const),
  });
  if (head.gitError) return null;
  if (head.exitCode === 0) return head.stdout.trim();
  const tree = await client.exec(['hash-object', '-t', 'tree', '--stdin'], 'emptyTree', { cwd, stdin: '' });
  return tree.stdout.trim();
}

/** The lines of a text file, as git counts them; 0 for a large, binary or unreadable one. */
async function countTextLines(path: string): Promise<number> {
  try {
    const entry = await lstat(path);
    // Git keeps of a link where it leads. Behind it may be a pipe, which is waited for without end.
    if (entry.isSymbolicLink()) return 1;
    if (!entry.isFile() || entry.size === 0 || entry.size > MAX_BYTES) return 0;
    const bytes = await readFile(path);
    if (bytes.includes(0)) return 0;
    const ends = bytes.reduce((count, byte) => (byte === LINE_FEED ? count + 1 : count), 0);
    return bytes.at(-1) === LINE_FEED ? ends : ends + 1;
  } catch {
    return 0;
  }
}
