import { createFileTreeModel, updateTreePaths } from '@vorn/ui/trees';
import { pathsAfterMove, pathsWithout } from './treePaths';

interface ExplorerTreeListener {
  onSelection(paths: readonly string[]): void;
  /** The tree has renamed the entry already. */
  onRename(from: string, to: string): void;
  onRenameError(message: string): void;
}

/** The tree of a pane: its open folders, its selection, what was searched for and how far it is scrolled. */
export class ExplorerTree {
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
  search = '';
  /** The links to folders that are open: what lies in them is listed only then. */
  openLinks: readonly string[] = [];
  scrollTop = 0;
  #shown: readonly string[] = [];
  #listener: ExplorerTreeListener | undefined;

  listen(listener: ExplorerTreeListener): void {
    this.#listener = listener;
  }

  show(paths: readonly string[]): void {
    updateTreePaths(this.model, this.#shown, paths);
    this.#shown = paths;
  }

  noteMove(from: string, to: string): void {
    this.#shown = pathsAfterMove(this.#shown, from, to);
  }

  remove(path: string): void {
    this.show(pathsWithout(this.#shown, path));
  }

  find(search: string): void {
    this.search = search;
    this.model.setSearch(search.trim() ? search : null);
  }
}
