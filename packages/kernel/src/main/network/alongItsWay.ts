import type { SecureContext } from 'node:tls';
import type { Dispatcher } from '@vorn/agent-client';
import type { FindProxy } from './proxy';

/** Answers may take as long as they need: some are streams that stay open for hours. */
export const patience = { headersTimeout: 0, bodyTimeout: 0 };

/** What knows proxies takes memory and time that nobody else needs to spend. */
async function createProxyAgent(uri: string, trust: { secureContext?: SecureContext }): Promise<Dispatcher> {
  const { ProxyAgent } = await import('undici');
  // A SOCKS proxy would be greeted with TLS, too.
  const proxyTls = uri.startsWith('https:') ? trust : undefined;
  return new ProxyAgent({ uri, ...patience, requestTls: trust, proxyTls });
}

/** Sends each request through the proxy that leads to its server, or else with `direct`. */
export function alongItsWay(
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
