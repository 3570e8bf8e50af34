import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Logger } from '@vorn/kernel';
import { siteUrl } from '../site';

/** A name could lead the browser to another program on another of the computer's addresses. */
const LOOPBACK_HOST = '127.0.0.1';
const CALLBACK_PATH = '/auth/oidc';
const CALLBACK_PORT = 8000;
const TIMEOUT_MS = 300_000;

export class OAuthCancelledError extends Error {
  override readonly name = 'OAuthCancelledError';

  constructor() {
    super('Sign-in was cancelled.');
  }
}

interface CallbackServerOptions {
  domain?: string;
  /** Answers whether the browser was opened. */
  openExternal: (url: string) => Promise<boolean>;
  logger: Pick<Logger, 'info'>;
  timeoutMs?: number;
  port?: number;
}

/** Waits on this computer for the browser to come back from one sign-in. */
export interface OAuthCallbackServer {
  readonly redirectUrl: string;
  /** Opens the page of the sign-in, and answers the address with which the browser came back. */
  authorize(authorizationUrl: string): Promise<string>;
  /** Opens that page once more. */
  reopen(): void;
  cancel(): void;
  close(): void;
}

export async function listenOnCallbackPort(server: Server, port: number): Promise<number> {
  server.listen(port, LOOPBACK_HOST);
  try {
    await once(server, 'listening');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
    throw new Error(`OAuth callback port ${port} is in use. Close whatever is using it and try again.`, {
      cause: error,
    });
  }
  return (server.address() as AddressInfo | null)?.port ?? port;
}

export async function startOAuthCallbackServer({
  domain = '',
  openExternal,
  logger,
  timeoutMs = TIMEOUT_MS,
  port: wantedPort = CALLBACK_PORT,
}: CallbackServerOptions): Promise<OAuthCallbackServer> {
  const outcome = createOutcome();
  let opened: { url: string; state: string | null } | undefined;
  let isCancelled = false;

  const server = createServer((request, response) => {
    const target = request.url ?? '/';
    const query = callbackQuery(target);
    if (!query || !opened?.state || query.get('state') !== opened.state) {
      response.writeHead(404).end();
      return;
    }
    const page = query.has('error') ? 'error' : 'success';
    response.writeHead(302, { location: `${siteUrl(domain)}/app/local-login-${page}` }).end();
    outcome.resolve(origin + target);
  });
  const port = await listenOnCallbackPort(server, wantedPort);
  const origin = `http://${LOOPBACK_HOST}:${port}`;
  const redirectUrl = origin + CALLBACK_PATH;
  const close = () => {
    server.close();
    // The answer may still be on its way to the browser.
    server.closeIdleConnections();
  };

  return {
    redirectUrl,
    close,
    async authorize(url) {
      if (isCancelled) throw new OAuthCancelledError();
      opened = { url, state: new URL(url).searchParams.get('state') };
      const timeout = setTimeout(() => {
        outcome.reject(new Error(`Timed out waiting for OAuth callback at "${redirectUrl}"`));
      }, timeoutMs);
      logger.info(`awaiting OAuth callback at "${redirectUrl}"; opening browser…`);
      openExternal(url).then((isOpen) => {
        if (!isOpen) outcome.reject(new Error('Could not open the browser to sign in.'));
      }, outcome.reject);
      try {
        return await outcome.promise;
      } finally {
        clearTimeout(timeout);
        close();
      }
    },
    reopen() {
      // The page has been opened before, and still counts.
      if (opened) openExternal(opened.url).catch(() => {});
    },
    cancel() {
      isCancelled = true;
      opened = undefined;
      outcome.reject(new OAuthCancelledError());
      close();
    },
  };
}

/** Settled by whatever comes first: the browser's return, a failure, the end of the time or a cancel. */
function createOutcome() {
  let resolve!: (callbackUrl: string) => void;
  let reject!: (error: unknown) => void;
  const promise = new Promise<string>((...settle) => ([resolve, reject] = settle));
  // Nobody may be waiting yet.
  promise.catch(() => {});
  return { promise, resolve, reject };
}

/** What the browser brings back; undefined for any other request. */
function callbackQuery(target: string): URLSearchParams | undefined {
  const base = `http://${LOOPBACK_HOST}`;
  if (!URL.canParse(target, base)) return undefined;
  const { pathname, searchParams } = new URL(target, base);
  return pathname === CALLBACK_PATH && (searchParams.has('code') || searchParams.has('error'))
    ? searchParams
    : undefined;
}
