import type { SecureContext } from 'node:tls';
import { createDispatcher, type Dispatcher, patientDispatcher, sendWithoutTimeout } from '@vorn/agent-client';
import { createTrust } from '@vorn/kernel/certificates';
import { scopedLogger } from './logger';
import { directHosts, type FindProxy, isAmong, leadOwnRequests, proxiesOfVariables } from './proxy';
import { proxyOfSystem } from './systemProxy';

const logger = scopedLogger('proxy-agent');

/** Answers may take as long as they need: some are streams that stay open for hours. */
const patience = { headersTimeout: 0, bodyTimeout: 0 };

/** What knows proxies takes memory and time that nobody else needs to spend. */
async function createProxyAgent(uri: string, trust: { secureContext?: SecureContext }): Promise<Dispatcher> {
  const { ProxyAgent } = await import('undici');
  // A SOCKS proxy would be greeted with TLS, too.
  const proxyTls = uri.startsWith('https:') ? trust : undefined;
  return new ProxyAgent({ uri, ...patience, requestTls: trust, proxyTls });
}

/** Sends each request through the proxy that leads to its server, or else with `direct`. */
function alongItsWay(
  findProxy: FindProxy,
  direct: Dispatcher,
  trust: { secureContext?: SecureContext } = {},
): Dispatcher {
  const agents = new Map<string, Promise<Dispatcher>>();
  const agentFor = async (server: URL): Promise<Dispatcher> => {
    const proxy = await findProxy(server);
    if (!proxy) return direct;
    if (!agents.has(proxy)) agents.set(proxy, createProxyAgent(proxy, trust));
    return agents.get(proxy)!;
  };
  return {
    dispatch(options, handler) {
      const { origin } = options as { origin: string | URL };
      agentFor(new URL(origin))
        .then((agent) => agent.dispatch(options, handler))
        .catch((error) => {
          // Who waits for the answer hears by one of these, according to the version of Node.js.
          const { onResponseError, onError } = handler as Record<string, (...args: unknown[]) => void>;
          if (onResponseError) onResponseError.call(handler, null, error);
          else onError?.call(handler, error);
        });
      return true;
    },
  };
}

/** With NODE_USE_ENV_PROXY, Node.js itself leads all requests through the proxy, also those to this computer. */
async function replaceOwnWay(): Promise<void> {
  const { Agent, setGlobalDispatcher } = await import('undici');
  setGlobalDispatcher(new Agent());
}

/** The main process's way to the network. Programs on this computer are always reached directly. */
export class HttpClient {
  readonly #findProxy: FindProxy;
  readonly #plain: Dispatcher;
  #trusting: Promise<Dispatcher> | undefined;

  constructor() {
    const direct = directHosts(process.env);
    const proxies = proxiesOfVariables(process.env);
    if (proxies) logger.info(`Requests to the outside go through ${new URL(proxies.encrypted).host}.`);
    const ready = proxies && replaceOwnWay();
    const ofSystem = proxyOfSystem(logger);
    this.#findProxy = async (server) => {
      await ready;
      if (isAmong(direct, server)) return undefined;
      if (!proxies) return ofSystem(server);
      return server.protocol === 'https:' ? proxies.encrypted : proxies.plain;
    };
    this.#plain = alongItsWay(this.#findProxy, patientDispatcher);
    // Libraries send requests by themselves.
    leadOwnRequests(this.#findProxy);
    const { fetch } = globalThis;
    globalThis.fetch = (input, init) => fetch(input, { dispatcher: this.#plain, ...init } as RequestInit);
  }

  readonly fetch: typeof fetch = async (input, init) => {
    const target = input instanceof URL ? input.href : input;
    const isEncrypted = /^https:/i.test(typeof target === 'string' ? target : target.url);
    if (!isEncrypted) return sendWithoutTimeout(target, init, this.#plain);
    this.#trusting ??= this.#createTrusting();
    return sendWithoutTimeout(target, init, await this.#trusting);
  };

  /** Only here the system's certificates count, and they are read when they are first needed. */
  async #createTrusting(): Promise<Dispatcher> {
    const trust = { secureContext: createTrust() };
    return alongItsWay(this.#findProxy, createDispatcher({ ...patience, connect: trust }), trust);
  }
}
