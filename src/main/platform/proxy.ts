import http from 'node:http';
import https from 'node:https';
import { isIPv4 } from 'node:net';
import type { Duplex } from 'node:stream';
import tls from 'node:tls';

const LOOPBACK = ['localhost', '.localhost', '127.0.0.1', '::1', '[::1]'];

/**
 * The first usable address, in the form that the library takes. Many programs take one without "http://", and others
 * tell by "socks5h" that the proxy looks up the names, which it does here in any case.
 */
function firstAddress(...given: (string | undefined)[]): string | undefined {
  return given
    .flatMap((address) => address || [])
    .map((address) => (address.includes('://') ? address.replace(/^socks5h:/i, 'socks5:') : `http://${address}`))
    .find((address) => URL.canParse(address) && /^(https?|socks5?):/i.test(address));
}

export function findProxy({ https_proxy, HTTPS_PROXY, http_proxy, HTTP_PROXY }: NodeJS.ProcessEnv): string | undefined {
  return firstAddress(https_proxy, HTTPS_PROXY, http_proxy, HTTP_PROXY);
}

/** The proxy for addresses without encryption. */
export const findPlainProxy = (environment: NodeJS.ProcessEnv): string | undefined =>
  firstAddress(environment.http_proxy, environment.HTTP_PROXY) ?? findProxy(environment);

/** The hosts that are reached directly: those that the environment names, and always this computer. */
export function excludedHosts({ no_proxy, NO_PROXY }: NodeJS.ProcessEnv): string[] {
  const named = (no_proxy || NO_PROXY || '').split(',').map((host) => host.trim());
  return [...new Set([...named.filter((host) => host !== ''), ...LOOPBACK])];
}

/** All of 127.0.0.0/8 is this computer. */
export const isLoopbackAddress = (host: string): boolean => isIPv4(host) && host.startsWith('127.');

function isExcluded(host: string, excluded: readonly string[]): boolean {
  return excluded.some((entry) => {
    const name = entry.replace(/^\*?\./, '');
    if (name === '127.0.0.1' && isLoopbackAddress(host)) return true;
    return entry === '*' || host === name || host.endsWith(`.${name}`);
  });
}

/** Tells how to reach a server: the socket, once there is one, or what went wrong. */
type Connected = (error: Error | null, socket: Duplex) => void;

/** Reaches each server through a tunnel that the proxy opens to it. */
class TunnelAgent extends https.Agent {
  constructor(
    private readonly proxy: URL,
    private readonly excluded: readonly string[],
  ) {
    super({ keepAlive: true });
  }

  override createConnection(options: https.RequestOptions, done?: Connected): Duplex | null | undefined {
    const host = options.host ?? 'localhost';
    if (isExcluded(host, this.excluded)) return super.createConnection(options, done);
    const { protocol, hostname, port, username, password } = this.proxy;
    const credentials = Buffer.from(`${decodeURIComponent(username)}:${decodeURIComponent(password)}`);
    const request = (protocol === 'https:' ? https : http).request({
      agent: false,
      host: hostname,
      port: port || (protocol === 'https:' ? 443 : 80),
      method: 'CONNECT',
      path: `${host}:${options.port ?? 443}`,
      headers: username ? { 'proxy-authorization': `Basic ${credentials.toString('base64')}` } : {},
    });
    request.once('error', (error) => done?.(error, request.socket!));
    request.once('connect', ({ statusCode }, socket) => {
      if (statusCode === 200) done?.(null, tls.connect({ ...(options as tls.ConnectionOptions), socket }));
      else done?.(new Error(`The proxy answered ${statusCode}.`), socket.destroy());
    });
    request.end();
    return undefined;
  }
}

/** Leads the requests of Node.js's own `https` module through the proxy. */
export function tunnelThroughProxy(proxy: string, excluded: readonly string[]): void {
  https.globalAgent = new TunnelAgent(new URL(proxy), excluded);
}
