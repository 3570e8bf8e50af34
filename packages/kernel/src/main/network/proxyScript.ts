import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { connect } from 'node:net';
import { createPacResolver } from 'pac-resolver';
import { QuickJS } from 'quickjs-wasi';
import interpreter from 'quickjs-wasi/quickjs.wasm?url&inline';
import { createDispatcher, sendWithoutTimeout } from '@vorn/agent-client';
import { type FindProxy, firstAddress } from './proxy';
import { createTrust } from './trustedCertificates';

const LOAD_MS = 10_000;
const REACH_MS = 3000;

/** The program stands still while the file's code runs. */
const RUN_MS = 1000;
const MEMORY_BYTES = 64 * 2 ** 20;

const SCHEMES: Record<string, string> = {
  PROXY: 'http',
  HTTP: 'http',
  HTTPS: 'https',
  SOCKS: 'socks5',
  SOCKS5: 'socks5',
};

let last: { code: string; find: FindProxy } | undefined;

/** Follows a proxy configuration file (PAC). Its code comes from the network, so it runs in an interpreter of its own. */
export async function readProxyScript(address: string): Promise<FindProxy> {
  const code = await load(address);
  if (code !== last?.code) last = { code, find: await follow(code) };
  return last.find;
}

async function load(address: string): Promise<string> {
  if (/^(\/|file:)/.test(address)) return readFile(address.startsWith('/') ? address : new URL(address), 'utf8');
  const connection = address.startsWith('https:') ? { connect: { secureContext: createTrust() } } : {};
  const signal = AbortSignal.timeout(LOAD_MS);
  const response = await sendWithoutTimeout(address, { signal }, createDispatcher(connection));
  if (!response.ok) throw new Error(`The server answered ${response.status}.`);
  return response.text();
}

async function follow(code: string): Promise<FindProxy> {
  let end = 0;
  const isOverdue = () => {
    if (!end) {
      end = performance.now() + RUN_MS;
      setImmediate(() => (end = 0));
    }
    return performance.now() > end;
  };
  const machine = await QuickJS.create({
    wasm: Buffer.from(interpreter.slice(interpreter.indexOf(',') + 1), 'base64'),
    memoryLimit: MEMORY_BYTES,
    interruptHandler: isOverdue,
  });
  const decide = createPacResolver(machine, code, { sandbox: { alert: () => {}, myIpAddress } });
  return async ({ origin }) => {
    const answer = await decide(`${origin}/`);
    const ways = String(answer ?? '')
      .split(';')
      .flatMap((way) => {
        const [kind = '', host] = way.trim().split(/\s+/);
        if (kind.toUpperCase() === 'DIRECT') return [undefined];
        const scheme = SCHEMES[kind.toUpperCase()];
        return firstAddress(scheme && host && `${scheme}://${host}`) ?? [];
      });
    // Each is there for when those before it can't be reached.
    for (const way of ways.slice(0, -1)) if (!way || (await isReachable(way))) return way;
    return ways.at(-1);
  };
}

/** The proxies that did not answer when they were last tried. */
const silent = new Set<string>();

/** Waits only once for a proxy that does not answer: until it does again, it is tried beside the requests. */
async function isReachable(proxy: string): Promise<boolean> {
  const answer = reach(proxy).then((isReached) => {
    if (isReached) silent.delete(proxy);
    else silent.add(proxy);
    return isReached;
  });
  return !silent.has(proxy) && answer;
}

async function reach(proxy: string): Promise<boolean> {
  const { protocol, hostname, port } = new URL(proxy);
  const usualPort = { 'http:': 80, 'https:': 443 }[protocol] ?? 1080;
  const socket = connect({ host: hostname.replace(/^\[|\]$/g, ''), port: Number(port) || usualPort });
  try {
    await once(socket, 'connect', { signal: AbortSignal.timeout(REACH_MS) });
    return true;
  } catch {
    return false;
  } finally {
    socket.destroy();
  }
}

/** The library's own connects to a server on the internet, and behind a company's walls that takes minutes to fail. */
async function myIpAddress(): Promise<string> {
  const socket = createSocket('udp4');
  try {
    // Nothing is sent: the system only tells from which address it would be.
    socket.connect(53, '8.8.8.8');
    await once(socket, 'connect');
    return socket.address().address;
  } catch {
    return '127.0.0.1';
  } finally {
    socket.close();
  }
}
