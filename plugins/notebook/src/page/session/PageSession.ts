import {
  connectHost,
  type FrameChannel,
  type HostConnection,
  NotebookClient,
  NotebookRequestError,
} from '@vorn/notebook-client/protocol';
import { fileNameOf, withNotebookEnding } from './paths';

/** How often a page without a runtime asks whether there is one again. It never starts one by itself. */
const LOOK_AGAIN_MS = 500;

const NOTEBOOK_FILES = [{ name: 'Notebooks', extensions: ['ipynb'] }];

export interface PageState {
  /** The page's copy of the notebook, once it is whole. */
  client: NotebookClient | undefined;
  /** Without a connection the person goes on writing, but nothing runs. */
  connection:
    | { status: 'connecting' | 'online' }
    /** Another window shows the notebook. */
    | { status: 'elsewhere' }
    | { status: 'offline'; since: number; problem?: string };
  /** Why what is written without a connection cannot be kept. */
  keepProblem: string | undefined;
  /** Why the last save failed. */
  saveProblem: string | undefined;
  /** Saving would overwrite what somebody else wrote, or bring back a file that is gone: the person decides. */
  isAskingToOverwrite: boolean;
  /** The folder in which the session works. */
  folder: string | undefined;
  /** The name of a notebook without a file, once the program has told it. */
  title: string | undefined;
}

type SaveOutcome = { outcome: 'saved' | 'cancelled' | 'failed'; reason?: string };

/** The page's side of the notebook: the port to the program, the copy of the document, and its file. */
export class PageSession {
  #host: HostConnection | undefined;
  #client: NotebookClient | undefined;
  #state: PageState = {
    client: undefined,
    connection: { status: 'connecting' },
    keepProblem: undefined,
    saveProblem: undefined,
    isAskingToOverwrite: false,
    folder: undefined,
    title: undefined,
  };
  #reportedTitle = '';
  /** Another window went on with the notebook: what this page holds is older. */
  #wasTaken = false;
  #lookAgain: ReturnType<typeof setTimeout> | undefined;
  #keeping = Promise.resolve();
  #willKeep = false;
  readonly #listeners = new Set<() => void>();
  readonly #frameListeners = new Set<(frame: Uint8Array) => void>();
  readonly #announce: () => void;

  /** `announce` tells the pane that the page has no port. */
  constructor(announce: () => void) {
    this.#announce = announce;
  }

  get state(): PageState {
    return this.#state;
  }

  readonly getState = (): PageState => this.#state;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  #change(changes: Partial<PageState>): void {
    this.#state = { ...this.#state, ...changes };
    for (const listener of this.#listeners) listener();
  }

  /** Takes the port that the pane hands over. The words that the page holds go along. */
  connect(port: MessagePort): void {
    this.#host?.close();
    clearTimeout(this.#lookAgain);
    const host = connectHost(port);
    this.#host = host;
    host.onFrame((frame) => {
      // One who joins meanwhile begins with the next frame.
      for (const listener of Array.from(this.#frameListeners)) listener(frame);
    });
    host.onEvent((name, payload) => this.#host === host && this.#hear(name, payload));
    host.onClose(() => this.#host === host && this.#lose());
    this.#change({ connection: { status: 'online' } });
    if (this.#client) this.#client.reconnected();
    else this.#createClient();
    this.#reportedTitle = '';
    void this.#learnPlace(host);
  }

  #createClient(unsaved?: ReturnType<NotebookClient['notebook']['toJSON']>): void {
    const channel: FrameChannel = {
      send: (frame) => this.#host?.send(frame),
      onFrame: (listener) => {
        this.#frameListeners.add(listener);
        return () => void this.#frameListeners.delete(listener);
      },
    };
    const client = new NotebookClient(channel);
    this.#client = client;
    client.onStateChange(() => (client.isReplaced ? this.#startAnew(client) : this.#reportTitle()));
    client.notebook.ydoc.on('afterTransaction', ({ local }: { local: boolean }) => {
      // The page may have had the keyboard all along. What is written there now would go with its tab.
      if (local && this.#state.connection.status === 'elsewhere') this.regainFocus();
      if (local && this.#state.connection.status === 'offline') this.#keepUnsent();
      this.#reportTitle();
    });
    void client.synced.then(() => {
      this.#wasTaken = false;
      if (unsaved) client.notebook.fromJSON(unsaved);
      // Whoever opens a new notebook wants to write.
      if (client.notebook.cells.length === 0 && !client.state.path) client.notebook.addCell({ cell_type: 'code' });
      this.#change({ client });
      this.#reportTitle();
    });
  }

  /** The runtime knows the notebook no longer as this page does. Words that only the page holds are put back. */
  #startAnew(client: NotebookClient): void {
    if (this.#client !== client) return;
    const unsaved = this.isUnsaved && !this.#wasTaken ? client.notebook.toJSON() : undefined;
    this.#createClient(unsaved);
    client.close();
  }

  async #learnPlace(host: HostConnection): Promise<void> {
    const [folder, title] = await Promise.all([
      host.request('notebook.getDefaultSaveDirectory'),
      host.request('window.getTitle'),
    ]).catch(() => []);
    if (typeof folder === 'string') this.#change({ folder });
    if (typeof title === 'string') this.#change({ title });
    this.#reportTitle();
  }

  #hear(name: string, payload: unknown): void {
    if (name === 'transport.status') {
      if (payload === 'online') {
        this.#change({ connection: { status: 'online' } });
        this.#client?.reconnected();
      } else if (payload === 'offline') this.#goOffline();
    } else if (name === 'connection.taken') {
      this.#wasTaken = true;
      this.#change({ connection: { status: 'elsewhere' } });
    } else if (name === 'connection.failed') this.#goOffline(typeof payload === 'string' ? payload : undefined);
    else if (name === 'command') {
      const { id } = payload as { id?: string };
      if (id === 'notebook.save') void this.#saveForHost();
    }
  }

  #goOffline(problem?: string): void {
    const { connection } = this.#state;
    const since = connection.status === 'offline' ? connection.since : Date.now();
    this.#client?.disconnected();
    this.#change({ connection: { status: 'offline', since, ...(problem && { problem }) } });
    this.#keepUnsent();
    this.#waitForRuntime();
  }

  /** Without a runtime the program keeps the words, for the next one. What is written meanwhile goes along at one go. */
  #keepUnsent(): void {
    if (this.#willKeep) return;
    this.#willKeep = true;
    this.#keeping = this.#keeping.then(async () => {
      this.#willKeep = false;
      const { client, connection } = this.#state;
      if (!client?.state.unsaved || !this.#host || connection.status !== 'offline') return;
      const keepProblem = await this.#host.request('notebook.keepUnsent', { unsent: client.unsent }).then(
        () => undefined,
        ({ message }: Error) => message,
      );
      if (keepProblem !== this.#state.keepProblem) this.#change({ keepProblem });
    });
  }

  /** The port is gone: the page asks for another one when the person next turns to it. */
  #lose(): void {
    this.#host = undefined;
    clearTimeout(this.#lookAgain);
    if (this.#state.connection.status === 'online') this.#goOffline();
  }

  #waitForRuntime(): void {
    clearTimeout(this.#lookAgain);
    this.#lookAgain = setTimeout(async () => {
      const host = this.#host;
      const isThere = await host?.request('daemon.isConnected').catch(() => false);
      if (this.#state.connection.status !== 'offline' || host !== this.#host) return;
      if (host && isThere) await host.request('daemon.reconnect').catch(() => this.#waitForRuntime());
      else if (host) this.#waitForRuntime();
    }, LOOK_AGAIN_MS);
  }

  /** The person turned to the page. A notebook that another window took comes back; not sooner, or they take turns. */
  readonly regainFocus = (): void => {
    if (this.#host) return;
    if (this.#state.connection.status === 'elsewhere') this.#change({ connection: { status: 'connecting' } });
    this.#announce();
  };

  /** Over once the notebook is here again, if another tab or window had taken it. */
  readonly takeBack = async (): Promise<void> => {
    const isAway = () => ['elsewhere', 'connecting'].includes(this.#state.connection.status);
    if (this.#state.connection.status === 'elsewhere') this.regainFocus();
    while (isAway()) {
      await new Promise<void>((resolve) => {
        const stop = this.subscribe(() => {
          stop();
          resolve();
        });
      });
    }
  };

  /** Starts the runtime if need be, which the page never does by itself. */
  readonly tryAgain = async (): Promise<void> => {
    if (!this.#host) return this.#announce();
    try {
      await this.#host.request('daemon.reconnect');
    } catch (error) {
      this.#goOffline((error as Error).message);
    }
  };

  get isUnsaved(): boolean {
    const client = this.#client;
    if (!client) return false;
    // Nobody misses a notebook without a file in which nothing was written.
    return client.state.path ? client.state.unsaved : client.notebook.cells.some((cell) => cell.ysource.length > 0);
  }

  /** The pane's tab bears the name and a dot for unsaved changes. */
  #reportTitle(): void {
    const client = this.#client;
    // Before that the page doesn't know whether the notebook has unsaved changes.
    if (!client || this.#state.client !== client || !this.#host) return;
    const { path } = client.state;
    const name = path ? fileNameOf(path) : this.#state.title;
    const title = (this.isUnsaved ? '* ' : '') + name;
    if (name === undefined || title === this.#reportedTitle) return;
    this.#reportedTitle = title;
    // The tab keeps the name that it had.
    void this.#host.request('window.setTitle', { title }).catch(() => {});
  }

  readonly save = async (options?: { overwrite: boolean }): Promise<void> => {
    const { outcome, reason } = await this.#save(options);
    this.#change({ saveProblem: outcome === 'failed' ? reason : undefined });
  };

  /** The tab is being closed: what becomes of that hangs on how the save ends. */
  async #saveForHost(): Promise<void> {
    const { outcome, reason } = await this.#save();
    if (outcome !== 'failed') return;
    const conflict = this.#state.isAskingToOverwrite;
    // Without the host nobody closes the tab.
    await this.#host?.request('notebook.saveFailed', { reason, conflict }).catch(() => {});
  }

  async #save({ overwrite = false } = {}): Promise<SaveOutcome> {
    const client = this.#client;
    const host = this.#host;
    if (!client || !host) return { outcome: 'failed', reason: 'The notebook is not connected.' };
    this.#change({ isAskingToOverwrite: false });
    try {
      let saved: { path: string };
      if (client.state.path) saved = await client.request('save', { overwrite });
      else {
        const chosen = await host.request('dialog.saveFile', {
          defaultPath: `${this.#state.folder ?? ''}/Untitled.ipynb`,
          filters: NOTEBOOK_FILES,
        });
        if (typeof chosen !== 'string') return { outcome: 'cancelled' };
        const named = withNotebookEnding(chosen);
        // The dialog has asked whether a file of the chosen name is to be replaced, and no other one.
        saved = await client.request('save', { path: named, overwrite: named === chosen });
        await host.request('notebook.applyPathChanged', saved);
      }
      void host.request('notebook.saved', saved).catch(() => {});
      return { outcome: 'saved' };
    } catch (error) {
      if (error instanceof NotebookRequestError && ['CHANGED_ON_DISK', 'FILE_MISSING'].includes(error.code ?? '')) {
        this.#change({ isAskingToOverwrite: true });
      }
      return { outcome: 'failed', reason: (error as Error).message };
    }
  }

  /** The notebook becomes what its file holds. */
  readonly reload = async (): Promise<void> => {
    this.#change({ isAskingToOverwrite: false, saveProblem: undefined });
    await this.#client?.request('reload').catch(({ message }: Error) => this.#change({ saveProblem: message }));
  };

  /** The notebook goes on with its file where that is now. */
  readonly followFile = async (path: string): Promise<void> => {
    this.#change({ isAskingToOverwrite: false, saveProblem: undefined });
    await this.#client?.request('move', { path });
    await this.#host?.request('notebook.applyPathChanged', { path });
  };

  readonly askToOverwrite = (): void => this.#change({ isAskingToOverwrite: true });

  readonly keepUnsaved = (): void => this.#change({ isAskingToOverwrite: false, saveProblem: undefined });

  readonly openLink = (url: string): void => {
    // The host tells of a link that does not open.
    void this.#host?.request('externalLinks.open', { url }).catch(() => {});
  };

  /** A picture beside the notebook, as a data URL. */
  async readPicture(path: string): Promise<string | undefined> {
    const data = await this.#host?.request('notebook.readPicture', { path }).catch(() => undefined);
    return typeof data === 'string' ? data : undefined;
  }

  /** Which of the packages have a name that is almost that of a well-known one. */
  async findSuspiciousNames(packages: string[]): Promise<{ package: string; similar_to: string }[]> {
    const found = await this.#host?.request('deps.checkTyposquats', { packages }).catch(() => []);
    return (found ?? []) as { package: string; similar_to: string }[];
  }
}
