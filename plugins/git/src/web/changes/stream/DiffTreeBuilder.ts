import type { CodeViewDiffItem, FileDiffMetadata } from '@pierre/diffs';
import type { GitStatusEntry } from '@vorn/ui/trees';

/** A file in the list of diffs. */
export interface DiffListItem extends CodeViewDiffItem {
  /** Tells whether the file's text is another one since. */
  textKey: string;
}

export interface DiffStats {
  fileCount: number;
  addedLines: number;
  deletedLines: number;
}

export interface ChangedFile {
  /** The file's path as the patch names it. */
  path: string;
  itemId: string;
  /** None for a file that is deleted and there again. */
  status: GitStatusEntry['status'] | undefined;
}

/** What the tree of changed files shows. */
export interface ChangesTreeSource {
  /** Grows while files come in: only the first `pathCount` count. Another list once something in it has changed. */
  paths: readonly string[];
  pathCount: number;
  files: ReadonlyMap<string, ChangedFile>;
}

const STATUSES = {
  new: 'added',
  deleted: 'deleted',
  change: 'modified',
  'rename-pure': 'renamed',
  'rename-changed': 'renamed',
} as const satisfies Record<FileDiffMetadata['type'], GitStatusEntry['status']>;

interface TreePlace {
  treePath: string;
  index: number;
  wasDeleted: boolean;
}

/** Makes a list, a tree and totals of the files of a patch, one after the other. */
export class DiffTreeBuilder {
  readonly diffStats: DiffStats = { fileCount: 0, addedLines: 0, deletedLines: 0 };
  readonly #itemIds = new Set<string>();
  readonly #folders = new Set<string>();
  /** By the file's path. */
  readonly #places = new Map<string, TreePlace>();
  /** By the path in the tree. Where a file's name is now a folder, the two differ. */
  #files = new Map<string, ChangedFile>();
  #paths: string[] = [];
  #publishedCount = 0;
  #shownCount = 0;

  addFileDiff(fileDiff: FileDiffMetadata, textKey: string): DiffListItem {
    this.diffStats.fileCount++;
    for (const { additionLines, deletionLines } of fileDiff.hunks) {
      this.diffStats.addedLines += additionLines;
      this.diffStats.deletedLines += deletionLines;
    }
    const id = this.#freeItemId(fileDiff.name);
    if (fileDiff.name) this.#addToTree(fileDiff, id);
    return { id, type: 'diff', fileDiff, textKey, version: 0 };
  }

  /** How many files the published tree lacks. */
  get missingInTree(): number {
    return this.#paths.length - this.#shownCount;
  }

  /** With at most so many more files than the time before. */
  publishTreeSource(addedFiles = Infinity): ChangesTreeSource {
    this.#shownCount = Math.min(this.#paths.length, this.#shownCount + addedFiles);
    this.#publishedCount = this.#shownCount;
    return { paths: this.#paths, pathCount: this.#shownCount, files: this.#files };
  }

  /** A file that became a link stands in a patch twice: deleted, then new. */
  #freeItemId(path: string): string {
    let id = path;
    for (let count = 2; this.#itemIds.has(id); count++) id = `${path}?${count}`;
    this.#itemIds.add(id);
    return id;
  }

  #addToTree({ name: path, type }: FileDiffMetadata, itemId: string): void {
    const known = this.#places.get(path);
    const isBack = known?.wasDeleted && type !== 'deleted';
    const file = { path, itemId, status: isBack ? undefined : STATUSES[type] };
    if (known) {
      this.#leavePublished(known.index);
      known.wasDeleted ||= type === 'deleted';
      this.#files.set(known.treePath, file);
      return;
    }
    const treePath = this.#claimTreePath(path);
    this.#places.set(path, { treePath, index: this.#paths.length, wasDeleted: type === 'deleted' });
    this.#paths.push(treePath);
    this.#files.set(treePath, file);
  }

  #claimTreePath(path: string): string {
    for (let end = path.lastIndexOf('/'); end > 0; end = path.lastIndexOf('/', end - 1)) {
      const folder = path.slice(0, end);
      if (this.#folders.has(folder)) break;
      this.#folders.add(folder);
      this.#moveAside(folder);
    }
    return this.#isTaken(path) ? this.#besideFolder(path) : path;
  }

  /** Makes room for a folder where a deleted file stood. */
  #moveAside(treePath: string): void {
    const file = this.#files.get(treePath);
    const place = file && this.#places.get(file.path);
    if (!place) return;
    this.#leavePublished(place.index);
    place.treePath = this.#besideFolder(treePath);
    this.#paths[place.index] = place.treePath;
    this.#files.delete(treePath);
    this.#files.set(place.treePath, file);
  }

  #besideFolder(path: string): string {
    let free = `${path} (file)`;
    for (let count = 2; this.#isTaken(free); count++) free = `${path} (file ${count})`;
    return free;
  }

  #isTaken = (path: string) => this.#folders.has(path) || this.#files.has(path);

  /** What has been published grows, and never changes. */
  #leavePublished(index: number): void {
    if (index >= this.#publishedCount) return;
    this.#publishedCount = 0;
    this.#paths = [...this.#paths];
    this.#files = new Map(this.#files);
  }
}
