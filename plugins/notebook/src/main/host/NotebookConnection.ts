/*
 * Joins one notebook page to its relay and keeps what the main process knows of it: title, path
 * and whether it has unsaved changes. Requests of the page go to `answerPage`, whose callbacks
 * come back here to change that state and tell the adapter's events. Focus, transport status and
 * commands travel the other way, through the server. A save is a round trip: the command goes out,
 * and a later title or path from the page settles it. Disconnecting happens once, whichever side
 * begins it.
 */
import type { BufferedPort } from '@vorn/kernel';
import { createHostServer, type HostServer } from '@vorn/notebook-client';
import type { NotebookHostConnection } from '../../contracts';
import type { NotebookHostAdapter } from './createNotebookHostAdapter';
import type { NotebookRelay } from './NotebookRelay';
import { answerPage, type PageRequestTarget, readTitle, readyInformation, titleOfPath } from './pageRequests';
import { PendingSave } from './PendingSave';
import { toHostMessagePort } from './toHostMessagePort';

export interface ConnectionOptions extends Pick<PageRequestTarget, 'isDaemonThere' | 'checkTyposquats'> {
  port: BufferedPort;
  relay: NotebookRelay;
  request: NotebookHostConnection;
  windowId: string;
  saveFolder: string | undefined;
  adapter: NotebookHostAdapter;
  /** Lays the way to the daemon anew. */
  reopen(): Promise<void>;
  /**
   * Called once, while the connection is being taken down and before an outstanding save is
   * settled.
   */
  onDisconnect(connection: NotebookConnection): void;
}

const LOG_METHOD = /^log\.(debug|info|warn|error)$/;

/** A notebook page and the way between it and the daemon. */
export class NotebookConnection {
  readonly relay: NotebookRelay;
  /** As the daemon knows it. */
  readonly notebookId: string;
  readonly workSessionId: string;
  readonly pendingSave = new PendingSave();
  title: string;
  path: string | undefined;
  /** A notebook without a file begins unsaved. Of any other one the page has yet to tell. */
  dirty: boolean | undefined;
  readonly #options: ConnectionOptions;
  readonly #server: HostServer;
  readonly #stops: (() => void)[];
  #isConnected = true;

  constructor(options: ConnectionOptions) {
    const { port, relay, request, windowId, adapter } = options;
    this.#options = options;
    this.relay = relay;
    this.notebookId = relay.info.notebookId;
    this.workSessionId = request.workSessionId;
    this.path = relay.info.notebookPath;
    this.title = this.path ? titleOfPath(this.path) : request.title;
    // `undefined` means not known yet, which is different from `false`: it is not reported, and a
    // save still asks the page.
    this.dirty = this.path === undefined ? true : undefined;
    const target: PageRequestTarget = {
      ...options,
      relay,
      pendingSave: this.pendingSave,
      title: this.title,
      path: this.path,
      workspace: request.workingDirectory,
      reconnect: () => this.#reconnect(),
      applyTitle: (text) => this.#applyTitle(text),
      applyPath: (path) => this.#applyPath(path),
    };
    this.#server = createHostServer(toHostMessagePort(port), relay, {
      // The title and path in `target` are those of the start, so the current ones are laid over
      // them for each request.
      request: (method, params) => answerPage({ ...target, title: this.title, path: this.path }, method, params),
      notify(method, params) {
        // A method that does not match gives `null`, hence the empty array: `log.warn` yields the
        // level `warn`, anything else yields `undefined` and is ignored.
        const [, level] = LOG_METHOD.exec(method) ?? [];
        const { message } = (params ?? {}) as { message?: unknown };
        if (level && typeof message === 'string') adapter.logger[level as 'info'](message);
      },
    });
    this.#stops = [
      adapter.onFocusChange(windowId, (isFocused) => this.#server.emit('window.focusChanged', isFocused)),
      relay.onClose(() => this.#server.emit('transport.status', 'offline')),
      port.onClose(() => this.disconnect()),
    ];
    this.#server.emit('daemon.ready', readyInformation(relay));
    this.#server.emit('window.focusChanged', adapter.isFocused(windowId));
  }

  /** Asks the page to save. */
  save(): ReturnType<PendingSave['request']> {
    return this.pendingSave.request(() => this.#server.emit('command', { id: 'notebook.save' }));
  }

  /** Another window shows the notebook from now on. */
  giveWay(): void {
    // Has to go out before `close`, which ends the server that carries it.
    this.#server.emit('connection.taken');
    this.close();
  }

  close(): void {
    this.disconnect();
    this.#server.close();
  }

  disconnect(): void {
    // Closing disconnects first, and the port's own close event may lead here as well. The flag
    // lets the listeners be removed and the owner be told a single time.
    if (!this.#isConnected) return;
    this.#isConnected = false;
    for (const stop of this.#stops) stop();
    this.#options.onDisconnect(this);
    // Without this, a caller waiting for a save would get no answer from a page that is gone.
    this.pendingSave.settle({ outcome: 'failed', reason: 'The notebook was closed before saving completed.' });
  }

  async #reconnect(): Promise<void> {
    this.#server.emit('transport.status', 'reconnecting');
    try {
      // The relay object stays the same and gets a new way underneath, so `this.relay` holds the
      // new daemon's information afterwards.
      await this.#options.reopen();
    } catch (error) {
      this.#server.emit('transport.status', 'offline');
      // Thrown on so that the page's request to reconnect fails too, besides the status it is
      // shown.
      throw error;
    }
    this.#server.emit('daemon.ready', readyInformation(this.relay));
    this.#server.emit('transport.status', 'online');
  }

  #setTitle(title: string): void {
    // An empty title keeps the old one, and an unchanged one raises no event.
    if (title === '' || title === this.title) return;
    this.title = title;
    const { notebookId, workSessionId } = this;
    this.#options.adapter.events.titleChanged({ notebookId, workSessionId, title });
  }

  #applyTitle(text: string): void {
    const { title, dirty } = readTitle(text);
    this.#setTitle(title);
    this.dirty = dirty;
    this.reportDirty();
    // The page has no message of its own here for a finished save: a title without the unsaved
    // mark is what completes it.
    if (!dirty) this.pendingSave.settle({ outcome: 'saved' });
  }

  reportDirty(): void {
    const { notebookId, workSessionId, dirty } = this;
    if (dirty === undefined) return;
    this.#options.adapter.events.dirtyChanged({ notebookId, workSessionId, dirty });
  }

  #applyPath(path: string): void {
    this.moveTo(path);
    // A path from the page settles the save, whereas `moveTo` alone, used for a renamed file,
    // leaves a waiting save as it is.
    this.pendingSave.settle({ outcome: 'saved' });
  }

  /** The notebook's file is at this path from now on. */
  moveTo(path: string): void {
    this.path = path;
    this.#setTitle(titleOfPath(path));
    const { notebookId } = this;
    this.#options.adapter.events.placeChanged({ paneNotebookId: notebookId, notebookId, path });
  }
}
