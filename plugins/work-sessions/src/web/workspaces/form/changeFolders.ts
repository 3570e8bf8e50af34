import type { WorkspaceFolderInput } from '@vorn/plugin-work-sessions/contracts';

type Folders = readonly WorkspaceFolderInput[];

/** The first folder is the primary one, whatever was done to the list. */
const withPrimaryFirst = (paths: readonly string[]): WorkspaceFolderInput[] =>
  paths.map((path, index) => ({ path, isPrimary: index === 0 }));

const pathsOf = (folders: Folders) => folders.map(({ path }) => path);

/** They come last, or next to a folder that is missing: what was primary stays so at its new place, once the old one is removed. */
export function addFolders(folders: Folders, paths: readonly string[], missing?: string): WorkspaceFolderInput[] {
  const known = pathsOf(folders);
  const added = new Set(paths.filter((path) => path !== '' && !known.includes(path)));
  const index = known.findIndex((path) => path === missing) + 1 || known.length;
  return withPrimaryFirst([...known.slice(0, index), ...added, ...known.slice(index)]);
}

export const removeFolder = (folders: Folders, path: string): WorkspaceFolderInput[] =>
  withPrimaryFirst(pathsOf(folders).filter((one) => one !== path));

export function makePrimary(folders: Folders, path: string): WorkspaceFolderInput[] {
  const paths = pathsOf(folders);
  return withPrimaryFirst(paths.includes(path) ? [path, ...paths.filter((one) => one !== path)] : paths);
}
