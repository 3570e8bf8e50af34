import {
  addFileStatuses,
  createFileTreeModel,
  type FileStatusEntry,
  showFileStatuses,
  updateTreePaths,
} from '@vorn/ui/trees';
import type { ChangesTreeSource } from '../stream/DiffTreeBuilder';

type SortEntry = Parameters<Exclude<NonNullable<Parameters<typeof createFileTreeModel>[0]['sort']>, 'default'>>[0];

/** The order of a patch. The tree compares whole paths at first, and later those within a folder. */
const comparePatchOrder = ({ path: one }: SortEntry, { path: other }: SortEntry): number =>
  one === other ? 0 : one < other ? -1 : 1;

export const pathsOf = (source: ChangesTreeSource | null, from = 0): readonly string[] =>
  source?.paths.slice(from, source.pathCount) ?? [];

function statusesOf(source: ChangesTreeSource | null, conflicts: ReadonlySet<string>, from?: number) {
  return pathsOf(source, from).flatMap((path): FileStatusEntry[] => {
    const file = source?.files.get(path);
    const status = file && conflicts.has(file.path) ? 'conflicted' : file?.status;
    return status ? [{ path, status }] : [];
  });
}

/** The tree of a pane: its closed folders, its selection, and how far it is scrolled. */
export class ChangesTree {
  readonly model = createFileTreeModel({
    paths: [],
    initialExpansion: 'open',
    sort: comparePatchOrder,
    fileTreeSearchMode: 'hide-non-matches',
    onSelectionChange: (paths) => this.#noteSelection(paths),
  });
  scrollTop = 0;
  #selected: string | undefined;
  #onSelect: ((path: string | undefined) => void) | undefined;
  #source: ChangesTreeSource | null = null;
  #conflicts: readonly string[] = [];
  #statuses: FileStatusEntry[] = [];

  /** The path of the only entry that is selected. */
  get selected(): string | undefined {
    return this.#selected;
  }

  listen(onSelect: (path: string | undefined) => void): void {
    this.#onSelect = onSelect;
  }

  /** Changes only what differs. While files come in, the tree only grows. */
  show(source: ChangesTreeSource | null, conflicts: readonly string[]): void {
    const [before, conflictsBefore] = [this.#source, this.#conflicts];
    if (source === before && conflicts === conflictsBefore) return;
    this.#source = source;
    this.#conflicts = conflicts;
    if (before && source?.paths === before.paths && conflicts === conflictsBefore) {
      const added = pathsOf(source, before.pathCount);
      if (added.length === 0) return;
      this.model.batch(added.map((path) => ({ type: 'add', path })));
      const statuses = statusesOf(source, new Set(conflicts), before.pathCount);
      this.#statuses.push(...statuses);
      addFileStatuses(this.model, statuses);
      return;
    }
    updateTreePaths(this.model, pathsOf(before), pathsOf(source));
    const known = this.#statuses;
    const statuses = statusesOf(source, new Set(conflicts));
    const isSame = ({ path, status }: FileStatusEntry, index: number) =>
      path === known[index]?.path && status === known[index].status;
    if (statuses.length === known.length && statuses.every(isSame)) return;
    this.#statuses = statuses;
    showFileStatuses(this.model, statuses);
  }

  #noteSelection(paths: readonly string[]): void {
    const path = paths.length === 1 ? paths[0] : undefined;
    // The tree tells of its selection also when other files come and go.
    if (path === this.#selected) return;
    this.#selected = path;
    this.#onSelect?.(path);
  }
}
