import { readdir, realpath } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { exists, isFolder, readText, replaceFile } from '@vorn/kernel/files';
import { afterMove, type FolderMove } from '@vorn/plugin-work-sessions/contracts';

/**
 * A repository and its worktrees name each other by their full paths. After a folder around any of them was moved by hand,
 * those that lead to its old place are written anew. Git has a command for that, but there a repository from elsewhere could
 * name any folder of the person as its worktree: here a worktree's own file has to name the repository, too.
 */
export async function rejoinWorktrees({ directory, ...move }: FolderMove & { directory: string }): Promise<void> {
  const before = (path: string) => afterMove(path, { from: move.to, to: move.from });
  /** Where a path that stands in a file of this folder leads by now. */
  const follow = (folder: string, path: string) => afterMove(resolve(before(folder), path), move);
  const write = async (path: string, text: string) => {
    if ((await realpath(path)) === path) await replaceFile(path, text);
  };

  const top = await findTop(directory);
  if (top === undefined) return;
  const own = (await isFolder(join(top, '.git'))) ? join(top, '.git') : follow(top, await readGitLink(top));
  const worktrees = join(resolve(own, (await readText(join(own, 'commondir'))).trim()), 'worktrees');
  for (const name of await readdir(worktrees).catch(() => [])) {
    const data = join(worktrees, name);
    const file = (await readText(join(data, 'gitdir'))).trim();
    if (!file) continue;
    const place = follow(data, file);
    const link = await readGitLink(dirname(place));
    if (link && follow(dirname(place), link) !== data) continue;
    const owner = resolve(dirname(place), link);
    // Of a copied repository, those that lie elsewhere stay with the one that it was copied from.
    if (resolve(data, file) === place && owner !== data && (await exists(owner))) continue;
    if (resolve(data, file) !== place) await write(join(data, 'gitdir'), `${place}\n`);
    if (link && owner !== data) await write(place, `gitdir: ${data}\n`);
  }
}

async function findTop(folder: string): Promise<string | undefined> {
  if (await exists(join(folder, '.git'))) return folder;
  return dirname(folder) === folder ? undefined : findTop(dirname(folder));
}

/** Where the data of a worktree lies, in the words of its own file. */
async function readGitLink(worktree: string): Promise<string> {
  return /^gitdir: (.+)/.exec(await readText(join(worktree, '.git')))?.[1] ?? '';
}
