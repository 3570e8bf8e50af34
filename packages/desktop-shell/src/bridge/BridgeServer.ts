/*
 * Joins the pages of windows to the main process over WebSockets. `open` makes a connection under
 * a random token; a later HTTP upgrade names that token and a path, and the path decides whether
 * the socket becomes the window's page or a further port. What a page sends is decoded and handed
 * to the connection's handlers, and a request is answered under the id it came with. One codec,
 * which keeps nothing between messages, serves all these sockets.
 */
import { randomBytes } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer, type RawData, type WebSocket } from 'ws';
import { createCodec } from './createCodec';
import { BRIDGE_PATH, PORT_PATH, type PageMessage, type ShellMessage } from './messages';
import { SocketPort } from './SocketPort';

interface BridgeHandlers {
  request(channel: string, payload: unknown): unknown;
  message(channel: string, payload: unknown): void;
  port(channel: string, payload: unknown, port: SocketPort): void;
  filePaths(): Promise<string[]>;
  /** The page has gone. */
  pageGone(): void;
}

const codec = createCodec();

/** Holds the sockets of all windows' pages. A page proves by its window's token which window it belongs to. */
export class BridgeServer {
  // Messages are as large as they are: both ends are ours.
  readonly #sockets = new WebSocketServer({ noServer: true, maxPayload: 0, perMessageDeflate: false });
  /**
   * Keyed by token. An entry stays until its connection is closed, so a page that loads anew can
   * come back with the same token.
   */
  readonly #connections = new Map<string, BridgeConnection>();

  open(handlers: BridgeHandlers): BridgeConnection {
    const token = randomBytes(24).toString('base64url');
    const connection = new BridgeConnection(token, handlers, () => this.#connections.delete(token));
    this.#connections.set(token, connection);
    return connection;
  }

  upgrade(request: IncomingMessage, url: URL, socket: Duplex, head: Buffer) {
    const connection = this.#connections.get(url.searchParams.get('token') ?? '');
    // Gives the name of the method that takes the socket. Another path gives undefined, and is
    // refused just as an unknown token is.
    const accept = { [BRIDGE_PATH]: 'acceptPage' as const, [PORT_PATH]: 'acceptPort' as const }[url.pathname];
    if (!connection || !accept) return void socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
    this.#sockets.handleUpgrade(request, socket, head, (webSocket) => {
      // A broken connection also raises `close`, which is all that anyone needs to know.
      webSocket.on('error', () => {});
      connection[accept](webSocket);
    });
  }
}

/** The main process's end of one window's bridge. It outlives the pages that the window shows one after another. */
export class BridgeConnection {
  /**
   * Kept so that `close` can end them. A change of page leaves them open.
   */
  readonly #ports = new Set<WebSocket>();
  #page: WebSocket | undefined;

  constructor(
    readonly token: string,
    private readonly handlers: BridgeHandlers,
    private readonly forget: () => void,
  ) {}

  acceptPage(socket: WebSocket) {
    // The old page goes first, so `pageGone` is called before anything from the new page can
    // arrive.
    if (this.#page) this.#losePage(this.#page);
    this.#page = socket;
    socket.on('message', (data, isBinary) => void this.#receive(socket, decode(data, isBinary) as PageMessage));
    socket.on('close', () => this.#losePage(socket));
  }

  #losePage(socket: WebSocket) {
    // A replaced socket raises its own `close` later. Without this check that would drop the new
    // page and call `pageGone` a second time.
    if (this.#page !== socket) return;
    this.#page = undefined;
    socket.close();
    this.handlers.pageGone();
  }

  acceptPort(socket: WebSocket) {
    this.#ports.add(socket);
    socket.on('close', () => this.#ports.delete(socket));
    const port = new SocketPort(socket, codec);
    // The first message only opens the port, with its channel and payload. The listener for the
    // rest is added before the handler runs, and the port keeps what comes until somebody listens.
    socket.once('message', (opening, isOpeningBinary) => {
      const [channel, payload] = decode(opening, isOpeningBinary) as [string, unknown];
      socket.on('message', (data, isBinary) => port.receive(decode(data, isBinary)));
      this.handlers.port(channel, payload, port);
    });
  }

  send(channel: string, payload: unknown) {
    // Without a page the message is dropped, not kept for the next one.
    if (this.#page) this.#say(this.#page, ['message', channel, payload]);
  }

  close() {
    this.forget();
    this.#page?.terminate();
    for (const socket of this.#ports) socket.terminate();
  }

  async #receive(socket: WebSocket, message: PageMessage) {
    if (message[0] === 'send') return this.handlers.message(message[1], message[2]);
    const [kind, id] = message;
    try {
      const answer =
        kind === 'request' ? await this.handlers.request(message[2], message[3]) : await this.handlers.filePaths();
      // Goes to the page that asked, even if another has taken its place. It is inside the `try`
      // so that an answer that cannot be encoded, such as a function, becomes a failure and the
      // request does not stay open.
      this.#say(socket, ['answer', id, answer]);
    } catch (error) {
      this.#say(socket, ['failure', id, error instanceof Error ? error.message : String(error)]);
    }
  }

  #say(socket: WebSocket, message: ShellMessage) {
    if (socket.readyState === socket.OPEN) socket.send(codec.encode(message));
  }
}

/**
 * Text arrives as a `Buffer` too, so only `isBinary` tells the two apart. The codec goes by type:
 * a string is plain JSON or marked JSON, bytes begin with a length.
 */
function decode(data: RawData, isBinary: boolean): unknown {
  const bytes = data as Buffer;
  return codec.decode(isBinary ? bytes : bytes.toString());
}
