import { createHash, randomUUID } from 'node:crypto';
import { watch, type FSWatcher } from 'node:fs';
import { mkdir, readdir, readFile, realpath, stat } from 'node:fs/promises';
import { basename, dirname, extname, isAbsolute, join } from 'node:path';
import { YNotebook } from '@jupyter/ydoc';
import { applyUpdate, encodeStateAsUpdate, encodeStateVector } from 'yjs';
import { flushFile, refuseProtected, replaceFile } from '@vorn/kernel/files';
import { exists, writeProblemOf } from '@vorn/notebook-client';
import { NotebookRequestError, type RuntimeState } from '@vorn/notebook-client/protocol';
import { followFile } from '../files/followFile';
import { emptyNotebook, formatNotebook, type NotebookContent, parseNotebook } from '../files/notebookFile';
import type { DocumentRecord, DocumentStore } from './DocumentStore';

/** Words reach the disk this soon after they were typed. */
const KEEP_DELAY_MS = 10;
/** Where writing takes long it rests for so long at most. */
const LONGEST_PAUSE_MS = 200;
/** More than so many bytes are not written again for each letter. */
const LARGE = 256_000;
/** Programs write files in several steps. */
const FILE_SETTLE_MS = 100;

export interface DocumentTarget {
  id: string;
  path: string | null;
  workingDir: string | null;
}

interface DocumentEvents {
  /** The file, or whether the notebook agrees with it, changed. */
  onStateChange: () => void;
  /** Whether another notebook needs this file. */
  isNeeded: (path: string) => Promise<boolean>;
  log: (line: string) => void;
}

const CARRIAGE_RETURN = 13;

/** The changes of this origin come from the file, so the notebook agrees with it afterwards. */
const FROM_FILE = Symbol('from file');

/** One notebook: its shared content, the file it belongs to, and what is kept of both. */
export class NotebookDocument {
  readonly notebook = new YNotebook();
  #wordings = new Map<string, string>();
  #keepTimer?: NodeJS.Timeout;
  #keepsAgainAt = 0;
  #fileTimer?: NodeJS.Timeout;
  #watcher?: FSWatcher;
  /** Puts the writing of the file and its reading in order. Never fails: whoever wanted the step is told. */
  #fileQueue: Promise<unknown> = Promise.resolve();
  #keeping: Promise<void> = Promise.resolve();
  #changes = 0;
  #isClosed = false;
  #hadPython = false;
  /** What the disk knows the file by, also when it is renamed. */
  #fileMark?: string;
  /** What lies apart on the disk, as a state vector. */
  #base?: Uint8Array;
  /** Whether the file holds what another wrote, and the notebook has changes of its own. */
  changedOnDisk = false;
  missingFile: RuntimeState['missingFile'] = null;
  keepProblem: string | null = null;

  readonly #record: DocumentRecord;
  readonly #store: DocumentStore;
  readonly #events: DocumentEvents;

  private constructor(
    readonly id: string,
    record: DocumentRecord,
    store: DocumentStore,
    events: DocumentEvents,
  ) {
    this.#record = record;
    this.#store = store;
    this.#events = events;
  }
  static async open(target: DocumentTarget, store: DocumentStore, events: DocumentEvents): Promise<NotebookDocument> {
    const kept = await store.read(target.id);
    const record: DocumentRecord = kept?.record ?? {
      lineage: randomUUID(),
      path: target.path,
      workingDir: target.workingDir,
      unsaved: false,
      fileDigest: null,
    };
    if (target.workingDir) record.workingDir = target.workingDir;
    const document = new NotebookDocument(target.id, record, store, events);
    document.#hadPython = await store.hadPython(target.id);
    for (const update of kept?.updates ?? []) applyUpdate(document.notebook.ydoc, update, FROM_FILE);
    document.#endLinesAlike();
    try {
      await document.#readFile(!kept);
    } catch (error) {
      document.notebook.dispose();
      throw error;
    }
    if (!kept && !record.path) document.notebook.fromJSON(emptyNotebook());
    document.notebook.ydoc.on('update', (update: Uint8Array, origin: unknown) => {
      document.#noteChange(origin);
      if (update.includes(CARRIAGE_RETURN)) document.#endLinesAlike();
    });
    document.#watchFile();
    // A page may outlive this process, and bring back what it has. It should find the same past here.
    void document.keep();
    return document;
  }

  get lineage() {
    return this.#record.lineage;
  }
  get path() {
    return this.#record.path;
  }
  get unsaved() {
    return this.#record.unsaved;
  }
  get unsentFile() {
    return this.#store.unsentFileOf(this.id);
  }
  /** Whether its code ran before it was opened now. */
  get hadPython() {
    return this.#hadPython;
  }
  /** Where its code runs. */
  get folder(): string | null {
    return this.#record.path ? dirname(this.#record.path) : this.#record.workingDir;
  }

  notePython() {
    this.#store
      .rememberPython(this.id)
      .catch((error: Error) =>
        this.#events.log(`That notebook ${this.id} has a Python was not kept: ${error.message}`),
      );
  }

  save({ path, overwrite = false }: { path?: string; overwrite?: boolean }): Promise<string> {
    return this.#inFileOrder(async () => {
      const target = path === undefined ? this.#record.path : await checkedPath(path);
      if (!target) throw new NotebookRequestError('The notebook has no file yet.', 'NO_FILE');
      const isNewFile = target !== this.#record.path;
      // Whoever came back to that notebook would find this one in its place, and their words nowhere.
      if (isNewFile && (await this.#events.isNeeded(target))) {
        throw new NotebookRequestError(`${basename(target)} is open in another tab. Close it, or choose another name.`);
      }
      // Who saves a missing file again has not seen what is there by now.
      const isBack = !isNewFile && this.missingFile && (await exists(target));
      const check = async () => {
        if (!overwrite || isBack) await (isNewFile ? refuseExisting(target) : this.#refuseForeignChanges(target));
      };
      await check();

      const changes = this.#changes;
      const text = formatNotebook(this.notebook.toJSON(), this.#wordings);
      const { missingFile } = this;
      try {
        // Its folder may be gone, too.
        if (missingFile) await mkdir(dirname(target), { recursive: true });
        if (await exists(target)) await refuseProtected(target);
        await replaceFile(target, text, { fsync: false, check });
        // It is no change by others, also where its disk then fails or this process ends.
        if (!isNewFile) this.#record.fileDigest = digestOf(text);
        this.#keepSoon();
        await flushFile(target);
      } catch (error) {
        if (error instanceof NotebookRequestError) throw error;
        throw new NotebookRequestError(writeProblemOf(error));
      }
      this.#record.fileDigest = digestOf(text);
      this.#record.path = target;
      this.#record.unsaved = changes !== this.#changes;
      this.changedOnDisk = false;
      await this.#noteFile(target);
      if (isNewFile) await this.#store.rememberFile(target, this.id);
      if (isNewFile || missingFile) this.#watchFile();
      this.#events.onStateChange();
      await this.keep();
      return target;
    });
  }

  /** Goes on with its file at another path. */
  move(path: string): Promise<void> {
    return this.#inFileOrder(async () => {
      const target = await checkedPath(path);
      this.#record.path = target;
      await this.#noteFile(target);
      await this.#store.rememberFile(target, this.id);
      this.#watchFile();
      this.#events.onStateChange();
      await this.keep();
    });
  }

  /** Gives the notebook what its file holds. */
  reload(): Promise<void> {
    return this.#dropChanges(() => this.#readFile(true));
  }

  /** Who closes a notebook is not held up by its file: that may be gone, or hold the marks of a merge. */
  discard(): Promise<void> {
    return this.#dropChanges(async () => {
      const { path } = this.#record;
      if (!path) this.notebook.transact(() => followFile(this.notebook, emptyNotebook()), false, FROM_FILE);
      else {
        await this.#readFile(true).catch(({ message }: Error) =>
          this.#events.log(`Changes of ${path} were dropped. ${message}`),
        );
      }
    });
  }

  #dropChanges(takeOver: () => Promise<void>): Promise<void> {
    return this.#inFileOrder(async () => {
      await takeOver();
      this.#record.unsaved = false;
      this.changedOnDisk = false;
      this.#events.onStateChange();
      await this.keep();
    });
  }

  /** Writes what is not on the disk yet, and lets go. With `forget` nothing is kept of a notebook that is saved. */
  async close({ forget }: { forget: boolean }) {
    this.#watcher?.close();
    clearTimeout(this.#fileTimer);
    await this.#fileQueue;
    this.#isClosed = true;
    await this.keep();
    if (forget && !this.#record.unsaved) await this.#store.remove(this.id);
    this.notebook.dispose();
  }

  /** Writes what is not on the disk yet. */
  keep(): Promise<void> {
    clearTimeout(this.#keepTimer);
    this.#keepTimer = undefined;
    this.#keeping = this.#keeping.then(async () => {
      const start = performance.now();
      try {
        await this.#write();
        const end = performance.now();
        this.#keepsAgainAt = end + Math.min(10 * (end - start), LONGEST_PAUSE_MS);
        this.#noteKeepProblem(null);
      } catch (error) {
        this.#keepsAgainAt = performance.now() + LONGEST_PAUSE_MS;
        this.#noteKeepProblem(writeProblemOf(error));
        this.#keepSoon();
      }
    });
    return this.#keeping;
  }

  #noteKeepProblem(problem: string | null) {
    if (problem === this.keepProblem) return;
    this.keepProblem = problem;
    if (problem) this.#events.log(`The changes of notebook ${this.id} could not be kept: ${problem}`);
    this.#events.onStateChange();
  }

  async #write() {
    const { ydoc } = this.notebook;
    let latest = encodeStateAsUpdate(ydoc, this.#base);
    if (latest.length > LARGE) {
      const base = encodeStateVector(ydoc);
      await this.#store.writeBase(this.id, this.#base ? encodeStateAsUpdate(ydoc) : latest);
      this.#base = base;
      latest = encodeStateAsUpdate(ydoc, base);
    }
    await this.#store.write(this.id, this.#record, latest);
  }

  #keepSoon() {
    if (this.#isClosed) return;
    const delay = Math.max(KEEP_DELAY_MS, this.#keepsAgainAt - performance.now());
    // On a slow disk what is typed meanwhile is written at one go.
    const keepNext = () => this.#keeping.then(() => this.#keepTimer && this.keep());
    this.#keepTimer ??= setTimeout(() => void keepNext(), delay);
  }

  #noteChange(origin: unknown) {
    this.#keepSoon();
    if (origin === FROM_FILE) return;
    this.#changes++;
    if (this.#record.unsaved) return;
    this.#record.unsaved = true;
    this.#events.onStateChange();
  }

  /** Whoever wrote them: no cell holds a `\r`. Each goes by itself, for somebody may be writing between them. */
  #endLinesAlike() {
    this.notebook.transact(() => {
      for (const cell of this.notebook.cells) {
        const ends = [...cell.getSource().matchAll(/\r\n?/g)].reverse();
        for (const { index, 0: end } of ends) cell.updateSource(index, index + end.length, '\n');
      }
    });
  }

  #inFileOrder<Result>(step: () => Promise<Result>): Promise<Result> {
    const result = this.#fileQueue.then(step);
    this.#fileQueue = result.catch(() => {});
    return result;
  }

  /** Takes over what the file holds, unless the notebook has changes that the file lacks. */
  async #readFile(takeOver: boolean) {
    const { path, fileDigest, unsaved } = this.#record;
    if (!path) return;
    const text = await readFile(path, 'utf8').catch((error: NodeJS.ErrnoException) => {
      // What was typed is still here, and saving makes the file again.
      if (error.code !== 'ENOENT') throw error;
      if (takeOver) throw new NotebookRequestError(`Notebook file not found: ${path}`);
      return undefined;
    });
    if (text === undefined) {
      this.missingFile = { renamedTo: await this.#findRenamed(path) };
      this.changedOnDisk = false;
    } else await this.#noteFile(path);
    // An empty file is the first step of a program that writes it anew.
    if (text === undefined || (text === '' && !takeOver)) return;
    const digest = digestOf(text);
    const isChangedElsewhere = !takeOver && unsaved && digest !== fileDigest;
    let content: NotebookContent | undefined;
    try {
      ({ content, wordings: this.#wordings } = parseNotebook(text));
    } catch (error) {
      // A merge that left its marks must not keep anybody from the words that only this notebook has.
      if (!isChangedElsewhere) throw error;
    }
    this.changedOnDisk = isChangedElsewhere;
    if (!content || isChangedElsewhere || (!takeOver && digest === fileDigest)) return;
    this.notebook.transact(
      () => {
        if (this.notebook.getMetadata()) followFile(this.notebook, content);
        else this.notebook.fromJSON(content);
      },
      false,
      FROM_FILE,
    );
    this.#record.fileDigest = digest;
  }

  async #noteFile(path: string) {
    this.missingFile = null;
    this.#fileMark = await markOf(path);
  }

  /** Where the file is now, if it stayed in its folder. */
  async #findRenamed(path: string): Promise<string | null> {
    const names = await readdir(dirname(path)).catch(() => []);
    for (const name of names.filter((candidate) => extname(candidate).toLowerCase() === '.ipynb')) {
      const file = join(dirname(path), name);
      if (this.#fileMark && (await markOf(file)) === this.#fileMark) return file;
    }
    return null;
  }

  #watchFile() {
    this.#watcher?.close();
    const { path } = this.#record;
    if (!path) return;
    try {
      // The folder: most programs replace a file, and its own watcher would stay with the old one.
      this.#watcher = watch(dirname(path), { persistent: false }, (_event, name) => {
        // The folder tells of itself when it is moved away.
        if (name !== null && name !== basename(path) && name !== basename(dirname(path))) return;
        clearTimeout(this.#fileTimer);
        this.#fileTimer = setTimeout(() => void this.#followFile(), FILE_SETTLE_MS);
      });
      this.#watcher.on('error', () => this.#watcher?.close());
    } catch (error) {
      this.#events.log(`The file ${path} cannot be watched: ${(error as Error).message}`);
    }
  }

  #followFile() {
    return this.#inFileOrder(async () => {
      await this.#readFile(false);
      this.#events.onStateChange();
    }).catch((error: Error) => this.#events.log(`The file ${this.#record.path} could not be read: ${error.message}`));
  }

  async #refuseForeignChanges(path: string) {
    const text = await readFile(path, 'utf8').catch(() => undefined);
    if (text === undefined) {
      await this.#readFile(false);
      this.#events.onStateChange();
      throw new NotebookRequestError(`${basename(path)} was renamed or deleted.`, 'FILE_MISSING');
    }
    if (digestOf(text) === this.#record.fileDigest) return;
    // Its folder may have been gone, too, and is another one now.
    if (this.missingFile) this.#watchFile();
    await this.#noteFile(path);
    this.changedOnDisk = true;
    this.#events.onStateChange();
    throw new NotebookRequestError(`${basename(path)} was changed by another program.`, 'CHANGED_ON_DISK');
  }
}

/** Numbers of deleted files are given to new ones, but not their time of birth. */
const markOf = (path: string) =>
  stat(path).then(
    ({ ino, birthtimeMs }) => `${ino} ${birthtimeMs}`,
    () => undefined,
  );

const digestOf = (text: string) => createHash('sha256').update(text).digest('hex');

async function refuseExisting(path: string) {
  if (await exists(path)) throw new NotebookRequestError(`${basename(path)} exists already. Choose another name.`);
}

async function checkedPath(path: string): Promise<string> {
  if (!isAbsolute(path)) throw new NotebookRequestError('Notebook paths must be absolute.');
  if (extname(path).toLowerCase() !== '.ipynb') {
    throw new NotebookRequestError('Notebook files must use the .ipynb extension.');
  }
  const folder = await realpath(dirname(path)).catch(() => {
    throw new NotebookRequestError(`The folder ${dirname(path)} does not exist.`);
  });
  const file = join(folder, basename(path));
  return realpath(file).catch(() => file);
}
