import { replaceEqualDeep } from '@tanstack/react-query';
import { Listeners, messageOf } from '@vorn/kernel';
import {
  type FileReadResult,
  type FileWriteResult,
  joinWorkspacePath,
  TEXT_LIMIT_BYTES,
  type UnsavedText,
  type UnsavedTextChange,
  type WorkspaceFileInput,
} from '../../contracts';
import { changeBetween } from './changeBetween';
import {
  emptyDocument,
  type FileDocument,
  type FileDocumentAction,
  hasEdits,
  isDirty,
  reduceFileDocument,
} from './documentState';

export interface OpenRequest extends WorkspaceFileInput {
  revealLine?: number;
  revealColumn?: number;
  forceReload?: boolean;
}

/** The saves of a pane. Each waits for the one before it, and the pane's next view for all of them. */
export interface PaneSaves {
  last: Promise<unknown>;
  /** A text that a save made too long to be read again. */
  long?: { path: string; contents: string; revision: string } | undefined;
}

export interface DocumentStorage {
  readonly saves: PaneSaves;
  read(file: WorkspaceFileInput): Promise<FileReadResult>;
  write(
    file: WorkspaceFileInput & { contents: string; expectedRevision: string; force?: true },
  ): Promise<FileWriteResult>;
  /** Holds an unsaved text for the pane's next view. */
  keepText(text: UnsavedText | null): Promise<void>;
  /** Answers false when the whole text is wanted. */
  changeKeptText(change: UnsavedTextChange): Promise<boolean>;
  keptText(): Promise<UnsavedText | null>;
}

/** A typed letter is on the screen first. */
const KEEP_DELAY_MS = 16;
/** How long it may be known to this view alone. */
const LONGEST_PAUSE_MS = 250;
const LONGEST_LETTER_BYTES = 3;
const FAILED = 'The file operation failed.';

/** Reads, changes and saves the file of one view of a pane. A late answer never replaces a newer state. */
export class FileDocumentController {
  readonly #storage: DocumentStorage;
  readonly #listeners = new Listeners();
  #state: FileDocument;
  #openGeneration = 0;
  #refreshGeneration = 0;
  #keepTimer: ReturnType<typeof setTimeout> | undefined;
  #keepsAgainAt = 0;
  /** What the main process holds for the pane. */
  #kept: UnsavedText | null = null;
  #isDisposed = false;
  #caret: (() => UnsavedText['place']) | undefined;
  #lastRequest: OpenRequest | undefined;

  constructor(storage: DocumentStorage, initial?: OpenRequest) {
    this.#storage = storage;
    this.#state = initial
      ? {
          ...reduceFileDocument(emptyDocument, {
            type: 'open-started',
            relativePath: initial.relativePath,
            line: initial.revealLine,
            column: initial.revealColumn,
          }),
          workspaceDirectory: initial.workspaceDirectory,
        }
      : emptyDocument;
  }

  readonly getState = (): FileDocument => this.#state;

  readonly subscribe = (listener: () => void): (() => void) => {
    return this.#listeners.add(listener);
  };

  get dirty(): boolean {
    return isDirty(this.#state);
  }

  async open(request: OpenRequest) {
    const { revealLine: line, revealColumn: column, forceReload = false, ...file } = request;
    this.#lastRequest = request;
    const generation = ++this.#openGeneration;
    const isCurrent = () => generation === this.#openGeneration;
    this.#dispatch({ type: 'open-started', relativePath: file.relativePath, line, column });
    await this.#storage.saves.last;
    if (!isCurrent()) return 'superseded';
    const reading = this.#read(file);
    // It may fail before it is awaited below, which then tells of it.
    reading.catch(() => {});
    const kept = forceReload ? null : await this.#storage.keptText().catch(() => null);
    if (!isCurrent()) return 'superseded';
    const isUnsaved = kept?.path === joinWorkspacePath(file.workspaceDirectory, file.relativePath);
    // The program may have ended right after a save, before it could let go of the text.
    const disk = isUnsaved ? await reading.catch(() => null) : null;
    if (!isCurrent()) return 'superseded';
    const isSaved = disk?.kind === 'text' && disk.contents === kept?.contents;
    // A text without edits was kept while its file was gone.
    const isBack = disk !== null && kept?.contents === kept?.originalContents;
    if (isUnsaved && (isSaved || isBack)) {
      // What stays kept is what the file holds.
      void this.#storage.keepText(null).catch(() => {});
    } else if (isUnsaved) {
      this.#kept = kept;
      const { workspaceDirectory } = file;
      this.#dispatch({ type: 'unsaved-text-found', text: kept, workspaceDirectory, gone: disk === null });
      return 'opened';
    }
    try {
      const result = await reading;
      if (!isCurrent()) return 'superseded';
      const { workspaceDirectory } = file;
      this.#dispatch({ type: 'open-succeeded', file: result, workspaceDirectory, reload: forceReload });
      return 'opened';
    } catch (error) {
      if (!isCurrent()) return 'superseded';
      // Where the disk has nothing to offer any more, the text in the editor is all there is.
      this.#dispatch({ type: forceReload ? 'reload-failed' : 'open-failed', message: messageOf(error, FAILED) });
      return 'failed';
    }
  }

  /** What a pane has written it can go on with, however long it is. */
  async #read(file: WorkspaceFileInput): Promise<FileReadResult> {
    const result = await this.#storage.read(file);
    const { long } = this.#storage.saves;
    const isOwn =
      result.kind === 'text' &&
      result.truncated &&
      long?.path === joinWorkspacePath(file.workspaceDirectory, file.relativePath) &&
      long.contents.startsWith(result.contents);
    return isOwn ? { ...result, contents: long.contents, revision: long.revision, truncated: false } : result;
  }

  /** Follows the disk, but only while there is nothing to lose. */
  async refresh(): Promise<void> {
    const before = this.#state;
    // A file that could not be opened may be there again.
    if (before.error !== null && this.#lastRequest) {
      await this.open(this.#lastRequest);
      return;
    }
    const { selectedPath: relativePath, workspaceDirectory, revision } = before;
    const isAtRest = (state: FileDocument) => !state.loading && !state.saving && !hasEdits(state);
    if (!relativePath || !workspaceDirectory || !isAtRest(before)) return;
    const generation = ++this.#refreshGeneration;
    const file = await this.#read({ workspaceDirectory, relativePath }).catch(() => null);
    const now = this.#state;
    const isSame =
      now.selectedPath === relativePath && now.workspaceDirectory === workspaceDirectory && now.revision === revision;
    if (!file || generation !== this.#refreshGeneration || !isSame || !isAtRest(now)) return;
    const hasRevision = file.kind === 'text' && file.revision;
    // What is shown of a file is made anew for another answer, which takes long for a table or a large picture.
    if (hasRevision ? file.revision === revision : replaceEqualDeep(now.file, file) === now.file) return;
    this.#dispatch({ type: 'refresh-succeeded', file, workspaceDirectory });
  }

  /** Answers whether the contents are on disk. */
  save(contents: string, force = false): Promise<boolean> {
    const generation = this.#openGeneration;
    const save = this.#storage.saves.last.then(() => this.#save(contents, force, generation));
    this.#storage.saves.last = save;
    return save;
  }

  async #save(contents: string, force: boolean, generation: number): Promise<boolean> {
    const { workspaceDirectory, selectedPath: relativePath, file, originalContents, gone } = this.#state;
    const { draftRevision: expectedRevision } = this.#state;
    if (generation !== this.#openGeneration) return false;
    if (!workspaceDirectory || !relativePath || !expectedRevision || file?.kind !== 'text') return true;
    if (contents === originalContents && !force && !gone) return true;
    const isCurrent = () => generation === this.#openGeneration;
    this.#dispatch({ type: 'save-started' });
    // What is kept is never older than the file, whenever the program ends.
    if (!this.#isDisposed && this.#kept?.contents !== contents) await this.#keep();
    try {
      const text = { workspaceDirectory, relativePath, contents, expectedRevision };
      const first = await this.#storage.write({ ...text, ...(force && { force }) });
      // Without a file there is nobody's text to lose. Where all others are gone with it, its disk may come back.
      const isDeleted = first.status === 'conflict' && !first.diskRevision && !first.isWorkspaceEmpty;
      const answer = isDeleted ? await this.#storage.write({ ...text, force: true }) : first;
      const isSaved = answer.status === 'saved';
      if (isSaved) {
        const path = joinWorkspacePath(workspaceDirectory, relativePath);
        const isLong = contents.length * LONGEST_LETTER_BYTES > TEXT_LIMIT_BYTES;
        this.#storage.saves.long = isLong ? { path, contents, revision: answer.revision } : undefined;
      }
      if (!isCurrent()) return isSaved;
      if (isSaved) this.#dispatch({ type: 'save-succeeded', contents, expectedRevision, revision: answer.revision });
      else {
        this.#dispatch({ type: 'gone-changed', gone: !answer.diskRevision });
        this.#dispatch({ type: 'conflict-changed', conflict: true });
      }
      if (isSaved && this.#isDisposed) await this.#settleKept();
      // What somebody has written into the new file by now, such as a formatter, was passed over until here.
      else if (isSaved) void this.refresh();
      return isSaved;
    } catch (error) {
      if (isCurrent()) this.#dispatch({ type: 'save-failed', message: messageOf(error, FAILED) });
      return false;
    }
  }

  /** Shows a place of the text that is open. */
  reveal(line: number, column?: number): void {
    this.#dispatch({ type: 'revealed', line, column });
  }

  /** The editor tells where the caret is, while there is one. */
  followCaret(caret: (() => UnsavedText['place']) | undefined): void {
    this.#caret = caret;
  }

  /** Where undo or redo led to a text that was on disk, its revision is told, too. */
  setDraft(contents: string, diskRevision?: string): void {
    this.#dispatch({ type: 'draft-changed', contents, diskRevision });
  }

  setConflict(conflict: boolean): void {
    this.#dispatch({ type: 'conflict-changed', conflict });
  }

  /** Tells whether the file was deleted or moved away. One that is back is followed again. */
  setGone(gone: boolean): void {
    const isBack = !gone && (this.#state.gone || this.#state.error !== null);
    this.#dispatch({ type: 'gone-changed', gone });
    if (isBack) void this.refresh();
  }

  setRendered(rendered: boolean): void {
    this.#dispatch({ type: 'rendered-changed', rendered });
  }

  discard(): void {
    this.#dispatch({ type: 'discarded' });
  }

  reset(): void {
    this.#openGeneration++;
    this.#dispatch({ type: 'reset' });
  }

  relocate(file: WorkspaceFileInput): void {
    this.#openGeneration++;
    this.#dispatch({ type: 'relocated', ...file });
  }

  /** Hands over at once what is still to be kept: the view ends, or sleeps until `resume`. */
  dispose(): void {
    if (this.#keepTimer !== undefined) void this.#keep();
    this.#isDisposed = true;
  }

  /** The view is shown. What became of its file while it slept, in another window or on disk, holds here too. */
  async resume(): Promise<void> {
    this.#isDisposed = false;
    if (this.#state.error !== null) return this.refresh();
    if (!this.#state.file) return;
    await this.#storage.saves.last;
    const generation = this.#openGeneration;
    const held = this.#kept;
    const { draft, selectedPath, workspaceDirectory } = this.#state;
    const kept = await this.#storage.keptText().catch(() => held);
    const isSame = generation === this.#openGeneration && held === this.#kept && draft === this.#state.draft;
    if (!isSame || this.#isDisposed || !selectedPath || !workspaceDirectory) return;
    if (kept?.contents !== held?.contents || kept?.revision !== held?.revision) {
      if (!kept) {
        // Saved or discarded elsewhere.
        this.#kept = null;
        this.discard();
      } else if (kept.path === joinWorkspacePath(workspaceDirectory, selectedPath)) {
        this.#kept = kept;
        this.#dispatch({ type: 'unsaved-text-found', text: kept, workspaceDirectory, gone: this.#state.gone });
      }
    }
    await this.refresh();
  }

  /** After a save without a view: tells what is left unsaved, unless somebody else went on with the text. */
  async #settleKept(): Promise<void> {
    const left = this.#kept;
    const kept = await this.#storage.keptText().catch(() => null);
    if (left && kept?.contents === left.contents && kept.revision === left.revision) await this.#keep();
  }

  #dispatch(action: FileDocumentAction): void {
    const next = reduceFileDocument(this.#state, action);
    if (next === this.#state) return;
    this.#state = next;
    if (this.#isDisposed) {
      // Another view may have the text by now.
    } else if (isDirty(next)) this.#keepSoon();
    else if (this.#kept || this.#keepTimer !== undefined) void this.#keep();
    this.#listeners.notify();
  }

  #keepSoon(): void {
    const delay = Math.max(KEEP_DELAY_MS, this.#keepsAgainAt - performance.now());
    this.#keepTimer ??= setTimeout(() => void this.#keep(), delay);
  }

  /** Settles once the text is on the disk. */
  async #keep(): Promise<void> {
    clearTimeout(this.#keepTimer);
    this.#keepTimer = undefined;
    const { workspaceDirectory, selectedPath, draft: contents, originalContents } = this.#state;
    const { draftRevision: revision } = this.#state;
    const before = this.#kept;
    if (!isDirty(this.#state) || !workspaceDirectory || !selectedPath || !revision) {
      this.#kept = null;
      // What stays kept is compared with the file when that is opened.
      if (before) await this.#storage.keepText(null).catch(() => {});
      return;
    }
    const start = performance.now();
    const place = this.#caret?.();
    const path = joinWorkspacePath(workspaceDirectory, selectedPath);
    const text = { path, contents, originalContents, revision, ...(place && { place }) };
    this.#kept = text;
    const isSameFile =
      before?.path === path && before.revision === revision && before.originalContents === originalContents;
    const keepWhole = () => this.#storage.keepText(text);
    const keeping = isSameFile
      ? this.#storage
          .changeKeptText({ ...changeBetween(before.contents, contents), ...(place && { place }) })
          .then((isChanged) => (isChanged ? undefined : keepWhole()))
      : keepWhole();
    // Whatever went wrong, the next key sends the whole text.
    await keeping.catch(() => void (this.#kept = null));
    // A long text is kept less often, or typing in it would be slow.
    const end = performance.now();
    this.#keepsAgainAt = end + Math.min(10 * (end - start), LONGEST_PAUSE_MS);
  }
}
