/*
 * Runs proxyOfSystem against made-up GNOME and KDE settings and compares the proxy address it
 * gives for a server, where undefined stands for a direct connection. Each test gets a fresh
 * folder that is both the configuration home and the first entry of the PATH, so files written
 * there take the place of the desktop's own. A finder keeps its answer for a minute, so settings
 * are written before its first lookup, and tests about that minute replace the clock.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer as createWebServer, type ServerResponse } from 'node:http';
import { type AddressInfo, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { proxyOfSystem } from './systemProxy';

let folder: string;
let logged: unknown[];
const logger = { info: () => {}, warn: (sentence: unknown) => void logged.push(sentence) };

beforeEach(() => {
  logged = [];
  folder = mkdtempSync(join(tmpdir(), 'vorn-settings-'));
  vi.stubEnv('XDG_CONFIG_HOME', folder);
  // The folder stands first, so its gsettings script is found before an installed one; the rest of
  // the PATH stays because that script needs cat.
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
  vi.stubEnv('XDG_CURRENT_DESKTOP', 'GNOME');
  // The session name can select a desktop's settings just as the desktop name can, so the one of
  // the machine that runs the tests must not remain.
  vi.stubEnv('DESKTOP_SESSION', '');
});

afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

/** What the program of this name prints on a desktop that has such settings. */
function setGnome(settings: string): void {
  const lines = settings.trim().split(/\n */);
  // A line with a leading dot belongs to a child schema and is joined directly, as in
  // "org.gnome.system.proxy.http port 8080"; others are keys of the schema itself and get a space,
  // as in "org.gnome.system.proxy mode 'manual'".
  const text = lines.map((line) => `org.gnome.system.proxy${line.startsWith('.') ? '' : ' '}${line}`).join('\n');
  // The quotes around END keep the shell from expanding anything within the settings.
  writeFileSync(join(folder, 'gsettings'), `#!/bin/sh\ncat <<'END'\n${text}\nEND\n`, { mode: 0o755 });
}

function setKde(settings: string): void {
  vi.stubEnv('XDG_CURRENT_DESKTOP', 'KDE');
  const text = settings.trim().replaceAll(/\n */g, '\n');
  // The sections before and after check that only the proxy section is read: of two equal keys the
  // later wins, so the ProxyType=0 at the end would otherwise override the one under test.
  writeFileSync(
    join(folder, 'kioslaverc'),
    `[$Version]\nupdate_info=a\n\n[Proxy Settings][$i]\n${text}\n\n[Other]\nProxyType=0\n`,
  );
}

/**
 * Resolves to the port in use; for port 0 the operating system picks a free one. The server is
 * closed when the calling test finishes.
 */
async function listen(server: Server, host = '127.0.0.1', port = 0): Promise<number> {
  await new Promise<void>((done) => server.listen(port, host, done));
  onTestFinished(() => void server.close());
  return (server.address() as AddressInfo).port;
}

/**
 * One finder serves all the addresses, so they share a single reading of the settings. Each call
 * makes a new finder, so settings written between two calls count at once.
 */
async function waysTo(...addresses: string[]) {
  const find = proxyOfSystem(logger);
  return Promise.all(addresses.map((address) => find(new URL(address))));
}

test('the hosts of GNOME lead to all servers but those left out', async () => {
  setGnome(`
    ignore-hosts ['localhost', '*.corp.example', 'exact.example', 'port.example:8443', '10.0.0.0/8', 'fd00::/8', '10.0.0.0/99']
    mode 'manual'
    .http host 'plain.example'
    .http port 8080
    .https host 'http://secure.example/'
    .https port 0
    .socks host ''
    .socks port 0`);
  const direct = ['a.corp.example', 'exact.example', 'port.example:8443', '10.1.2.3', '[fd00::1]'];
  expect(await waysTo(...direct.map((host) => `https://${host}`))).toEqual(direct.map(() => undefined));
  // These just miss the patterns: "*.corp.example" doesn't cover corp.example itself, an exact
  // name covers no subdomain, its dot stands for no other character, and a pattern with a port
  // needs that port, while https without one means 443.
  const led = ['corp.example', 'a.exact.example', 'exact-example', 'port.example', '11.1.2.3', '[fe00::1]'];
  expect(await waysTo(...led.map((host) => `https://${host}`))).toEqual(led.map(() => 'http://secure.example'));
  expect(await waysTo('http://other.example')).toEqual(['http://plain.example:8080']);
});

test('where GNOME has only a SOCKS host, it leads to all, and without "manual" none does', async () => {
  const hosts = ".http host ''\n.socks host 'socks.example'\n.socks port 1080";
  setGnome(`ignore-hosts @as []\nmode 'manual'\n${hosts}`);
  expect(await waysTo('https://a.example', 'http://a.example')).toEqual(Array(2).fill('socks5://socks.example:1080'));
  // The hosts stay the same as above, so the mode alone makes the difference.
  setGnome(`ignore-hosts @as []\nmode 'none'\n${hosts}`);
  expect(await waysTo('https://a.example')).toEqual([undefined]);
});

// "ubuntu:GNOME" counts because the variable is split at its colons and one known name is enough.
// For the last three the script would answer as well, but it isn't asked.
test.each([
  ['ubuntu:GNOME', 'ubuntu', true],
  ['X-Cinnamon', 'cinnamon', true],
  ['MATE', 'mate', true],
  ['XFCE', 'xfce', false],
  ['sway', '', false],
  ['', '', false],
])('on the desktop "%s" the settings of GNOME count as little as for Chromium', async (desktop, session, count) => {
  vi.stubEnv('XDG_CURRENT_DESKTOP', desktop);
  vi.stubEnv('DESKTOP_SESSION', session);
  setGnome("mode 'manual'\n.http host 'proxy.example'\n.http port 80");
  expect(await waysTo('http://a.example')).toEqual([count ? 'http://proxy.example:80' : undefined]);
});

test('the hosts of KDE lead to all servers but those left out, or only to these', async () => {
  // An excluded name covers its subdomains too. The port may follow a space or a colon, and the
  // mark "[$e]" behind a key is dropped.
  const hosts =
    'NoProxyFor=corp.example,.other.example\nhttpProxy=http://proxy.example 3128\nhttpsProxy[$e]=proxy.example:3129';
  const servers = ['https://a.corp.example', 'http://other.example', 'https://b.example', 'http://b.example'];
  const [secure, plain] = ['http://proxy.example:3129', 'http://proxy.example:3128'];
  setKde(`ProxyType=1\n${hosts}`);
  expect(await waysTo(...servers)).toEqual([undefined, undefined, secure, plain]);
  // Now the same list names the only hosts that use the proxies, so each expected answer turns
  // around.
  setKde(`ProxyType=1\nReversedException=true\n${hosts}`);
  expect(await waysTo(...servers)).toEqual([secure, plain, undefined, undefined]);
});

test('settings that change are followed a minute later', async () => {
  // The clock stands still until the test moves it. Settings are read anew once more than 60,000
  // ms have passed: at 0 the second lookup still gets the old answer, at 61,000 the new one.
  const now = vi.spyOn(performance, 'now').mockReturnValue(0);
  setGnome("mode 'none'");
  const find = proxyOfSystem(logger);
  const server = new URL('http://a.example');
  expect(await find(server)).toBeUndefined();
  setGnome("mode 'manual'\n.http host 'proxy.example'\n.http port 80");
  expect(await find(server)).toBeUndefined();
  now.mockReturnValue(61_000);
  expect(await find(server)).toBe('http://proxy.example:80');
});

test('a configuration file decides for each server, and what its code can do ends there', async () => {
  // The script names port 1 first, where nothing is expected to listen, so getting this server's
  // port shows that a dead proxy is passed over for the next.
  const port = await listen(createServer());
  // The endless loop has to be cut off and end in a direct connection. Each typeof gives
  // "undefined" where a global is out of the script's reach, and the three joined words come back
  // as the proxy's host.
  writeFileSync(
    join(folder, 'proxy.pac'),
    `function FindProxyForURL(url, host) {
      if (host === 'endless.example') while (true);
      if (host === 'curious.example') return 'PROXY ' + typeof process + typeof require + typeof fetch + ':1';
      if (isInNet(myIpAddress(), '0.0.0.0', '255.255.255.255') || shExpMatch(host, '*.corp.example')) return 'DIRECT';
      return 'PROXY 127.0.0.1:1; SOCKS5 127.0.0.1:${port}; DIRECT';
    }`,
  );
  setGnome(`autoconfig-url 'file://${folder}/proxy.pac'\nmode 'auto'`);
  const hosts = ['endless.example', 'curious.example', 'a.corp.example', 'other.example'];
  const ways = await waysTo(...hosts.map((host) => `https://${host}`));
  expect(ways).toEqual([undefined, 'http://undefinedundefinedundefined:1', undefined, `socks5://127.0.0.1:${port}`]);
});

test.each(['http://127.0.0.1:1/proxy.pac', '/nowhere/proxy.pac'])(
  'requests go directly where the configuration "%s" cannot be had, and the log tells',
  async (address) => {
    setKde(`ProxyType=2\nProxy Config Script=${address}`);
    expect(await waysTo('https://a.example')).toEqual([undefined]);
    // There is exactly one entry, because the logger here collects warnings and drops what is
    // merely info.
    expect(logged).toEqual([expect.stringContaining(address)]);
  },
);

test('while a configuration file cannot be reached, requests go on as it said before', async () => {
  const now = vi.spyOn(performance, 'now').mockReturnValue(0);
  // Responses are held back until the test answers them, so it decides when the configuration
  // arrives.
  const waiting: ServerResponse[] = [];
  const server = createWebServer((_request, response) => void waiting.push(response));
  // While no request is waiting, shift gives undefined and this throws, which makes the
  // surrounding vi.waitFor try again.
  const answer = (proxy: string) => waiting.shift()!.end(`function FindProxyForURL() { return 'PROXY ${proxy}'; }`);
  setKde(`ProxyType=2\nProxy Config Script=http://127.0.0.1:${await listen(server)}/proxy.pac`);
  const find = proxyOfSystem(logger);
  const way = () => find(new URL('https://a.example'));
  const first = way();
  await vi.waitFor(() => answer('one.example:80'));
  expect(await first).toBe('http://one.example:80');
  now.mockReturnValue(61_000);
  // The minute is over, so this lookup requests the file again, but it follows the earlier one
  // instead of waiting for the reply.
  expect(await way()).toBe('http://one.example:80');
  await vi.waitFor(() => answer('two.example:80'));
  // The new configuration takes over some time after the reply is sent, when it has been read, so
  // the lookup is repeated until then.
  await vi.waitFor(async () => expect(await way()).toBe('http://two.example:80'));
});

test('nobody waits a second time for a proxy that does not answer, and once it does it is used', async () => {
  const proxy = createServer();
  // Nobody else takes its port there meanwhile.
  const host = '127.0.0.77';
  // Listening briefly and closing again gives a port that is known but refuses connections.
  const port = await listen(proxy, host);
  await new Promise((done) => proxy.close(done));
  writeFileSync(
    join(folder, 'proxy.pac'),
    `function FindProxyForURL() { return 'PROXY ${host}:${port}; PROXY other.example:80'; }`,
  );
  setKde(`ProxyType=2\nProxy Config Script=${folder}/proxy.pac`);
  const find = proxyOfSystem(logger);
  const way = () => find(new URL('https://a.example'));
  expect(await way()).toBe('http://other.example:80');
  await listen(proxy, host, port);
  // The proxy listens again, yet this lookup still gets the other one. Only a later one finds it
  // back in use, hence the repeated asking below.
  expect(await way()).toBe('http://other.example:80');
  await vi.waitFor(async () => expect(await way()).toBe(`http://${host}:${port}`));
});
