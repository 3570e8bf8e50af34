import './smallHeap';
import { subscribe } from 'node:diagnostics_channel';
import { isIPv4, type Socket } from 'node:net';
import tls, { type SecureContext } from 'node:tls';
import { parseArgs } from 'node:util';
import { type Dispatcher, patientDispatcher } from '@vorn/agent-client';
import { silentLogger } from '@vorn/kernel';
import { alongItsWay, createTrust, directHosts, isAmong, proxyOfSystem } from '@vorn/kernel/network';
import { startAgent } from './startAgent';
import { version } from './version';

const LONGEST_FAREWELL_MS = 4000;
const PARENT_CHECK_MS = 100;

const USAGE = `Usage: vorn serve [--hostname=127.0.0.1] [--port=0] [--cors=<origin>]…
       vorn --version`;

async function main(): Promise<void> {
  const { positionals, values } = parseArgs({
    allowPositionals: true,
    options: {
      hostname: { type: 'string', default: '127.0.0.1' },
      port: { type: 'string', default: '0' },
      cors: { type: 'string', multiple: true, default: [] },
      version: { type: 'boolean', default: false },
    },
  });
  if (values.version) return console.log(version);
  if (positionals[0] !== 'serve') throw new Error(USAGE);

  noticeLostConnections();
  trustWhomTheSystemTrusts();
  await goThroughProxy(process.env);
  const { hostname, port, cors } = values;
  const agent = await startAgent({ hostname, port: Number(port), corsOrigins: cors });
  console.log(`vorn server listening on ${agent.url}`);

  let isLeaving = false;
  const leave = (reason?: Error) => {
    if (isLeaving) return;
    isLeaving = true;
    setTimeout(() => process.exit(1), LONGEST_FAREWELL_MS).unref();
    void agent.close(reason).finally(() => process.exit(0));
  };
  // Nobody stopped the turns that are cut short, so they don't say so.
  const leaveClosed = () => leave(new Error('The program was closed while the agent answered.'));
  process.on('SIGTERM', leaveClosed);
  process.on('SIGINT', leaveClosed);
  watchParent(Number(process.env.VORN_PARENT_PID), () =>
    leave(new Error('The program ended unexpectedly while the agent answered.')),
  );
}

/**
 * An answer may be silent for as long as it likes, but its sender has to be there still. Node.js first asks after a minute,
 * and then once a second; ten times without a sign end the connection. So it outlives a network that is away for 20 seconds.
 */
function noticeLostConnections(): void {
  subscribe('undici:client:connected', (message) => (message as { socket: Socket }).socket.setKeepAlive(true, 12_000));
}

/** Node.js alone knows no company's own authority. What names those whom it trusts keeps to them. */
function trustWhomTheSystemTrusts(): void {
  const { createSecureContext } = tls;
  let trust: SecureContext | undefined;
  tls.createSecureContext = (options = {}) => {
    const { ca, cert, pfx } = options;
    return ca || cert || pfx ? createSecureContext(options) : (trust ??= createTrust());
  };
}

/** Node.js leaves the proxy settings of the environment to its programs. */
async function goThroughProxy({ HTTP_PROXY, HTTPS_PROXY, http_proxy, https_proxy }: NodeJS.ProcessEnv): Promise<void> {
  // Often written without the "http://" that Node.js needs. An address that it cannot use must not end the agent.
  const addressOf = (proxy = '') => {
    const address = proxy.includes('://') ? proxy.replace(/^socks5h:/i, 'socks5:') : proxy && `http://${proxy}`;
    return URL.canParse(address) && /^(https?|socks5?):/i.test(address) ? address : '';
  };
  const httpProxy = addressOf(http_proxy || HTTP_PROXY);
  const httpsProxy = addressOf(https_proxy || HTTPS_PROXY);
  if (!httpProxy && !httpsProxy) return followSettings();
  const { Agent, EnvHttpProxyAgent, setGlobalDispatcher } = await import('undici');
  const direct = new Agent();
  setGlobalDispatcher(
    // Proxies mostly tunnel to port 443 alone, and pass on themselves what is not encrypted.
    new EnvHttpProxyAgent({ httpProxy, httpsProxy, proxyTunnel: false }).compose((dispatch) => (options, handler) => {
      // All of 127.0.0.0/8 is this computer, and `NO_PROXY` can only name single addresses.
      const { hostname } = new URL(options.origin ?? 'http://localhost');
      const isHere = isIPv4(hostname) && hostname.startsWith('127.');
      return isHere ? direct.dispatch(options, handler) : dispatch(options, handler);
    }),
  );
}

/** Where the environment names no proxy, the system's settings may. They change when a computer comes to another network. */
function followSettings(): void {
  const direct = directHosts(process.env);
  const ofSystem = proxyOfSystem(silentLogger);
  const way = alongItsWay(async (server) => {
    const proxy = isAmong(direct, server) ? undefined : await ofSystem(server);
    // Such proxies mostly tunnel to port 443 alone, and what is not encrypted is mostly a server in one's own network.
    return server.protocol === 'http:' && proxy?.startsWith('http') ? undefined : proxy;
  }, patientDispatcher);
  const { fetch } = globalThis;
  globalThis.fetch = (input, init) => {
    const { dispatcher = patientDispatcher } = { ...init } as { dispatcher?: Dispatcher };
    return fetch(input, { ...init, dispatcher: dispatcher === patientDispatcher ? way : dispatcher } as RequestInit);
  };
}

/** The program that started the agent may end without a word. */
function watchParent(pid: number, onGone: () => void): void {
  if (!pid) return;
  setInterval(() => {
    try {
      process.kill(pid, 0);
    } catch {
      onGone();
    }
  }, PARENT_CHECK_MS).unref();
}

main().catch((error: unknown) => {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
});
