/*
 * Turns the folders a user has chosen into the form that workspaces store, and finds out which
 * stored ones are missing. Normalizing yields real paths with the primary folder first; the ids
 * are then matched against those paths, so it has to come before withFolderIds.
 */
import { realpathSync, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { isAbsolute, parse } from 'node:path';
import { KernelError } from '@vorn/kernel';
import type { Workspace, WorkspaceFolder, WorkspaceFolderInput } from '../../contracts';
import { foldPathCase, isSameRealPath, probeDirectory } from './realPaths';

const invalid = (message: string) => new KernelError('VALIDATION', message);

function realFolder(path: string): string {
  if (!isAbsolute(path)) throw invalid('Workspace folders must use absolute paths.');
  try {
    const real = realpathSync(path);
    if (statSync(real).isDirectory()) return real;
  } catch {
    // The sentence below says all that helps.
  }
  throw invalid(`Workspace folder does not exist or is not a directory: ${path}`);
}

/** Checks the folders of a workspace and puts the primary one first. */
export function normalizeWorkspaceFolders(folders: readonly WorkspaceFolderInput[]): WorkspaceFolderInput[] {
  if (folders.length === 0) throw invalid('A workspace needs at least one folder.');
  if (folders.filter(({ isPrimary }) => isPrimary).length !== 1) {
    throw invalid('A workspace must have exactly one primary folder.');
  }
  // The home directory is resolved like the folders, or a home that is reached through a link
  // would not be recognised.
  const home = realpathSync(homedir());
  const seen = new Set<string>();
  const normalized = folders.map(({ path, isPrimary }) => {
    const real = realFolder(path);
    if (parse(real).root === real || isSameRealPath(real, home)) {
      throw invalid('Filesystem roots and the home directory cannot be workspace folders.');
    }
    // Compared after links are followed and letter case is folded, so on macOS /Code/app and
    // /code/app, or a folder and a link to it, count as duplicates. The stored path keeps its
    // case.
    const key = foldPathCase(real);
    if (seen.has(key)) throw invalid('Workspace folders must be unique.');
    seen.add(key);
    return { path: real, isPrimary };
  });
  // Apart from the primary one, the folders keep the order they were given in.
  return [...normalized.filter(({ isPrimary }) => isPrimary), ...normalized.filter(({ isPrimary }) => !isPrimary)];
}

/** A folder keeps its id for as long as the workspace has its path. */
export function withFolderIds(
  folders: readonly WorkspaceFolderInput[],
  known: readonly WorkspaceFolder[],
  newId: () => string,
): WorkspaceFolder[] {
  return folders.map(({ path, isPrimary }, position) => {
    // Matched by path and not by position: a folder that moves from second to first place keeps
    // its id, and only a path that is new to the workspace gets a new one.
    const id = known.find((folder) => isSameRealPath(folder.path, path))?.id ?? newId();
    return { id, path, isPrimary, position };
  });
}

const PROBES_AT_ONCE = 8;

/** The ids of the folders that are not there now, in their order. */
export async function findUnavailableFolders(workspaces: readonly Workspace[]): Promise<string[]> {
  const folders = workspaces.flatMap((workspace) => workspace.folders);
  const missing = new Set<string>();
  const waiting = folders.values();
  const probeNext = async () => {
    // All loops draw from the one iterator, so each folder is probed once. With 20 folders, eight
    // loops start, and each takes the next folder as soon as its own has answered.
    for (const { id, path } of waiting) if (!(await probeDirectory(path))) missing.add(id);
  };
  await Promise.all(Array.from({ length: Math.min(PROBES_AT_ONCE, folders.length) }, probeNext));
  // Ordered by the folders and not by which probe ended first, so two checks with the same result
  // give equal lists and can be compared directly.
  return folders.map(({ id }) => id).filter((id) => missing.has(id));
}
