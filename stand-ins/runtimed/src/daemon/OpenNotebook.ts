/*
 * Keeps one notebook's shared document and its Python together, and passes changes between the
 * sockets that hold copies of it. A copy first gets the whole state, then sends frames: updates
 * are merged into the document, whose own update event sends them on, and requests go to the
 * Python or the document and are answered to the asker alone. Once the last copy is gone and no
 * code runs, a timer leads to `onIdle`, whose owner then calls `close`; `stop` is for the end of
 * the daemon.
 */
import { applyUpdate, encodeStateAsUpdate, encodeStateVector } from 'yjs';
import {
  decodeFrame,
  encodeFrame,
  NotebookRequestError,
  type CopyMessage,
  type DaemonMessage,
  type NotebookMethod,
  type NotebookMethods,
  type RuntimeState,
} from '@vorn/notebook-client/protocol';
import type { FramedSocket } from '@vorn/notebook-client/socket';
import { NotebookDocument, type DocumentTarget } from './documents/NotebookDocument';
import type { DocumentStore } from './documents/DocumentStore';
import { NotebookPython } from './kernels/NotebookPython';

/** Python ends when nobody had the notebook open for so long, and nothing ran. */
const REST_MS = 10 * 60_000;

interface NotebookOptions {
  store: DocumentStore;
  socketFolder: string;
  log: (line: string) => void;
  isNeeded: (path: string) => Promise<boolean>;
  /** Nobody needs the notebook any more. */
  onIdle: (notebook: OpenNotebook) => void;
}

/** A notebook that is open: its document, its Python, and the copies that others hold of it. */
export class OpenNotebook {
  readonly #copies = new Set<FramedSocket>();
  #restTimer?: NodeJS.Timeout;
  readonly #python: NotebookPython;

  readonly #options: NotebookOptions;

  private constructor(
    readonly document: NotebookDocument,
    options: NotebookOptions,
  ) {
    this.#options = options;
    document.notebook.ydoc.on('update', (update: Uint8Array, origin: unknown) => {
      const frame = encodeFrame({ type: 'update' }, update);
      // For an update from a copy, `#receive` gives that copy as the origin, so it does not get
      // its own words back.
      for (const copy of this.#copies) if (copy !== origin) copy.send(frame);
    });
    this.#python = new NotebookPython(document, options.socketFolder, {
      onStateChange: (changes) => this.#tell({ type: 'state', changes }),
      onRun: (cell, run) => {
        this.#tell({ type: 'run', cell, run });
        if (run?.status === 'done') this.#restWhenAlone();
      },
    });
    void this.#python.prepare();
  }

  static async open(target: DocumentTarget, options: NotebookOptions): Promise<OpenNotebook> {
    let notebook: OpenNotebook | undefined;
    const document = await NotebookDocument.open(target, options.store, {
      log: options.log,
      isNeeded: options.isNeeded,
      // The document may report before the notebook exists. Such a change needs no message, as no
      // copy is connected yet and `connect` sends the whole state.
      onStateChange: () => notebook && notebook.#tell({ type: 'state', changes: notebook.#documentState() }),
    });
    notebook = new OpenNotebook(document, options);
    return notebook;
  }

  get info() {
    const { id, path, notebook, unsentFile } = this.document;
    return {
      notebookId: id,
      ...(path && { notebookPath: path }),
      cellCount: notebook.cells.length,
      needsTrustApproval: this.#python.current.missingPackages.length > 0,
      ephemeral: false,
      runtime: 'python',
      keyedDocKinds: [],
      unsentFile,
    };
  }

  get summary() {
    const { id: notebookId, path, unsaved, keepProblem } = this.document;
    return { notebookId, path, unsaved, keepProblem, busy: this.#python.isBusy };
  }

  /** Somebody looks at it, or it has words that its file lacks. */
  get isNeeded() {
    return this.#copies.size > 0 || this.document.unsaved;
  }

  connect(copy: FramedSocket) {
    clearTimeout(this.#restTimer);
    this.#copies.add(copy);
    copy.onClose(() => {
      // `stop` empties the set, so a socket that closes after it finds nothing to delete and
      // starts no timer.
      if (this.#copies.delete(copy)) this.#restWhenAlone();
    });
    copy.send(encodeFrame({ type: 'state', changes: this.#state } satisfies DaemonMessage));
    copy.listen((frame) => this.#receive(copy, frame));
  }

  /** Ends Python, and keeps what is not saved. */
  async close() {
    clearTimeout(this.#restTimer);
    // Python goes first: closing the document disposes the notebook that Python was given.
    await this.#python.close();
    await this.document.close({ forget: true });
  }

  /** Ends with the daemon. Pages that are open now look for the next one, which must know what they know. */
  async stop() {
    // Read before the set is emptied. If somebody watched, the record stays even for a saved
    // notebook, so its lineage is the same in the next daemon and the pages' copies still merge.
    const isWatched = this.#copies.size > 0;
    for (const copy of this.#copies) copy.destroy();
    this.#copies.clear();
    clearTimeout(this.#restTimer);
    await this.#python.close();
    await this.document.close({ forget: !isWatched });
  }

  get #state(): RuntimeState {
    return { ...this.#documentState(), ...this.#python.current, runs: Object.fromEntries(this.#python.runs) };
  }

  #documentState() {
    const { path, unsaved, changedOnDisk, missingFile, keepProblem } = this.document;
    return { path, unsaved, changedOnDisk, missingFile, keepProblem };
  }

  #restWhenAlone() {
    clearTimeout(this.#restTimer);
    if (this.#copies.size > 0 || this.#python.isBusy) return;
    // Where no Python has begun there is nothing to wait for, and the delay is 0. Otherwise it is
    // 10 × 60,000 ms, ten minutes, and a copy that connects meanwhile clears the timer.
    this.#restTimer = setTimeout(() => this.#options.onIdle(this), this.#python.hasBegun ? REST_MS : 0);
  }

  #tell(message: DaemonMessage) {
    const frame = encodeFrame(message);
    for (const copy of this.#copies) copy.send(frame);
  }

  #receive(copy: FramedSocket, frame: Uint8Array) {
    const { head, body } = decodeFrame<CopyMessage>(frame);
    const { ydoc } = this.document.notebook;
    switch (head.type) {
      case 'sync':
        // A copy with another past would bring every cell a second time.
        if (head.lineage === undefined || head.lineage === this.document.lineage) {
          // `body` is the state vector of the copy, so only what it lacks is sent. A copy without
          // a lineage gets it, too.
          copy.send(encodeFrame({ type: 'update' }, encodeStateAsUpdate(ydoc, body)));
        }
        // Sent for a foreign lineage, too, so that the copy can tell. The vector says what is
        // known here, so that the copy can send the rest.
        copy.send(encodeFrame({ type: 'sync', lineage: this.document.lineage }, encodeStateVector(ydoc)));
        break;
      case 'update':
        applyUpdate(ydoc, body, copy);
        break;
      case 'request':
        void this.#respond(copy, head);
    }
  }

  async #respond(copy: FramedSocket, { id, method, params }: Extract<CopyMessage, { type: 'request' }>) {
    let response: DaemonMessage;
    try {
      // Without `hasOwn`, a name such as `toString` would be found on the prototype.
      if (!Object.hasOwn(this.#methods, method)) throw new Error(`The notebook runtime cannot do "${method}".`);
      const answer = this.#methods[method] as (params: unknown) => unknown;
      response = { type: 'response', id, result: (await answer(params)) ?? null };
    } catch (error) {
      const { message } = error as Error;
      // A `NotebookRequestError` is an answer for the asker; others also leave their stack in the
      // log.
      if (!(error instanceof NotebookRequestError)) this.#options.log(`${method} failed: ${(error as Error).stack}`);
      response = { type: 'response', id, error: { message, code: (error as NotebookRequestError).code } };
    }
    copy.send(encodeFrame(response));
  }

  /**
   * The mapped type asks for an entry for each `NotebookMethod`, so a new method does not compile
   * until it is handled here.
   */
  readonly #methods: {
    [Method in NotebookMethod]: (
      params: NotebookMethods[Method][0],
    ) => NotebookMethods[Method][1] | void | Promise<NotebookMethods[Method][1] | void>;
  } = {
    execute: (params) => this.#python.execute(params),
    interrupt: () => this.#python.interrupt(),
    stopCells: (params) => this.#python.stopCells(params),
    restart: () => this.#python.restart(),
    complete: (params) => this.#python.complete(params),
    save: async (params) => ({ path: await this.document.save(params) }),
    move: ({ path }) => this.document.move(path),
    reload: () => this.document.reload(),
    discard: async () => {
      await this.document.discard();
      // Nobody can come back to it, and a cell that runs on would do so for good.
      if (!this.document.path) await this.#python.end();
    },
    end: async () => {
      // Unlike `discard`, this ends Python also for a notebook with a file, and before the changes
      // are dropped.
      await this.#python.end();
      await this.document.discard();
    },
    packages: () => this.#python.packages(),
    plotScript: () => this.#python.plotScript(),
    dependencies: () => this.#python.dependencies(),
    approve: (params) => this.#python.approve(params),
    syncEnvironment: () => this.#python.prepare(),
  };
}
