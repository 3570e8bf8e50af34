/*
 * Checks what a client puts on the wire and what it makes of the answers, without a server. A
 * recording transport keeps the line, headers and body of each request and gives back a prepared
 * answer. A table of calls covers where arguments and the folder travel; single tests cover
 * refusals, web pages and event streams. The last test looks at the endpoint table alone and sends
 * nothing.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createAgentClient } from './AgentClient';
import type { AgentClient, AgentClientOptions } from './AgentClient';
import { listEndpoints } from './endpoints';
import { AgentCallError } from './errors';

/**
 * In `line` the path stays percent-encoded while the query is decoded, so an expected line shows
 * `a%2Fb` in the path but `/data/a b` in the query.
 */
type Sent = { line: string; headers: Record<string, string>; body: unknown };

/** A client whose requests are kept, each answered by the given response. */
function recordingClient(options: Omit<AgentClientOptions, 'throwOnError'> = {}, answer = () => Response.json({})) {
  const sent: Sent[] = [];
  const client = createAgentClient({
    baseUrl: 'http://127.0.0.1:4096',
    ...options,
    // Standing after the spread options, this transport replaces the client's default one, and it
    // sees requests after the request interceptors have run.
    fetch: async (request) => {
      const { pathname, searchParams } = new URL(request.url);
      const query = [...searchParams].map(([name, value]) => `${name}=${value}`).join('&');
      const text = await request.text();
      // An empty text is kept as undefined, which tells a request without a body from one that
      // sends `{}`.
      sent.push({
        line: `${request.method} ${pathname}${query && `?${query}`}`,
        headers: Object.fromEntries(request.headers),
        body: text === '' ? undefined : JSON.parse(text),
      });
      // A response body can be read only once, so each request gets an answer of its own.
      return answer();
    },
  });
  return { client, sent };
}

afterEach(() => vi.unstubAllGlobals());

const folder = '/data/a b';

test.each<[string, (client: AgentClient<false>) => Promise<unknown>, string, unknown?]>([
  [
    'reading names the folder in the query',
    (c) => c.session.get({ sessionID: 's' }),
    `GET /session/s?directory=${folder}`,
  ],
  ['a folder of the call stays', (c) => c.session.status({ directory: '/x' }), 'GET /session/status?directory=/x'],
  ['writing keeps the folder in a header', (c) => c.session.create({ title: 'A' }), 'POST /session', { title: 'A' }],
  ['a call without fields has no body', (c) => c.session.create(), 'POST /session'],
  [
    'one name can travel in path and body',
    (c) => c.agentBuilder.save({ path_id: 'x', body_id: 'y', id: 'dropped' }),
    'PUT /agent-builder/x',
    { id: 'y' },
  ],
  [
    'one argument can be the whole body',
    (c) => c.global.config.update({ config: { model: null as never }, directory: '/x' }),
    'PATCH /global/config?directory=/x',
    { model: null },
  ],
  [
    'an imported session has a folder of its own',
    (c) => c.vorncode.sessionImport.session({ query_directory: '/q', body_directory: '/b', directory: '/dropped' }),
    'POST /vorncode/session-import/session?directory=/q',
    { directory: '/b' },
  ],
  [
    'ids are encoded in paths, lists and records spread out in queries',
    (c) => c.session.get({ sessionID: 'a/b' }, { query: { x: [1, 2], y: { z: true }, none: undefined } } as object),
    `GET /session/a%2Fb?x=1&x=2&y[z]=true&directory=${folder}`,
  ],
])('%s', async (_name, call, line, body) => {
  const { client, sent } = recordingClient({ directory: folder });
  await call(client);
  // A row without a fourth entry expects an undefined body. For GET the folder header must be
  // gone, since it moved into the query; other verbs keep it, percent-encoded.
  expect(sent[0]).toMatchObject({ line, body });
  expect(sent[0]?.headers['x-vorn-directory']).toBe(line.startsWith('GET') ? undefined : '%2Fdata%2Fa%20b');
});

test('addresses below /api/ carry folder and workspace twice', async () => {
  const { client, sent } = recordingClient({ directory: folder, experimental_workspaceID: 'w 1' });
  // `url` among the options wins over the endpoint's path because it is spread later; the cast is
  // needed because the option type does not list it.
  await client.session.status({}, { url: '/api/x' } as object);
  expect(sent[0]?.line).toBe(
    `GET /api/x?directory=${folder}&location[directory]=${folder}&workspace=w 1&location[workspace]=w 1`,
  );
  expect(sent[0]?.headers).not.toHaveProperty('x-vorn-workspace');
});

test('a refused call rejects with the words and the status of the server, or resolves with its answer', async () => {
  const refuse = () => Response.json({ name: 'NotFound', data: { message: 'No such chat' } }, { status: 404 });
  const { client } = recordingClient({}, refuse);
  // The option of the call overrides a client made without `throwOnError`. Catching the error
  // turns it into a value; a call that resolved would fail the instance check.
  const rejected = await client.session.get({ sessionID: 's' }, { throwOnError: true }).catch((error) => error);
  expect(rejected).toBeInstanceOf(AgentCallError);
  expect(rejected).toMatchObject({ message: 'No such chat', cause: { status: 404 } });

  const throwing = createAgentClient({ baseUrl: 'http://127.0.0.1', fetch: async () => refuse(), throwOnError: true });
  await expect(throwing.session.get({ sessionID: 's' })).rejects.toThrow('No such chat');

  // Without the option the same client resolves with the parsed body as `error`, not wrapped in an
  // `AgentCallError`.
  const resolved = await client.session.get({ sessionID: 's' });
  expect(resolved).toMatchObject({ error: { data: { message: 'No such chat' } }, response: { status: 404 } });
  expect(resolved.data).toBeUndefined();
});

test.each(['text/html', 'text/html; charset=utf-8', 'Text/HTML;charset=utf-8'])(
  'a web page (%s) is no answer',
  async (type) => {
    // The status is 200 here, so the content type alone must cause the refusal.
    const page = () => new Response('<p>Hello</p>', { headers: { 'content-type': type } });
    const { client } = recordingClient({}, page);
    await expect(client.session.status({}, { throwOnError: true })).rejects.toThrow(
      'Request is not supported by this version of VazuReza Server (Server responded with text/html)',
    );
  },
);

test('an event stream sends credentials and folder like every other request', async () => {
  const events = () => new Response('data: {"payload":{"type":"server.connected"}}\n\n');
  const { client, sent } = recordingClient({ directory: folder, headers: { Authorization: 'Basic x' } }, events);
  const { stream } = await client.global.event({ headers: { 'x-vorn-sse-skip-fork-sync': '1' } });
  expect((await stream.next()).value).toEqual({ payload: { type: 'server.connected' } });
  expect(sent[0]).toMatchObject({
    line: `GET /global/event?directory=${folder}`,
    headers: { authorization: 'Basic x', 'x-vorn-sse-skip-fork-sync': '1' },
  });
});

test('no two endpoints share a verb and a path', () => {
  const lines = listEndpoints().map(([, { verb, path }]) => `${verb} ${path}`);
  // Keeps each repeat after the first occurrence, so a failure prints the clashing lines.
  expect(lines.filter((line, index) => lines.indexOf(line) !== index)).toEqual([]);
});
