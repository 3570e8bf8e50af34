import http from 'node:http';
import https from 'node:https';
import { BlockList, isIP } from 'node:net';
import type { Duplex } from 'node:stream';
import tls from 'node:tls';

/** Tells the address of the proxy that leads to a server, and none where the server is reached directly. */
export type FindProxy = (server: URL) => Promise<string | undefined>;

const LOOPBACK = ['localhost', '*.localhost', '127.0.0.0/8', '::1/128'];

/**
 * The first usable address, in the form that the library takes. Many programs take one without "http://", and others
 * tell by "socks5h" that the proxy looks up the names, which it does here in any case.
 */
export function firstAddress(...given: (string | undefined)[]): string | undefined {
  return given
    .flatMap((address) => address || [])
    .map((address) => (address.includes('://') ? address.replace(/^socks5h:/i, 'socks5:') : `http://${address}`))
    .find((address) => URL.canParse(address) && /^(https?|socks5?):/i.test(address));
}

/** The proxies that the environment names, if it does: for encrypted requests, and for others. */
export function proxiesOfVariables({ https_proxy, HTTPS_PROXY, http_proxy, HTTP_PROXY }: NodeJS.ProcessEnv) {
  const encrypted = firstAddress(https_proxy, HTTPS_PROXY, http_proxy, HTTP_PROXY);
  return encrypted ? { encrypted, plain: firstAddress(http_proxy, HTTP_PROXY) ?? encrypted } : undefined;
}

/** The hosts that no proxy leads to, wherever it is named: this computer, and those that the environment leaves out. */
export const directHosts = ({ no_proxy, NO_PROXY }: NodeJS.ProcessEnv): string[] => [
  ...LOOPBACK,
  ...withSubdomains(no_proxy || NO_PROXY || ''),
];

/** The patterns of a list in which a name also stands for all below it. */
export const withSubdomains = (list: string): string[] =>
  list
    .split(/[,\s]+/)
    .map((host) => host.replace(/^\*?\./, ''))
    .flatMap((host) => (host ? [host, `*.${host}`] : []));

/** The patterns are Chromium's: `*.example.com`, `example.com:8080`, `https://example.com`, `10.0.0.0/8`, `<local>`. */
export function isAmong(patterns: readonly string[], server: URL): boolean {
  const host = server.hostname.replace(/^\[|\]$/g, '');
  const port = server.port || (server.protocol === 'https:' ? '443' : '80');
  return patterns.some((pattern) => {
    if (pattern === '<local>') return !/[.:]/.test(host);
    const [, scheme, rest = ''] = /^(?:(\w+):\/\/)?(.*)$/.exec(pattern.toLowerCase()) ?? [];
    if (scheme && `${scheme}:` !== server.protocol) return false;
    const [network = '', bits] = rest.split('/');
    if (bits) return isInNetwork(host, network, Number(bits));
    const [, name = '', onlyPort] = isIP(rest) ? [rest, rest] : (/^(.*?)(?::(\d+))?$/.exec(rest) ?? []);
    if (onlyPort && onlyPort !== port) return false;
    const parts = name
      .replace(/^\[|\]$/g, '')
      .replace(/^\./, '*.')
      .split('*');
    return new RegExp(`^${parts.map((part) => part.replace(/[^\w-]/g, '\\$&')).join('.*')}$`).test(host);
  });
}

function isInNetwork(host: string, network: string, bits: number): boolean {
  const family = isIP(network);
  if (!family || isIP(host) !== family || !(bits <= (family === 4 ? 32 : 128))) return false;
  const addresses = new BlockList();
  addresses.addSubnet(network, bits, `ipv${family as 4 | 6}`);
  return addresses.check(host, `ipv${family as 4 | 6}`);
}

/** Tells how to reach a server: the socket, once there is one, or what went wrong. */
type Connected = (error: Error | null, socket: Duplex) => void;

function openTunnel(proxy: URL, options: https.RequestOptions, done?: Connected): void {
  const { protocol, hostname, port, username, password } = proxy;
  const credentials = Buffer.from(`${decodeURIComponent(username)}:${decodeURIComponent(password)}`);
  const { request: open, Agent } = protocol === 'https:' ? https : http;
  const request = open({
    // The proxy itself is reached directly.
    agent: new Agent(),
    host: hostname,
    port: port || (protocol === 'https:' ? 443 : 80),
    method: 'CONNECT',
    path: `${options.host}:${options.port ?? 443}`,
    headers: username ? { 'proxy-authorization': `Basic ${credentials.toString('base64')}` } : {},
  });
  request.once('error', (error) => done?.(error, request.socket!));
  request.once('connect', ({ statusCode }, socket) => {
    if (statusCode === 200) done?.(null, tls.connect({ ...(options as tls.ConnectionOptions), socket }));
    else done?.(new Error(`The proxy answered ${statusCode}.`), socket.destroy());
  });
  request.end();
}

/** Leads the requests of Node.js's own `https` module along their way. */
export function leadOwnRequests(findProxy: FindProxy): void {
  // For a request that shares no connections Node.js makes another agent of this class, and gives it nothing.
  class TunnelAgent extends https.Agent {
    override createConnection(options: https.RequestOptions, done?: Connected): undefined {
      const host = options.host ?? 'localhost';
      const server = new URL(`https://${isIP(host) === 6 ? `[${host}]` : host}:${options.port ?? 443}`);
      findProxy(server)
        .then((proxy) => {
          // No tunnel leads through another kind.
          if (proxy && /^http/i.test(proxy)) openTunnel(new URL(proxy), options, done);
          else done?.(null, super.createConnection(options)!);
        })
        .catch((error: Error) => done?.(error, undefined as never));
    }
  }
  // As Node.js's own, which with NODE_USE_ENV_PROXY also knows a proxy.
  https.globalAgent = new TunnelAgent({ keepAlive: true, timeout: 5000 });
}
