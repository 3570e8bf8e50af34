import type { WorkspaceFolderInput } from '@vorn/plugin-work-sessions/contracts';

type Folders = readonly WorkspaceFolderInput[];

/** The first folder is the primary one, whatever was done to the list. */
const withPrimaryFirst = (paths: readonly string[]): WorkspaceFolderInput[] =>
  paths.map((path, index) => ({ path, isPrimary: index === 0 }));

const pathsOf = (folders: Folders) => folders.map(({ path }) => path);

export const addFolders = (folders: Folders, paths: readonly string[]): WorkspaceFolderInput[] =>
  withPrimaryFirst([...new Set([...pathsOf(folders), ...paths.filter((path) => path !== '')])]);

export const removeFolder = (folders: Folders, path: string): WorkspaceFolderInput[] =>
  withPrimaryFirst(pathsOf(folders).filter((one) => one !== path));

export function makePrimary(folders: Folders, path: string): WorkspaceFolderInput[] {
  const paths = pathsOf(folders);
  return withPrimaryFirst(paths.includes(path) ? [path, ...paths.filter((one) => one !== path)] : paths);
}
