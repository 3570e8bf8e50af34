import { sendWithoutTimeout } from '@vorn/agent-client';
import { scopedLogger } from './logger';
import { excludedHosts, findPlainProxy, findProxy, isLoopbackAddress, tunnelThroughProxy } from './proxy';

/**
 * Sends the process's requests through the proxy that the environment names. Programs on this computer are always
 * reached directly. Answers may take as long as they need: some are streams that stay open for hours.
 */
async function installDispatcher(): Promise<void> {
  const { Agent, EnvHttpProxyAgent, setGlobalDispatcher } = await import('undici');
  const patience = { headersTimeout: 0, bodyTimeout: 0 };
  const direct = new Agent(patience);
  const outside = new EnvHttpProxyAgent({
    httpProxy: findPlainProxy(process.env) ?? '',
    httpsProxy: findProxy(process.env) ?? '',
    noProxy: excludedHosts(process.env).join(','),
    ...patience,
  });
  setGlobalDispatcher(
    outside.compose((dispatch) => (options, handler) => {
      const isHere = isLoopbackAddress(new URL(options.origin ?? 'http://localhost').hostname);
      return isHere ? direct.dispatch(options, handler) : dispatch(options, handler);
    }),
  );
}

/** The main process's way to the network. */
export class HttpClient {
  readonly #proxyReady: Promise<void> | undefined;

  constructor() {
    const proxy = findProxy(process.env);
    if (!proxy) return;
    scopedLogger('proxy-agent').info(`Requests to the outside go through ${new URL(proxy).host}.`);
    // Libraries send requests by themselves, and find the way set here.
    if (/^http/i.test(proxy)) tunnelThroughProxy(proxy, excludedHosts(process.env));
    this.#proxyReady = installDispatcher();
  }

  readonly fetch: typeof fetch = async (input, init) => {
    const target = input instanceof URL ? input.href : input;
    // What knows proxies takes memory and time that nobody else needs to spend.
    if (!this.#proxyReady) return sendWithoutTimeout(target, init);
    await this.#proxyReady;
    return fetch(target, init);
  };
}
