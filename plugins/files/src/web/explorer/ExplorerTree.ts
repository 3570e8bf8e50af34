import { createFileTreeModel, searchAnew, updateTreePaths } from '@vorn/ui/trees';
import { pathsAfterMove, pathsWithout } from './treePaths';

interface ExplorerTreeListener {
  onSelection(paths: readonly string[]): void;
  /** The tree has renamed the entry already. */
  onRename(from: string, to: string): void;
  onRenameError(message: string): void;
}

/** What goes along when a tree moves to another window. */
export interface ExplorerTreeLook {
  /** Of the tree itself, which may still be there. */
  id: string;
  openFolders: readonly string[];
  openLinks: readonly string[];
  focused: string | null;
  search: string;
  scrollTop: number;
}

/** The tree of a pane: its open folders, its selection, what was searched for and how far it is scrolled. */
export class ExplorerTree {
  readonly id = crypto.randomUUID();
  readonly model = createFileTreeModel({
    paths: [],
    initialExpansion: 'closed',
    fileTreeSearchMode: 'hide-non-matches',
    onSelectionChange: (paths) => this.#listener?.onSelection(paths),
    renaming: {
      onError: (message) => this.#listener?.onRenameError(message),
      onRename: ({ sourcePath, destinationPath, isFolder }) => {
        const end = isFolder ? '/' : '';
        this.#listener?.onRename(sourcePath + end, destinationPath + end);
      },
    },
  });
  search: string;
  /** Links to folders, and folders beyond the limit, that are open: what lies in them is listed only then. */
  openLinks: readonly string[];
  scrollTop: number;
  readonly #before: ExplorerTreeLook | undefined;
  #shown: readonly string[] = [];
  #listener: ExplorerTreeListener | undefined;

  constructor(before?: ExplorerTreeLook) {
    this.#before = before;
    this.search = before?.search ?? '';
    this.openLinks = before?.openLinks ?? [];
    this.scrollTop = before?.scrollTop ?? 0;
  }

  look(): ExplorerTreeLook {
    const { id, model, openLinks, search, scrollTop } = this;
    const rows = model.getVisibleRows(0, model.getVisibleCount());
    const openFolders = rows.filter(({ isExpanded }) => isExpanded).map(({ path }) => path);
    return { id, openFolders, openLinks, focused: model.getFocusedPath(), search, scrollTop };
  }

  listen(listener: ExplorerTreeListener): void {
    this.#listener = listener;
  }

  show(paths: readonly string[]): void {
    if (this.#shown.length > 0) updateTreePaths(this.model, this.#shown, paths);
    else if (paths.length > 0) {
      searchAnew(this.model, () => this.model.resetPaths(paths, { initialExpandedPaths: this.#before?.openFolders }));
      if (this.#before?.focused) this.model.focusNearestPath(this.#before.focused);
    }
    this.#shown = paths;
  }

  noteMove(from: string, to: string): void {
    this.#shown = pathsAfterMove(this.#shown, from, to);
  }

  noteSearch(search: string): void {
    this.search = search;
  }

  remove(path: string): void {
    this.show(pathsWithout(this.#shown, path));
  }
}
