/*
 * Turns the answer to an HTTP request into a lazy sequence of parsed values and connects again
 * after failures. `readWithRetries` drives the attempts: `sendRequest` gets an answer,
 * `readEvents` cuts and decodes it, and an error from either comes back to the loop, which reports
 * it and pauses. One `StreamState` outlives the attempts, so that `readFrame` can leave behind the
 * event id and the delay that the next attempt uses. Nothing is sent until the consumer asks for
 * the first value.
 */
import { createSseFrameSplitter } from './frames';

export type SseEvent = { data: unknown; event: string | undefined; id: string | undefined; retry: number };

export type SseOptions = Omit<RequestInit, 'headers' | 'signal' | 'body'> & {
  url: string;
  /** Makes the request of each attempt; without it the request is built from the address and the settings. */
  onRequest?: (url: string, settings: RequestInit) => Request | Promise<Request>;
  onSseError?: (error: unknown) => void;
  /** Called for every frame, also for those without data. */
  onSseEvent?: (event: SseEvent) => void;
  responseValidator?: (value: unknown) => unknown;
  responseTransformer?: (value: unknown) => unknown;
  sseDefaultRetryDelay?: number;
  /** Counts every attempt since the stream began, successful ones included. */
  sseMaxRetryAttempts?: number;
  sseMaxRetryDelay?: number;
  sseSleepFn?: (milliseconds: number) => Promise<void>;
  signal?: AbortSignal;
  headers?: Headers | Record<string, string>;
  fetch?: (request: Request) => Promise<Response>;
  serializedBody?: string;
};

/**
 * Written by `readFrame`, also for frames without data. An id or a delay stays in force until a
 * later frame replaces it.
 */
type StreamState = { lastEventId: string | undefined; retryDelay: number };

const pause = (milliseconds: number) => new Promise<void>((resolve) => setTimeout(resolve, milliseconds));

/**
 * Reads server-sent events. The sequence never fails: it ends when the signal aborts, when the server ends its answer,
 * or when the last allowed attempt has failed. Errors go to `onSseError`.
 */
export function openSseStream<Value = unknown>(options: SseOptions): { stream: AsyncGenerator<Value, void, void> } {
  return { stream: readWithRetries(options) as AsyncGenerator<Value, void, void> };
}

async function* readWithRetries(options: SseOptions): AsyncGenerator<unknown, void, void> {
  const { sseDefaultRetryDelay = 3000, sseMaxRetryDelay = 30_000, sseMaxRetryAttempts, sseSleepFn = pause } = options;
  const signal = options.signal ?? new AbortController().signal;
  const state: StreamState = { lastEventId: undefined, retryDelay: sseDefaultRetryDelay };

  for (let attempt = 1; !signal.aborted; attempt++) {
    const headers = options.headers instanceof Headers ? options.headers : new Headers(options.headers);
    if (state.lastEventId !== undefined) headers.set('Last-Event-ID', state.lastEventId);
    try {
      const response = await sendRequest(options, headers, signal);
      yield* readEvents(response, options, signal, state);
      // The server ended its answer in order, which counts as done and not as a reason to connect
      // again.
      return;
    } catch (error) {
      options.onSseError?.(error);
      if (sseMaxRetryAttempts !== undefined && attempt >= sseMaxRetryAttempts) return;
      // With the defaults, attempts 1 to 5 give 3000, 6000, 12000, 24000 and 30000, the last cut
      // from 48000. A connection that worked does not reset `attempt`: a `retry: 50` received in
      // attempt 3 leads to a pause of 200.
      await sseSleepFn(Math.min(state.retryDelay * 2 ** (attempt - 1), sseMaxRetryDelay));
    }
  }
}

async function sendRequest(options: SseOptions, headers: Headers, signal: AbortSignal): Promise<Response> {
  // The stream's own options are taken out by name, so that `settings` keeps only what a request
  // understands. A new option must be added here too.
  const {
    url,
    onRequest = (address: string, settings: RequestInit) => new Request(address, settings),
    onSseError: _onSseError,
    onSseEvent: _onSseEvent,
    responseValidator: _responseValidator,
    responseTransformer: _responseTransformer,
    sseDefaultRetryDelay: _sseDefaultRetryDelay,
    sseMaxRetryAttempts: _sseMaxRetryAttempts,
    sseMaxRetryDelay: _sseMaxRetryDelay,
    sseSleepFn: _sseSleepFn,
    fetch: send = (request: Request) => fetch(request),
    serializedBody,
    ...settings
  } = options;
  // `settings` may replace `redirect` but not what comes after it: the headers carry the last
  // event id, and the signal ends the request.
  const request = await onRequest(url, { redirect: 'follow', ...settings, body: serializedBody, headers, signal });
  const response = await send(request);
  // `fetch` also resolves for a 401 or a 500; this error is what makes such an answer a failed
  // attempt.
  if (!response.ok) throw new Error(`SSE failed: ${response.status} ${response.statusText}`);
  return response;
}

async function* readEvents(response: Response, options: SseOptions, signal: AbortSignal, state: StreamState) {
  if (!response.body) throw new Error('No body in SSE response');
  const reader = response.body.getReader();
  const decoder = new TextDecoder();
  // The reading below ends either way.
  const cancel = () => void reader.cancel().catch(() => {});
  signal.addEventListener('abort', cancel);
  // A signal that aborted before the listener was added fires no event any more.
  if (signal.aborted) cancel();
  const splitter = createSseFrameSplitter();
  try {
    while (true) {
      const { done, value } = await reader.read();
      if (done) return;
      // With `stream: true` the decoder keeps the bytes of a character that the chunk cuts in two
      // until the rest arrives.
      for (const frame of splitFrames(splitter.push, decoder.decode(value, { stream: true }), cancel)) {
        const { event, data } = readFrame(frame, state);
        const eventValue = data === undefined ? undefined : await readValue(data, options);
        options.onSseEvent?.({ data: eventValue, event, id: state.lastEventId, retry: state.retryDelay });
        if (data !== undefined) yield eventValue;
      }
    }
  } finally {
    signal.removeEventListener('abort', cancel);
    // Whoever reads no further needs the connection no more.
    cancel();
  }
}

function splitFrames(push: (chunk: string) => string[], chunk: string, cancel: () => void): string[] {
  try {
    return push(chunk);
  } catch (error) {
    cancel();
    throw error;
  }
}

function readFrame(frame: string, state: StreamState): { event: string | undefined; data: string | undefined } {
  const dataLines: string[] = [];
  let event: string | undefined;
  for (const line of frame.split('\n')) {
    // A line that does not match, such as a comment, leaves `field` undefined and is skipped. All
    // white space after the colon goes, so `data:    2` yields `2`.
    const [start = '', field] = /^(data|event|id|retry):\s*/.exec(line) ?? [];
    const value = line.slice(start.length);
    if (field === 'data') dataLines.push(value);
    else if (field === 'event') event = value;
    else if (field === 'id') state.lastEventId = value;
    else if (field === 'retry') {
      const delay = Number.parseInt(value, 10);
      // A negative delay would make the next attempts follow each other without a pause.
      if (delay >= 0) state.retryDelay = delay;
    }
  }
  return { event, data: dataLines.length > 0 ? dataLines.join('\n') : undefined };
}

async function readValue(text: string, options: SseOptions): Promise<unknown> {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    return text;
  }
  // Outside the `try`, since a rejected value must fail the attempt and not pass as plain text.
  // What the validator returns is ignored; only its error counts. Text that is no JSON reaches
  // neither function.
  await options.responseValidator?.(value);
  return options.responseTransformer ? await options.responseTransformer(value) : value;
}
