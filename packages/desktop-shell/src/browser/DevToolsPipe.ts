import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';
import type { Dispose } from '../DesktopShell';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

type Answer = (error: Error | undefined, result?: unknown) => void;
type EveryListener = (method: keyof Events, params: unknown) => void;

interface Message {
  id?: number;
  method?: keyof Events;
  params?: unknown;
  sessionId?: string;
  result?: unknown;
  error?: { message: string };
}

/** Thrown at once, an error would take along the messages that came with this one. */
const throwLater = (error: unknown) =>
  queueMicrotask(() => {
    throw error;
  });

/** One end of the protocol's conversation: the browser itself, a page, or a frame that has a process of its own. */
export class DevToolsSession {
  readonly #listeners = new Map<keyof Events, Set<(params: unknown) => void>>();
  readonly #everyListeners = new Set<EveryListener>();

  constructor(
    private readonly pipe: DevToolsPipe,
    readonly id?: string,
  ) {}

  /** Whether there is still somebody to answer. */
  get isOpen(): boolean {
    return this.pipe.has(this);
  }

  send<Name extends keyof Commands>(
    method: Name,
    ...[params]: Commands[Name]['paramsType']
  ): Promise<Commands[Name]['returnType']> {
    return new Promise((resolve, reject) => {
      this.pipe.send(this, method, params, (error, result) => {
        if (error) reject(error);
        else resolve(result as Commands[Name]['returnType']);
      });
    });
  }

  /** For what nobody needs an answer to. Never fails: a page that has gone meanwhile needs nothing any more. */
  trySend<Name extends keyof Commands>(method: Name, ...params: Commands[Name]['paramsType']): Promise<void> {
    return this.send(method, ...params).then(
      () => {},
      () => {},
    );
  }

  on<Name extends keyof Events>(event: Name, listener: (params: Events[Name][0]) => void): Dispose {
    const entry = (params: unknown) => listener(params as Events[Name][0]);
    const listeners = this.#listeners.get(event) ?? new Set();
    this.#listeners.set(event, listeners.add(entry));
    return () => void listeners.delete(entry);
  }

  onEvery(listener: EveryListener): Dispose {
    this.#everyListeners.add(listener);
    return () => void this.#everyListeners.delete(listener);
  }

  deliver(event: keyof Events, params: unknown) {
    for (const listener of Array.from(this.#everyListeners)) listener(event, params);
    for (const listener of Array.from(this.#listeners.get(event) ?? [])) listener(params);
  }
}

/** Speaks the DevTools protocol over the two pipes of a browser: JSON texts, each ended by a zero byte. */
export class DevToolsPipe {
  readonly browser = new DevToolsSession(this);
  readonly #sessions = new Map<string | undefined, DevToolsSession>([[undefined, this.browser]]);
  readonly #waiting = new Map<number, { session: DevToolsSession; answer: Answer }>();
  #lastId = 0;
  #unfinished: Buffer[] = [];
  #hasEnded = false;

  constructor(
    private readonly input: Writable,
    output: Readable,
  ) {
    input.on('error', () => this.end());
    output.on('error', () => this.end());
    output.on('close', () => this.end());
    output.on('data', (chunk: Buffer) => this.#read(chunk));
  }

  session(id: string): DevToolsSession {
    const session = this.#sessions.get(id) ?? new DevToolsSession(this, id);
    this.#sessions.set(id, session);
    return session;
  }

  has(session: DevToolsSession): boolean {
    return !this.#hasEnded && this.#sessions.get(session.id) === session;
  }

  /** Calls `answer` in the order in which the browser speaks, so between the events before and after. */
  send(session: DevToolsSession, method: string, params: unknown, answer: Answer) {
    if (this.#hasEnded) return answer(new Error('The browser has ended.'));
    const id = ++this.#lastId;
    this.#waiting.set(id, { session, answer });
    this.input.write(`${JSON.stringify({ id, method, params, sessionId: session.id })}\0`);
  }

  /** Nothing more comes: everything that still waits for an answer fails. */
  end() {
    this.#hasEnded = true;
    this.#fail(() => true, 'The browser has ended.');
  }

  #read(chunk: Buffer) {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      const parts = [...this.#unfinished, chunk.subarray(start, end)];
      this.#unfinished = [];
      start = end + 1;
      try {
        this.#receive(JSON.parse(Buffer.concat(parts).toString()) as Message);
      } catch (error) {
        // One is too long to be a text when a page uploads hundreds of MB to this computer.
        throwLater(error);
      }
    }
    if (start < chunk.length) this.#unfinished.push(chunk.subarray(start));
  }

  #receive(message: Message) {
    if (message.id !== undefined) {
      const waiting = this.#waiting.get(message.id);
      this.#waiting.delete(message.id);
      waiting?.answer(message.error && new Error(message.error.message), message.result);
      return;
    }
    if (!message.method) return;
    try {
      this.#sessions.get(message.sessionId)?.deliver(message.method, message.params);
    } catch (error) {
      throwLater(error);
    }
    if (message.method === 'Target.detachedFromTarget') {
      const { sessionId } = message.params as Events['Target.detachedFromTarget'][0];
      this.#sessions.delete(sessionId);
      this.#fail(({ session }) => session.id === sessionId, 'The page has gone.');
    }
  }

  #fail(concerns: (waiting: { session: DevToolsSession }) => boolean, reason: string) {
    for (const [id, waiting] of this.#waiting) {
      if (!concerns(waiting)) continue;
      this.#waiting.delete(id);
      waiting.answer(new Error(reason));
    }
  }
}
