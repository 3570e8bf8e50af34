import { createSseFrameSplitter, sendWithoutTimeout } from '@vorn/agent-client';
import { isRecord } from '../config/configFile';
import { ContextFullError, ModelCallError } from './model';
import type { ToolCall } from './model';

export type ModelEndpoint = {
  baseUrl: string;
  headers: Record<string, string>;
  modelID: string;
  outputLimit: number;
};

/** Posts a request to a model's endpoint and reads the events of its answer. One that ends before its end has broken off. */
export async function* streamEvents<Event>(
  { baseUrl, headers }: ModelEndpoint,
  path: string,
  body: () => unknown,
  signal: AbortSignal,
  isEnd: (event: Event) => boolean,
): AsyncGenerator<Event, void, void> {
  const url = baseUrl.replace(/\/+$/, '') + path;
  const response = await post(url, headers, body, signal);
  if (!response.ok || !response.body) throw await refusalOf(response, url);

  const splitter = createSseFrameSplitter();
  const decoder = new TextDecoder();
  let isWhole = false;
  function* eventsIn(text: string) {
    for (const data of splitter.push(text).map(dataOf)) {
      const event = data === '' || data === '[DONE]' ? undefined : readEvent<Event>(data, url);
      isWhole ||= data === '[DONE]' || (event !== undefined && isEnd(event));
      if (event !== undefined) yield event;
    }
  }
  for await (const chunk of untilBreak(response.body, url, signal)) {
    yield* eventsIn(decoder.decode(chunk as Uint8Array, { stream: true }));
  }
  // Some endpoints leave out the blank line after the last event.
  yield* eventsIn('\n\n');
  if (!isWhole) throw isWebPage(response) ? webPageAt(url) : brokeOff(url);
}

function readEvent<Event>(data: string, url: string): Event {
  try {
    return JSON.parse(data) as Event;
  } catch {
    throw new ModelCallError({ message: `The answer of ${url} could not be read.`, metadata: { url } });
  }
}

const brokeOff = (url: string) =>
  new ModelCallError({ message: `The connection to ${url} broke off.`, metadata: { url } });

/** A website may stand at a wrong address, or the sign-in of a network before every address. */
const isWebPage = ({ headers }: Response) => headers.get('content-type')?.startsWith('text/html') ?? false;

const webPageAt = (url: string) =>
  new ModelCallError({
    message: `${url} answered with a web page in place of a model.${versionHint(url)}`,
    metadata: { url },
  });

/** People leave out the end of the address, and would otherwise only read what they find there. */
const versionHint = (url: string) => (/\/v\d/.test(new URL(url).pathname) ? '' : ' Many base URLs end in /v1.');

/** A connection that breaks off in the middle of an answer fails with words that people understand. */
async function* untilBreak(body: AsyncIterable<unknown>, url: string, signal: AbortSignal) {
  try {
    yield* body;
  } catch (error) {
    if (signal.aborted) throw error;
    throw brokeOff(url);
  }
}

const dataOf = (frame: string) =>
  frame
    .split('\n')
    .filter((line) => line.startsWith('data:'))
    .map((line) => line.slice('data:'.length).trim())
    .join('\n');

async function post(url: string, headers: Record<string, string>, body: () => unknown, signal: AbortSignal) {
  try {
    const sent = { 'content-type': 'application/json', accept: 'text/event-stream', ...headers };
    return await sendWithoutTimeout(
      new Request(url, { method: 'POST', headers: sent, body: JSON.stringify(body()), signal }),
    );
  } catch (error) {
    if (signal.aborted) throw error;
    throw unreachable(url, error);
  }
}

const CONNECTION_PROBLEMS: Readonly<Record<string, string>> = {
  ECONNREFUSED: 'nothing answers there.',
  ENOTFOUND: 'there is no such host.',
  EAI_AGAIN: 'the host could not be looked up.',
};

export function unreachable(url: string, error: unknown): ModelCallError {
  const { cause, name } = error as Error;
  const { code = '', message = '' } = (cause ?? {}) as Partial<NodeJS.ErrnoException>;
  const reason = name === 'TimeoutError' ? 'it did not answer in time.' : message || code || String(error);
  const problem = CONNECTION_PROBLEMS[code] ?? reason;
  return new ModelCallError({ message: `Could not reach ${url}: ${problem}`, metadata: { url } });
}

/** How the formats say that a conversation is too long. */
const TOO_LONG = /exceed_context_size|context_length_exceeded|prompt is too long/i;

export async function refusalOf(response: Response, url: string): Promise<ModelCallError> {
  const responseBody = await response.text().catch(() => '');
  const { status, statusText } = response;
  const said = messageIn(responseBody) ?? `${status} ${statusText}`.trim();
  const hint = status === 404 && versionHint(url);
  const message = hint ? `${url} answered: ${said}.${hint}` : said;
  const seconds = Number(response.headers.get('retry-after') ?? Number.NaN);
  const retry = Number.isNaN(seconds) ? {} : { after: seconds * 1000 };
  // Some endpoints know that no second try can help.
  const isBusy = (status === 429 || status >= 500) && response.headers.get('x-should-retry') !== 'false';
  const data = { message, statusCode: status, responseBody, metadata: { url } };
  return TOO_LONG.test(responseBody)
    ? new ContextFullError(data)
    : new ModelCallError(data, isBusy ? retry : undefined);
}

function messageIn(body: string): string | undefined {
  try {
    const { error, message } = JSON.parse(body) as { error?: string | { message?: string }; message?: string };
    return (typeof error === 'string' ? error : error?.message) ?? message;
  } catch {
    return undefined;
  }
}

/** The arguments of a tool call. What is no record is kept as the model wrote it: the call fails with it. */
export function parseArguments(text: string, isCutOff = false): Pick<ToolCall, 'input' | 'unreadable'> {
  // Models leave out the arguments of a tool that needs none.
  if (text.trim() === '' && !isCutOff) return { input: {} };
  try {
    const value: unknown = JSON.parse(text);
    if (isRecord(value)) return { input: value };
  } catch {
    // Told below.
  }
  return { input: {}, unreadable: text };
}
