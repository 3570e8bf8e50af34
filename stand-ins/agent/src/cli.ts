import './smallHeap';
import tls, { type SecureContext } from 'node:tls';
import { parseArgs } from 'node:util';
import { type Dispatcher, patientDispatcher } from '@vorn/agent-client';
import { silentLogger } from '@vorn/kernel';
import { alongItsWay, createTrust, directHosts, isAmong, proxyOfSystem } from '@vorn/kernel/network';
import { innermostCause } from './http/errors';
import { noticeLostConnections } from './lostConnections';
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
  // Also in place of its command line: `pkill -f serve` means the server of a project.
  process.title = 'vorn-agent';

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
async function goThroughProxy(environment: NodeJS.ProcessEnv): Promise<void> {
  const { HTTP_PROXY, HTTPS_PROXY, http_proxy, https_proxy } = environment;
  // Often written without the "http://" that Node.js needs. An address that it cannot use must not end the agent.
  const addressOf = (proxy = '') => {
    const address = proxy.includes('://') ? proxy.replace(/^socks5h:/i, 'socks5:') : proxy && `http://${proxy}`;
    return URL.canParse(address) && /^(https?|socks5?):/i.test(address) ? address : '';
  };
  const httpProxy = addressOf(http_proxy || HTTP_PROXY);
  const httpsProxy = addressOf(https_proxy || HTTPS_PROXY);
  if (!httpProxy && !httpsProxy) return followSettings();
  const { Agent, EnvHttpProxyAgent, setGlobalDispatcher } = await import('undici');
  const directly = new Agent();
  const direct = directHosts(environment);
  setGlobalDispatcher(
    // Proxies mostly tunnel to port 443 alone, and pass on themselves what is not encrypted.
    new EnvHttpProxyAgent({ httpProxy, httpsProxy, proxyTunnel: false }).compose((dispatch) => (options, handler) => {
      // The library knows no networks there, such as 10.0.0.0/8.
      const isDirect = isAmong(direct, new URL(options.origin ?? 'http://localhost'));
      return isDirect ? directly.dispatch(options, handler) : dispatch(options, handler);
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
  globalThis.fetch = async (input, init) => {
    const { dispatcher = patientDispatcher } = { ...init } as { dispatcher?: Dispatcher };
    const send = (along: Dispatcher) => fetch(input, { ...init, dispatcher: along } as RequestInit);
    if (dispatcher !== patientDispatcher) return send(dispatcher);
    return send(way).catch((refusal: Error) => {
      // Nothing has been sent yet, and a server with a port of its own is mostly in one's own network, too.
      const { port } = new URL(input instanceof Request ? input.url : input);
      if (!port || !/^Proxy response \((?!407)/.test(innermostCause(refusal).message)) throw refusal;
      return send(patientDispatcher).catch(() => Promise.reject(refusal));
    });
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
