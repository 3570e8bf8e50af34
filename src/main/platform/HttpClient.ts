import { createDispatcher, type Dispatcher, patientDispatcher, sendWithoutTimeout } from '@vorn/agent-client';
import {
  alongItsWay,
  createTrust,
  directHosts,
  type FindProxy,
  isAmong,
  leadOwnRequests,
  patience,
  proxiesOfVariables,
  proxyOfSystem,
} from '@vorn/kernel/network';
import { scopedLogger } from './logger';

const logger = scopedLogger('proxy-agent');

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
