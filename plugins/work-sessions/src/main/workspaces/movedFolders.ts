import { stat } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import { isFolder } from '@vorn/kernel/files';
import type { ChatRecord } from '@vorn/plugin-core/contracts';
import {
  afterMove,
  copyAround,
  type FolderMove,
  originalOf,
  type Workspace,
  type WorkspaceFolderInput,
} from '../../contracts';
import { isInside, isSameRealPath, probeDirectory, resolveRealPath } from './realPaths';

/** By path: what tells a folder from all others, also under another name. */
export type FolderMarks = Readonly<Record<string, string>>;

/**
 * Undefined where the folder is not there, or its disk keeps no time of birth: the number of a deleted folder is given again.
 * On another disk a folder is another one.
 */
export const markOf = (path: string): Promise<string | undefined> =>
  stat(path).then(
    ({ ino, birthtimeMs }) => (birthtimeMs > 0 ? `${ino} ${birthtimeMs}` : undefined),
    () => undefined,
  );

/** The repository that a copy belongs to. Those of a submodule lie in the data of the one around it. */
const repositoryOf = (copy: string) => originalOf(copy).replace(/[/\\]\.git[/\\]modules[/\\].*/, '');

/** `possible`: the old one is still there, and the new one is a copy, or another project that is like it. */
export type ReplacedFolder = FolderMove & { isSame: 'certain' | 'likely' | 'possible' };

/**
 * The folders that a workspace no longer has, each with the new one that may be the same project. Where a build or a save
 * has made the old one anew, or all was copied, only the person knows which of them they work in.
 */
export async function findReplacedFolders(
  { folders: known }: Pick<Workspace, 'folders'>,
  folders: readonly WorkspaceFolderInput[],
  marks: FolderMarks,
  isSameProject: (one: string, other: string) => Promise<boolean>,
): Promise<ReplacedFolder[]> {
  const isAmong = (path: string, others: readonly { path: string }[]) =>
    others.some((other) => isSameRealPath(other.path, path));
  const added = folders.map(({ path }) => path).filter((path) => !isAmong(path, known));
  const markOfAdded = new Map(await Promise.all(added.map(async (path) => [path, await markOf(path)] as const)));
  const wasAt = (from: string, path: string) => marks[from] !== undefined && marks[from] === markOfAdded.get(path);
  const replaced: ReplacedFolder[] = [];
  for (const { path: from } of known) {
    if (isAmong(from, folders)) continue;
    const isThere = await probeDirectory(from);
    // The old place may be a link to the new one.
    const real = await resolveRealPath(from);
    const same = added.find((path) => path === real || wasAt(from, path));
    if (same !== undefined) {
      replaced.push({ from, to: same, isSame: isThere && same !== real ? 'likely' : 'certain' });
      continue;
    }
    const unknown = added
      .filter((path) => !known.some((other) => wasAt(other.path, path)))
      .filter((path) => !replaced.some(({ to }) => to === path));
    const hasSameName = (path: string) => basename(path) === basename(from);
    const mayFollow = await Promise.all(unknown.map(async (path) => !isThere || isSameProject(from, path)));
    const to = unknown.find(hasSameName) ?? unknown.find((_, index) => mayFollow[index]);
    if (to !== undefined) replaced.push({ from, to, isSame: isThere ? 'possible' : 'likely' });
  }
  return replaced;
}

/**
 * The folders that are gone while chats of the workspace still want to work there, each with the one that may be the same
 * project: none that a chat already had beside its own.
 */
export async function findLeftBehind(
  chats: readonly ChatRecord[],
  folders: readonly WorkspaceFolderInput[],
  settled: readonly string[],
): Promise<ReplacedFolder[]> {
  const left = new Map<string, ReplacedFolder>();
  for (const { directory, worktreeBranch, workspaceFolders } of chats) {
    const from = directory && originalOf(directory);
    // A worktree that the person made by hand may be gone because its work is done.
    if (!from || left.has(from) || (worktreeBranch && from === directory)) continue;
    // A copy is left behind only with its repository, within which the workspace may be a folder.
    const home = repositoryOf(copyAround(directory));
    if (settled.some((path) => isInside(home, path))) continue;
    const others = folders.map(({ path }) => path).filter((path) => !workspaceFolders.some((had) => had.path === path));
    const to = others.find((path) => basename(path) === basename(from)) ?? others[0];
    if (to !== undefined && !(await probeDirectory(home))) left.set(from, { from, to, isSame: 'likely' });
  }
  return [...left.values()];
}

/** The highest folder that was moved with this one: a repository around it, for example, with all its worktrees. */
export async function findWidestMove({ from, to }: FolderMove): Promise<FolderMove> {
  const isWhole = basename(from) !== basename(to) || (await probeDirectory(dirname(from)));
  return isWhole ? { from, to } : findWidestMove({ from: dirname(from), to: dirname(to) });
}

/** Of a repository that was copied as a whole: the workspace may be a folder within it, beside the copies of its sessions. */
export async function findCopiedRepository(move: FolderMove, directories: readonly string[]): Promise<FolderMove> {
  for (const copy of directories.map(copyAround).filter((path) => originalOf(path) !== path)) {
    const from = repositoryOf(copy);
    const repository = { from, to: move.to.slice(0, from.length - move.from.length) };
    if (afterMove(move.from, repository) === move.to && (await isFolder(afterMove(copy, repository))))
      return repository;
  }
  return move;
}
