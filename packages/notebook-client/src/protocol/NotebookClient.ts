import { YNotebook } from '@jupyter/ydoc';
import { applyUpdate, encodeStateAsUpdate, encodeStateVector, mergeUpdates } from 'yjs';
import { decodeFrame, encodeFrame } from './frames';
import { NotebookRequestError } from './NotebookRequestError';
import type { CopyMessage, DaemonMessage, NotebookMethod, NotebookMethods, RuntimeState } from './messages';

/** What carries frames between a copy of a notebook and the daemon, in order. */
export interface FrameChannel {
  send(frame: Uint8Array): unknown;
  onFrame(listener: (frame: Uint8Array) => void): () => void;
}

interface PendingRequest {
  resolve: (value: never) => void;
  reject: (error: Error) => void;
}

type Lineage = { lineage?: string };

/** The origin of what others change while a copy follows them. What it missed before that has another one. */
export const FROM_OTHERS = Symbol('from others');

const UNAVAILABLE = 'The notebook runtime is not available.';

const INITIAL_STATE: RuntimeState = {
  lifecycle: 'NotStarted',
  problem: null,
  python: null,
  path: null,
  unsaved: false,
  changedOnDisk: false,
  missingFile: null,
  keepProblem: null,
  missingPackages: [],
  runs: {},
};

/** What was `unsent` before and what is now, each change once: a daemon may end before it has kept what it got. */
export function joinUnsent(before: Uint8Array, now: Uint8Array): Uint8Array {
  try {
    const [former, latter] = [decodeFrame<Lineage>(before), decodeFrame<Lineage>(now)];
    // The notebook was begun anew.
    if (former.head.lineage !== latter.head.lineage) return now;
    // Of two changes that begin alike Yjs takes the first one whole. The latter is longer.
    return encodeFrame(latter.head, mergeUpdates([latter.body, former.body]));
  } catch {
    // What the disk has damaged must not keep the new words away.
    return now;
  }
}

/** A copy of an open notebook. What is changed in it reaches all others, and what they change arrives here. */
export class NotebookClient {
  readonly notebook = new YNotebook();
  /** Settles when the copy holds the whole notebook. */
  readonly synced: Promise<void>;
  /** The daemon began the notebook anew, so this copy cannot be merged with it: make a new one. */
  isReplaced = false;
  readonly #channel: FrameChannel;
  readonly #stopListening: () => void;
  readonly #pending = new Map<number, PendingRequest>();
  readonly #stateListeners = new Set<() => void>();
  #current = INITIAL_STATE;
  #lineage?: string;
  /** What the daemon held when it was reached last, as a state vector. */
  #known?: Uint8Array;
  #requests = 0;
  #isConnected = true;
  /** Whether the daemon brings what this copy missed. */
  #isCatchingUp = true;
  #finishSync: () => void = () => {};

  constructor(channel: FrameChannel) {
    this.#channel = channel;
    this.synced = new Promise((resolve) => (this.#finishSync = resolve));
    this.#stopListening = channel.onFrame((frame) => this.#receive(frame));
    this.#sync();
  }

  /** A new object after each change. */
  get state(): RuntimeState {
    return this.#current;
  }

  /** All that the daemon may not have kept before it ended. */
  get unsent(): Uint8Array {
    return encodeFrame({ lineage: this.#lineage }, encodeStateAsUpdate(this.notebook.ydoc, this.#known));
  }

  onStateChange = (listener: () => void): (() => void) => {
    this.#stateListeners.add(listener);
    return () => this.#stateListeners.delete(listener);
  };

  request<Method extends NotebookMethod>(
    method: Method,
    ...[params]: NotebookMethods[Method][0] extends null ? [] : [NotebookMethods[Method][0]]
  ): Promise<NotebookMethods[Method][1]> {
    if (!this.#isConnected) return Promise.reject(new NotebookRequestError(UNAVAILABLE, 'DISCONNECTED'));
    const id = ++this.#requests;
    return new Promise((resolve, reject) => {
      this.#pending.set(id, { resolve, reject });
      this.#send({ type: 'request', id, method, params: params ?? null });
    });
  }

  /** To be called when the channel leads nowhere any more: nobody can tell whether the cells still run. */
  disconnected() {
    this.#isConnected = false;
    this.#failPending(UNAVAILABLE);
    const done = Object.entries(this.#current.runs).filter(([, { status }]) => status === 'done');
    this.#changeState({ runs: Object.fromEntries(done) });
  }

  /** To be called when the channel leads to the daemon again: both sides bring each other what they missed. */
  reconnected() {
    this.#isConnected = true;
    this.#failPending('The notebook runtime was restarted.');
    this.#sync();
  }

  close() {
    this.#stopListening();
    this.#failPending('The notebook was closed.');
    this.notebook.ydoc.off('update', this.#passOn);
    this.notebook.dispose();
  }

  #sync() {
    this.#isCatchingUp = true;
    this.#send({ type: 'sync', lineage: this.#lineage }, encodeStateVector(this.notebook.ydoc));
  }

  #passOn = (update: Uint8Array, origin: unknown) => {
    if (origin === this || origin === FROM_OTHERS || this.isReplaced) return;
    this.#send({ type: 'update' }, update);
    // Only this copy knows of it, and nobody else can say so.
    if (!this.#isConnected) this.#changeState({ unsaved: true });
  };

  #send(message: CopyMessage, body?: Uint8Array) {
    this.#channel.send(encodeFrame(message, body));
  }

  #receive(frame: Uint8Array) {
    const { head, body } = decodeFrame<DaemonMessage>(frame);
    switch (head.type) {
      case 'update':
        applyUpdate(this.notebook.ydoc, body, this.#isCatchingUp ? this : FROM_OTHERS);
        break;
      case 'sync':
        this.isReplaced = this.#lineage !== undefined && this.#lineage !== head.lineage;
        if (this.isReplaced) {
          this.#changeState({});
          break;
        }
        this.#isCatchingUp = false;
        this.#lineage = head.lineage;
        this.#known = body;
        // Not before: Yjs would put the whole notebook together again, just to tell that it came.
        this.notebook.ydoc.on('update', this.#passOn);
        this.#send({ type: 'update' }, encodeStateAsUpdate(this.notebook.ydoc, body));
        this.#finishSync();
        break;
      case 'state':
        this.#changeState(head.changes);
        break;
      case 'run': {
        const { [head.cell]: _, ...others } = this.#current.runs;
        this.#changeState({ runs: head.run ? { ...others, [head.cell]: head.run } : others });
        break;
      }
      case 'response': {
        const request = this.#pending.get(head.id);
        this.#pending.delete(head.id);
        if (head.error) request?.reject(new NotebookRequestError(head.error.message, head.error.code));
        else request?.resolve((head.result ?? null) as never);
      }
    }
  }

  #changeState(changes: Partial<RuntimeState>) {
    this.#current = { ...this.#current, ...changes };
    for (const listener of this.#stateListeners) listener();
  }

  #failPending(reason: string) {
    for (const { reject } of this.#pending.values()) reject(new NotebookRequestError(reason, 'DISCONNECTED'));
    this.#pending.clear();
  }
}
