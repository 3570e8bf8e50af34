import { randomBytes } from 'node:crypto';
import type { AddressInfo } from 'node:net';
import { WebSocketServer, type WebSocket } from 'ws';
import type { DevToolsPipe, DevToolsSession } from './browser/DevToolsPipe';

type Attach = () => Promise<{ sessionId: string }>;

interface DoorOptions {
  isForTests?: boolean;
  /** Called when a client has left it to others which colour scheme a page is shown in, as also by its end. */
  onSchemeLeft?(): void;
}

/**
 * Lets a test tool drive the running program, or developer tools a page. Chromium itself has no open port; this one is on
 * loopback, has a secret address, and exists only when it is asked for.
 */
export class ProtocolDoor {
  /** `attach` begins a session for each client: with the whole browser, or with one page. */
  static async open(pipe: DevToolsPipe, attach: Attach, options: DoorOptions = {}): Promise<ProtocolDoor> {
    const path = `/${randomBytes(24).toString('base64url')}`;
    const server = new WebSocketServer({ host: '127.0.0.1', port: 0, path, maxPayload: 0, perMessageDeflate: false });
    await new Promise<void>((resolve, reject) => server.once('listening', resolve).once('error', reject));
    server.on('connection', (socket) => void connect(pipe, socket, attach, options));
    return new ProtocolDoor(server, `ws://127.0.0.1:${(server.address() as AddressInfo).port}${path}`);
  }

  static toBrowser(pipe: DevToolsPipe): Promise<ProtocolDoor> {
    return ProtocolDoor.open(pipe, () => pipe.browser.send('Target.attachToBrowserTarget'), { isForTests: true });
  }

  private constructor(
    private readonly server: WebSocketServer,
    readonly address: string,
  ) {}

  close() {
    for (const socket of this.server.clients) socket.terminate();
    this.server.close();
  }
}

interface ClientMessage {
  id: number;
  method: string;
  params?: unknown;
  sessionId?: string;
}

/** Gives the client a session of its own, and passes everything on between the two. */
async function connect(
  pipe: DevToolsPipe,
  socket: WebSocket,
  attach: Attach,
  { isForTests, onSchemeLeft }: DoorOptions,
) {
  const say = (message: object) => socket.readyState === socket.OPEN && socket.send(JSON.stringify(message));
  const follow = (session: DevToolsSession, sessionId: string | undefined) => {
    session.onEvery((method, params) => {
      if (method === 'Target.attachedToTarget') {
        const { sessionId: inner } = params as { sessionId: string };
        follow(pipe.session(inner), inner);
      }
      // Playwright would let the page go before the shell has asked whether the window may close.
      if (method === 'Page.javascriptDialogOpening' && (params as { type: string }).type === 'beforeunload') return;
      say({ method, params, sessionId });
    });
  };

  const early: string[] = [];
  let receive = (text: string) => void early.push(text);
  socket.on('message', (data) => receive((data as Buffer).toString()));
  const { sessionId: ownId } = await attach();
  const own = pipe.session(ownId);
  follow(own, undefined);
  receive = (text) => {
    const { id, method, params, sessionId } = JSON.parse(text) as ClientMessage;
    const session = sessionId ? pipe.session(sessionId) : own;
    // Playwright asks to hear of all that pages send and receive, so each message of their bridge would come here once more.
    // It needs that only for requests that it answers itself.
    if (isForTests && method === 'Network.enable') return void say({ id, sessionId, result: {} });
    if (isForTests && method === 'Fetch.enable') void session.trySend('Network.enable');
    pipe.send(session, method, params, (error, result) => {
      say(error ? { id, sessionId, error: { message: error.message } } : { id, sessionId, result });
      if (method === 'Emulation.setEmulatedMedia' && !namesScheme(params)) onSchemeLeft?.();
    });
  };
  early.forEach(receive);
  socket.on('close', () => {
    void pipe.browser.trySend('Target.detachFromTarget', { sessionId: ownId }).then(() => onSchemeLeft?.());
  });
}

const namesScheme = (params: unknown) =>
  (params as { features?: { name: string; value: string }[] }).features?.some(
    ({ name, value }) => name === 'prefers-color-scheme' && value !== '',
  );
