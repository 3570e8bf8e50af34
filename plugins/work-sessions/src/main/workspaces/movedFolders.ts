import { stat } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import type { FolderMove, Workspace, WorkspaceFolderInput } from '../../contracts';
import { isSameRealPath, probeDirectory } from './realPaths';

/** By path: what tells a folder from all others, also under another name. */
export type FolderMarks = Readonly<Record<string, string>>;

/** Undefined where the folder is not there. On another disk a folder is another one. */
export const markOf = (path: string): Promise<string | undefined> =>
  stat(path).then(
    ({ ino, birthtimeMs }) => `${ino} ${birthtimeMs}`,
    () => undefined,
  );

/**
 * The folders of a workspace that are gone, each with the new one that takes its place, and whether that is known to be the
 * same folder. Where a build or a save has made the old one anew, only the person knows which of them they work in.
 */
export async function findReplacedFolders(
  { folders: known }: Pick<Workspace, 'folders'>,
  folders: readonly WorkspaceFolderInput[],
  marks: FolderMarks,
): Promise<(FolderMove & { isSame: boolean })[]> {
  const isAmong = (path: string, others: readonly { path: string }[]) =>
    others.some((other) => isSameRealPath(other.path, path));
  const added = folders.filter(({ path }) => !isAmong(path, known));
  const markOfAdded = new Map(await Promise.all(added.map(async ({ path }) => [path, await markOf(path)] as const)));
  const replaced: (FolderMove & { isSame: boolean })[] = [];
  for (const { path: from } of known) {
    if (isAmong(from, folders)) continue;
    const same = added.find(({ path }) => markOfAdded.get(path) === marks[from])?.path;
    const isGone = !(await probeDirectory(from));
    if (!isGone && same === undefined) continue;
    const unknown = added
      .map(({ path }) => path)
      .filter((path) => !known.some((other) => marks[other.path] === markOfAdded.get(path)))
      .filter((path) => !replaced.some(({ to }) => to === path));
    const to = same ?? unknown.find((path) => basename(path) === basename(from)) ?? unknown[0];
    if (to !== undefined) replaced.push({ from, to, isSame: isGone && same !== undefined });
  }
  return replaced;
}

/** The highest folder that was moved with this one: a repository around it, for example, with all its worktrees. */
export async function findWidestMove({ from, to }: FolderMove): Promise<FolderMove> {
  const isWhole = basename(from) !== basename(to) || (await probeDirectory(dirname(from)));
  return isWhole ? { from, to } : findWidestMove({ from: dirname(from), to: dirname(to) });
}
