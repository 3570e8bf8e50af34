import { randomBytes, timingSafeEqual } from 'node:crypto';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import type { Dispose, RequestHandler, ServeOptions } from '../DesktopShell';
import type { LoopbackPort } from './LoopbackPort';
import { sendWebResponse, toWebRequest } from './webRequest';

export const SECRET_COOKIE = 'shell-secret';

type UpgradeHandler = (request: IncomingMessage, url: URL, socket: Duplex, head: Buffer) => void;

/**
 * Serves the pages of all hosts on one loopback port. Any program of this computer can reach that port, so a request
 * needs the exact name of a host and, unless the host says otherwise, the secret cookie.
 */
export class LoopbackServer {
  readonly secret = randomBytes(32).toString('base64url');
  /** Pages of the shell itself, by their whole address. They hold nothing and are open to all. */
  readonly ownPages = new Map<string, string>();
  /** Told of requests that failed. */
  onError: (message: string, error: unknown) => void = () => {};
  readonly #hosts = new Map<string, { handler: RequestHandler; options: ServeOptions }>();
  #onAppServed = () => {};
  /** The browser asks for the first page while the program that serves it still loads. */
  readonly #appServed = new Promise<void>((resolve) => (this.#onAppServed = resolve));
  readonly #server: Server = createServer((request, response) => void this.#answer(request, response));

  /** `appHost` is the host of the windows' pages. */
  constructor(
    port: LoopbackPort,
    private readonly appHost: string,
  ) {
    port.handTo(this.#server);
  }

  serve(host: string, handler: RequestHandler, options: ServeOptions = {}): Dispose {
    const entry = { handler, options };
    this.#hosts.set(host, entry);
    if (host === this.appHost) this.#onAppServed();
    return () => {
      if (this.#hosts.get(host) === entry) this.#hosts.delete(host);
    };
  }

  /** Takes the sockets that the windows' pages open. Each has shown the secret and comes from the pages' own origin. */
  onUpgrade(handler: UpgradeHandler) {
    this.#server.on('upgrade', (request, socket, head) => {
      const url = urlOf(request);
      const isOurs = url?.host === this.appHost && request.headers.origin === url.origin && this.#hasSecret(request);
      if (url && isOurs) handler(request, url, socket, head);
      else socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
    });
  }

  close() {
    this.#server.close();
    this.#server.closeAllConnections();
  }

  async #answer(message: IncomingMessage, response: ServerResponse) {
    try {
      const url = urlOf(message);
      const ownPage = url && this.ownPages.get(url.href);
      if (ownPage !== undefined) return void response.writeHead(200, { 'content-type': 'text/html' }).end(ownPage);
      if (url?.host === this.appHost) await this.#appServed;
      const host = url && this.#hosts.get(url.host);
      if (!host) return void response.writeHead(404).end();
      const request = toWebRequest(message, response, url.href);
      const isAdmitted = this.#hasSecret(message) || host.options.isOpen?.(request);
      const answer = isAdmitted ? await host.handler(request) : new Response(null, { status: 403 });
      await sendWebResponse(answer, message.method, response);
    } catch (error) {
      // A page that went away while it was answered is no failure.
      if (response.destroyed) return;
      this.onError(`A request for ${message.headers.host}${message.url} failed.`, error);
      if (response.headersSent) response.destroy();
      else response.writeHead(500).end();
    }
  }

  #hasSecret(request: IncomingMessage): boolean {
    const cookies = (request.headers.cookie ?? '').split('; ');
    const given = cookies.find((cookie) => cookie.startsWith(`${SECRET_COOKIE}=`))?.slice(SECRET_COOKIE.length + 1);
    if (given?.length !== this.secret.length) return false;
    // Headers are read byte by byte, so a letter is a byte, also in a secret that is made up.
    return timingSafeEqual(Buffer.from(given, 'latin1'), Buffer.from(this.secret, 'latin1'));
  }
}

/** The address that a page asked for: always a path of the host in the `Host` header. */
function urlOf({ headers, url }: IncomingMessage): URL | undefined {
  const address = `http://${headers.host}${url}`;
  return url?.startsWith('/') && URL.canParse(address) ? new URL(address) : undefined;
}
