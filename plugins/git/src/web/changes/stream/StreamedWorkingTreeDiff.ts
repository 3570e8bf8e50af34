import { type FileDiffMetadata, hydratePartialDiff } from '@pierre/diffs';
import { featureUrl } from '@vorn/addresses';
import { Listeners } from '@vorn/kernel';
import { textFingerprint } from '@vorn/ui/diffs';
import { GIT_PROTOCOL_SCHEME } from '../../../contracts';
import { type ChangesTreeSource, type DiffListItem, type DiffStats, DiffTreeBuilder } from './DiffTreeBuilder';
import { type DiffContents, filesOfDiff, isDiffBetween } from './diffContents';
import { DiffStreamError } from './DiffStreamError';
import { createPace, type Pace, waitForFrame } from './pace';
import { parseFile } from './parseFile';
import { streamFileDiffs } from './streamFileDiffs';
import { Throttler } from './Throttler';

const LOAD_FAILED = 'The working directory diff could not be loaded.';

/** The first files fill the view, a few with each frame. */
const VIEW_FILES = 20;
const FRAME_FILES = 3;
/** All that follow are out of sight at first, and for each hand-over the whole list is gone through. */
const LIST_FILES = 200;
const LIST_MS = 250;
/**
 * Few enough for the tree to take them in within a frame. It goes through all that it has, however few are new: a large
 * one gets more at a time.
 */
const TREE_FILES = 50;
const TREE_GROWTH = 0.05;
const TREE_MS = 1000;

export interface DiffRequest {
  /** The folder whose repository is read. */
  directory: string;
  /** Also when the diff is very large. */
  unlimited: boolean;
}

export interface DiffFailure {
  message: string;
  /** Of the answer; null when none arrived. */
  status: number | null;
  patchByteLength: number | null;
}

export interface WorkingTreeDiffState {
  directory: string;
  loadState: 'fetching' | 'streaming' | 'ready' | 'error';
  /** Another number for each list that begins anew. */
  viewerKey: number;
  items: readonly DiffListItem[];
  /** Null until the first files are there. */
  diffStats: DiffStats | null;
  treeSource: ChangesTreeSource | null;
  error: DiffFailure | null;
  refreshing: boolean;
  /** Why what is shown may be out of date. */
  refreshError: string | null;
  /** Whether files show closed when they come in. */
  isCollapsed: boolean;
}

const NOTHING = {
  items: [],
  diffStats: null,
  treeSource: null,
  error: null,
  refreshing: false,
  refreshError: null,
} as const satisfies Partial<WorkingTreeDiffState>;

/** Reads the texts of a file, which a patch names from the top of the repository. */
export type ReadDiffContents = (file: { directory: string; path: string; oldPath?: string }) => Promise<DiffContents>;

/** The key under which a file's text is known again. */
export const hashDiffChunk = (...text: readonly string[]): string => `git-diff:${textFingerprint(...text)}`;

const failureOf = (error: unknown): DiffFailure => ({
  message: (error instanceof Error && error.message.trim()) || LOAD_FAILED,
  status: error instanceof DiffStreamError ? error.status : null,
  patchByteLength: error instanceof DiffStreamError ? error.patchByteLength : null,
});

/** All uncommitted changes of a folder's repository, file by file as they come in. */
export class StreamedWorkingTreeDiff {
  readonly #listeners = new Listeners();
  #state: WorkingTreeDiffState = {
    ...NOTHING,
    directory: '',
    loadState: 'fetching',
    viewerKey: 0,
    isCollapsed: false,
  };
  #request: DiffRequest | undefined;
  #throttler: Throttler | undefined;
  #loading: Promise<void> | undefined;
  readonly #readContents: ReadDiffContents;
  /** The files of which the person wants to see unchanged lines that the patch leaves out. */
  readonly #wantedWhole = new Set<string>();

  constructor(readContents: ReadDiffContents) {
    this.#readContents = readContents;
  }

  getState = (): WorkingTreeDiffState => this.#state;

  subscribe = (listener: () => void): (() => void) => {
    return this.#listeners.add(listener);
  };

  /** Reads a folder's changes. What is there already from an earlier time stays in view, and is only refreshed. */
  open(request: DiffRequest): void {
    const { directory, unlimited } = request;
    const isSame = this.#request?.directory === directory && this.#request.unlimited === unlimited;
    const isRefresh = isSame && (this.#state.loadState === 'ready' || this.#state.items.length > 0);
    this.close();
    this.#request = request;
    this.#throttler = new Throttler();
    if (isRefresh) {
      void this.refresh();
      return;
    }
    this.#begin();
    const loading = this.#throttler.queue((signal) => this.#load(request, signal));
    this.#loading = loading.finally(() => {
      if (this.#request === request) this.#loading = undefined;
    });
  }

  /** Ends what is being read. What has been read stays. */
  close(): void {
    this.#throttler?.dispose();
    this.#throttler = undefined;
    if (this.#state.refreshing) this.#set({ refreshing: false });
  }

  /** Reads everything again behind what is shown. Resolves when that is done; a failure shows in the state. */
  refresh = async (): Promise<void> => {
    const request = this.#request;
    if (!request) return;
    await this.#throttler?.queue((signal) => this.#refresh(request, signal));
  };

  /** Resolves when everything is read that stands in the folder now. */
  settle(): Promise<void> {
    return this.#loading ?? this.refresh();
  }

  /** Opens or closes every file, and those that are still to come. */
  collapseAll(isCollapsed: boolean): void {
    this.#set({ isCollapsed, items: this.#state.items.map((item) => withCollapsed(item, isCollapsed)) });
  }

  toggleItemCollapsed(id: string): void {
    this.#changeItem(id, (item) => withCollapsed(item, !item.collapsed));
  }

  expandItem(id: string): void {
    this.#changeItem(id, (item) => withCollapsed(item, false));
  }

  /** The whole texts behind a diff in the list. When the file is another one by now, the list shows that first. */
  async loadFiles(fileDiff: FileDiffMetadata) {
    const { name } = fileDiff;
    this.#wantedWhole.add(name);
    const contents = await this.#contentsOf(fileDiff);
    if (!isDiffBetween(fileDiff, contents)) {
      await this.refresh();
      const isStillShown = this.#state.items.some((item) => item.fileDiff === fileDiff);
      if (isStillShown) throw new Error(`Git compares another text of "${name}" than the folder holds.`);
    }
    return filesOfDiff(fileDiff, contents);
  }

  #contentsOf({ name, prevName }: FileDiffMetadata): Promise<DiffContents> {
    const { directory } = this.#state;
    return this.#readContents({ directory, path: name, ...(prevName && { oldPath: prevName }) });
  }

  /** Keeps the unchanged lines that the person has opened, when the diff around them changes. */
  async #completeWanted(found: readonly DiffListItem[]): Promise<void> {
    const wanted = found.filter(({ fileDiff }) => fileDiff.isPartial && this.#wantedWhole.has(fileDiff.name));
    const complete = async ({ fileDiff }: DiffListItem) => {
      const contents = await this.#contentsOf(fileDiff);
      if (isDiffBetween(fileDiff, contents)) hydratePartialDiff('merge', fileDiff, filesOfDiff(fileDiff, contents));
    };
    await Promise.allSettled(wanted.map(complete));
  }

  #changeItem(id: string, change: (item: DiffListItem) => DiffListItem): void {
    const index = this.#state.items.findIndex((item) => item.id === id);
    const item = this.#state.items[index];
    if (!item) return;
    const changed = change(item);
    if (changed !== item) this.#set({ items: this.#state.items.with(index, changed) });
  }

  #set(change: Partial<WorkingTreeDiffState>): void {
    this.#state = { ...this.#state, ...change };
    this.#listeners.notify();
  }

  #begin(): void {
    const { viewerKey } = this.#state;
    const { directory } = this.#request ?? { directory: '' };
    this.#wantedWhole.clear();
    this.#set({ ...NOTHING, directory, loadState: 'fetching', viewerKey: viewerKey + 1 });
  }

  async #load(request: DiffRequest, signal: AbortSignal): Promise<void> {
    const builder = new DiffTreeBuilder();
    let waiting: DiffListItem[] = [];
    let listedAt = -Infinity;
    let treeAt = -Infinity;
    const handOver = (count: number) => {
      const { items, isCollapsed } = this.#state;
      const added = waiting.slice(0, count).map((item) => withCollapsed(item, isCollapsed));
      waiting = waiting.slice(count);
      listedAt = performance.now();
      this.#set({ items: [...items, ...added] });
    };
    const publishTree = (addedFiles?: number) => {
      treeAt = performance.now();
      this.#set({ treeSource: builder.publishTreeSource(addedFiles), diffStats: { ...builder.diffStats } });
    };
    /** Shows some of what has been read, in the list or in the tree: a key waits for one of them at most. */
    const showSome = (isAllRead: boolean): boolean => {
      const now = performance.now();
      const isViewFull = this.#state.items.length >= VIEW_FILES;
      const isListDue = isAllRead || !isViewFull || now - listedAt >= LIST_MS;
      const { treeSource } = this.#state;
      const treeFiles = Math.max(TREE_FILES, Math.floor((treeSource?.pathCount ?? 0) * TREE_GROWTH));
      const isTreeDue = isAllRead || builder.missingInTree >= treeFiles || now - treeAt >= TREE_MS;
      if (waiting.length > 0 && isListDue) handOver(isViewFull ? LIST_FILES : FRAME_FILES);
      else if (builder.missingInTree > 0 && isTreeDue) publishTree(treeSource ? treeFiles : FRAME_FILES);
      else return false;
      return true;
    };

    await this.#attempt(signal, async () => {
      const body = await requestPatch(request, signal);
      signal.throwIfAborted();
      this.#set({ loadState: 'streaming' });
      await waitForFrame();
      const pace = createPace();
      await readFiles(body, signal, pace, parseFile, async (fileDiff, textKey) => {
        waiting.push(builder.addFileDiff(fileDiff, textKey));
        if (!pace.isDue()) return;
        await pace.pause();
        signal.throwIfAborted();
        if (showSome(false)) await pace.pause();
      });
      while (showSome(true)) {
        await pace.pause();
        signal.throwIfAborted();
      }
      if (builder.diffStats.fileCount > 0) publishTree();
      this.#set({ diffStats: { ...builder.diffStats }, loadState: 'ready' });
    });
  }

  async #refresh(request: DiffRequest, signal: AbortSignal): Promise<void> {
    this.#set({ refreshing: true });
    await this.#attempt(signal, async () => {
      const body = await requestPatch(request, signal);
      signal.throwIfAborted();
      const known = new Map(this.#state.items.map(({ textKey, fileDiff }) => [textKey, fileDiff]));
      const builder = new DiffTreeBuilder();
      const found: DiffListItem[] = [];
      const pace = createPace();
      const parse = async (text: readonly string[], key: string) => known.get(key) ?? parseFile(text, key);
      await readFiles(body, signal, pace, parse, async (fileDiff, textKey) => {
        found.push(builder.addFileDiff(fileDiff, textKey));
        if (pace.isDue()) await pace.pause();
      });
      await this.#completeWanted(found);
      signal.throwIfAborted();
      const shown = this.#state.items;
      const items = reconcileRefreshedItems(shown, found, this.#state.isCollapsed);
      // Of a reading that was broken off, the tree may lack files that the list has.
      const wasWhole = this.#state.loadState === 'ready';
      const isSame = wasWhole && items.length === shown.length && items.every((item, index) => item === shown[index]);
      this.#set({
        // Mostly nothing has changed, and then nothing is drawn anew.
        ...(!isSame && { items, treeSource: found.length > 0 ? builder.publishTreeSource() : null }),
        diffStats: { ...builder.diffStats },
        loadState: 'ready',
        error: null,
        refreshError: null,
      });
    });
    if (!signal.aborted) this.#set({ refreshing: false });
  }

  /**
   * A failure shows in place of the list, unless the list is there and the fault lies with the way to the answer. An
   * empty one does not stay: it would say that nothing has changed.
   */
  async #attempt(signal: AbortSignal, read: () => Promise<void>): Promise<void> {
    try {
      await read();
    } catch (error) {
      if (signal.aborted) return;
      const failure = failureOf(error);
      const isPassing = failure.status === null || failure.status >= 500;
      if (this.#state.items.length > 0 && this.#state.loadState === 'ready' && isPassing)
        this.#set({ refreshError: failure.message });
      else this.#set({ ...NOTHING, loadState: 'error', error: failure });
    }
  }
}

function withCollapsed(item: DiffListItem, collapsed: boolean): DiffListItem {
  if (Boolean(item.collapsed) === collapsed) return item;
  return { ...item, collapsed, version: (item.version ?? 0) + 1 };
}

/** Keeps every file whose text is the same as it stands in the list, open or closed. A changed one opens. */
export function reconcileRefreshedItems(
  shown: readonly DiffListItem[],
  found: readonly DiffListItem[],
  isCollapsed: boolean,
): DiffListItem[] {
  const shownById = new Map(shown.map((item) => [item.id, item]));
  return found.map((item) => {
    const before = shownById.get(item.id);
    if (!before) return withCollapsed(item, isCollapsed);
    return before.textKey === item.textKey ? before : { ...item, version: (before.version ?? 0) + 1 };
  });
}

async function requestPatch({ directory, unlimited }: DiffRequest, signal: AbortSignal) {
  const address = `${GIT_PROTOCOL_SCHEME}://diff/patch?cwd=${encodeURIComponent(directory)}`;
  const response = await fetch(featureUrl(address + (unlimited ? '&unlimited=1' : '')), { cache: 'no-store', signal });
  if (!response.ok) throw await DiffStreamError.from(response);
  if (!response.body) throw new Error(LOAD_FAILED);
  return response.body;
}

async function readFiles(
  body: ReadableStream<Uint8Array<ArrayBuffer>>,
  signal: AbortSignal,
  pace: Pace,
  parse: typeof parseFile,
  onFile: (fileDiff: FileDiffMetadata, key: string) => Promise<void>,
): Promise<void> {
  const strayText = await streamFileDiffs(body, pace, async (text) => {
    signal.throwIfAborted();
    const key = hashDiffChunk(...text);
    const fileDiff = await parse(text, key);
    signal.throwIfAborted();
    if (fileDiff) await onFile(fileDiff, key);
  });
  signal.throwIfAborted();
  if (strayText !== undefined) throw new Error(LOAD_FAILED);
}
