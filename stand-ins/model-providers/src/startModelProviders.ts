/*
 * Serves HTTP on the loopback address and answers as model providers would, with faults mixed in.
 * A request is matched to a provider by the start of its path, recorded, and has its body read
 * before its key is checked; `answer` then finds the format and the model, validates the body, and
 * replies with JSON or a paced event stream. What is thrown on that way ends in the one catch of
 * `serve`, which gives it the provider's own error body. The recorded requests, the faults and the
 * prompt cache belong to one running server and are shared by its requests.
 */
import { once } from 'node:events';
import { createServer, type IncomingHttpHeaders, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { setTimeout as delay } from 'node:timers/promises';
import { type Fault, Faults, overloaded, refusalOf, spoil } from './Faults';
import type { RequestBody, Usage } from './formats/Format';
import { listModels } from './listModels';
import { play } from './player';
import { countTokens, PromptCache } from './PromptCache';
import { createProviders, type Provider } from './providers';
import { Refusal } from './Refusal';

interface ReceivedRequest {
  method: string | undefined;
  path: string;
  body?: RequestBody | undefined;
  /** Missing until it is answered. */
  status?: number;
  /** Why it was refused. */
  refusal?: string;
  usage?: Usage;
}

interface RunningModelProviders {
  /** Each provider has a path of its own behind it. */
  url: string;
  /** The newest hundred. */
  requests: readonly ReceivedRequest[];
  close(): void;
}

/** Stands in for the providers of models on one loopback address. `pace` is the milliseconds between two events of an answer. */
export async function startModelProviders({ port = 0, pace = 10 } = {}): Promise<RunningModelProviders> {
  const providers = Object.entries(createProviders());
  const requests: ReceivedRequest[] = [];
  const faults = new Faults();
  const cache = new PromptCache();

  const server = createServer((request, response) => void serve(request, response));

  async function serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { pathname } = new URL(request.url ?? '/', 'http://127.0.0.1');
    if (pathname === '/requests') return sendJson(response, 200, requests);
    // The slash after the path keeps a provider at `/a` from taking `/ab/models`. The empty array
    // makes both names undefined when no provider fits, which the next line answers with 404.
    const [id, provider] = providers.find(([, { path }]) => pathname.startsWith(`${path}/`)) ?? [];
    if (!id || !provider) return sendJson(response, 404, { providers: providers.map(([, { path }]) => path) });
    const received: ReceivedRequest = { method: request.method, path: pathname };
    requests.push(received);
    // Drops from the front: at 101 entries the count is 1 and the oldest goes, while below 100 it
    // is negative, which `splice` takes as 0. The array itself stays the same, so the caller's
    // `requests` keeps up.
    requests.splice(0, requests.length - 100);
    try {
      received.body = await readBody(request);
      checkKey(provider, request.headers);
      await answer(received, id, provider, response);
      received.status = response.statusCode;
    } catch (error) {
      const refusal = error instanceof Refusal ? error : new Refusal(500, `The stand-in failed: ${String(error)}`);
      Object.assign(received, { status: refusal.status, refusal: refusal.message });
      const { retryAfter } = refusal.details;
      sendJson(response, refusal.status, provider.bodyOf(refusal), {
        ...(retryAfter && { 'retry-after': retryAfter }),
      });
    }
  }

  async function answer(received: ReceivedRequest, id: string, provider: Provider, response: ServerResponse) {
    const { method, body } = received;
    const path = received.path.slice(provider.path.length);
    if (method === 'GET' && path === '/models') return sendJson(response, 200, listModels(id, provider.models));
    const [, named = ''] = /^\/models\/(.+):/.exec(path) ?? [];
    const format = provider.formats[named ? '/models/*' : path];
    if (!format || !body) throw new Refusal(404, `Invalid URL (${method} ${received.path})`);

    const model = body.model ?? named;
    const limit = provider.models[model];
    if (limit === undefined) {
      throw new Refusal(404, `The model \`${model}\` does not exist or you do not have access to it.`, {
        code: 'model_not_found',
      });
    }
    // This goes first because it may turn a text in `input` into a list of messages, in place, and
    // the steps below read that same body.
    checkConversation(body);
    format.check(body, model);
    const question = format.read(body, path);
    const fault = faults.next(id, question);
    const tokens = countTokens(body);
    // When the fault asks for this refusal though the text would fit, the count is raised past the
    // limit: 20 tokens against 1000 are told as 1001.
    if (tokens > limit || fault === 'context') throw provider.tooLong(limit, Math.max(tokens, limit + 1));
    const refusal = refusalOf(fault);
    if (refusal) throw refusal;
    if (fault === 'hangup') return void response.socket?.resetAndDestroy();
    if (fault === 'page') {
      response.writeHead(200, { 'content-type': 'text/html' }).end('<html><h1>Please sign in</h1></html>');
      return undefined;
    }

    const played = play(question);
    const thinks = provider.thinks(model, body);
    const { cached, written } = cache.count(`${id} ${model}`, body, { needsMarks: id === 'anthropic' });
    // The input is never told as smaller than its cached and written parts: 50 counted tokens with
    // 40 cached and 20 written give 60.
    const input = Math.max(tokens, cached + written);
    received.usage = { input, output: 90, reasoning: thinks ? 40 : 0, cached, written };
    const said = thinks ? played : { ...played, reasoning: '' };
    const context = { provider, model, body, usage: received.usage };
    if (!question.streams) {
      if (!format.writeWhole) throw new Refusal(400, 'This stand-in only answers as a stream.');
      return sendJson(response, 200, format.writeWhole(said, context));
    }
    // The frames are complete before any header is sent, so an error while writing them can still
    // become a plain refusal in `serve`.
    const frames = spoil(fault, format.write(said, context), format.lateError(overloaded(), provider));
    return stream(response, provider.comment ? [provider.comment, ...frames] : frames, fault);
  }

  async function stream(response: ServerResponse, frames: readonly string[], fault: Fault | undefined): Promise<void> {
    response.writeHead(200, { 'content-type': 'text/event-stream; charset=utf-8', 'cache-control': 'no-cache' });
    // Node would hold the headers back until the first write, and a client of a `silent` answer
    // would not even see the status.
    response.flushHeaders();
    if (fault === 'silent') return;
    for (const frame of frames) {
      if (response.destroyed) return;
      response.write(frame);
      // A long answer is sent faster than a short one.
      await delay(Math.min(pace, 3000 / frames.length));
    }
    if (fault === 'stuck') return;
    if (fault === 'reset') response.socket?.resetAndDestroy();
    else response.end();
  }

  server.listen(port, '127.0.0.1');
  // With port 0 the system picks the port, which can be read only after this. A port that is taken
  // makes the wait reject.
  await once(server, 'listening');
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    requests,
    close() {
      // `close` alone waits for open connections to end, and those of `silent` and `stuck` answers
      // are left open here; the next call cuts them.
      server.close();
      server.closeAllConnections();
    },
  };
}

async function readBody(request: IncomingMessage): Promise<RequestBody | undefined> {
  const sent = await text(request);
  try {
    return sent === '' ? undefined : (JSON.parse(sent) as RequestBody);
  } catch {
    throw new Refusal(400, 'We could not parse the JSON body of your request.');
  }
}

/** Any key will do, but for none and for those that begin with "wrong". */
function checkKey(provider: Provider, headers: IncomingHttpHeaders): void {
  const { keyHeader = 'authorization', needsNoKey, badKey = [401, 'Incorrect API key provided.'] } = provider;
  const key = String(headers[keyHeader] ?? '').replace(/^Bearer /, '');
  if (!needsNoKey && (key === '' || key.startsWith('wrong'))) throw new Refusal(...badKey);
}

/** A text alone may stand for the conversation; without any, there is nothing to answer. */
function checkConversation(body: RequestBody): void {
  if (typeof body.input === 'string') body.input = [{ role: 'user', content: body.input }];
  const said = body.messages ?? body.input ?? body.contents;
  if (!Array.isArray(said) || said.length === 0) throw new Refusal(400, 'The request holds no messages.');
}

function sendJson(response: ServerResponse, status: number, body: object, headers: object = {}): void {
  response.writeHead(status, { 'content-type': 'application/json', ...headers }).end(JSON.stringify(body));
}
