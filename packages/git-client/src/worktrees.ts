/*
 * Lists, adds and removes the worktrees of a repository by running git. listWorktrees passes the
 * output to parseWorktreeList, and both must agree on whether lines end with a zero byte. addLocks
 * is a separate step on a finished list: it reads git's own files and returns new entries with the
 * lock and prune state filled in.
 */
import { readdir, stat } from 'node:fs/promises';
import { dirname, join, normalize } from 'node:path';
import { readSmallFile } from '@vorn/kernel/files';
import { refuseOption, type GitRunner } from './runner';

export interface WorktreeEntry {
  path: string;
  head: string;
  /** The full ref, or null when no branch is checked out there. */
  branch: string | null;
  isDetached: boolean;
  type: 'main' | 'linked';
  isLocked: boolean;
  /** Empty where whoever locked it gave none. */
  lockReason: string;
  isPrunable: boolean;
}

interface InFolder {
  cwd?: string;
}

/**
 * Records are parted by an empty line, that is, by two line ends in a row. Blank leftovers are
 * filtered out before the mapping, because the index decides the type: git lists the main worktree
 * first.
 */
export function parseWorktreeList(output: string, nulTerminated: boolean): WorktreeEntry[] {
  const end = nulTerminated ? '\0' : '\n';
  return output
    .split(end + end)
    .filter((record) => record.trim() !== '')
    .map((record, index) => {
      const lines = record.split(end);
      // `branch refs/heads/main` gives `refs/heads/main`. A bare `locked` has no value, which is
      // why `has` also accepts the whole line.
      const valueOf = (name: string) => lines.find((line) => line.startsWith(`${name} `))?.slice(name.length + 1);
      const has = (name: string) => lines.some((line) => line === name || line.startsWith(`${name} `));
      return {
        path: normalize(valueOf('worktree') ?? ''),
        head: valueOf('HEAD') ?? '',
        branch: valueOf('branch') ?? null,
        isDetached: lines.includes('detached'),
        type: index === 0 ? 'main' : 'linked',
        isLocked: has('locked'),
        lockReason: valueOf('locked') ?? '',
        isPrunable: has('prunable'),
      };
    });
}

export async function listWorktrees(
  run: GitRunner,
  nulTerminated: boolean,
  { cwd }: InFolder = {},
): Promise<WorktreeEntry[]> {
  const { stdout } = await run(['worktree', 'list', '--porcelain', ...(nulTerminated ? ['-z'] : [])], 'listWorktrees', {
    cwd,
  });
  return parseWorktreeList(stdout, nulTerminated);
}

/** Git before 2.31 keeps to itself which worktrees are locked, and of which only the folder is gone. */
export async function addLocks(listed: readonly WorktreeEntry[], commonDir: string): Promise<WorktreeEntry[]> {
  const root = join(commonDir, 'worktrees');
  // A repository without linked worktrees may lack this folder; the list then comes back with its
  // values unchanged.
  const names = await readdir(root).catch(() => []);
  const known = await Promise.all(
    names.map(async (name) => {
      const read = (file: string) => readSmallFile(join(root, name, file)).then(String, () => undefined);
      const [link, lock] = await Promise.all([read('gitdir'), read('locked')]);
      // `gitdir` holds the path of the worktree's `.git` file, such as `/w/a/.git`, whose folder
      // `/w/a` is the key below. A locked worktree does not count as prunable even if its folder
      // is missing, as it may be on a drive that is not mounted.
      const isThere = link !== undefined && (await stat(link.trimEnd()).catch(() => undefined)) !== undefined;
      const isLocked = lock !== undefined;
      const state = { isLocked, lockReason: lock?.trimEnd() ?? '', isPrunable: !isLocked && !isThere };
      return [normalize(dirname(link ?? '')), state] as const;
    }),
  );
  const states = new Map(known);
  // The main worktree has no folder under `worktrees`, so nothing is found for it and it keeps its
  // values.
  return listed.map((entry) => ({ ...entry, ...states.get(entry.path) }));
}

export async function addWorktree(
  run: GitRunner,
  path: string,
  { cwd, createBranch, commitish }: InFolder & { createBranch?: string; commitish?: string } = {},
): Promise<void> {
  refuseOption('path', path);
  refuseOption('branch name', createBranch);
  refuseOption('commitish', commitish);
  const branch = createBranch ? ['--no-track', '-b', createBranch] : [];
  const args = ['worktree', 'add', ...branch, path, ...(commitish ? [commitish] : [])];
  await run(args, 'addWorktree', { cwd, byPerson: true });
}

export async function removeWorktree(
  run: GitRunner,
  path: string,
  { cwd, force }: InFolder & { force?: boolean } = {},
): Promise<void> {
  refuseOption('path', path);
  await run(['worktree', 'remove', ...(force ? ['--force'] : []), path], 'removeWorktree', { cwd });
}
