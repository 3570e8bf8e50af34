/*
 * Runs the server on a real loopback port and asks it through Node's own client, which can send
 * headers that a browser would not. One port and one server are shared by all tests, and each test
 * that needs its own handler adds a host by another name. The order at the top matters: a socket
 * connects while only the port is open, and the server takes over afterwards.
 */
import { once } from 'node:events';
import { request } from 'node:http';
import { connect } from 'node:net';
import { text } from 'node:stream/consumers';
import { setImmediate } from 'node:timers/promises';
import { afterEach, expect, test } from 'vitest';
import { LoopbackPort } from './LoopbackPort';
import { LoopbackServer, SECRET_COOKIE } from './LoopbackServer';

const errors: unknown[] = [];
const loopback = await LoopbackPort.open();
const port = loopback.number;
/** The browser asks for its first page while the program still loads. */
const early = connect(port, '127.0.0.1');
// `connection: close` makes the server end the socket after its answer; otherwise reading it to
// the end would wait for the keep-alive timeout.
early.write('GET /static/early HTTP/1.1\r\nhost: app.localhost\r\nconnection: close\r\n\r\n');
await once(early, 'connect');
// One more turn of the event loop, so that the listener can take the connection in before the
// server does.
await setImmediate();
const server = new LoopbackServer(loopback, 'app.localhost');
server.onError = (message) => errors.push(message);
// Empties the shared list in place, so that a reported failure does not show up in the next test.
afterEach(() => errors.splice(0));

/** Any program of this computer can send any headers and any path, also ones that no browser would. */
async function ask(path: string, { secret = '', host = 'app.localhost', body = '' } = {}) {
  // The other cookie comes first, so the server has to find its own among several.
  const cookie = `other=1; ${SECRET_COOKIE}=${secret}`;
  const sent = request({ port, path, method: body ? 'POST' : 'GET', headers: { host, cookie } });
  sent.end(body);
  const response = await new Promise<import('node:http').IncomingMessage>((resolve, reject) =>
    sent.on('response', resolve).on('error', reject),
  );
  return { status: response.statusCode, headers: response.headers, text: await text(response) };
}

// Answers with the path it was given, which shows what the handler really sees.
server.serve('app.localhost', (request) => new Response(new URL(request.url).pathname), {
  isOpen: (request) => new URL(request.url).pathname.startsWith('/static/'),
});

server.onUpgrade((_request, _url, socket) => {
  socket.end('HTTP/1.1 101 Switching Protocols\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n');
});

test('who came before the server is answered', async () => {
  expect(await text(early)).toMatch(/^HTTP\/1.1 200 [^]*\/static\/early/);
});

// A host is looked up before the secret is checked, so an unknown name gives 404 and not 403. The
// secret has 43 characters; 43 times `é` is as long in latin1 but would be 86 bytes in UTF-8, and
// comparing buffers of unequal length throws. `%2F` is not decoded, so that path still starts with
// `/static/`, while `//static/x` does not.
test.each([
  ['without the secret', '/private', {}, 403, ''],
  ['with a guessed secret', '/private', { secret: 'x'.repeat(server.secret.length) }, 403, ''],
  ['with a guess in other letters', '/private', { secret: 'é'.repeat(server.secret.length) }, 403, ''],
  ['with the secret', '/private', { secret: server.secret }, 200, '/private'],
  ['for what is open to all', '/static/a.js', {}, 200, '/static/a.js'],
  ['with a path that leaves its folder', '/static/..%2F..%2Fetc/passwd', {}, 200, '/static/..%2F..%2Fetc/passwd'],
  ['with a path that looks like another host', '//static/x', {}, 403, ''],
  ['for a host that nobody serves', '/static/a.js', { host: 'other.localhost' }, 404, ''],
  ['for the host with a port', '/static/a.js', { host: `app.localhost:${port}` }, 404, ''],
  ['for the number of the computer', '/static/a.js', { host: `127.0.0.1:${port}` }, 404, ''],
])('a request %s', async (_name, path, options, status, body) => {
  expect(await ask(path, options)).toMatchObject({ status, text: body });
});

test.each([
  ['the own pages', 'http://app.localhost', server.secret, 101],
  ['the own pages without the secret', 'http://app.localhost', '', 403],
  ['a frame of another host, even with the secret', 'http://terminal.localhost', server.secret, 403],
])('a socket of %s', async (_name, origin, secret, status) => {
  const headers = { host: 'app.localhost', origin, cookie: `${SECRET_COOKIE}=${secret}` };
  const sent = request({ port, headers: { ...headers, connection: 'Upgrade', upgrade: 'websocket' } });
  sent.end();
  // An accepted socket arrives as `upgrade`, a refused one as an ordinary `response`.
  const answer = await new Promise<import('node:http').IncomingMessage>((resolve, reject) =>
    sent.on('upgrade', resolve).on('response', resolve).on('error', reject),
  );
  expect(answer.statusCode).toBe(status);
});

test('bodies stream both ways, and the handler does not see the secret', async () => {
  server.serve('echo.localhost', (request) => {
    // A missing header reads as null, which `String` turns into the text `null` expected below.
    const headers = { 'x-cookie': String(request.headers.get('cookie')) };
    return new Response(request.body, { status: 201, headers });
  });
  const answer = await ask('/', { host: 'echo.localhost', secret: server.secret, body: 'a'.repeat(300_000) });
  expect(answer).toMatchObject({ status: 201, headers: { 'x-cookie': 'null' } });
  expect(answer.text).toHaveLength(300_000);
});

test('a handler that fails costs one request and is reported', async () => {
  server.serve('broken.localhost', () => {
    throw new Error('broken');
  });
  expect(await ask('/page', { host: 'broken.localhost', secret: server.secret })).toMatchObject({ status: 500 });
  // The message joins the `Host` header and the path: `broken.localhost` and `/page`.
  expect(errors).toEqual(['A request for broken.localhost/page failed.']);
});

test('a page that stops listening ends the stream that it got', async () => {
  const cancelled = new Promise<void>((resolve) => {
    server.serve('stream.localhost', (request) => {
      request.signal.addEventListener('abort', () => resolve());
      // One byte and no end: only the client can finish this exchange.
      return new Response(new ReadableStream({ start: (controller) => controller.enqueue(new Uint8Array([1])) }));
    });
  });
  const headers = { host: 'stream.localhost', cookie: `${SECRET_COOKIE}=${server.secret}` };
  // Leaves once the first byte has come, when the headers are already sent and the answer is still
  // running.
  const sent = request({ port, headers }, (response) => response.once('data', () => sent.destroy()));
  sent.end();
  await cancelled;
  expect(errors).toEqual([]);
});
