import type { SecureContext } from 'node:tls';
import { createDispatcher, type Dispatcher, sendWithoutTimeout } from '@vorn/agent-client';
import { scopedLogger } from './logger';
import { excludedHosts, findPlainProxy, findProxy, isLoopbackAddress, tunnelThroughProxy } from './proxy';
import { createTrust } from './trustedCertificates';

/** Answers may take as long as they need: some are streams that stay open for hours. */
const patience = { headersTimeout: 0, bodyTimeout: 0 };

/** Sends requests through the proxy that the environment names. Programs on this computer are always reached directly. */
async function createProxyDispatcher(trust: { secureContext?: SecureContext } = {}) {
  const { Agent, EnvHttpProxyAgent } = await import('undici');
  const direct = new Agent({ ...patience, connect: trust });
  const outside = new EnvHttpProxyAgent({
    httpProxy: findPlainProxy(process.env) ?? '',
    httpsProxy: findProxy(process.env) ?? '',
    noProxy: excludedHosts(process.env).join(','),
    ...patience,
    connect: trust,
    requestTls: trust,
    proxyTls: trust,
  });
  return outside.compose((dispatch) => (options, handler) => {
    const isHere = isLoopbackAddress(new URL(options.origin ?? 'http://localhost').hostname);
    return isHere ? direct.dispatch(options, handler) : dispatch(options, handler);
  });
}

async function installProxy(): Promise<void> {
  const { setGlobalDispatcher } = await import('undici');
  setGlobalDispatcher(await createProxyDispatcher());
}

/** The main process's way to the network. */
export class HttpClient {
  readonly #proxyReady: Promise<void> | undefined;
  #trusting: Promise<Dispatcher> | undefined;

  constructor() {
    const proxy = findProxy(process.env);
    if (!proxy) return;
    scopedLogger('proxy-agent').info(`Requests to the outside go through ${new URL(proxy).host}.`);
    // Libraries send requests by themselves, and find the way set here.
    if (/^http/i.test(proxy)) tunnelThroughProxy(proxy, excludedHosts(process.env));
    this.#proxyReady = installProxy();
  }

  readonly fetch: typeof fetch = async (input, init) => {
    const target = input instanceof URL ? input.href : input;
    await this.#proxyReady;
    const isEncrypted = /^https:/i.test(typeof target === 'string' ? target : target.url);
    if (!isEncrypted) return sendWithoutTimeout(target, init);
    this.#trusting ??= this.#createTrusting();
    return sendWithoutTimeout(target, init, await this.#trusting);
  };

  /** Only here the system's certificates count, and they are read when they are first needed. */
  async #createTrusting(): Promise<Dispatcher> {
    const secureContext = await createTrust();
    // What knows proxies takes memory and time that nobody else needs to spend.
    return this.#proxyReady
      ? createProxyDispatcher({ secureContext })
      : createDispatcher({ ...patience, connect: { secureContext } });
  }
}
