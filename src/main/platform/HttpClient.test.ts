/*
 * Sends real requests through the client to servers on this computer and checks which way they
 * take, whose certificates count and how they end. Proxies here are plain HTTP servers that note
 * what is asked of them. The client reads the variables in its constructor, so each test names its
 * proxy before it makes one. That constructor also replaces the global `fetch`.
 */
import { createServer, type Server } from 'node:http';
import https from 'node:https';
import { type AddressInfo, connect } from 'node:net';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { firstAddress } from '@vorn/kernel/network';
import { startUpdateFeed } from '@vorn/stand-in-updates';
import { HttpClient } from './HttpClient';
import { secondsUntilProbe } from '../../../tests/support/secondsUntilProbe';

/**
 * Port 0 lets the system pick a free port, which is returned. At the end of the test the
 * connections are cut as well, because a request that is still unanswered would keep its own open.
 */
async function listen(server: Server): Promise<number> {
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  return (server.address() as AddressInfo).port;
}

/** A file that only those can fetch who trust whom the system trusts: Node.js reads only once who that is. */
let address: string;
beforeAll(async () => {
  const feed = await startUpdateFeed({ folder: import.meta.dirname });
  // Has to be set before the first encrypted request of a client, which reads the certificates
  // then and keeps them.
  vi.stubEnv('SSL_CERT_FILE', feed.environment.NODE_EXTRA_CA_CERTS);
  address = `${feed.url}/HttpClient.ts`;
  return () => feed.close();
});

// The first test: what the others load may take the place of what Node.js brings.
test('a server whose authority only the system knows is reached, and only from here', async () => {
  // Node.js alone must fail here, or the success below would prove nothing about the client.
  await expect(fetch(address)).rejects.toThrow('fetch failed');
  // The feed serves this very folder, so the answer is the client's source.
  expect(await (await new HttpClient().fetch(address)).text()).toContain('class HttpClient');
});

test.runIf(process.platform === 'linux')('a download outlives a network that is away for a minute', async () => {
  const response = await new HttpClient().fetch(address);
  // The connection is looked up by the server's port, before the body is cancelled.
  expect(secondsUntilProbe(Number(new URL(address).port))).toBeGreaterThan(50);
  await response.body?.cancel();
});

/**
 * Takes the scheme first and the port later, because a row of the table is written before its
 * proxy listens.
 */
const nameInVariable = (scheme: string) => async (port: number) =>
  void vi.stubEnv('HTTPS_PROXY', `${scheme}127.0.0.1:${port}`);

/** With NODE_USE_ENV_PROXY. */
async function nameForNode(port: number) {
  const { EnvHttpProxyAgent, getGlobalDispatcher, setGlobalDispatcher } = await import('undici');
  await nameInVariable('http://')(port);
  const usual = getGlobalDispatcher();
  // This agent reads the variables when it is made, so the proxy is named first. The dispatcher
  // counts for the whole process and is put back after the test.
  setGlobalDispatcher(new EnvHttpProxyAgent());
  onTestFinished(() => setGlobalDispatcher(usual));
}

/**
 * Sets no proxy variable: one would win over the system's settings, and the client would not ask
 * for them.
 */
async function nameInSettings(port: number) {
  vi.stubEnv('XDG_CURRENT_DESKTOP', 'KDE');
  vi.stubEnv('XDG_CONFIG_HOME', mkdtempSync(join(tmpdir(), 'vorn-settings-')));
  const proxy = `http://127.0.0.1 ${port}`;
  const lines = ['[Proxy Settings]', 'ProxyType=1', `httpProxy=${proxy}`, `httpsProxy=${proxy}`];
  writeFileSync(join(process.env.XDG_CONFIG_HOME!, 'kioslaverc'), lines.join('\n'));
}

test.each([
  ['a variable names', nameInVariable('http://')],
  ['a variable names without "http://"', nameInVariable('')],
  ['a variable names, which Node.js follows, too', nameForNode],
  ["the system's settings name", nameInSettings],
])('requests to the outside pass the proxy that %s, those to this computer do not', async (_where, nameProxy) => {
  const port = await listen(createServer((_request, response) => response.end('answer')));
  const passed: string[] = [];
  // Every tunnel ends at the one local server, whatever host was asked for. So invented names get
  // an answer without being looked up.
  const proxy = createServer().on('connect', ({ url = '' }, socket) => {
    passed.push(url);
    const target = connect(port, '127.0.0.1', () => {
      socket.write('HTTP/1.1 200 Connected\r\n\r\n');
      target.pipe(socket).pipe(target);
    });
    // Without a listener, an error on a dropped tunnel would be thrown and end the test run.
    socket.on('error', () => target.destroy());
  });
  await nameProxy(await listen(proxy));
  onTestFinished(() => void vi.unstubAllEnvs());

  const ownAgent = https.globalAgent;
  onTestFinished(() => void (https.globalAgent = ownAgent));
  // Stubbed with itself, so that Vitest remembers the function that the constructor is about to
  // replace.
  vi.stubGlobal('fetch', globalThis.fetch);
  // `fetch` is an arrow function in a field, so it works when taken off its client.
  const { fetch } = new HttpClient();
  const read = async (address: string) => (await fetch(address)).text();
  expect(await read(`http://127.0.0.1:${port}/`)).toBe('answer');
  // All of 127.0.0.0/8 is this computer, although nobody listens there.
  await expect(read('http://127.0.0.2:9/')).rejects.toThrow();
  expect(passed).toEqual([]);
  expect(await read('http://outside.example/')).toBe('answer');
  // Plain HTTP takes a tunnel too, and the proxy is told the default port, 80.
  expect(passed).toEqual(['outside.example:80']);

  // Libraries use the module of Node.js. Behind the proxy stands no TLS here, so it ends after the tunnel.
  const send = (address: string, options = {}) =>
    new Promise((resolve) => https.get(address, options).on('error', resolve));
  await send('https://library.example/');
  // With `agent: false` Node.js makes a new agent for this request, so replacing the global one
  // would not be enough.
  await send('https://alone.example/', { agent: false });
  await send(`https://localhost:${port}/`);
  expect(passed).toEqual(['outside.example:80', 'library.example:443', 'alone.example:443']);
  // No such host exists, so an answer shows that the global `fetch` passes the proxy as well.
  expect(await (await globalThis.fetch('http://reports.example/')).text()).toBe('answer');
});

test('a SOCKS proxy is greeted in its own language', async () => {
  const firstBytes: (number | undefined)[] = [];
  const greeted = new AbortController();
  // A SOCKS greeting is no HTTP, so the server reports a client error and hands over the raw
  // bytes. The first is the protocol's version, 5. The abort comes before the socket is destroyed,
  // so the request ends as aborted and not as a lost connection.
  const proxy = createServer().on('clientError', ({ rawPacket }: Error & { rawPacket?: Buffer }, socket) => {
    firstBytes.push(rawPacket?.[0]);
    greeted.abort();
    socket.destroy();
  });
  vi.stubEnv('HTTPS_PROXY', `socks5://127.0.0.1:${await listen(proxy)}`);
  onTestFinished(() => void vi.unstubAllEnvs());
  vi.stubGlobal('fetch', globalThis.fetch);
  await expect(new HttpClient().fetch('https://outside.example/', { signal: greeted.signal })).rejects.toThrow(
    'aborted',
  );
  expect(firstBytes).toEqual([5]);
});

test('a request without an answer ends at its time limit, also when memory was cleared meanwhile', async () => {
  setFlagsFromString('--expose-gc');
  // The flag affects only contexts made after it was set, so `gc` is fetched from a new one.
  const collect = runInNewContext('gc') as () => void;
  let arrived = () => {};
  const arrival = new Promise<void>((resolve) => (arrived = resolve));
  const port = await listen(createServer(() => arrived()));
  const limit = new AbortController();
  const answer = new HttpClient().fetch(`http://127.0.0.1:${port}/`, { signal: limit.signal });
  await arrival;
  // Runs while the request is waiting. If nothing held the link between signal and request, it
  // would be collected here, and the abort below would reach nobody.
  collect();
  limit.abort();
  await expect(answer).rejects.toThrow('aborted');
});

// An address without a scheme counts as HTTP, and `socks5h` becomes `socks5`. SOCKS 4 and an
// address without a host give no proxy.
test.each([
  ['10.0.0.1:3128', 'http://10.0.0.1:3128'],
  ['socks5h://localhost:1080', 'socks5://localhost:1080'],
  ['socks4://localhost:1080', undefined],
  ['http://', undefined],
])('the proxy "%s" is used as %s', (given, used) => expect(firstAddress(given)).toBe(used));
