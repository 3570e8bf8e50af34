/*
 * Runs the built agent as a process of its own and checks from outside what is left after its
 * sudden end, what becomes of the commands it started, and how its requests get past or through
 * proxies. `startProgram` makes a new project folder for each process but takes the state folder
 * from the caller, so two starts with the same state act as one agent before and after its end.
 * Local servers play the providers and proxies. What reaches them, or the message that the agent
 * gives, is the evidence.
 */
import { execFileSync, spawn } from 'node:child_process';
import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import { connectAgent } from '@vorn/agent-client';
import { startUpdateFeed } from '@vorn/stand-in-updates';
import { expect, onTestFinished, test } from 'vitest';
import { createFolder } from './testing/testAgent';
import { isRunning } from '../../../tests/support/isRunning';
import { secondsUntilProbe } from '../../../tests/support/secondsUntilProbe';

/**
 * The tests start what lies in `dist`, so a change in the sources shows here only after a new
 * build.
 */
const program = fileURLToPath(new URL('../../../dist/resources/vorn/linux-x64-baseline/bin/vorn', import.meta.url));

/**
 * Lets commands run without a question, which nobody in these tests would answer.
 */
const ALLOWED = { VORN_CONFIG_CONTENT: '{"permission":{"bash":"allow"}}' };

/** Starts the built program, the way the desktop does. */
async function startProgram(state: string, environment: Record<string, string> = {}) {
  // The client is bound to this folder, which is a new one even for the same `state`. A later
  // start therefore finds an earlier session by its ID, not by its folder.
  const directory = createFolder().path;
  // Port 0 has the system choose a free one, which is why the address is read from the output
  // below. Of the test's own environment only `PATH` is passed on, so proxy variables of the
  // machine do not change the results. What the caller gives comes last and replaces the values
  // here.
  const child = spawn(program, ['serve', '--hostname=127.0.0.1', '--port=0'], {
    cwd: directory,
    stdio: ['ignore', 'pipe', 'inherit'],
    env: {
      PATH: process.env.PATH,
      VORN_SERVER_PASSWORD: 'x',
      XDG_STATE_HOME: state,
      XDG_CONFIG_HOME: state,
      ...environment,
    },
  });
  // Registered before the first wait, so that the process is also ended when the start does not
  // succeed.
  onTestFinished(() => void child.kill('SIGKILL'));
  // The address has to stand at the end of the very first line. Any other line before it would
  // leave `baseUrl` undefined.
  const [line] = (await once(createInterface(child.stdout), 'line')) as [string];
  const [, baseUrl] = /\bon\s+(http:\/\/127\.0\.0\.1:\d+)$/.exec(line) ?? [];
  return {
    child,
    api: connectAgent({ baseUrl: baseUrl!, username: 'vorn', password: 'x' }, directory),
  };
}

/**
 * Listens only from the call on: an exit that was already announced is missed, and the wait would
 * not end. Call it right after `kill`, with no `await` between, or before whatever ends the
 * process.
 */
const exitOf = async (child: ChildProcess) =>
  (await once(child, 'exit')) as [code: number | null, signal: string | null];

test('after a sudden end the session is there with all that was streamed, and takes the next prompt', async () => {
  const state = createFolder().path;
  const first = await startProgram(state);
  const { data: session } = await first.api.session.create({});
  const sessionID = session.id;
  // The stream is opened before the prompt is sent, so that the first pieces of the answer are not
  // missed.
  const { stream } = await first.api.global.event();
  await first.api.session.promptAsync({ sessionID, parts: [{ type: 'text', text: '!slow' }] });
  let seen = '';
  for await (const { payload } of stream) {
    if (payload.type === 'message.part.delta') seen += payload.properties.delta;
    // A little more than 20 characters show that the answer is under way, so the kill below lands
    // in the middle of it.
    if (seen.length > 20) break;
  }
  first.child.kill('SIGKILL');
  await exitOf(first.child);
  const endedAt = Date.now();

  const second = await startProgram(state);
  const messages = async () => (await second.api.session.messages({ sessionID })).data;
  const [, answer] = await messages();
  expect(answer?.info).toMatchObject({ error: { data: { message: expect.stringContaining('ended unexpectedly') } } });
  // The answer has to end when the first agent did. The time at which the second one found it
  // would be later than `endedAt`. If the role were another, the left side would be `false`, which
  // the matcher refuses.
  expect(answer?.info.role === 'assistant' && answer.info.time.completed).toBeLessThanOrEqual(endedAt);
  // What a client has seen must already be on disk, as SIGKILL leaves no time to save the rest.
  expect(answer?.parts.find(({ type }) => type === 'text')).toMatchObject({ text: expect.stringContaining(seen) });
  await second.api.session.prompt({ sessionID, parts: [{ type: 'text', text: 'Go on' }] });
  // Two prompts and two answers: the one that broke off is kept and not replaced.
  expect(await messages()).toHaveLength(4);
});

test('an older Node.js that the path names first is for the commands, not for the agent itself', async () => {
  const { path } = createFolder();
  // An agent run by this `node` would exit with 1 before it printed an address, and `startProgram`
  // would get no line to read.
  writeFileSync(join(path, 'node'), '#!/bin/sh\nexit 1\n', { mode: 0o755 });
  const { api } = await startProgram(path, { PATH: `${path}:${process.env.PATH}` });
  expect((await api.session.create({})).data.id).toBeTruthy();
});

/** Has the agent run a command that takes a minute, and answers its process. */
async function startCommand({ api }: Awaited<ReturnType<typeof startProgram>>) {
  const { data: session } = await api.session.create({});
  const { stream } = await api.global.event();
  // `$$` is the process number of the shell itself, so the output names the process to watch while
  // `sleep` keeps it alive.
  const text = '!tool bash {"command":"echo $$; sleep 60"}';
  await api.session.promptAsync({ sessionID: session.id, parts: [{ type: 'text', text }] });
  for await (const { payload } of stream) {
    if (payload.type !== 'message.part.updated' || payload.properties.part.type !== 'tool') continue;
    // Updates that come before the output give NaN for undefined or 0 for an empty text. Neither
    // is above 0, so the loop goes on. "4711" with its line break becomes 4711.
    const pid = Number(payload.properties.part.state.metadata?.output);
    if (pid > 0) return { session, pid };
  }
  throw new Error('The command did not start.');
}

test('a command ends with an agent that is killed, and its turn has lasted until then', async () => {
  const state = createFolder().path;
  const agent = await startProgram(state, ALLOWED);
  const { session, pid } = await startCommand(agent);
  const silentFrom = Date.now();
  const folder = join(state, 'vorn', 'sessions', session.id, 'messages');
  // The newest change to any message file. The command is silent after its number, so a change
  // later than `silentFrom` is a sign of the agent and not of new output.
  const lastSign = () => Math.max(...readdirSync(folder).map((name) => statSync(join(folder, name)).mtimeMs));
  // The agent knows it as a whole millisecond.
  await expect.poll(() => Math.round(lastSign())).toBeGreaterThan(silentFrom);
  agent.child.kill('SIGKILL');
  // SIGKILL gives the agent no chance to stop its commands, so the command's end cannot depend on
  // the agent's own tidying up.
  await expect.poll(() => isRunning(pid)).toBe(false);

  const next = await startProgram(state);
  const { data: messages } = await next.api.session.messages({ sessionID: session.id });
  const info = messages.at(-1)?.info;
  // A turn that ended with its last output would have a time before `silentFrom`. It has to last
  // until the agent's later signs of life.
  expect(info?.role === 'assistant' && info.time.completed).toBeGreaterThan(silentFrom);
});

test.each([
  ['was killed', 'SIGKILL'],
  ['was closed', 'SIGTERM'],
] as const)(
  'a turn goes on after the calls that had finished when the agent %s, and can be taken back',
  async (_how, signal) => {
    const state = createFolder().path;
    const agent = await startProgram(state, ALLOWED);
    const { data: session } = await agent.api.session.create({});
    const { id: sessionID, directory } = session;
    const inFolder = (name: string) => join(directory, name);
    const git = (...args: string[]) =>
      execFileSync('git', ['-c', 'user.name=a', '-c', 'user.email=a@b', ...args], { cwd: directory, encoding: 'utf8' });
    git('init', '--quiet');
    writeFileSync(inFolder('notes.txt'), 'mine');
    // The identity stands in the command itself, so that the commit does not depend on Git
    // settings, which the agent's small environment may not lead to.
    const commit = 'echo new > notes.txt; git add .; git -c user.name=a -c user.email=a@b commit --quiet -m Work';
    // One command for each state at the moment of the end: the first has finished, the second is
    // running, the third has not begun.
    const commands = [commit, 'rm notes.txt; touch begun; sleep 60', 'touch never'];
    const text = commands.map((command) => `!tool bash ${JSON.stringify({ command })}`).join('\n');
    await agent.api.session.promptAsync({ sessionID, parts: [{ type: 'text', text }] });
    // `begun` is made after the `rm`, so from here on the commit exists, `notes.txt` is gone and
    // the second command only sleeps.
    await expect.poll(() => existsSync(inFolder('begun'))).toBe(true);
    agent.child.kill(signal);
    await exitOf(agent.child);

    const { api } = await startProgram(state, ALLOWED);
    const messageID = (await api.session.messages({ sessionID })).data[0]!.info.id;
    // With the ID of the prompt that is already there and no parts, nothing new is said: the agent
    // takes up the turn that was cut off.
    await api.session.promptAsync({ sessionID, messageID, parts: [] });
    // `promptAsync` does not wait for the answer, so the messages are read only after this call.
    await api.vorncode.drainSession({ sessionID, token: 'x' });
    const { data: messages } = await api.session.messages({ sessionID });
    const calls = messages.flatMap(({ parts }) => parts.flatMap((part) => (part.type === 'tool' ? part.state : [])));
    // Still three calls: the finished one keeps its result, and the other two are closed as errors
    // instead of being run again.
    expect(calls).toMatchObject([{ status: 'completed' }, { status: 'error' }, { status: 'error' }]);
    expect(messages.at(-1)).toMatchObject({ info: { finish: 'stop' }, parts: [{}, { text: 'Done.' }, {}] });
    expect(messages.filter(({ info }) => info.role === 'assistant' && info.error)).toEqual([]);
    // If the first command had run a second time, it would have found `begun` to add, and there
    // would be two commits.
    expect(git('rev-list', '--count', 'HEAD').trim()).toBe('1');
    await api.session.revert({ sessionID, messageID });
    // Taking back reaches behind the agent's commit, which holds "new", and behind the `rm`, to
    // the text that the person wrote.
    expect(readFileSync(inFolder('notes.txt'), 'utf8')).toBe('mine');
  },
);

test('what the person deletes or moves after an agent was killed stays so when its work is taken back', async () => {
  const state = createFolder().path;
  const agent = await startProgram(state, ALLOWED);
  const { data: session } = await agent.api.session.create({});
  const { id: sessionID, directory } = session;
  const inFolder = (name: string) => join(directory, name);
  execFileSync('git', ['init', '--quiet'], { cwd: directory });
  mkdirSync(inFolder('src'));
  for (const name of ['keep.txt', 'notes.txt', 'src/a.txt']) writeFileSync(inFolder(name), 'mine');
  const text = '!tool bash {"command":"rm notes.txt; touch begun; sleep 60"}';
  await agent.api.session.promptAsync({ sessionID, parts: [{ type: 'text', text }] });
  await expect.poll(() => existsSync(inFolder('begun'))).toBe(true);
  // What is said meanwhile is newer than the answer, and waits for it.
  await agent.api.session.promptAsync({ sessionID, parts: [{ type: 'text', text: 'And then?' }] });
  const folder = join(state, 'vorn/sessions', sessionID, 'messages');
  // The names sort by age, so the last file is that of the question just sent, not that of the
  // answer in progress.
  const newest = join(folder, readdirSync(folder).toSorted().at(-1)!);
  const saidAt = statSync(newest).mtimeMs;
  // Waits until the question's file is written once more, so that the kill comes while the newest
  // file on disk is not the answer's.
  await expect.poll(() => statSync(newest).mtimeMs).toBeGreaterThan(saidAt);
  agent.child.kill('SIGKILL');
  await exitOf(agent.child);

  // The next start finds the disk with the project not there yet.
  renameSync(directory, `${directory}-away`);
  const early = await startProgram(state);
  // No message is called `none`. The call only has the agent deal with the session while its
  // folder is away, and may fail.
  await early.api.session.revert({ sessionID, messageID: 'none' }, { throwOnError: false });
  early.child.kill();
  await exitOf(early.child);
  renameSync(`${directory}-away`, directory);

  const { api } = await startProgram(state);
  const messages = async () => (await api.session.messages({ sessionID })).data;
  const hasLookedBack = async () => (await messages()).some(({ parts }) => parts.some(({ type }) => type === 'patch'));
  // The `patch` part records what the killed turn had changed. The person's own changes below have
  // to come after it, or they would count as the agent's work.
  await expect.poll(hasLookedBack).toBe(true);
  rmSync(inFolder('keep.txt'));
  renameSync(inFolder('src'), inFolder('lib'));
  await api.session.revert({ sessionID, messageID: (await messages())[0]!.info.id });
  // `notes.txt`, which the agent removed, is back, and `begun`, which it made, is gone. What the
  // person did stays: `keep.txt` is not restored, and `src` does not appear again beside `lib`.
  expect(readdirSync(directory).toSorted()).toEqual(['.git', 'lib', 'notes.txt']);
  expect(readdirSync(inFolder('lib'))).toEqual(['a.txt']);
});

test('a model server on this computer is reached without the proxy, also where it has an address of its own', async () => {
  const server = createServer().listen(0, '127.0.0.2');
  onTestFinished(() => server.close().closeAllConnections());
  await once(server, 'listening');
  const baseURL = `http://127.0.0.2:${(server.address() as AddressInfo).port}/v1`;
  const provider = { own: { name: 'Own', npm: '@ai-sdk/openai-compatible', options: { baseURL, apiKey: 'x' } } };
  // Nobody listens at the proxy's address.
  const environment = { HTTP_PROXY: 'http://127.0.0.1:9', VORN_CONFIG_CONTENT: JSON.stringify({ provider }) };
  // Set up before the program starts, so that a request during its start counts too.
  const asked = once(server, 'request');
  const { api } = await startProgram(createFolder().path, environment);
  // The server never replies, so the test waits for the request to arrive and not for the list.
  void api.provider.list({}, { throwOnError: false });
  const [request] = (await asked) as [IncomingMessage];
  expect(request.url).toBe('/v1/models');
});

test.runIf(process.platform === 'linux')('whoever owes an answer is soon asked whether they are there', async () => {
  const server = createServer().listen(0, '127.0.0.1');
  onTestFinished(() => server.close().closeAllConnections());
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const options = { baseURL: `http://127.0.0.1:${port}/v1`, apiKey: 'x' };
  const provider = { own: { name: 'Own', npm: '@ai-sdk/openai-compatible', options, models: { slow: {} } } };
  const { api } = await startProgram(createFolder().path, { VORN_CONFIG_CONTENT: JSON.stringify({ provider }) });
  const { data: session } = await api.session.create({});
  const model = { providerID: 'own', modelID: 'slow' };
  await api.session.promptAsync({ sessionID: session.id, model, parts: [{ type: 'text', text: 'Think' }] });
  // The server takes the request and stays silent, as a model does that thinks for long. At most
  // 12 seconds may then be left until the connection is probed.
  await expect.poll(() => secondsUntilProbe(port)).toBeLessThanOrEqual(12);
});

test('a provider whose authority only the system knows is reached', async () => {
  const server = await startUpdateFeed({ folder: createFolder().path });
  onTestFinished(() => server.close());
  const options = { baseURL: `${server.url}/v1`, apiKey: 'x' };
  const provider = { own: { name: 'Own', npm: '@ai-sdk/openai-compatible', options } };
  // The authority is given in `SSL_CERT_FILE`, where OpenSSL looks for the system's certificates.
  // `NODE_EXTRA_CA_CERTS` would tell Node.js directly, and the test would prove nothing about the
  // system.
  const { api } = await startProgram(createFolder().path, {
    SSL_CERT_FILE: server.environment.NODE_EXTRA_CA_CERTS,
    VORN_CONFIG_CONTENT: JSON.stringify({ provider }),
  });
  void api.provider.list({}, { throwOnError: false });
  // A path can be listed only once the encrypted connection stands, so its presence shows that the
  // certificate was accepted.
  await expect.poll(() => server.requests).toContain('/v1/models');
});

/**
 * Plays a KDE desktop with the given proxy settings. The `XDG_CONFIG_HOME` here replaces the one
 * from `startProgram`, so the agent finds this `kioslaverc`. `ProxyType=1` goes with addresses
 * that are written out, `ProxyType=2` with a script.
 */
const settings = (text: string) => {
  const { path } = createFolder({ kioslaverc: `[Proxy Settings]\n${text}` });
  return { XDG_CURRENT_DESKTOP: 'KDE', XDG_CONFIG_HOME: path };
};

// Each case is a function of the proxy's address, because the port is known only once the proxy
// listens.
test.each([
  ['the environment names', (host: string) => ({ HTTPS_PROXY: `http://${host}` })],
  ["the system's settings name", (host: string) => settings(`ProxyType=1\nhttpsProxy=${host}`)],
  [
    'a configuration file names',
    (host: string) => {
      // The script names the same proxy for whatever address it is asked about.
      const { path } = createFolder({ 'proxy.pac': `const FindProxyForURL = () => 'PROXY ${host}'` });
      return settings(`ProxyType=2\nProxy Config Script=${join(path, 'proxy.pac')}`);
    },
  ],
])('a proxy that %s, and that wants to know who asks, is said to want that', async (_where, name) => {
  const proxy = createServer().listen(0, '127.0.0.1');
  onTestFinished(() => void proxy.close());
  // The tunnel is refused before anything can pass through it, so the provider itself is not
  // reached this way and the message has to come from the proxy's 407.
  proxy.on('connect', (_request, socket) => socket.end('HTTP/1.1 407 Proxy Authentication Required\r\n\r\n'));
  await once(proxy, 'listening');
  const environment = name(`127.0.0.1:${(proxy.address() as AddressInfo).port}`);
  const { api } = await startProgram(createFolder().path, environment);
  const key = api.auth.set({ providerID: 'openai', auth: { type: 'api', key: 'k' } });
  await expect(key).rejects.toThrow('the proxy wants a user name and a password');
});

test.each(['127.0.0.1:9', 'proxy.invalid:8080'])(
  'a proxy at %s, where nothing answers, is blamed itself',
  async (host) => {
    const { api } = await startProgram(createFolder().path, { HTTPS_PROXY: host });
    const key = api.auth.set({ providerID: 'openai', auth: { type: 'api', key: 'k' } });
    await expect(key).rejects.toThrow('the proxy that leads there cannot be reached');
  },
);

test('a model server without encryption is reached through a proxy that only tunnels to encrypted ones', async () => {
  const proxy = createServer().listen(0, '127.0.0.1');
  onTestFinished(() => proxy.close().closeAllConnections());
  // Tunnels get 403 and plain requests 407, so the message at the end tells which of the two ways
  // the agent took.
  proxy.on('connect', (_request, socket) => socket.end('HTTP/1.1 403 Forbidden\r\n\r\n'));
  proxy.on('request', (_request, response) => response.writeHead(407).end());
  await once(proxy, 'listening');
  const options = { baseURL: 'http://models.invalid/v1' };
  const provider = { own: { npm: '@ai-sdk/openai-compatible', options, models: { small: {} } } };
  const { api } = await startProgram(createFolder().path, {
    HTTP_PROXY: `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`,
    VORN_CONFIG_CONTENT: JSON.stringify({ provider }),
  });
  const asked = once(proxy, 'request');
  void api.provider.list({}, { throwOnError: false });
  const [request] = (await asked) as [IncomingMessage];
  // A proxy that is asked without a tunnel gets the whole address in the request line. Inside a
  // tunnel it would be `/v1/models` alone.
  expect(request.url).toBe('http://models.invalid/v1/models');
  const { data: session } = await api.session.create({});
  const model = { providerID: 'own', modelID: 'small' };
  const answer = api.session.prompt({ sessionID: session.id, model, parts: [{ type: 'text', text: 'Hello' }] });
  await expect(answer).rejects.toThrow('the proxy wants a user name and a password');
});

test("a model server in one's own network is reached past the proxy of the system's settings, which may refuse it", async () => {
  const tunnels: string[] = [];
  const proxy = createServer().listen(0, '127.0.0.1');
  onTestFinished(() => void proxy.close());
  // Notes each tunnel that is asked for, so that the end of the test can show that there was none.
  proxy.on('connect', ({ url = '' }, socket) => {
    tunnels.push(url);
    socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
  });
  await once(proxy, 'listening');
  const options = { baseURL: 'http://models.invalid/v1', apiKey: 'x' };
  const provider = { own: { name: 'Own', npm: '@ai-sdk/openai-compatible', options, models: { small: {} } } };
  const { api } = await startProgram(createFolder().path, {
    ...settings(`ProxyType=1\nhttpProxy=127.0.0.1:${(proxy.address() as AddressInfo).port}`),
    VORN_CONFIG_CONTENT: JSON.stringify({ provider }),
  });
  const { data: session } = await api.session.create({});
  const model = { providerID: 'own', modelID: 'small' };
  await api.session.promptAsync({ sessionID: session.id, model, parts: [{ type: 'text', text: 'Hello' }] });
  // The messages are searched as one text, so it does not matter in which field the error names
  // the host.
  const told = async () => JSON.stringify((await api.session.messages({ sessionID: session.id })).data);
  // The name resolves nowhere, so going there directly has to fail, and the error that names the
  // host is the sign that this was tried.
  await expect.poll(told, { timeout: 20_000 }).toMatch(/models\.invalid/);
  expect(tunnels).toEqual([]);
});

test("an encrypted model server with a port of its own is reached where the proxy of the system's settings refuses it", async () => {
  const [proxy, server] = [createServer(), createServer()];
  for (const each of [proxy, server]) {
    each.listen(0, '127.0.0.1');
    onTestFinished(() => void each.close());
    await once(each, 'listening');
  }
  const portOf = (of: typeof server) => (of.address() as AddressInfo).port;
  proxy.on('connect', (_request, socket) => socket.end('HTTP/1.1 403 Forbidden\r\n\r\n'));
  // Loaded by `--require` before the agent's own code, this leads `models.invalid` to this
  // computer and leaves other names alone. The agent still sees a host that does not look local,
  // so the proxy applies to it.
  const { path } = createFolder({
    'names.cjs': `const dns = require('dns'), { lookup } = dns;
      dns.lookup = (name, ...rest) => lookup(name === 'models.invalid' ? '127.0.0.1' : name, ...rest);`,
  });
  const options = { baseURL: `https://models.invalid:${portOf(server)}/v1` };
  const { api } = await startProgram(createFolder().path, {
    ...settings(`ProxyType=1\nhttpsProxy=127.0.0.1:${portOf(proxy)}`),
    NODE_OPTIONS: `--require=${join(path, 'names.cjs')}`,
    VORN_CONFIG_CONTENT: JSON.stringify({ provider: { own: { npm: '@ai-sdk/openai-compatible', options } } }),
  });
  // `connection` fires as soon as the socket is open. That is enough here, since this server
  // speaks no TLS and no request could be read from it.
  const arrival = once(server, 'connection');
  void api.provider.list({}, { throwOnError: false });
  await arrival;
});

test("a model server behind the SOCKS proxy of the system's settings is reached through it, also unencrypted", async () => {
  const proxy = createServer().listen(0, '127.0.0.1');
  onTestFinished(() => void proxy.close());
  await once(proxy, 'listening');
  const provider = { own: { npm: '@ai-sdk/openai-compatible', options: { baseURL: 'http://models.invalid/v1' } } };
  const { api } = await startProgram(createFolder().path, {
    ...settings(`ProxyType=1\nsocksProxy=socks://127.0.0.1:${(proxy.address() as AddressInfo).port}`),
    VORN_CONFIG_CONTENT: JSON.stringify({ provider }),
  });
  // The server does not speak SOCKS, so the opened connection is all there is to see. The name
  // resolves nowhere, which rules out that the agent got to the model server directly.
  const arrival = once(proxy, 'connection');
  void api.provider.list({}, { throwOnError: false });
  await arrival;
});

test('the agent ends with its children when it is told to, and when its parent is gone', async () => {
  const parent = spawn('sleep', ['60']);
  const state = createFolder().path;
  // The process that really started the agent is this test, which lives on. `VORN_PARENT_PID`
  // names the `sleep` instead, whose end can be brought about.
  const agent = await startProgram(state, { ...ALLOWED, VORN_PARENT_PID: String(parent.pid) });
  const { child } = agent;
  const { session, pid } = await startCommand(agent);
  // Listens before the parent is killed, as the agent may end at any moment after that.
  const ended = exitOf(child);
  parent.kill();
  // Code 0 and no signal: the agent noticed the loss and ended by itself.
  expect(await ended).toEqual([0, null]);
  // Checked at once and not polled as after SIGKILL: an agent that ends in order has to have
  // stopped its commands before its own exit.
  expect(isRunning(pid)).toBe(false);

  // Nobody stopped the turn, so it is not said to be aborted.
  const next = await startProgram(state);
  const { data: messages } = await next.api.session.messages({ sessionID: session.id });
  expect(messages.at(-1)?.info).toMatchObject({
    error: { data: { message: 'The program ended unexpectedly while the agent answered.' } },
  });
});
