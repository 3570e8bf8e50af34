/*
 * Sends the request that a record describes and reads its answer. The record is laid over the
 * client's options, made into an address and a platform request, and passed through the request
 * interceptors in the order of their installation. An ordinary call then reads the body and
 * resolves with a result or throws; a stream hands the same parts to `openSseStream`. Interceptors
 * belong to one client and are added after it is made.
 */
import { openSseStream } from './sse/stream';
import type { SseOptions } from './sse/stream';
import type { Verb } from './endpoint';
import type { RequestParams } from './requestParams';

export type Transport = (request: Request) => Promise<Response>;

type SseSettings = Pick<
  SseOptions,
  | 'onSseError'
  | 'onSseEvent'
  | 'responseValidator'
  | 'responseTransformer'
  | 'sseDefaultRetryDelay'
  | 'sseMaxRetryAttempts'
  | 'sseMaxRetryDelay'
  | 'sseSleepFn'
>;

/** What every request of a client, or one single call, can be told. */
export type RequestOptions = Omit<RequestInit, 'headers' | 'body' | 'signal' | 'method'> &
  SseSettings & {
    baseUrl?: string;
    /** An answer may begin before the request has ended. */
    duplex?: 'half';
    fetch?: Transport;
    headers?: Record<string, string>;
    /** Reads the JSON of an answer, where that is not to be done in one step. */
    readJson?: (response: Response) => Promise<unknown>;
    signal?: AbortSignal;
    /** A failed call rejects instead of resolving with `error`. */
    throwOnError?: boolean;
  };

export type RequestRecord = RequestOptions & Partial<RequestParams> & { url: string };

/**
 * `response` is missing when the call failed before an answer came, as on a lost connection.
 */
export type CallResult<Data> = { data?: Data; error?: unknown; response?: Response };

type RequestInterceptor = (request: Request, record: RequestRecord) => Request | Promise<Request>;
type ResponseInterceptor = (response: Response, request: Request) => Response | Promise<Response>;
/**
 * The result is not awaited, so an error interceptor has to answer at once.
 */
type ErrorInterceptor = (error: unknown, response: Response | undefined) => unknown;

function createInterceptors<Interceptor>() {
  const installed: Interceptor[] = [];
  return { installed, use: (interceptor: Interceptor) => void installed.push(interceptor) };
}

/** Sends requests and reads their answers; knows nothing of what the endpoints mean. */
export type ClientCore = ReturnType<typeof createClientCore>;

export function createClientCore(clientOptions: RequestOptions) {
  const interceptors = {
    request: createInterceptors<RequestInterceptor>(),
    response: createInterceptors<ResponseInterceptor>(),
    error: createInterceptors<ErrorInterceptor>(),
  };

  // A call's settings replace those of the client one by one, but headers are merged, so a call
  // can add one without losing the credentials.
  const withClientOptions = (record: RequestRecord): RequestRecord => ({
    ...clientOptions,
    ...record,
    headers: { ...clientOptions.headers, ...record.headers },
  });

  const intercept = async (request: Request, record: RequestRecord) => {
    let prepared = request;
    for (const interceptor of interceptors.request.installed) prepared = await interceptor(prepared, record);
    return prepared;
  };

  const call = async (verb: Verb, partial: RequestRecord): Promise<CallResult<unknown>> => {
    const record = withClientOptions(partial);
    // Declared outside the `try` so that a failure can report the answer it came from.
    let response: Response | undefined;
    try {
      const request = await intercept(
        new Request(addressOf(record), { ...requestSettings(record), method: verb, body: serializeBody(record.body) }),
        record,
      );
      response = await (record.fetch ?? fetch)(request);
      for (const interceptor of interceptors.response.installed) response = await interceptor(response, request);
      // Read for refused calls too, since their body is what gets thrown.
      const body = await readBody(response, record.readJson);
      if (response.ok) return { data: body, response };
      throw body;
    } catch (failure) {
      // A call that does not throw gets the raw failure; the error interceptors run only for one
      // that throws.
      if (!record.throwOnError) return { error: failure, response };
      let error = failure;
      for (const interceptor of interceptors.error.installed) error = interceptor(error, response);
      throw error;
    }
  };

  const stream = (verb: Verb, partial: RequestRecord) => {
    const record = withClientOptions(partial);
    return Promise.resolve(
      openSseStream({
        ...requestSettings(record),
        ...sseSettings(record),
        url: addressOf(record),
        method: verb,
        serializedBody: serializeBody(record.body),
        fetch: record.fetch,
        // Building the request here lets streams pass the same interceptors as ordinary calls, and
        // so name their folder in the same way.
        onRequest: (url, settings) => intercept(new Request(url, settings), record),
      }),
    );
  };

  return {
    interceptors,
    get: (record: RequestRecord) => call('GET', record),
    post: (record: RequestRecord) => call('POST', record),
    put: (record: RequestRecord) => call('PUT', record),
    patch: (record: RequestRecord) => call('PATCH', record),
    delete: (record: RequestRecord) => call('DELETE', record),
    sse: {
      get: (record: RequestRecord) => stream('GET', record),
      post: (record: RequestRecord) => stream('POST', record),
    },
  };
}

/** What of a record is a setting of the platform's own request. */
function requestSettings(record: RequestRecord) {
  // These are dropped because they are not settings of a platform request; `body` goes too, as the
  // callers add its serialized form.
  const {
    url: _url,
    baseUrl: _baseUrl,
    path: _path,
    query: _query,
    body: _body,
    fetch: _fetch,
    readJson: _readJson,
    throwOnError: _throwOnError,
    ...settings
  } = record;
  return settings;
}

function sseSettings(record: RequestRecord): SseSettings {
  const { onSseError, onSseEvent, responseValidator, responseTransformer } = record;
  const { sseDefaultRetryDelay, sseMaxRetryAttempts, sseMaxRetryDelay, sseSleepFn } = record;
  return {
    onSseError,
    onSseEvent,
    responseValidator,
    responseTransformer,
    sseDefaultRetryDelay,
    sseMaxRetryAttempts,
    sseMaxRetryDelay,
    sseSleepFn,
  };
}

function addressOf({ baseUrl = '', url, path = {}, query = {} }: RequestRecord): string {
  // `a/b` for `{sessionID}` becomes `a%2Fb`, so its slash does not split the path. A missing or
  // null argument leaves the placeholder standing.
  const address = url.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    path[name] == null ? placeholder : encodeURIComponent(textOf(path[name])),
  );
  const search = new URLSearchParams();
  for (const [name, value] of Object.entries(query)) appendQuery(search, name, value);
  // A base address loses its trailing slashes, as the path brings its own, and an empty query
  // leaves no question mark.
  return baseUrl.replace(/\/+$/, '') + address + (search.size > 0 ? `?${search}` : '');
}

/** Lists repeat their name, records put their keys in brackets, and what is not set is left out. */
function appendQuery(search: URLSearchParams, name: string, value: unknown): void {
  // This also skips unset items within lists and records.
  if (value == null) return;
  if (Array.isArray(value)) {
    // `x: [1, 2]` gives `x=1&x=2`, and an empty list sends nothing.
    for (const item of value) appendQuery(search, name, item);
  } else if (typeof value === 'object') {
    // `y: { z: true }` gives `y[z]=true`; deeper records add further brackets.
    for (const [key, item] of Object.entries(value)) appendQuery(search, `${name}[${key}]`, item);
  } else {
    search.append(name, textOf(value));
  }
}

/**
 * Strings go out bare, as JSON would put quotes around them; `1` and `true` read the same either
 * way.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value));

function serializeBody(body: unknown): string | undefined {
  // Null is a body and is sent as `null`; only undefined sends none.
  return body === undefined ? undefined : JSON.stringify(body);
}

async function readBody(response: Response, readJson?: RequestOptions['readJson']): Promise<unknown> {
  // The ending also covers types such as `application/problem+json`.
  const isJson = mediaType(response).endsWith('json');
  if (isJson && readJson) return readJson(response);
  const text = await response.text();
  // An empty answer, such as a 204, must stop here, as `JSON.parse` throws on empty text.
  if (text === '') return undefined;
  return isJson ? JSON.parse(text) : text;
}

/** The media type of an answer, without its parameters. */
export function mediaType(response: Response): string {
  // A missing header gives an empty string, so such an answer is read as plain text;
  // `Text/HTML;charset=utf-8` gives `text/html`.
  return (response.headers.get('content-type') ?? '').split(';')[0]!.trim().toLowerCase();
}
