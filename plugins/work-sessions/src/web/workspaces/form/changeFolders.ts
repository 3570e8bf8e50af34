import type { WorkspaceFolderInput } from '@vorn/plugin-work-sessions/contracts';

export interface FolderChoice {
  folders: readonly WorkspaceFolderInput[];
  /** Where the folder stood that was removed last: the next one takes its place. */
  vacancy?: number | undefined;
}

/** The first folder is the primary one, whatever was done to the list. */
const withPrimaryFirst = (paths: readonly string[]): WorkspaceFolderInput[] =>
  paths.map((path, index) => ({ path, isPrimary: index === 0 }));

const pathsOf = ({ folders }: FolderChoice) => folders.map(({ path }) => path);

/** They come last, or next to a folder that is missing: what was primary stays so at its new place, once the old one is removed. */
export function addFolders(choice: FolderChoice, paths: readonly string[], missing?: string): FolderChoice {
  const known = pathsOf(choice);
  const added = new Set(paths.filter((path) => path !== '' && !known.includes(path)));
  if (added.size === 0) return choice;
  // Where one was removed and another is missing, the place further up: it may be that of the primary one.
  const index = Math.min(
    choice.vacancy ?? known.length,
    known.findIndex((path) => path === missing) + 1 || known.length,
  );
  return { folders: withPrimaryFirst([...known.slice(0, index), ...added, ...known.slice(index)]) };
}

export function removeFolder(choice: FolderChoice, path: string): FolderChoice {
  const paths = pathsOf(choice);
  return { folders: withPrimaryFirst(paths.filter((one) => one !== path)), vacancy: paths.indexOf(path) };
}

export function makePrimary(choice: FolderChoice, path: string): FolderChoice {
  const paths = pathsOf(choice);
  return paths.includes(path) ? { folders: withPrimaryFirst([path, ...paths.filter((one) => one !== path)]) } : choice;
}
