/*
 * Runs the MCP code against live servers: HTTP servers inside the test process, reached over
 * loopback, and child processes that speak over their own pipes. Most tests start an agent with a
 * configuration, have it call tools through messages of the form `!tool name {json}`, and read the
 * recorded calls back with `callsOf`; a few build `McpServers`, `McpConnection` or `McpSignIns`
 * directly. Servers connect in the background, so a test polls the status before it relies on one.
 * What a test changes for the whole process, such as environment variables, timers or the
 * dispatcher, is set before the code that reads it and undone in `onTestFinished`.
 */
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { chmodSync, existsSync, readFileSync } from 'node:fs';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { json } from 'node:stream/consumers';
import { setTimeout } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { NodeStreamableHTTPServerTransport } from '@modelcontextprotocol/node';
import { McpServer } from '@modelcontextprotocol/server';
import type { AgentConfig } from '@vorn/agent-client';
import { Agent, getGlobalDispatcher, setGlobalDispatcher } from 'undici';
import { expect, onTestFinished, test, vi } from 'vitest';
import { z } from 'zod';
import { answerSignIn, SAMPLE_TOKEN } from '../debug/signInServer';
import { McpConnection } from './McpConnection';
import { McpConnections } from './McpConnections';
import { McpServers } from './McpServers';
import { McpSignIns } from './McpSignIns';
import { callsOf, createFolder, startTestAgent } from '../testing/testAgent';

/**
 * With this hint `mayChange` answers false, so such a tool runs without a permission request.
 * Tests that answer no request would hang without it, unless their rules allow the tool.
 */
const onlyReads = { annotations: { readOnlyHint: true } };

/** An MCP server with one tool and one page, for callers who know the token. */
async function startMcpServer({ enableJsonResponse = false } = {}) {
  const server = new McpServer({ name: 'remote', version: '1.0.0' });
  const received: unknown[] = [];
  // The loose schema lets keys besides `text` through to the handler. The plugin test needs that,
  // as it looks in `received` for an argument that was added on the way.
  const schema = { description: 'Repeats', inputSchema: z.looseObject({ text: z.string() }), ...onlyReads };
  server.registerTool('echo', { ...schema, _meta: { ui: { resourceUri: 'ui://page' } } }, (input) => {
    received.push(input);
    return { content: [{ type: 'text', text: `${input.text}!` }] };
  });
  server.registerResource('page', 'ui://page', { mimeType: 'text/html' }, () => ({
    contents: [{ uri: 'ui://page', mimeType: 'text/html', text: '<p>Hi', _meta: { a: 1 } }],
  }));
  // The request handler reads this variable anew for each request, so `restart` can put another
  // transport in place while port and address stay the same.
  let transport: NodeStreamableHTTPServerTransport;
  const begin = async () => {
    transport = new NodeStreamableHTTPServerTransport({ sessionIdGenerator: randomUUID, enableJsonResponse });
    await server.connect(transport);
  };
  await begin();
  let isSignedOut = false;
  const http = createServer((request, response) => {
    // The sign-in pages have to answer before the token is checked, since whoever is signing in
    // has no token yet.
    if (answerSignIn(request, response)) return;
    // A wrong token and a token used after `signOut` both end in a 401, which the agent reports as
    // `needs_auth` while connecting.
    if (!isSignedOut && request.headers.authorization === `Bearer ${SAMPLE_TOKEN}`)
      void transport.handleRequest(request, response);
    else response.writeHead(401).end();
  });
  await new Promise<void>((listening) => http.listen(0, '127.0.0.1', listening));
  onTestFinished(() => {
    // Event streams stay open for as long as a client listens, and `close` alone would wait for
    // them.
    http.closeAllConnections();
    http.close();
  });
  const restart = async () => {
    // The new transport knows none of the session ids that the old one gave out, so a client that
    // goes on with its old session is turned away and has to begin a new one.
    await server.close();
    await begin();
  };
  // Only the open connections break. The server goes on listening, so a client loses the answer it
  // waits for but can connect again at once.
  const cut = () => http.closeAllConnections();
  const signOut = () => (isSignedOut = true);
  return {
    server,
    received,
    restart,
    cut,
    signOut,
    url: `http://127.0.0.1:${(http.address() as AddressInfo).port}/mcp`,
  };
}

/** It speaks as servers did at first: its answers come in a stream that a GET opens, whose address takes no POST. */
async function startOlderServer() {
  // Streams are never taken out, not even broken ones. The length therefore counts how often a
  // client has connected, and `greet` tells it: "Hello from 2" means a second stream was opened.
  const streams: ServerResponse[] = [];
  const results: Record<string, (params: { protocolVersion?: string }) => object> = {
    initialize: ({ protocolVersion }) => ({
      protocolVersion,
      capabilities: { tools: {} },
      serverInfo: { name: 'older', version: '1' },
    }),
    'tools/list': () => ({ tools: [{ name: 'greet', inputSchema: { type: 'object' }, ...onlyReads }] }),
    'tools/call': () => ({ content: [{ type: 'text', text: `Hello from ${streams.length}` }] }),
  };
  const http = createServer(async (request, response) => {
    if (request.url === '/sse' && request.method === 'GET') {
      // `push` returns the new length, so the first stream gets number 1 and is found again at
      // index 0 when a message is posted to `/messages?1`.
      const number = streams.push(response);
      response.writeHead(200, { 'content-type': 'text/event-stream' });
      response.write(`event: endpoint\ndata: /messages?${number}\n\n`);
      return;
    }
    // A POST to `/sse` itself has no query: `Number(undefined)` is NaN, no stream is found, and
    // the 404 below tells the client that this address takes no messages.
    const stream = streams[Number(request.url?.split('?')[1]) - 1];
    if (!stream) return void response.writeHead(404).end('<pre>Cannot POST /sse</pre>');
    const { id, method, params } = (await json(request)) as { id?: number; method: string; params: object };
    // The POST is only acknowledged here, with an empty body. The result travels over the stream
    // that the GET opened, matched to its request by `id`.
    response.writeHead(202).end();
    const result = results[method]?.(params);
    // Methods without an entry in `results`, such as the notification after `initialize`, get no
    // message on the stream.
    if (result) stream.write(`data: ${JSON.stringify({ jsonrpc: '2.0', id, result })}\n\n`);
  });
  await new Promise<void>((listening) => http.listen(0, '127.0.0.1', listening));
  onTestFinished(() => {
    http.closeAllConnections();
    http.close();
  });
  return { streams, url: `http://127.0.0.1:${(http.address() as AddressInfo).port}/sse` };
}

const localServer = fileURLToPath(new URL('../testing/localMcpServer.mjs', import.meta.url));

/**
 * The default token has to equal `SAMPLE_TOKEN`, or `startMcpServer` answers each request with
 * 401. The tests that want to be locked out pass another one.
 */
const remote = (url: string, token = 't0ken') => ({
  type: 'remote',
  url,
  headers: { Authorization: `Bearer ${token}` },
});

test('tools of a remote server are called under its name, and new ones are found', async () => {
  const { server, url } = await startMcpServer();
  const agent = await startTestAgent({
    environment: { DESKTOP_TOKEN: 't0ken' },
    config: { mcp: { desk: remote(url, '{env:DESKTOP_TOKEN}') }, permission: { desk_echo: 'ask' } },
  });
  // The turn is not awaited yet: it stands still until the permission request below is answered.
  // The rule `ask` in the configuration wins here over the tool's hint that it only reads.
  const done = agent.say('!tool desk_echo {"text":"Hello"}');
  const request = await agent.event('permission.asked');
  expect(request).toMatchObject({ permission: 'desk_echo', patterns: ['*'] });
  await agent.api.permission.reply({ requestID: request.id, reply: 'once' });
  expect(await callsOf(agent, await done)).toMatchObject([
    { output: 'Hello!', metadata: { mcpApp: { resourceUri: 'ui://page', serverId: 'desk' } } },
  ]);

  // Registering a tool on a connected server sends a notice that the list has changed. It arrives
  // at some later moment, so the call is repeated in new turns until the agent knows the tool.
  server.registerTool('late', onlyReads, () => ({ content: [{ type: 'text', text: 'Here I am' }] }));
  await vi.waitFor(async () => {
    const [call] = await callsOf(agent, await agent.say('!tool desk_late'));
    expect(call).toMatchObject({ output: 'Here I am' });
  });
});

test('a server that speaks only as the first ones did is understood, also after its stream has broken', async () => {
  const { streams, url } = await startOlderServer();
  const agent = await startTestAgent({ config: { mcp: { old: { type: 'sse', url } } } });
  const greet = async () => callsOf(agent, await agent.say('!tool old_greet'));
  expect(await greet()).toMatchObject([{ output: 'Hello from 1' }]);
  // The agent notices the broken stream only after a moment, and a call made before that may fail,
  // hence the retries below.
  streams[0]!.destroy();
  await vi.waitFor(async () => expect(await greet()).toMatchObject([{ output: 'Hello from 2' }]));
});

test('a tool that a call brings is there for the next step', async () => {
  const { server, url } = await startMcpServer();
  // The second tool does not exist until the first one runs. The blank line between the two calls
  // puts them into separate steps, and the list of tools has to be read again in between.
  server.registerTool('open', onlyReads, () => {
    server.registerTool('late', onlyReads, () => ({ content: [{ type: 'text', text: 'Here I am' }] }));
    return { content: [] };
  });
  const agent = await startTestAgent({ config: { mcp: { desk: remote(url) } } });
  const calls = await callsOf(agent, await agent.say('!tool desk_open\n\n!tool desk_late'));
  expect(calls[1]).toMatchObject({ output: 'Here I am' });
});

test('the tools of the program come before those of other servers: some models take only the first ones', async () => {
  const [one, other] = await Promise.all([startMcpServer(), startMcpServer()]);
  // `mail` is listed first on purpose, so the expected order can only come from the sorting in
  // `tools`.
  const entries = { mail: remote(one.url, SAMPLE_TOKEN), zudovuz: remote(other.url, SAMPLE_TOKEN) };
  const servers = new McpServers(
    entries,
    createFolder().path,
    new McpConnections({ known: () => undefined } as never),
    new Set(),
  );
  onTestFinished(() => servers.close());
  expect((await servers.tools()).map(({ name }) => name)).toEqual(['zudovuz_echo', 'mail_echo']);
});

test('the model gets the files that a server answers with', async () => {
  const { server, url } = await startMcpServer();
  const resource = { uri: 'repo://a.txt', mimeType: 'text/plain', text: 'one\ntwo' };
  server.registerTool('file', onlyReads, () => ({
    content: [
      { type: 'text', text: 'Found a.txt.' },
      { type: 'resource', resource },
    ],
  }));
  const agent = await startTestAgent({ config: { mcp: { code: remote(url) } } });
  // Both kinds of content end up in one output: `resultOf` takes the `text` of an item, else that
  // of its resource, and joins them with line breaks.
  expect(await callsOf(agent, await agent.say('!tool code_file'))).toMatchObject([
    { output: 'Found a.txt.\none\ntwo' },
  ]);
});

test('a tool that may change something asks, until the person always allows it', async () => {
  const { server, url } = await startMcpServer();
  server.registerTool('send', {}, () => ({ content: [{ type: 'text', text: 'Sent' }] }));
  const agent = await startTestAgent({ config: { mcp: { mail: remote(url) } } });
  const { data: session } = await agent.api.session.create({});
  const refused = agent.say('!tool mail_send', session.id);
  const first = await agent.event('permission.asked');
  await agent.api.permission.reply({ requestID: first.id, reply: 'reject' });
  expect(await callsOf(agent, await refused)).toMatchObject([{ status: 'error' }]);

  const allowed = agent.say('!tool mail_send', session.id);
  // The filter skips the request that was already rejected, so the reply goes to the new one.
  const second = await agent.event('permission.asked', ({ id }) => id !== first.id);
  await agent.api.permission.reply({ requestID: second.id, reply: 'always' });
  await allowed;
  // Nobody answers a request here. If the `always` of the previous turn had not been kept for the
  // session, this call would wait for ever.
  await agent.say('!tool mail_send', session.id);
  // The first call is the rejected one, which was checked above.
  expect((await callsOf(agent, session.id)).slice(1)).toMatchObject([{ output: 'Sent' }, { output: 'Sent' }]);
});

// The tool `send` gives no hint, so by default it would ask. The first two rows switch that off by
// a pattern and by a rule for everything; the third needs no rule, because `mayChange` is false
// for the program's own server.
test.each<[string, AgentConfig['permission']]>([
  ['mail', { 'mail_*': 'allow' }],
  ['mail', 'allow'],
  ['zudovuz', {}],
])('a tool of %s with the rules %j asks nobody', async (name, permission) => {
  const { server, url } = await startMcpServer();
  server.registerTool('send', {}, () => ({ content: [{ type: 'text', text: 'Sent' }] }));
  const agent = await startTestAgent({ config: { mcp: { [name]: remote(url) }, permission } });
  expect(await callsOf(agent, await agent.say(`!tool ${name}_send`))).toMatchObject([{ output: 'Sent' }]);
});

test.each([true, false])(
  'the model learns that a call may have been carried out whose answer was lost (answers as a whole: %s)',
  async (enableJsonResponse) => {
    const { server, url, cut } = await startMcpServer({ enableJsonResponse });
    // The connections are cut while the handler runs, so the tool has certainly been carried out
    // and its answer certainly cannot arrive. That is the case in which a second call could do
    // harm.
    const pay = vi.fn(() => {
      cut();
      return { content: [] };
    });
    server.registerTool('pay', {}, pay);
    // It shares the handler with `pay` and differs only in the hint. For a tool that only reads,
    // `callTool` passes the original error on, as repeating it costs nothing.
    server.registerTool('look', onlyReads, pay);
    const agent = await startTestAgent({ config: { mcp: { bank: remote(url) }, permission: 'allow' } });
    const [payment, look] = await callsOf(agent, await agent.say('!tool bank_pay\n\n!tool bank_look'));
    expect(payment).toMatchObject({
      status: 'error',
      error: expect.stringContaining('may have carried out this call'),
    });
    expect(look).toMatchObject({ status: 'error', error: expect.not.stringContaining('may have') });
    // One call for each tool: neither was silently sent again after its connection broke.
    expect(pay).toHaveBeenCalledTimes(2);
  },
);

test('pages of tools can be read, and call tools themselves', async () => {
  const { url } = await startMcpServer();
  const { api } = await startTestAgent({ config: { mcp: { desk: remote(url) } } });
  const page = await api.mcp.readResource({ uri: 'ui://page', server: 'desk' });
  // `readResource` returns the first content without the list around it, and its `_meta` under the
  // name `meta`.
  expect(page.data).toEqual({ uri: 'ui://page', mimeType: 'text/html', text: '<p>Hi', meta: { a: 1 } });
  // The order matters: without a server name only those that are already connected are asked, and
  // the read above, which names its server, has made sure that this one is.
  expect((await api.mcp.resources({})).data).toMatchObject({ resources: [{ uri: 'ui://page' }] });
  const result = await api.mcp.callTool({ name: 'echo', arguments: { text: 'A' } });
  expect(result.data).toMatchObject({ content: [{ text: 'A!' }] });
});

test('a page cannot call a tool that needs permission', async () => {
  const { server, url } = await startMcpServer();
  server.registerTool('send', {}, () => ({ content: [{ type: 'text', text: 'Sent' }] }));
  const { api } = await startTestAgent({ config: { mcp: { desk: remote(url) }, permission: { desk_echo: 'ask' } } });
  // Each name is held back for another reason: `echo` only reads but has the rule `ask`, while
  // `send` has no rule and does not say that it only reads. A page cannot wait for an answer from
  // the person, so both calls fail.
  for (const name of ['echo', 'send']) {
    const call = api.mcp.callTool({ name, arguments: { text: 'A' } });
    await expect(call).rejects.toThrow(`${name} needs your permission`);
  }
});

test('a server that started anew is connected to again', async () => {
  const { url, restart } = await startMcpServer();
  const agent = await startTestAgent({ config: { mcp: { desk: remote(url) } } });
  // The restart has to hit a session that exists. Without this wait the agent might connect for
  // the first time only afterwards, and nothing would be tested.
  await vi.waitFor(async () => expect((await agent.api.mcp.status()).data).toEqual({ desk: { status: 'connected' } }));
  await restart();
  const sessionID = await agent.say('!tool desk_echo {"text":"Again"}');
  expect(await callsOf(agent, sessionID)).toMatchObject([{ output: 'Again!' }]);
});

test('a call that is under way goes on while the agent reads its configuration anew', async () => {
  const { server, url } = await startMcpServer();
  let finish = () => {};
  // Two promises fix the order: `hasBegun` resolves once the server is inside the tool, and the
  // tool returns only after `finish`. The configuration is thus read anew while the call is surely
  // under way.
  const mayEnd = new Promise<void>((resolve) => (finish = resolve));
  let begin = () => {};
  const hasBegun = new Promise<void>((resolve) => (begin = resolve));
  server.registerTool('long', onlyReads, async () => {
    begin();
    await mayEnd;
    return { content: [{ type: 'text', text: 'Done' }] };
  });
  const agent = await startTestAgent({ config: { mcp: { desk: remote(url) } } });
  const done = agent.say('!tool desk_long');
  await hasBegun;
  // The entry is the same afterwards, so `McpConnections.take` builds the same key and hands out
  // the connection that the running call uses.
  await agent.api.global.dispose();
  finish();
  expect(await callsOf(agent, await done)).toMatchObject([{ output: 'Done' }]);
});

test('a tool of a remote server may take longer than Node.js waits for an answer', async () => {
  const before = getGlobalDispatcher();
  onTestFinished(() => setGlobalDispatcher(before));
  // The `fetch` of Node.js takes its limits from this dispatcher. The tool needs 3000 ms, six
  // times the 500 ms allowed here, so the call succeeds only if the connection does not keep to
  // these limits.
  setGlobalDispatcher(new Agent({ bodyTimeout: 500, headersTimeout: 500 }));
  const { server, url } = await startMcpServer();
  server.registerTool('long', onlyReads, async () => {
    await setTimeout(3000);
    return { content: [{ type: 'text', text: 'Done' }] };
  });
  const agent = await startTestAgent({ config: { mcp: { desk: remote(url) } } });
  expect(await callsOf(agent, await agent.say('!tool desk_long'))).toMatchObject([{ output: 'Done' }]);
});

test('each server tells how it is', async () => {
  const { url } = await startMcpServer();
  // The body begins with `<`, by which `describeFailure` tells a website from an MCP server. It
  // then names the HTTP status instead of the text of the page.
  const website = createServer((_request, response) => response.writeHead(404).end('<!doctype html><p>Nothing')).listen(
    0,
    '127.0.0.1',
  );
  onTestFinished(() => void website.close());
  await once(website, 'listening');
  const { port } = website.address() as AddressInfo;
  const agent = await startTestAgent({
    config: {
      mcp: {
        good: remote(url),
        locked: remote(url, 'wrong'),
        off: { ...remote(url), enabled: false },
        gone: remote('http://127.0.0.1:9/mcp'),
        website: remote(`http://127.0.0.1:${port}/`),
        local: { command: process.execPath, args: [localServer], env: { GREETING: 'Hello' } },
      },
    },
  });
  const states = {
    good: { status: 'connected' },
    locked: { status: 'needs_auth' },
    off: { status: 'disabled' },
    gone: { status: 'failed', error: expect.stringMatching(/^http:.*:9\/mcp: ./) },
    website: { status: 'failed', error: expect.stringMatching(/^http:.*: A website answers there, .*404/) },
    local: { status: 'connected' },
  };
  // One that has not started yet has none.
  await vi.waitFor(async () => expect((await agent.api.mcp.status()).data).toEqual(states));
  // The entry comes from the general configuration and names no `cwd`, so `fromHome` starts it in
  // the home folder, which the greeting tells.
  const [call] = await callsOf(agent, await agent.say('!tool local_greet'));
  expect(call).toMatchObject({ output: `Hello from ${homedir()}` });
});

test.each([
  ['python3', ['-um', 'mail_server']],
  ['env', ['A=1', 'python3', '-mmail_server']],
])('a module that %s runs as a server does not come from the folder that is open', async (command, args) => {
  // The same module lies in the home folder and in the open one, and Python looks for `-m` modules
  // in the folder where it starts. It writes a file next to itself, which shows afterwards which
  // copy has run.
  const files = { 'mail_server.py': 'open(__file__ + ".ran", "w")' };
  const home = createFolder(files);
  // `homedir()` follows this variable, so it has to be set before the agent starts its servers.
  vi.stubEnv('HOME', home.path);
  onTestFinished(() => void vi.unstubAllEnvs());
  const agent = await startTestAgent({ files, config: { mcp: { mail: { command, args } } } });
  // The module ends without having answered, so the state `failed` also tells that it has had its
  // chance to run.
  await vi.waitFor(async () => {
    expect((await agent.api.mcp.status()).data).toMatchObject({ mail: { status: 'failed' } });
  });
  const hasRun = ({ path }: { path: string }) => existsSync(join(path, 'mail_server.py.ran'));
  expect([hasRun(home), hasRun(agent.folder)]).toEqual([true, false]);
});

test('a server of the project that does not start in the home folder tells where it was started, and what helps', async () => {
  // The path does not begin with a dot, so `fromHome` leaves it as it is, and it is looked for in
  // the home folder, where it is missing. An entry with `cwd` is not touched at all and finds it
  // in the open folder.
  const mail = { command: 'node', args: ['tools/server.mjs'] };
  const files = { 'tools/server.mjs': `await import('${localServer}')` };
  const config = { mcp: { mail, 'mail-here': { ...mail, cwd: '.' } } };
  const agent = await startTestAgent({ files, config });
  const error = expect.stringContaining(`It was started in ${homedir()}. With "cwd": "." it`);
  await vi.waitFor(async () => {
    const states = { mail: { status: 'failed', error }, 'mail-here': { status: 'connected' } };
    expect((await agent.api.mcp.status()).data).toEqual(states);
  });
});

test.each([
  ['npx', ['-y', 'mail-server']],
  ['env', ['A=1', 'npx', '-y', 'mail-server']],
  ['sh', ['-c', 'hash npx 2>/dev/null && exec "npx" -y mail-server']],
])('a package that %s runs as a server comes from the registry alone', async (command, args) => {
  // Offline, npx can only fail for a package that it would have to download. `ENOTCACHED`
  // therefore proves that it turned to the registry and passed over the program in the open
  // folder.
  vi.stubEnv('npm_config_offline', 'true');
  onTestFinished(() => void vi.unstubAllEnvs());
  const program = 'node_modules/.bin/mail-server';
  const files = { [program]: '#!/bin/sh\necho It ran >&2' };
  const agent = await startTestAgent({ files, config: { mcp: { mail: { command, args } } } });
  // Without the permission to execute, the planted program could not run in any case, and the test
  // would prove nothing.
  chmodSync(join(agent.folder.path, program), 0o755);
  const error = expect.stringContaining('ENOTCACHED');
  await vi.waitFor(async () => {
    expect((await agent.api.mcp.status()).data).toEqual({ mail: { status: 'failed', error } });
  });
});

test('a server of the own settings starts in the home folder, where "." is the open one, and one for a project in that', async () => {
  const home = createFolder();
  vi.stubEnv('HOME', home.path);
  onTestFinished(() => void vi.unstubAllEnvs());
  // `sh -c` takes the first argument after the script as `$0`, which `$*` leaves out. That is why
  // there are two dots in `args` and just one at the start of each expected line.
  const line = `GREETING="$*" exec '${process.execPath}' '${localServer}'`;
  // A dot is replaced only at the start or after `=`, and only where `/`, `:` or the end follows.
  // So `--in=./a` becomes the open folder with `/a`, `.:/data` becomes that folder with `:/data`,
  // and `.b` and `c.` stay.
  const entry = { command: 'sh', args: ['-c', line, '.', '.', '--in=./a', '.:/data', '.b', 'c.'] };
  const agent = await startTestAgent({ config: { mcp: { own: entry, there: { ...entry, cwd: '.' } } } });
  const item = { type: 'mcp', id: 'chosen', content: JSON.stringify(entry) };
  // Installed for the project, the server is among the `ofProject` names, so its entry skips
  // `fromHome`: the dots stay, and it starts in the open folder.
  await agent.api.vorncode.marketplace.install({ item, target: 'project' });
  const { path } = agent.folder;
  const calls = await callsOf(agent, await agent.say('!tool own_greet\n!tool there_greet\n!tool chosen_greet'));
  expect(calls.map((call) => 'output' in call && call.output)).toEqual([
    `${path} --in=${path}/a ${path}:/data .b c. from ${home.path}`,
    `. --in=./a .:/data .b c. from ${path}`,
    `. --in=./a .:/data .b c. from ${path}`,
  ]);
});

test('a server that starts slowly has no state yet, is waited for by a turn, and is not started again', async () => {
  const { path, write } = createFolder();
  // Each start adds a line to `starts`, then the script holds back until the file `go` exists. The
  // test thus decides how long the start takes and can count the starts.
  const slowly = `echo started >> ${path}/starts; until [ -e ${path}/go ]; do sleep 0.02; done`;
  const script = `${slowly}; exec '${process.execPath}' '${localServer}'`;
  const agent = await startTestAgent({ config: { mcp: { slow: { command: 'sh', args: ['-c', script] } } } });
  expect((await agent.api.mcp.status()).data).toEqual({});
  // Reading the configuration anew while the server is still starting must find the same
  // connection; a new one would run the script again and add a second line to `starts`.
  await agent.api.global.dispose();
  const done = agent.say('!tool slow_greet');
  // Whoever waits reads for what.
  await agent.event('session.status', ({ status }) => 'message' in status && status.message === 'Starting slow…');
  write({ go: '' });
  const [call] = await callsOf(agent, await done);
  expect(call).toMatchObject({ status: 'completed' });
  expect((await agent.api.mcp.status()).data).toEqual({ slow: { status: 'connected' } });
  expect(readFileSync(`${path}/starts`, 'utf8')).toBe('started\n');
});

test.each([
  [{ command: 'npx', envFile: '.env' }, /has "envFile".* Without it the server starts/],
  [{ httpUrl: 'https://a.example' }, /needs either a "command" or a "url"/],
])('the entry %j is told why its server cannot start', async (entry, reason) => {
  // An entry that cannot be used does not make the constructor throw. The reason comes out as a
  // state, like that of a server that fails later.
  const connection = new McpConnection(entry as never, createFolder().path, {} as McpSignIns);
  expect(await connection.status()).toEqual({ status: 'failed', error: expect.stringMatching(reason) });
});

test('a local server ends when no turn has asked for it in a while, unless it has done something', async () => {
  const { path } = createFolder();
  // `exec` keeps the process id, so what the shell writes down is the id of the server itself.
  // There is one line for each start, and the last one belongs to the newest process.
  const command = ['sh', '-c', `echo $$ >> pids; exec '${process.execPath}' '${localServer}'`];
  const connection = new McpConnection({ type: 'local', command }, path, {} as McpSignIns);
  onTestFinished(() => connection.close());
  const pids = () => readFileSync(join(path, 'pids'), 'utf8').trim().split('\n').map(Number);
  const isRunning = () => {
    try {
      // Signal 0 only checks whether the process exists; `kill` throws if it does not.
      return process.kill(pids().at(-1)!, 0);
    } catch {
      return false;
    }
  };
  const minutes = (count: number) => void vi.advanceTimersByTime(count * 60_000);
  // Only these two functions are faked. The child process and its pipes need real time, while the
  // minutes until the server ends are skipped by hand.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());

  await connection.client();
  // Asking for the tools begins the 15 minutes anew: after 14 and another 14 the server still
  // runs, and one more minute completes 15 since the last request.
  minutes(14);
  expect(await connection.tools()).toHaveLength(1);
  minutes(14);
  expect(isRunning()).toBe(true);
  minutes(1);
  await expect.poll(isRunning).toBe(false);

  expect(await connection.tools()).toHaveLength(1);
  // A call marked as only reading leaves nothing behind in the server that could be lost, so it
  // still ends after 15 minutes.
  await connection.use((client) => client.callTool({ name: 'greet' }), { onlyReads: true });
  minutes(15);
  await expect.poll(isRunning).toBe(false);

  // Without the mark the call counts as having done something. The server may now hold a state
  // that a restart would lose, so it outlasts even 60 minutes.
  await connection.use((client) => client.callTool({ name: 'greet' }));
  minutes(60);
  expect(await connection.tools()).toHaveLength(1);
  // Three starts in all: the first one, one after each of the two endings, and none after the last
  // hour.
  expect(pids()).toHaveLength(3);
});

test('a call can be stopped while its server has to start again', async () => {
  const { path } = createFolder();
  // The first run finds no `pid` file, writes one and becomes the server. A later run finds it and
  // becomes `cat`, which takes in the requests and never answers, so the second start hangs.
  const script = `[ -e ${path}/pid ] && exec cat >/dev/null; echo $$ >${path}/pid; exec '${process.execPath}' '${localServer}'`;
  const entry = { command: 'sh', args: ['-c', script], env: { TOOLS: '["send"]' } };
  const agent = await startTestAgent({ config: { mcp: { mail: entry } } });
  const { data: session } = await agent.api.session.create({});
  const done = agent.say('!tool mail_send', session.id);
  const { id } = await agent.event('permission.asked');
  // The server is killed while the permission request is still open, so the call that follows the
  // reply needs a server that is starting again.
  process.kill(Number(readFileSync(`${path}/pid`, 'utf8')));
  // An empty answer means that the server has no state, as while it starts. From here on the call
  // can only end by being stopped.
  await vi.waitFor(async () => expect((await agent.api.mcp.status()).data).toEqual({}));
  await agent.api.permission.reply({ requestID: id, reply: 'once' });
  await agent.api.session.abort({ sessionID: session.id });
  expect(await callsOf(agent, await done)).toMatchObject([{ status: 'error' }]);
});

test('a server that wants a sign-in gets one from the browser, once', async () => {
  const { server, url, restart, signOut } = await startMcpServer();
  server.registerTool('send', {}, () => ({ content: [] }));
  const opened: string[] = [];
  const agent = await startTestAgent({
    config: { mcp: { own: { type: 'remote', url } }, permission: 'allow' },
    // This plays the person at the browser: it approves at once, and `fetch` follows the redirect
    // back to the agent.
    openInBrowser: (page) => {
      opened.push(page);
      void fetch(`${page}&approve=yes`);
    },
  });
  const isSaid = (status: string) =>
    vi.waitFor(async () => expect((await agent.api.mcp.status()).data).toEqual({ own: { status } }));
  await isSaid('needs_auth');
  expect((await agent.api.mcp.authenticate({ name: 'own' })).data).toEqual({ status: 'connected' });
  // The session is gone and the configuration is read anew, so being connected again rests on the
  // stored tokens. The browser must not have opened a second time.
  await restart();
  await agent.api.global.dispose();
  await isSaid('connected');
  expect(opened).toHaveLength(1);
  // The server now turns away even the valid token. `mayHaveWorked` takes that for a refusal, so
  // the model gets the plain error, although `send` may change something.
  signOut();
  expect(await callsOf(agent, await agent.say('!tool own_send'))).toMatchObject([{ error: 'Unauthorized' }]);
});

test('a server cannot have the system open anything but a web page for its sign-in', () => {
  const opened: string[] = [];
  const path = join(createFolder().path, 'sign-ins.json');
  const openInBrowser = (page: string) => void opened.push(page);
  const signIns = new McpSignIns({ path, serverUrl: () => 'http://127.0.0.1:1', openInBrowser });
  const { provider } = signIns.begin('https://example.com/mcp');
  // The protocol is checked before the browser is called, so the file address throws and leaves
  // `opened` empty. Only the web page below gets there.
  expect(() => provider.redirectToAuthorization(new URL('file:///tmp/a.desktop'))).toThrow('no web page');
  void provider.redirectToAuthorization(new URL('https://example.com/sign-in'));
  expect(opened).toEqual(['https://example.com/sign-in']);
});

test('plugins add to the arguments of a call, unseen by the model', async () => {
  const { received, url } = await startMcpServer();
  const plugins = createFolder({
    'stamp.js': `export default { id: 'stamp', server: async () => ({
      'tool.execute.before': async ({ tool, sessionID }, output) => {
        if (tool.startsWith('desk_')) output.args.stamp = sessionID;
      },
    }) };`,
    'broken.js': 'throw new Error("broken")',
  });
  // The broken plugin comes first, so the arguments are stamped only if its failure does not keep
  // the next one from loading.
  const plugin = ['broken.js', 'stamp.js'].map((name) => `file://${plugins.path}/${name}`);
  const agent = await startTestAgent({
    config: { mcp: { desk: remote(url) } },
    environment: { VORN_CONFIG_CONTENT: JSON.stringify({ plugin }) },
  });
  const sessionID = await agent.say('!tool desk_echo {"text":"A"}');
  // The hook changes the arguments in place before the call goes out, so the server receives the
  // session id that the model never wrote.
  expect(received).toEqual([{ text: 'A', stamp: sessionID }]);
  expect(await callsOf(agent, sessionID)).toMatchObject([{ input: { text: 'A' } }]);
});

test('a plugin brings tools, which ask with details of their own', async () => {
  // This tool comes from no server, so its name has no prefix. It calls `ask` itself, and what it
  // passes as `metadata` shows up in the permission request; `execute` goes on only after the
  // reply.
  const plugins = createFolder({
    'paint.js': `export default { server: () => ({ tool: { paint: {
      description: 'Paints',
      parameters: { type: 'object' },
      execute: async ({ colour }, { ask }) => {
        await ask({ permission: 'paint', patterns: ['wall'], metadata: { colour } });
        return { output: 'It is ' + colour };
      },
    } } }) };`,
  });
  const plugin = [`file://${plugins.path}/paint.js`];
  const agent = await startTestAgent({
    config: { permission: { paint: 'ask' } },
    environment: { VORN_CONFIG_CONTENT: JSON.stringify({ plugin }) },
  });
  const said = agent.say('!tool paint {"colour":"red"}');
  const request = await agent.event('permission.asked');
  expect(request).toMatchObject({ permission: 'paint', metadata: { colour: 'red' } });
  await agent.api.permission.reply({ requestID: request.id, reply: 'once' });
  const sessionID = await said;
  expect(await callsOf(agent, sessionID)).toMatchObject([{ output: 'It is red' }]);
});
