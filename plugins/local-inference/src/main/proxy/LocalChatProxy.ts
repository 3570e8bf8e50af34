import { once } from 'node:events';
import {
  createServer,
  type IncomingMessage,
  request as openRequest,
  type Server,
  type ServerResponse,
} from 'node:http';
import type { AddressInfo } from 'node:net';
import { pipeline } from 'node:stream/promises';
import { setTimeout as delay } from 'node:timers/promises';
import { isRecord, type Logger, messageOf } from '@vorn/kernel';
import { LOOPBACK_HOST, type ModelSettings } from '../../contracts';
import type { RouterEndpoint } from '../runtime/RouterClient';
import { rewriteChatRequest } from './rewriteChatRequest';

const BODY_LIMIT = 16 * 2 ** 20;
/** How often a request is sent whose model was gone when it arrived. */
const MODEL_ATTEMPTS = 3;
/** How long the server may take to see that a model's process has died. */
const NOTICE_MS = 2000;
const NOTICE_PAUSE_MS = 20;
const CHAT_PATH = '/v1/chat/completions';
/** Clients ask again after a 502, which would load a model in vain, and send away the one that others use. */
const NO_RETRY = { 'x-should-retry': 'false' };

/** These concern one connection only. `expect` has been answered when the body is here. */
const OWN_REQUEST_HEADERS = new Set([
  'connection',
  'content-length',
  'expect',
  'host',
  'keep-alive',
  'proxy-authenticate',
  'proxy-authorization',
  'te',
  'trailer',
  'transfer-encoding',
  'upgrade',
]);
const OWN_RESPONSE_HEADERS = new Set(['connection', 'keep-alive', 'transfer-encoding']);

const OPEN_TO_ALL = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Headers': 'Authorization, Content-Type',
  'Access-Control-Allow-Methods': 'GET, POST, OPTIONS',
};

export interface ProxyOptions {
  apiKey: string;
  /** Where the llama.cpp server answers now. */
  upstream: () => string | undefined;
  /** Has the model loaded, then calls `use`. No other model takes its place until that has settled. */
  prepareModel: (modelId: string, use: () => Promise<unknown>) => Promise<void>;
  isLoaded: (modelId: string) => Promise<boolean>;
  settingsOf: (modelId: string) => Promise<ModelSettings>;
  logger: Pick<Logger, 'info' | 'warn'>;
}

class RequestError extends Error {
  constructor(
    readonly status: number,
    message: string,
    /** No second try can mend it. */
    readonly isFinal = false,
  ) {
    super(message);
  }
}

const endpointAt = (port: number): RouterEndpoint => ({ baseUrl: `http://${LOOPBACK_HOST}:${port}`, port });

interface Listening {
  server: Server;
  port: number;
  host: string;
}

/**
 * The one address of the local models, for the agent and for other programs. It stays the same while the server behind
 * it comes and goes, and it has that load the model that a request names.
 */
export class LocalChatProxy {
  readonly #options: ProxyOptions;
  #listening: Listening | undefined;
  /** Who waits for an answer, or reads it. */
  readonly #open = new Set<ServerResponse>();
  #answers = 0;
  #whenAnswered: (() => void)[] = [];

  constructor(options: ProxyOptions) {
    this.#options = options;
  }

  get port(): number | undefined {
    return this.#listening?.port;
  }

  /** Whether a model is answering through the proxy. A request that still waits for its model does not count. */
  get isAnswering(): boolean {
    return this.#answers > 0;
  }

  /** Settles when no answer is under way. */
  whenAnswered(): Promise<void> {
    return this.isAnswering ? new Promise((resolve) => this.#whenAnswered.push(resolve)) : Promise.resolve();
  }

  /** Listens at the given port, else at the last one or a free one. Answers that are under way go on. */
  async ensureListening(port?: number, host: string = LOOPBACK_HOST): Promise<RouterEndpoint> {
    const before = this.#listening;
    const wanted = port ?? before?.port ?? 0;
    if (before?.port === wanted && before.host === host) return endpointAt(wanted);
    this.#leave();
    this.#listening = await this.#listen(wanted, host);
    const endpoint = endpointAt(this.#listening.port);
    const binding = host === LOOPBACK_HOST ? '' : ` (bound to ${host}:${endpoint.port})`;
    this.#options.logger.info(`Local chat proxy ready on ${endpoint.baseUrl}${binding}.`);
    return endpoint;
  }

  /** Breaks off whatever is under way. Whoever waits for an answer, or reads it, is told the reason. */
  close(reason?: string): void {
    const server = this.#leave();
    if (reason === undefined) server?.closeAllConnections();
    else for (const response of this.#open) breakOff(response, reason);
  }

  #leave(): Server | undefined {
    const server = this.#listening?.server;
    this.#listening = undefined;
    server?.close();
    server?.closeIdleConnections();
    return server;
  }

  async #listen(port: number, host: string): Promise<Listening> {
    const isOpen = host !== LOOPBACK_HOST;
    const server = createServer((request, response) => void this.#answer(request, response, isOpen));
    // A model may think for longer than a request may take to arrive.
    server.requestTimeout = 0;
    try {
      server.listen(port, host);
      await once(server, 'listening');
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') throw new PortTakenError(port);
      throw error;
    }
    return { server, port: (server.address() as AddressInfo).port, host };
  }

  // --- answering ----------------------------------------------------------------------------------------------------

  async #answer(request: IncomingMessage, response: ServerResponse, isOpen: boolean): Promise<void> {
    const left = new AbortController();
    this.#open.add(response);
    response.on('close', () => {
      this.#open.delete(response);
      left.abort();
    });
    try {
      if (isOpen) {
        for (const [name, value] of Object.entries(OPEN_TO_ALL)) response.setHeader(name, value);
        if (request.method === 'OPTIONS') return void response.writeHead(204).end();
      }
      if (request.headers.authorization !== `Bearer ${this.#options.apiKey}`) {
        throw new RequestError(401, 'Unauthorized');
      }
      const path = targetOf(request);
      const body = await readBody(request);
      const isChat = new URL(path, 'http://localhost').pathname === CHAT_PATH && body.length > 0;
      const answer = isChat
        ? await this.#chat(request, path, body, left.signal)
        : await this.#send(request, path, body, left.signal).answer;
      await this.#passOn(answer, response);
    } catch (error) {
      if (left.signal.aborted || response.writableEnded) return;
      this.#refuse(response, error);
    }
  }

  async #chat(request: IncomingMessage, path: string, body: Buffer, signal: AbortSignal): Promise<IncomingMessage> {
    const { prepareModel, isLoaded, settingsOf } = this.#options;
    const model = modelOf(body);
    const rewritten = rewriteChatRequest(body, model === undefined ? {} : await settingsOf(model));
    if (model === undefined) return this.#send(request, path, rewritten, signal).answer;
    for (let attemptsLeft = MODEL_ATTEMPTS; ; attemptsLeft--) {
      let answer: Promise<IncomingMessage> | undefined;
      await prepareModel(model, () => {
        const sent = this.#send(request, path, rewritten, signal);
        answer = sent.answer;
        return sent.ended;
      }).catch((error: unknown) => {
        throw error instanceof RequestError ? error : new RequestError(502, messageOf(error), true);
      });
      // The model's process may have died, or the server. It is loaded again then.
      const hasGone = async (waitMs = 0) => {
        const deadline = performance.now() + waitMs;
        while (attemptsLeft > 1 && !signal.aborted) {
          if (!(await isLoaded(model))) return true;
          if (performance.now() >= deadline) break;
          await delay(NOTICE_PAUSE_MS);
        }
        return false;
      };
      try {
        const received = await answer!;
        if ((received.statusCode ?? 200) < 400) return received;
        if (!(await hasGone((await isUnreachable(received)) ? NOTICE_MS : 0))) return received;
        received.destroy();
      } catch (error) {
        if (!(await hasGone())) throw error;
      }
    }
  }

  /** Sends the request to the server as it is reached now. The answer counts until its last byte. */
  #send(
    { method = 'GET', headers: given }: IncomingMessage,
    path: string,
    body: Buffer,
    signal: AbortSignal,
  ): { answer: Promise<IncomingMessage>; ended: Promise<unknown> } {
    signal.throwIfAborted();
    const upstream = this.#options.upstream();
    if (upstream === undefined) throw new RequestError(503, 'Local inference is not ready.');
    const headers = Object.entries(given).flatMap(([name, value]) =>
      value === undefined || OWN_REQUEST_HEADERS.has(name) ? [] : [[name, [value].flat().join(', ')]],
    );
    const outgoing = openRequest(upstream + path, {
      method,
      headers: { ...Object.fromEntries(headers), ...(body.length > 0 && { 'content-length': body.length }) },
      agent: false,
      signal,
    });
    this.#answers += 1;
    const ended = new Promise<void>((resolve) => outgoing.on('close', resolve));
    void ended.then(() => this.#endAnswer());
    // Whoever waits for the answer, or reads it, sees that it broke off.
    outgoing.on('error', () => {});
    const answer = once(outgoing, 'response').then(([response]) => response as IncomingMessage);
    answer.catch(() => {});
    outgoing.end(body);
    return { answer, ended };
  }

  #endAnswer(): void {
    this.#answers -= 1;
    if (this.#answers === 0) for (const goOn of this.#whenAnswered.splice(0)) goOn();
  }

  async #passOn(answer: IncomingMessage, response: ServerResponse): Promise<void> {
    for (const [name, value] of Object.entries(answer.headers)) {
      // Who may read it from other pages is decided here.
      const isOwn = OWN_RESPONSE_HEADERS.has(name) || name.startsWith('access-control-');
      if (value !== undefined && !isOwn) response.setHeader(name, value);
    }
    response.writeHead(answer.statusCode ?? 502);
    response.flushHeaders();
    await pipeline(answer, response);
  }

  #refuse(response: ServerResponse, error: unknown): void {
    const message = messageOf(error) || 'Local chat proxy request failed.';
    const status = error instanceof RequestError ? error.status : 502;
    if (status >= 500) this.#options.logger.warn(`Local chat proxy request failed: ${message}`);
    // An answer that ends early must not look complete.
    if (response.headersSent) return void response.destroy();
    const isFinal = error instanceof RequestError && error.isFinal;
    response.writeHead(status, { 'Content-Type': 'application/json', ...(isFinal && NO_RETRY) });
    response.end(errorText(message));
  }
}

const errorText = (message: string) => JSON.stringify({ error: { message } });

function breakOff(response: ServerResponse, reason: string): void {
  const leave = () => response.destroy();
  if (!response.headersSent) {
    // After a 503 the agent would ask again, and find nobody.
    response.writeHead(403, { 'Content-Type': 'application/json' }).end(errorText(reason), leave);
  } else if (String(response.getHeader('content-type')).startsWith('text/event-stream')) {
    response.end(`data: ${errorText(reason)}\n\n`, leave);
  } else leave();
}

/** The person reads which port it is. */
export class PortTakenError extends Error {
  constructor(port: number) {
    super(`Port ${port} is already in use.`);
  }
}

/** Whether the server says that it could not reach the model's process. The answer can still be read from its start. */
async function isUnreachable(answer: IncomingMessage): Promise<boolean> {
  await once(answer, 'readable');
  const start = answer.read() as Buffer | null;
  if (start) answer.unshift(start);
  return start?.toString().startsWith('proxy error') === true;
}

/** The path that is asked for. Others could lead away from the llama.cpp server. */
function targetOf({ url = '' }: IncomingMessage): string {
  if (!url.startsWith('/') || url.startsWith('//') || url.includes('\\')) {
    throw new RequestError(400, 'Invalid request target.');
  }
  return url;
}

async function readBody(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    // The rest is read as well, or the caller would not see the answer.
    if (size <= BODY_LIMIT) chunks.push(chunk);
    else chunks.length = 0;
  }
  if (size > BODY_LIMIT) throw new RequestError(502, 'Local chat request is too large.', true);
  return Buffer.concat(chunks);
}

function modelOf(body: Buffer): string | undefined {
  const request: unknown = JSON.parse(body.toString('utf8'));
  const model = isRecord(request) ? request.model : undefined;
  return typeof model === 'string' && model !== '' ? model : undefined;
}
