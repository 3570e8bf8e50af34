import { lstat, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { GitClient } from '@vorn/git-client';
import type { WorkingTreeStats } from '../../contracts';

const MAX_FILES = 500;
const MAX_BYTES = 1024 * 1024;
const LINE_FEED = 10;

/** Added and deleted lines against the last commit, untracked text files counting as added. */
export async function readWorkingTreeStats(client: GitClient, cwd: string): Promise<WorkingTreeStats> {
  const base = await baseOf(client, cwd);
  if (base === null) return { additions: 0, deletions: 0, moves: 0 };
  const [changes, others] = await Promise.all([
    client.exec(
      ['-c', 'diff.relative=false', 'diff', '--numstat', '--summary', '-M', '--no-color', base, '--'],
      'workingTreeStats',
      { cwd },
    ),
    // From the top of the working tree, like the changes: the folder may lie below it.
    client.exec(['ls-files', '--others', '--exclude-standard', '-z', '--', ':/'], 'untrackedFiles', { cwd }),
  ]);
  const untracked = others.stdout.split('\0').filter((path) => path !== '');
  const { files, ...stats } = sumLines(changes.stdout);
  const counted: string[] = [];
  for (const path of untracked.slice(0, MAX_FILES)) {
    const lines = await countTextLines(join(cwd, path));
    if (lines > 0) counted.push(path);
    stats.additions += lines;
  }
  // A file that is gone may stand elsewhere now.
  const mayBeMoved = counted.length > 0 && /^ delete mode/m.test(changes.stdout);
  if (!mayBeMoved) return { ...stats, moves: 0 };
  const together = sumLines(await client.countLinesWith({ cwd, commitish: base, untracked: counted }));
  const { additions, deletions } = together;
  return { additions, deletions, moves: Math.max(0, files + counted.length - together.files) };
}

function sumLines(numstat: string) {
  const sum = { files: 0, additions: 0, deletions: 0 };
  for (const line of numstat.split('\n')) {
    // A binary file has no lines.
    const [isFile, additions, deletions] = /^(\d+|-)\t(\d+|-)\t/.exec(line) ?? [];
    if (isFile === undefined) continue;
    sum.files += 1;
    sum.additions += Number(additions) || 0;
    sum.deletions += Number(deletions) || 0;
  }
  return sum;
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
