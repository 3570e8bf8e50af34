import { stat } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { readText } from '@vorn/kernel/files';
import type { Workspace, WorkSession } from '../../contracts';
import { isInside } from '../workspaces/realPaths';

/**
 * Every folder whose changes panes show: those of the workspaces, the sessions' own copies that lie elsewhere, and the
 * git directories of both, where those lie further up.
 */
export async function foldersToWatch(
  workspaces: readonly Pick<Workspace, 'id' | 'folders'>[],
  sessions: readonly Pick<WorkSession, 'workspaceId' | 'directory'>[],
): Promise<Set<string>> {
  const folders = new Set(workspaces.flatMap((workspace) => workspace.folders.map(({ path }) => path)));
  const addUnlessInside = (path: string) => {
    if (!Array.from(folders).some((folder) => isInside(folder, path))) folders.add(path);
  };
  for (const { workspaceId, directory } of sessions) {
    if (directory && workspaces.some(({ id }) => id === workspaceId)) addUnlessInside(directory);
  }
  const gitDirectories = await Promise.all(Array.from(folders, findGitDirectory));
  for (const path of gitDirectories) if (path) addUnlessInside(path);
  return folders;
}

/** The directory that a repository's worktrees share, for any folder in one of them. */
async function findGitDirectory(folder: string): Promise<string | undefined> {
  const path = join(folder, '.git');
  const entry = await stat(path).catch(() => null);
  if (entry?.isDirectory()) return path;
  if (entry) {
    const link = /^gitdir:\s*(.+)$/m.exec(await readText(path))?.[1]?.trim();
    if (!link) return undefined;
    const own = resolve(folder, link);
    return resolve(own, (await readText(join(own, 'commondir'))).trim());
  }
  const parent = dirname(folder);
  return parent === folder ? undefined : findGitDirectory(parent);
}
