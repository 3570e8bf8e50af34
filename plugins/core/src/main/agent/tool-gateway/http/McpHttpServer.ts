/*
 * Runs an HTTP server on the loopback address and turns each accepted Node request into a web
 * `Request` for the MCP library's transport, then streams the web `Response` back. A request
 * passes the origin check, the `#authorize` callback, the path check and the session lookup before
 * its body is read. A caller without a session id gets a new transport and server pair, which
 * enters the session map once the library reports it as initialized. The map is shared by
 * requests, evictions and shutdown, and its order decides who is evicted first. Calls to `listen`
 * and `stop` must not overlap, because the server field is filled only after the port is open.
 */
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';
import type { WebStandardStreamableHTTPServerTransport } from '@modelcontextprotocol/server';
import type { Logger } from '@vorn/kernel';
import type { ToolSurface } from '../toolSurfaces';
import { createSessionServer, type SessionServer } from './createSessionServer';

export const MCP_HOST = '127.0.0.1';
export const MCP_PATH = '/mcp';
/**
 * 4,194,304 bytes; a body of exactly that size still passes.
 */
const MAX_BODY_BYTES = 4 * 1024 * 1024;
const MAX_SESSIONS = 32;

/** Who calls, or how the call is refused. */
export type Authorization = { principal: string } | { status: number; headers?: Record<string, string> };

interface Session {
  transport: WebStandardStreamableHTTPServerTransport;
  server: SessionServer;
  /**
   * Fixed when the session is opened; later requests must authorize as the same principal to reach
   * it.
   */
  principal: string;
}

/**
 * The id is null because this is sent before the body, and so the id of the call, has been read.
 */
const SESSION_NOT_FOUND = JSON.stringify({
  jsonrpc: '2.0',
  error: { code: -32_001, message: 'Session not found' },
  id: null,
});

/** The token of an `Authorization: Bearer` header. */
export const bearerOf = ({ headers }: IncomingMessage): string | undefined =>
  /^Bearer (.+)$/.exec(headers.authorization ?? '')?.[1];

export const UNAUTHORIZED: Authorization = { status: 401, headers: { 'www-authenticate': 'Bearer' } };

/** An application that has left already needs no goodbye. */
const closeServer = ({ server }: Session) => server.close().catch(() => {});

/** Serves tools to MCP clients on this computer that can say who they are. */
export class McpHttpServer {
  readonly #surface: ToolSurface;
  readonly #authorize: (request: IncomingMessage) => Authorization;
  readonly #logger: Logger;
  /** From the least to the most recently used. */
  readonly #sessions = new Map<string, Session>();
  /**
   * Set only while requests are to be served; `isListening`, the 503 answer and the registration
   * of sessions all go by it.
   */
  #server?: Server | undefined;

  constructor(surface: ToolSurface, authorize: (request: IncomingMessage) => Authorization, logger: Logger) {
    this.#surface = surface;
    this.#authorize = authorize;
    this.#logger = logger;
  }

  get isListening(): boolean {
    return this.#server !== undefined;
  }

  /** Answers the port. */
  async listen(port: number): Promise<number> {
    if (!this.#server) {
      // `#answer` catches its own failures, so dropping the promise leaves no unhandled rejection.
      const server = createServer((request, response) => void this.#answer(request, response));
      server.listen(port, MCP_HOST);
      // `once` also rejects on an 'error' event, such as a taken port. The field is then still
      // unset, and a later `listen` starts afresh.
      await once(server, 'listening');
      this.#server = server;
    }
    // Asked of the socket, not taken from the argument: for port 0 the system picks the number.
    return (this.#server.address() as AddressInfo).port;
  }

  async stop(): Promise<void> {
    const server = this.#server;
    if (!server) return;
    // Cleared before anything is awaited, so requests that still arrive get 503 and a session that
    // is just being initialized is not registered.
    this.#server = undefined;
    // Waiting begins before `close()`, so the event cannot slip by.
    const closed = once(server, 'close');
    server.close();
    await this.closeSessions(() => true);
    // Connections that are still open would hold back the 'close' event awaited below. They are
    // cut after the sessions have had their chance to end.
    server.closeAllConnections();
    await closed;
  }

  async closeSessions(isMeant: (principal: string) => boolean): Promise<void> {
    // Copied into an array first, since `#closeSession` deletes from the map meanwhile.
    const meant = [...this.#sessions].filter(([, { principal }]) => isMeant(principal));
    await Promise.all(meant.map(([id]) => this.#closeSession(id)));
  }

  async #closeSession(id: string): Promise<void> {
    const session = this.#sessions.get(id);
    // Out of the map before the close is awaited: no new request finds a session that is ending,
    // and a second call for the same id does nothing.
    this.#sessions.delete(id);
    if (session) await closeServer(session);
  }

  async #answer(message: IncomingMessage, response: ServerResponse): Promise<void> {
    try {
      await this.#handle(message, response);
    } catch (error) {
      // Whoever has gone meanwhile misses nothing.
      if (!message.socket.destroyed) this.#logger.warn('A request for tools was not answered.', error);
      // Once the headers are out the status cannot change; breaking the connection is the way left
      // to show that the answer is incomplete.
      if (response.headersSent) response.destroy();
      else response.writeHead(500).end();
    }
  }

  async #handle(message: IncomingMessage, response: ServerResponse): Promise<void> {
    const refuse = (status: number, headers: Record<string, string> = {}, body?: string) =>
      void response.writeHead(status, headers).end(body);
    if (!this.#server) return refuse(503);
    // Only web pages name their origin, and no page has business here.
    if (message.headers.origin !== undefined) return refuse(403);
    // Comes before the path check, so a caller without a valid token is refused alike on every
    // path.
    const caller = this.#authorize(message);
    if ('status' in caller) return refuse(caller.status, caller.headers);
    const url = new URL(message.url ?? '/', `http://${MCP_HOST}`);
    if (url.pathname !== MCP_PATH) return refuse(404);

    const { 'mcp-session-id': sessionId } = message.headers;
    const known = typeof sessionId === 'string' ? this.#sessions.get(sessionId) : undefined;
    // An unknown id leaves `known` undefined, which differs from any principal. A session of
    // another principal thus gets the same 404 as one that does not exist.
    if (sessionId !== undefined && known?.principal !== caller.principal) {
      return refuse(404, { 'content-type': 'application/json' }, SESSION_NOT_FOUND);
    }
    if (known && typeof sessionId === 'string') {
      // A map keeps the order of insertion, so taking the entry out and putting it back makes it
      // the most recently used.
      this.#sessions.delete(sessionId);
      this.#sessions.set(sessionId, known);
    }
    const body = await readBody(message);
    if (body === 'too large') return refuse(413);

    const gaveUp = new AbortController();
    // Carries the caller's leaving through the request's signal to the running tool. The event
    // also comes after a complete answer, when nothing is left to abort.
    response.on('close', () => gaveUp.abort());
    const request = new Request(url, {
      method: message.method ?? 'GET',
      headers: headersOf(message),
      signal: gaveUp.signal,
      ...(body && { body: new Uint8Array(body) }),
    });
    const session = known ?? (await this.#createSession(caller.principal));
    try {
      await send(await session.transport.handleRequest(request), response);
    } finally {
      // A first request that does not initialize a session leaves the new pair outside the map,
      // where nothing else would close it.
      const isKept = [...this.#sessions.values()].includes(session);
      if (!known && !isKept) await closeServer(session);
    }
    return undefined;
  }

  async #createSession(principal: string): Promise<Session> {
    const { WebStandardStreamableHTTPServerTransport: Transport } = await import('@modelcontextprotocol/server');
    const server = await createSessionServer(this.#surface);
    const transport = new Transport({
      sessionIdGenerator: randomUUID,
      // Runs while the first request is handled, by which time `session` below has been assigned.
      onsessioninitialized: async (id) => {
        if (!this.#server) return;
        const [...ids] = this.#sessions.keys();
        // Makes room for the newcomer: with 32 sessions, 32 + 1 - 32 = 1, so the least recently
        // used one goes; with 31 the result is 0 and none does.
        const surplus = ids.slice(0, Math.max(0, ids.length + 1 - MAX_SESSIONS));
        await Promise.all(surplus.map((oldest) => this.#closeSession(oldest)));
        this.#sessions.set(id, session);
      },
      onsessionclosed: (id) => this.#closeSession(id),
    });
    const session: Session = { transport, server, principal };
    try {
      await server.connect(transport);
    } catch (error) {
      await closeServer(session);
      throw error;
    }
    return session;
  }
}

async function readBody(message: IncomingMessage): Promise<Buffer | 'too large' | undefined> {
  // `Request` throws when a GET or HEAD comes with a body.
  if (message.method === 'GET' || message.method === 'HEAD') return undefined;
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of message as AsyncIterable<Buffer>) {
    size += chunk.length;
    // Counted as the chunks arrive, so the limit holds whatever length the headers announce.
    if (size > MAX_BODY_BYTES) return 'too large';
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

/**
 * Appends each value of a repeated header, where a plain assignment would keep just the last.
 */
function headersOf({ headersDistinct }: IncomingMessage): Headers {
  const headers = new Headers();
  for (const [name, values] of Object.entries(headersDistinct)) {
    for (const value of values ?? []) headers.append(name, value);
  }
  return headers;
}

async function send(answer: Response, response: ServerResponse): Promise<void> {
  // Node takes a flat list of names and values in turn: [['a', '1'], ['b', '2']] becomes ['a',
  // '1', 'b', '2']. Headers that occur twice stay separate.
  response.writeHead(answer.status, [...answer.headers].flat());
  if (!answer.body) {
    response.end();
    return;
  }
  // A caller that goes away before the end is no failure.
  await pipeline(Readable.fromWeb(answer.body as ReadableStream), response).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'ERR_STREAM_PREMATURE_CLOSE' && error.name !== 'AbortError') throw error;
  });
}
