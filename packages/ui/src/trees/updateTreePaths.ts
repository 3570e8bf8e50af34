import type { FileTree, FileTreeBatchOperation } from '@pierre/trees';
import { holdRows } from './holdRows';

/** One by one, more of them hold the window, for seconds when there are thousands. */
const FEW_CHANGES = 500;

/** Shows what has the text in its path. Names from a Mac have their umlauts in two parts. */
export function searchTree(model: FileTree, text: string): void {
  model.setSearch(text || null);
  if (text && model.getSearchMatchingPaths().length === 0) model.setSearch(text.normalize('NFD'));
}

/** For a change that gives the tree all its paths at once: the library would go on with what it had found before. */
export function searchAnew(model: FileTree, change: () => void): void {
  const search = model.getSearchValue().normalize();
  const focused = model.getFocusedPath();
  model.setSearch(null);
  change();
  searchTree(model, search);
  // A search begins at its first match.
  if (focused) model.focusNearestPath(focused);
}

/** Changes only what differs, so that open folders, the selection and the place in the tree stay. */
export function updateTreePaths(model: FileTree, before: readonly string[], after: readonly string[]): void {
  if (before.length === 0) {
    if (after.length > 0) searchAnew(model, () => model.resetPaths(after));
    return;
  }
  if (after.length === before.length && after.every((path, index) => path === before[index])) return;
  const [had, has] = [withFolders(before), withFolders(after)];
  const operations: FileTreeBatchOperation[] = [];
  let gone: string | undefined;
  for (const path of [...had].filter((known) => !has.has(known)).toSorted()) {
    if (gone !== undefined && path.startsWith(gone)) continue;
    if (path.endsWith('/')) gone = path;
    operations.push({ type: 'remove', path, recursive: true });
  }
  for (const path of after.filter((wanted) => !had.has(wanted)).toSorted()) operations.push({ type: 'add', path });
  if (operations.length === 0) return;
  const stay = holdRows(model);
  if (operations.length <= FEW_CHANGES) model.batch(operations);
  else searchAnew(model, () => remake(model, had, after));
  stay();
}

/** Gives the tree all its paths at once. Folders stay open or closed. */
function remake(model: FileTree, had: ReadonlySet<string>, after: readonly string[]): void {
  const folderAt = (path: string) => {
    const item = model.getItem(path);
    return item && 'isExpanded' in item ? item : undefined;
  };
  const folders = [...had].filter((path) => path.endsWith('/'));
  const open = new Set(folders.filter((path) => folderAt(path)?.isExpanded()));
  model.resetPaths(after, { initialExpandedPaths: [...open] });
  for (const path of folders) if (!open.has(path)) folderAt(path)?.collapse();
}

/** The paths and each folder on the way to them, which stays in the tree when its last file goes. */
function withFolders(paths: readonly string[]): Set<string> {
  const all = new Set(paths);
  for (const path of paths) {
    let end = path.lastIndexOf('/', path.length - 2);
    while (end > 0 && !all.has(path.slice(0, end + 1))) {
      all.add(path.slice(0, end + 1));
      end = path.lastIndexOf('/', end - 1);
    }
  }
  return all;
}
