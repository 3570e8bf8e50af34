/*
 * Turns a path or an id into the one `OpenNotebook` that serves it. `find` first settles the id
 * through the store, then returns the notebook under that id or opens it, so callers that name the
 * same notebook share it. An idle notebook moves from `#open` to `#closing`, and opening it again
 * waits there until its last write is done. The store outlives both maps: it knows which file
 * belongs to which id, and what was not saved.
 */
import { createHash, randomUUID } from 'node:crypto';
import { realpath, stat } from 'node:fs/promises';
import { NotebookRequestError } from '@vorn/notebook-client/protocol';
import type { NotebookTarget } from '@vorn/notebook-client/socket';
import { DocumentStore } from './documents/DocumentStore';
import type { DocumentTarget } from './documents/NotebookDocument';
import { OpenNotebook } from './OpenNotebook';

const UUID = /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/;

interface NotebooksOptions {
  dataFolder: string;
  /** Where the kernels' sockets lie. */
  socketFolder: string;
  log: (line: string) => void;
}

/** Pages that outlived a daemon are back long before. What it kept for them only is not needed then. */
const PAGES_RETURN_MS = 10 * 60_000;

/** All notebooks that are open, each once. */
export class Notebooks {
  /**
   * Promises, so that a second caller joins an opening that is still under way.
   */
  readonly #open = new Map<string, Promise<OpenNotebook>>();
  readonly #closing = new Map<string, Promise<void>>();
  readonly #store: DocumentStore;

  readonly #options: NotebooksOptions;

  constructor(options: NotebooksOptions) {
    this.#options = options;
    this.#store = new DocumentStore(options.dataFolder);
    setTimeout(() => void this.#removeSaved(), PAGES_RETURN_MS).unref();
  }

  async find(target: NotebookTarget): Promise<OpenNotebook> {
    const document = await this.#locate(target);
    const { id } = document;
    const isOpen = this.#open.get(id);
    if (isOpen) return isOpen;
    const opening = this.#openNow(document);
    // No `await` lies between the lookup and this line, so two callers cannot both open one id.
    this.#open.set(id, opening);
    // A failed opening is forgotten, and the next `find` tries anew; the callers still get the
    // error.
    opening.catch(() => this.#open.delete(id));
    return opening;
  }

  async #openNow(document: DocumentTarget): Promise<OpenNotebook> {
    // What it held before must be on the disk first.
    await this.#closing.get(document.id);
    return OpenNotebook.open(document, {
      ...this.#options,
      store: this.#store,
      isNeeded: (path) => this.#isNeeded(path),
      onIdle: (notebook) => this.#close(document.id, notebook),
    });
  }

  async list() {
    const notebooks = await Promise.allSettled(this.#open.values());
    return notebooks.flatMap((result) => (result.status === 'fulfilled' ? [result.value.summary] : []));
  }

  async stop() {
    const notebooks = await Promise.allSettled(this.#open.values());
    await Promise.allSettled(
      notebooks.map(async (result) => result.status === 'fulfilled' && (await result.value.stop())),
    );
    await Promise.allSettled(this.#closing.values());
  }

  async #isNeeded(path: string): Promise<boolean> {
    const id = await this.#store.idOfFile(path);
    if (id === undefined) return false;
    const open = this.#open.get(id);
    if (open) return (await open).isNeeded;
    // `read` counts words left in an unsent file as unsaved, too.
    return (await this.#store.read(id))?.record.unsaved ?? false;
  }

  #close(id: string, notebook: OpenNotebook) {
    // Both maps change in one go, so a `find` that comes meanwhile waits for the last write.
    this.#open.delete(id);
    const closed = notebook.close().finally(() => {
      if (this.#closing.get(id) === closed) this.#closing.delete(id);
    });
    this.#closing.set(id, closed);
  }

  async #removeSaved() {
    for (const id of await this.#store.ids()) {
      const kept = await this.#store.read(id).catch(() => undefined);
      // A record that could not be read gives `undefined` here, not `false`, and stays.
      if (kept?.record.unsaved === false && !this.#open.has(id)) await this.#store.remove(id);
    }
  }

  async #locate({ path, notebookId, workingDir, mayCreate }: NotebookTarget): Promise<DocumentTarget> {
    if (path !== undefined) {
      // A link and the file it points to resolve to one path, and so to one id.
      const file = await realpath(path).catch(() => undefined);
      if (!file) return this.#withoutFile(path);
      if (!(await stat(file)).isFile()) throw new NotebookRequestError('The notebook path does not point to a file.');
      const id = (await this.#store.idOfFile(file)) ?? (await this.#newIdOf(file));
      await this.#store.rememberFile(file, id);
      return { id, path: file, workingDir: null };
    }
    const id = notebookId?.toLowerCase() ?? '';
    if (!UUID.test(id)) throw new NotebookRequestError('The notebook id is not valid.');
    // A notebook that began without a file keeps its id once it is saved, so an id may lead to a
    // file.
    const file = await this.#store.fileOfId(id);
    if (!mayCreate && !file && !this.#open.has(id) && !(await this.#store.has(id))) {
      throw new NotebookRequestError('No notebook with this id is open.');
    }
    return { id, path: file ?? null, workingDir: workingDir ?? null };
  }

  /** A file that was renamed took its id along, and another one may have its name now. */
  async #newIdOf(file: string): Promise<string> {
    // Say a notebook moved from `a.ipynb` to `b.ipynb`: the id made from the path of `a` now
    // belongs to `b`, so a new `a.ipynb` gets a random one.
    const id = idOfPath(file);
    return (await this.#store.fileOfId(id)) === undefined ? id : randomUUID();
  }

  /** Somebody removed the file. Words that it never had are still here, and saving makes it again. */
  async #withoutFile(path: string): Promise<DocumentTarget> {
    const id = (await this.#store.idOfFile(path)) ?? idOfPath(path);
    if (this.#open.has(id) || (await this.#store.has(id))) return { id, path, workingDir: null };
    throw new NotebookRequestError(`Notebook file not found: ${path}`);
  }
}

/** A file's notebook has the same id each time. */
function idOfPath(path: string): string {
  const digits = createHash('sha256').update(path).digest('hex');
  // Of the 64 hex digits the first 32 are kept, in groups of 8-4-4-4-12, which is the form that
  // `UUID` accepts.
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12}).*/, '$1-$2-$3-$4-$5');
}
