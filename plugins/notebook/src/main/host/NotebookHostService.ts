/*
 * Opens notebooks at the daemon, serves pages over them and answers questions about notebooks that
 * have no page. Whatever needs the daemon first has the manager make it available. A page's relay
 * is then either one that `openFile` held ahead or a new one, and it is wrapped so that it can be
 * replaced if the daemon ends. Connections are kept under the daemon's id for a notebook, one for
 * each, and a newer page displaces the older. Questions without a page open a relay of their own
 * and close it when answered.
 */
import { realpath, stat } from 'node:fs/promises';
import { basename, isAbsolute } from 'node:path';
import { type BufferedPort, KernelError, messageOf } from '@vorn/kernel';
import { type BindingRelay, openNotebookById, openNotebookFile, queryDaemonInfo } from '@vorn/notebook-client';
import type { NotebookClient } from '@vorn/notebook-client/protocol';
import type {
  NotebookHostConnection,
  NotebookRuntimeStatus,
  NotebookSaveResult,
  RuntimedProcessStatus,
} from '../../contracts';
import type { NotebookHostAdapter } from './createNotebookHostAdapter';
import { NotebookConnection } from './NotebookConnection';
import { NotebookRelay } from './NotebookRelay';

/**
 * How long a file opened ahead waits for its pane, here 30 seconds. After that its relay is
 * closed, and a pane that comes later opens the file itself.
 */
const HELD_AHEAD_MS = 30_000;
const NO_DAEMON = 'The notebook runtime daemon is unavailable.';

/** Finds, starts and ends the daemon. */
export interface RuntimeManager {
  ensureAvailable(): Promise<RuntimedProcessStatus>;
  /** A notebook lost the daemon, which may have ended. */
  noteLost(): Promise<void>;
  dispose(): Promise<void>;
}

export interface NotebookHostServiceOptions {
  adapter: NotebookHostAdapter;
  socketPath: string;
  manager: RuntimeManager;
  checkTyposquats(specs: string[]): unknown;
  /**
   * `untitled` tells that the page asked without a path, whatever the daemon knows of the
   * notebook.
   */
  onNotebookConnected(notebook: { notebookId: string; untitled: boolean }): void;
  onNotebookDisconnected(notebookId: string): void;
}

type NotebookPlace = Pick<NotebookHostConnection, 'notebookId' | 'notebookPath'>;

interface HeldRelay {
  path: string;
  relay: BindingRelay;
  timer: NodeJS.Timeout;
}

export const isNotebookFile = (path: string): boolean => /\.ipynb$/i.test(path);

/** Connects notebook pages with the daemon. */
export class NotebookHostService {
  readonly #options: NotebookHostServiceOptions;
  /**
   * By the daemon's id, which may differ from the one a pane asked with.
   */
  readonly #connections = new Map<string, NotebookConnection>();
  /**
   * Read when a page connects, so a folder set afterwards counts from the next connection on.
   */
  readonly #saveFolders = new Map<string, string>();
  /** Files that were opened before their pane asked for them. */
  readonly #heldAhead = new Map<string, HeldRelay>();

  constructor(options: NotebookHostServiceOptions) {
    this.#options = options;
  }

  get socketPath(): string {
    return this.#options.socketPath;
  }

  start(): Promise<RuntimedProcessStatus> {
    return this.#options.manager.ensureAvailable();
  }

  async status(): Promise<NotebookRuntimeStatus> {
    let { state, daemon } = await this.#findDaemon();
    // One whose program was killed ended just then. The next one is started when it is looked for again.
    if (isUsable(state) && !daemon) ({ state, daemon } = await this.#findDaemon());
    if (!daemon) {
      const reason = state.status === 'failed' ? state.reason : undefined;
      return {
        availability: { status: 'unavailable', reason: reason ?? 'The notebook runtime daemon is not ready yet.' },
        process: state,
        daemon: null,
      };
    }
    // The daemon's answer may lack the blob port. It becomes `null`, since the status contract
    // allows that but not a missing key.
    const { version, socketPath, isDevMode, blobPort = null } = daemon;
    return {
      availability: { status: 'available' },
      process: state,
      daemon: { version, socketPath, isDevMode, blobPort },
    };
  }

  async #findDaemon() {
    const state = await this.start();
    return { state, daemon: isUsable(state) ? await queryDaemonInfo({ socketPath: this.socketPath }) : undefined };
  }

  async #requireDaemon(): Promise<void> {
    const state = await this.start();
    if (!isUsable(state)) throw new KernelError('BUSINESS', state.reason ?? NO_DAEMON);
  }

  /** Opens a file ahead of its pane, which learns the notebook's id this way. */
  async openFile(path: string): Promise<{ notebookId: string; path: string; title: string }> {
    if (!isAbsolute(path)) throw new KernelError('VALIDATION', 'Notebook paths must be absolute.');
    if (!isNotebookFile(path)) throw new KernelError('VALIDATION', 'Notebook files must use the .ipynb extension.');
    // Symbolic links are followed here, and the real path is what the caller gets back. A pane
    // must connect with that path to be given the held relay.
    const realPath = await realPathOfFile(path);
    await this.#requireDaemon();
    const title = basename(realPath);
    const peer = { socketPath: this.socketPath, peerLabel: 'vorn-desktop:open-file', description: title };
    const relay = await openNotebookFile(realPath, peer).catch((error: unknown) => {
      throw new KernelError('BUSINESS', `Could not open notebook: ${messageOf(error)}`, { cause: error });
    });
    const { notebookId } = relay.info;
    // An earlier hold on the same notebook goes first, timer included. The timers look up by id,
    // so an old one left running would close the new relay too early.
    this.#takeHeld(notebookId)?.close();
    // Unreferenced, so that a waiting file does not keep the process alive.
    const timer = setTimeout(() => this.#takeHeld(notebookId)?.close(), HELD_AHEAD_MS).unref();
    this.#heldAhead.set(notebookId, { path: realPath, relay, timer });
    return { notebookId, path: realPath, title };
  }

  /** Without a path whatever is held for the notebook, else only what was opened from there. */
  #takeHeld(notebookId: string, path?: string): BindingRelay | undefined {
    const held = this.#heldAhead.get(notebookId);
    // If the path differs, the relay stays held until its pane or its timer takes it.
    if (!held || (path !== undefined && held.path !== path)) return undefined;
    clearTimeout(held.timer);
    // The relay belongs to the caller from here on, who must use or close it.
    this.#heldAhead.delete(notebookId);
    return held.relay;
  }

  async #open(request: NotebookHostConnection): Promise<BindingRelay> {
    try {
      return await this.#openNow(request);
    } catch (error) {
      // If the daemon still answers, the fault lies with the notebook, and trying again would not
      // help. Otherwise the daemon is made available once more and the opening repeated one time;
      // a second error goes to the caller.
      if (await queryDaemonInfo({ socketPath: this.socketPath })) throw error;
      // One whose program was killed ended just then.
      await this.#requireDaemon();
      return this.#openNow(request);
    }
  }

  #openNow({ notebookId, workSessionId, title, notebookPath, workingDirectory }: NotebookHostConnection) {
    const peer = { socketPath: this.socketPath, peerLabel: `vorn-desktop:${workSessionId}`, description: title };
    // With a path the requested id is not sent along, so the daemon may answer with a different
    // one. Callers take the id from the relay's information.
    return notebookPath
      ? openNotebookFile(notebookPath, peer)
      : openNotebookById({
          ...peer,
          notebookId,
          ephemeral: false,
          packageManager: 'conda',
          ...(workingDirectory && { workingDir: workingDirectory }),
        });
  }

  /** Serves a page over its port until that closes. */
  async connect(port: BufferedPort, request: NotebookHostConnection, windowId: string): Promise<void> {
    const { adapter, checkTyposquats, onNotebookConnected } = this.#options;
    await this.#requireDaemon();
    const { notebookPath } = request;
    const held = notebookPath ? this.#takeHeld(request.notebookId, notebookPath) : undefined;
    const logError = (error: unknown) => adapter.logger.error('A listener of a notebook failed.', error);
    const relay = new NotebookRelay(held ?? (await this.#open(request)), logError);
    // Not awaited: the manager looks after the daemon in its own time, and the page hears of the
    // loss through its own listener.
    relay.onClose(() => void this.#options.manager.noteLost());
    // Declared apart from its value because `reopen` reads it, which happens only after the
    // constructor has returned.
    let connection: NotebookConnection;
    try {
      connection = new NotebookConnection({
        port,
        relay,
        request,
        windowId,
        adapter,
        checkTyposquats,
        saveFolder: this.#saveFolders.get(request.notebookId),
        isDaemonThere: async () => (await queryDaemonInfo({ socketPath: this.socketPath })) !== undefined,
        reopen: async () => {
          await this.#requireDaemon();
          // The path of now, not that of the request: a notebook that began without a file and was
          // saved since is reopened from its file.
          const path = connection.path;
          relay.replace(await this.#open({ ...request, notebookPath: path }));
        },
        onDisconnect: (ended) => this.#forget(ended),
      });
    } catch (error) {
      // No connection took the relay over, so nobody else would close it.
      relay.close();
      throw error;
    }
    const { notebookId } = connection;
    const previous = this.#connections.get(notebookId);
    // The new connection must be in the map before the old one gives way. Giving way leads to
    // `#forget`, which then finds another connection under the id and leaves the entry, the save
    // folder and the listeners alone.
    this.#connections.set(notebookId, connection);
    previous?.giveWay();
    // The pane still carries the id it asked with. The event names both ids, so that the pane can
    // be matched and given the daemon's one.
    if (notebookId !== request.notebookId) {
      adapter.events.placeChanged({ paneNotebookId: request.notebookId, notebookId, path: connection.path });
    }
    connection.reportDirty();
    onNotebookConnected({ notebookId, untitled: notebookPath === undefined });
  }

  #forget(connection: NotebookConnection): void {
    const { notebookId } = connection;
    // True for a page that was displaced: the notebook is still shown elsewhere, so it does not
    // count as disconnected.
    if (this.#connections.get(notebookId) !== connection) return;
    this.#connections.delete(notebookId);
    this.#saveFolders.delete(notebookId);
    this.#options.onNotebookDisconnected(notebookId);
  }

  /** Has the notebook's page save. Never fails: the answer says how it went. */
  async save(notebookId: string): Promise<NotebookSaveResult> {
    const connection = this.#connections.get(notebookId);
    if (!connection) return { outcome: 'failed', reason: 'The notebook is not connected.' };
    // Only a known `false` is answered at once. While the state is still unknown the page is asked
    // to save as well.
    return connection.dirty === false ? { outcome: 'saved' } : connection.save();
  }

  async hasUnsavedChanges({ notebookId, notebookPath }: NotebookPlace): Promise<boolean> {
    const connection = this.#connections.get(notebookId);
    // The page's word counts when there is one. Without a page, or before it has told, the daemon
    // is asked.
    if (connection?.dirty !== undefined) return connection.dirty;
    return this.#ask({ notebookId, notebookPath }, async ({ notebook, state: { path, unsaved } }) =>
      // Nobody misses a notebook without a file in which nothing was written.
      path ? unsaved : notebook.cells.some(({ source }) => source !== ''),
    );
  }

  /** The daemon keeps unsaved changes; this drops them there. */
  async discard(notebookId: string): Promise<void> {
    // A connected notebook is reached by its current path; any other is looked up by its id alone.
    const notebookPath = this.#connections.get(notebookId)?.path;
    await this.#ask({ notebookId, notebookPath }, (client) => client.request('discard'));
  }

  /** Nobody comes back to the notebook. */
  async end(place: NotebookPlace): Promise<void> {
    await this.#ask(place, (client) => client.request('end'));
  }

  /** Somebody renamed the file of a notebook, which goes on under the new name. */
  async move(place: NotebookPlace, path: string): Promise<void> {
    try {
      await this.#ask(place, (client) => client.request('move', { path }));
    } finally {
      // The file already has its new name, so an open page follows even if the daemon could not be
      // told. The error still reaches the caller.
      this.#connections.get(place.notebookId)?.moveTo(path);
    }
  }

  /** Asks something of a notebook that needs no page for it. */
  async #ask<Answer>(place: NotebookPlace, question: (client: NotebookClient) => Promise<Answer>): Promise<Answer> {
    // Outside the `try`, so that an unavailable daemon is reported with its own reason and not
    // wrapped a second time.
    await this.#requireDaemon();
    try {
      const relay = await this.#open({ ...place, workSessionId: 'question', title: 'question' });
      // Documents are a large part of the runtime's code, and mostly they are only passed on.
      const protocol = await import('@vorn/notebook-client/protocol');
      const client = new protocol.NotebookClient(relay);
      try {
        // The question may read the notebook's cells and state, which have to arrive from the
        // daemon first.
        await client.synced;
        return await question(client);
      } finally {
        client.close();
        relay.close();
      }
    } catch (error) {
      throw new KernelError('BUSINESS', messageOf(error), { cause: error });
    }
  }

  setDefaultSaveDirectory(notebookId: string, folder: string | null): void {
    // `null` and a relative folder both remove the entry, so the map holds absolute paths only.
    if (folder !== null && isAbsolute(folder)) this.#saveFolders.set(notebookId, folder);
    else this.#saveFolders.delete(notebookId);
  }

  async dispose(): Promise<void> {
    // Closing removes the connection from the map during the walk, which a `Map` allows: the
    // entries not yet visited still follow. The same goes for the held relays.
    for (const connection of this.#connections.values()) connection.close();
    for (const notebookId of this.#heldAhead.keys()) this.#takeHeld(notebookId)?.close();
    this.#saveFolders.clear();
    // Last, so that pages and relays are closed before the manager is disposed of.
    await this.#options.manager.dispose();
  }
}

/**
 * The two states in which a daemon runs: one found running, or one the app started. During
 * `starting` or `restarting` it is not yet asked anything.
 */
const isUsable = ({ status }: RuntimedProcessStatus): boolean => status === 'external' || status === 'bundled';

async function realPathOfFile(path: string): Promise<string> {
  const missing = (cause: unknown) => new KernelError('NOT_FOUND', `Notebook file not found: ${path}`, { cause });
  try {
    const realPath = await realpath(path);
    if ((await stat(realPath)).isFile()) return realPath;
  } catch (error) {
    throw missing(error);
  }
  // Thrown after the `try`, because inside it the `catch` would turn a folder's validation error
  // into `NOT_FOUND`.
  throw new KernelError('VALIDATION', 'The notebook path does not point to a file.');
}
