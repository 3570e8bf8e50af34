import { timingSafeEqual } from 'node:crypto';
import { createServer } from 'node:http';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { resolve } from 'node:path';
import { badRequest, HttpError, toHttpError } from './errors';
import type { CallContext, Routes } from './route';
import { collectFields, Router } from './Router';

const BODY_LIMIT_BYTES = 256 * 1024 * 1024;
const KNOWN_HOST = /^(127\.0\.0\.1|localhost|([a-z0-9-]+\.)*agent\.localhost)(:\d+)?$/i;

type HttpServerOptions = {
  hostname: string;
  /** 0 takes any free port. */
  port: number;
  password: string | undefined;
  /** The origins whose pages may call. */
  corsOrigins: string[];
  workingDirectory: string;
  routes: Routes;
  /** Pages that people open in their browser, without credentials; true when the request was for one. */
  servePage: (path: string, query: URLSearchParams, response: ServerResponse) => boolean;
  /** Called before each route; what it throws is the answer. */
  beforeCall?: (endpointName: string) => void | Promise<void>;
};

export type HttpServer = { url: string; close: () => void };

/** Serves the routes on a loopback address to callers who know the password. */
export async function startHttpServer(options: HttpServerOptions): Promise<HttpServer> {
  const router = new Router(options.routes);
  const server = createServer((request, response) => {
    answer(request, response).catch((failure: unknown) => sendError(response, toHttpError(failure)));
  });
  // A turn of the agent may think for as long as it wants.
  server.requestTimeout = 0;
  server.keepAliveTimeout = 60_000;

  const answer = async (request: IncomingMessage, response: ServerResponse) => {
    if (!KNOWN_HOST.test(request.headers.host ?? '')) throw new HttpError(403, 'ForbiddenError', 'Unknown host');
    allowPages(request, response, options.corsOrigins);
    if (request.method === 'OPTIONS') return void response.writeHead(204).end();

    const url = new URL(request.url ?? '/', 'http://127.0.0.1');
    if (request.method === 'GET' && options.servePage(url.pathname, url.searchParams, response)) return;
    checkCredentials(request, options.password);

    const match = router.find(request.method ?? 'GET', url.pathname);
    if (!match) throw new HttpError(404, 'NotFoundError', `Nothing is served at ${request.method} ${url.pathname}`);
    await options.beforeCall?.(match.name);

    const fields = match.route.fields.parse(collectFields(match, url.searchParams, await readJson(request)));
    let taken = false;
    const context: CallContext = {
      directory: resolve(options.workingDirectory, directoryOf(request, url)),
      headers: request.headers,
      signal: signalOf(response),
      setHeader: (name, value) => void response.setHeader(name, value),
      takeResponse: () => {
        taken = true;
        return response;
      },
    };
    const result = await match.route.handle(fields as never, context);
    if (!taken) sendJson(response, 200, result ?? null);
  };

  await listen(server, options);
  const { port } = server.address() as AddressInfo;
  return {
    url: `http://${options.hostname}:${port}`,
    close: () => {
      server.close();
      server.closeAllConnections();
    },
  };
}

function listen(server: Server, { port, hostname }: HttpServerOptions): Promise<void> {
  return new Promise((listening, failed) => {
    server.once('error', failed);
    server.listen(port, hostname, () => {
      server.off('error', failed);
      listening();
    });
  });
}

function allowPages(request: IncomingMessage, response: ServerResponse, origins: string[]): void {
  const { origin } = request.headers;
  response.setHeader('vary', 'origin');
  if (!origin || !origins.includes(origin)) return;
  response.setHeader('access-control-allow-origin', origin);
  response.setHeader('access-control-expose-headers', 'x-next-cursor, retry-after');
  if (request.method !== 'OPTIONS') return;
  response.setHeader('access-control-allow-methods', 'GET, POST, PUT, PATCH, DELETE');
  response.setHeader(
    'access-control-allow-headers',
    'authorization, content-type, x-vorn-directory, x-vorn-workspace, x-vorn-sse-skip-fork-sync, last-event-id',
  );
  response.setHeader('access-control-max-age', '86400');
}

function checkCredentials(request: IncomingMessage, password: string | undefined): void {
  if (password === undefined) return;
  const wanted = Buffer.from(`Basic ${Buffer.from(`vorn:${password}`).toString('base64')}`);
  const given = Buffer.from(request.headers.authorization ?? '');
  if (given.length !== wanted.length || !timingSafeEqual(given, wanted)) {
    throw new HttpError(401, 'UnauthorizedError', 'Wrong credentials');
  }
}

/** The folder in the address is written as it is, the one in the header is encoded. */
function directoryOf(request: IncomingMessage, url: URL): string {
  const header = request.headers['x-vorn-directory'];
  return url.searchParams.get('directory') || (typeof header === 'string' ? decodeURIComponent(header) : '');
}

function signalOf(response: ServerResponse): AbortSignal {
  const abort = new AbortController();
  response.once('close', () => {
    if (!response.writableFinished) abort.abort();
  });
  return abort.signal;
}

async function readJson(request: IncomingMessage): Promise<unknown> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    if (size > BODY_LIMIT_BYTES) throw new HttpError(413, 'TooLargeError', 'The request is too large');
    chunks.push(chunk);
  }
  if (size === 0) return undefined;
  try {
    return JSON.parse(Buffer.concat(chunks).toString('utf8'));
  } catch {
    throw badRequest('The body is no valid JSON.');
  }
}

function sendJson(response: ServerResponse, status: number, body: unknown): void {
  response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
}

function sendError(response: ServerResponse, error: HttpError): void {
  if (response.headersSent) return void response.destroy();
  for (const [name, value] of Object.entries(error.details.headers ?? {})) response.setHeader(name, value);
  if (error.status >= 500) console.error(error.stack);
  sendJson(response, error.status, error.toBody());
}
