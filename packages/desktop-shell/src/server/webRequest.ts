/*
 * Translates between Node's HTTP messages and the web's `Request` and `Response`, streaming bodies
 * in both directions.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';

/** The request that Node.js received, as a web request for `url`. Its signal fires when the page gives up. */
export function toWebRequest(message: IncomingMessage, response: ServerResponse, url: string): Request {
  const abort = new AbortController();
  // `close` also follows a complete answer, so only an unfinished one aborts.
  response.on('close', () => {
    if (!response.writableFinished) abort.abort();
  });
  const headers = new Headers();
  for (const [name, value] of Object.entries(message.headers)) {
    // The secret is nobody's business but the server's.
    if (name === 'cookie' || value === undefined) continue;
    // Node gives some repeated headers as an array; each value is appended by itself.
    for (const part of [value].flat()) headers.append(name, part);
  }
  // The `Request` constructor throws when GET or HEAD has a body.
  const hasBody = message.method !== 'GET' && message.method !== 'HEAD';
  return new Request(url, {
    method: message.method,
    headers,
    signal: abort.signal,
    ...(hasBody && { body: Readable.toWeb(message) as RequestInit['body'], duplex: 'half' as const }),
  });
}

export async function sendWebResponse(answer: Response, method: string | undefined, response: ServerResponse) {
  // Names and values in turn, as `writeHead` takes them, so several `set-cookie` headers stay
  // apart.
  const headers = [...answer.headers].flat();
  response.writeHead(answer.status, answer.statusText, headers);
  if (!answer.body || method === 'HEAD') {
    response.end();
    // Tells the source of an unsent body to stop.
    await answer.body?.cancel();
    return;
  }
  await pipeline(Readable.fromWeb(answer.body as ReadableStream), response);
}
