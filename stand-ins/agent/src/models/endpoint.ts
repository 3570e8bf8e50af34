// Reaches the endpoints of models, and tells in words that people understand why one cannot be reached or refuses.
import { sendWithoutTimeout } from '@vorn/agent-client';
import { isRecord } from '../config/configFile';
import { innermostCause, messageOf } from '../http/errors';
import { mendEvents } from './mendEvents';
import { ContextFullError, ModelCallError } from './model';

/** What an endpoint wants to see of the person. No message may show it. */
export type KeyHeaders = Readonly<Record<string, string>>;

const KEY_HEADER = /^authorization$|key|token|secret/i;

/** Shorter ones are words, or none at all. */
const SHORTEST_KEY = 8;

function withoutKeys(text: string, headers: KeyHeaders): string {
  const keys = Object.entries(headers).flatMap(([name, value]) =>
    KEY_HEADER.test(name) ? value.replace(/^Bearer /, '') : [],
  );
  return keys.reduce((shown, key) => (key.length < SHORTEST_KEY ? shown : shown.replaceAll(key, '…')), text);
}

/** Node.js would refuse such a key with a message that shows it. */
function checkKeys(url: string, headers: KeyHeaders): void {
  if (Object.values(headers).every((value) => /^[\t\x20-\x7e\x80-\xff]*$/.test(value))) return;
  throw new ModelCallError({
    message: `The key for ${url} holds a line break or another character that no key has. Add it once more.`,
    metadata: { url },
  });
}

const TIMEOUT_MS = 5000;

/** Asks an endpoint something small. Fails with what it says, or with why it says nothing. */
export async function ask(url: string, headers: KeyHeaders): Promise<Response> {
  checkKeys(url, headers);
  const request = { headers, signal: AbortSignal.timeout(TIMEOUT_MS) };
  const response = await fetch(url, request).catch((error: unknown) => {
    throw unreachable(url, error);
  });
  if (!response.ok) throw await refusalOf(response, url, headers);
  return response;
}

/** One request to a model: what a provider's package takes in place of `fetch`, and what became of it. */
export function connect(keyHeaders: KeyHeaders) {
  let url = '';
  let contentType = '';
  let isDone = () => false;

  return {
    async fetch(target: string | URL | Request, { headers, ...init }: RequestInit = {}): Promise<Response> {
      const address = target instanceof Request ? target.url : String(target);
      url = address.replace(/\?.*/, '');
      checkKeys(url, keyHeaders);
      const sent = new Headers(headers);
      // The package knows no key, so none gets into its errors.
      for (const name of ['authorization', 'x-api-key', 'x-goog-api-key']) sent.delete(name);
      for (const [name, value] of Object.entries(keyHeaders)) sent.set(name, value);
      const response = await sendWithoutTimeout(address, { ...init, headers: sent }).catch((error: unknown) => {
        if (init.signal?.aborted) throw error;
        throw unreachable(url, error);
      });
      if (!response.ok || !response.body) throw await refusalOf(response, url, keyHeaders);
      contentType = response.headers.get('content-type') ?? '';
      const events = mendEvents();
      isDone = events.isDone;
      return new Response(endingQuietly(response.body, init.signal).pipeThrough(events.stream), response);
    },

    /** Some servers give no reason for the end of an answer, and say only that it is there. */
    isDone: () => isDone(),

    /** An answer that came without its end. */
    brokenOff(): ModelCallError {
      // Anything may stand at a wrong address, and the sign-in of a network before every address.
      const json = contentType.startsWith('application/json') && 'something else';
      const other = contentType.startsWith('text/html') ? 'a web page' : json;
      const message = other
        ? `${url} answered with ${other} in place of a model.${versionHint(url)}`
        : `The connection to ${url} broke off.`;
      return new ModelCallError({ message, metadata: { url } }, other ? OFF : {});
    },

    /** An error that came in place of an answer, or in its middle. */
    failure(error: unknown): ModelCallError {
      if (error instanceof ModelCallError) return error;
      // The package itself refused the request.
      if (url === '') return new ModelCallError({ message: messageOf(error) });
      const told = error instanceof Error ? toldWith(error) : error;
      const said = sentenceIn(told);
      const message = withoutKeys(said ?? `The answer of ${url} could not be read.`, keyHeaders);
      const data = { message, metadata: { url } };
      if (TOO_LONG.test(message)) return new ContextFullError(data);
      const other = said === undefined ? GARBLED : undefined;
      return new ModelCallError(data, BUSY.test(JSON.stringify(told) ?? '') ? {} : other);
    },
  };
}

/** What the provider said, without the package's complaint about it. */
const toldWith = ({ value, data, responseBody }: Error & { value?: unknown; data?: unknown; responseBody?: string }) =>
  value ?? data ?? responseBody;

/** Some servers write a whole file before they send a word of it, and some models think as long. */
const LONGEST_SILENCE_MS = 30 * 60_000;

/** Whether an answer is whole says its end, not how its connection was closed. One that stands still has none. */
function endingQuietly(body: ReadableStream<Uint8Array>, signal: AbortSignal | null | undefined) {
  const reader = body.getReader();
  let hasBegun = false;
  return new ReadableStream<Uint8Array>({
    async pull(controller) {
      // Before its first byte a slow computer may read a long conversation for hours.
      const silence = hasBegun ? setTimeout(() => void reader.cancel().catch(() => {}), LONGEST_SILENCE_MS) : undefined;
      const { value } = await reader.read().catch((error: unknown) => {
        if (signal?.aborted) throw error;
        return { value: undefined };
      });
      clearTimeout(silence);
      hasBegun = true;
      if (!value) return controller.close();
      controller.enqueue(value);
    },
    cancel: (reason) => reader.cancel(reason),
  });
}

/** People leave out the end of the address, and would otherwise only read what they find there. */
const versionHint = (url: string) => (/\/v\d/.test(new URL(url).pathname) ? '' : ' Many base URLs end in /v1.');

const CONNECTION_PROBLEMS: [sign: RegExp, problem: string][] = [
  [/ECONNREFUSED/, 'nothing answers there.'],
  [/ENOTFOUND/, 'there is no such host.'],
  [/EAI_AGAIN/, 'the host could not be looked up.'],
  [/ENETUNREACH|EHOSTUNREACH/, 'no network leads there.'],
  [/TimeoutError|ETIMEDOUT/, 'it did not answer in time.'],
  [/Proxy .+\(407\)/, 'the proxy wants a user name and a password.'],
];
const AWAY = { isAway: true } as const;
/** Also where a network that wants a sign-in answers in the endpoint's place. */
const OFF = { isAway: true, isOff: true } as const;
const GARBLED = { isOff: true } as const;
/** The same request may get through a moment later. */
const PASSING_PROBLEMS = new Map<string, ModelCallError['retry']>([
  ['ECONNRESET', {}],
  ['EPIPE', {}],
  ['UND_ERR_SOCKET', {}],
  ['EAI_AGAIN', AWAY],
  ['EHOSTUNREACH', AWAY],
  ['ENETUNREACH', AWAY],
  ['ETIMEDOUT', AWAY],
  ['UND_ERR_CONNECT_TIMEOUT', AWAY],
]);

export function unreachable(url: string, error: unknown): ModelCallError {
  const cause = innermostCause(error as Error) as ConnectionError;
  const { code = '', name, message } = cause;
  const said = [code, name, message].join(' ');
  const problem = leadsElsewhere(cause, new URL(url))
    ? 'the proxy that leads there cannot be reached, or the address to which it redirects.'
    : (CONNECTION_PROBLEMS.find(([sign]) => sign.test(said))?.[1] ?? (message || code || String(error)));
  const data = { message: `Could not reach ${url}: ${problem}`, metadata: { url } };
  return new ModelCallError(data, PASSING_PROBLEMS.get(code) ?? OFF);
}

/** With the host that could not be looked up, or the port that did not answer. */
type ConnectionError = NodeJS.ErrnoException & { hostname?: string; port?: number };

/** Whether the connection was to lead elsewhere than to the server itself: to a proxy, or after a redirect. */
function leadsElsewhere({ hostname, port, message }: ConnectionError, server: URL): boolean {
  if (hostname !== undefined) return hostname !== server.hostname;
  const [, tried = port] = /attempted address.*?:(\d+),/.exec(message) ?? [];
  return tried !== undefined && Number(tried) !== Number(server.port || (server.protocol === 'https:' ? 443 : 80));
}

/** How providers say that a conversation is too long. None has a sign for it that others know. */
const TOO_LONG =
  /exceed_context_size|context_length_exceeded|context (window|size|length)|maximum prompt length|request too large|prompt is too long|model token limit|token count.* exceeds|reduce the length of the messages/i;
/** How they say within an answer that the same request may succeed later. */
const BUSY = /overloaded|rate_limit|too many requests|unavailable|server_error|internal_error|"api_error"/i;
/** An empty account is told with the status of a busy endpoint. */
const NO_MONEY = /insufficient[ _](quota|balance)|exceeded_current_quota|spending (limit|cap)/i;

async function refusalOf(response: Response, url: string, headers: KeyHeaders): Promise<ModelCallError> {
  const responseBody = withoutKeys(await response.text().catch(() => ''), headers);
  const { status, statusText } = response;
  const said = (isJson(responseBody) && sentenceIn(responseBody)) || `${status} ${statusText}`.trim();
  const hint = status === 404 && versionHint(url);
  const message = hint ? `${url} answered: ${said}.${hint}` : said;
  const seconds = Number(response.headers.get('retry-after') ?? Number.NaN);
  const retry = Number.isNaN(seconds) ? {} : { after: seconds * 1000 };
  // Some endpoints know that no second try can help, and what is too large for one minute is so for the next, too.
  const isFinal =
    status === 501 ||
    response.headers.get('x-should-retry') === 'false' ||
    /request too large/i.test(responseBody) ||
    NO_MONEY.test(responseBody);
  const isBusy = (status === 408 || status === 429 || status >= 500) && !isFinal;
  const data = { message, statusCode: status, responseBody, metadata: { url } };
  return !isBusy && TOO_LONG.test(responseBody)
    ? new ContextFullError(data)
    : new ModelCallError(data, isBusy ? retry : undefined);
}

const isJson = (text: string) => /^\s*[[{]/.test(text);

/** The provider's own words, wherever it puts them. A router has those of the provider behind it. */
function sentenceIn(told: unknown): string | undefined {
  if (typeof told === 'string') {
    if (!isJson(told)) return told;
    try {
      return sentenceIn(JSON.parse(told));
    } catch {
      return undefined;
    }
  }
  if (Array.isArray(told)) return told.map(sentenceIn).find(Boolean);
  if (!isRecord(told)) return undefined;
  const { metadata, error, response, message, detail, msg } = told;
  return [isRecord(metadata) && metadata.raw, error, response, message, detail, msg].map(sentenceIn).find(Boolean);
}
