const LOOPBACK = ['localhost', '.localhost', '127.0.0.1', '::1', '[::1]'];

/** The hosts that the environment excludes from proxying. */
function excludedHosts({ no_proxy, NO_PROXY }: NodeJS.ProcessEnv): string[] {
  return (no_proxy || NO_PROXY || '')
    .split(',')
    .map((host) => host.trim())
    .filter((host) => host !== '');
}

/**
 * Sends the process's requests through the proxy that the environment names. Programs on this computer are always
 * reached directly. Answers may take as long as they need: some are streams that stay open for hours.
 */
async function installProxyAgent(environment: NodeJS.ProcessEnv = process.env): Promise<void> {
  const { EnvHttpProxyAgent, setGlobalDispatcher } = await import('undici');
  const { https_proxy, HTTPS_PROXY, http_proxy, HTTP_PROXY } = environment;
  const proxy = https_proxy || HTTPS_PROXY || http_proxy || HTTP_PROXY;
  setGlobalDispatcher(
    new EnvHttpProxyAgent({
      httpProxy: http_proxy || HTTP_PROXY || proxy || '',
      httpsProxy: proxy || '',
      noProxy: [...new Set([...excludedHosts(environment), ...LOOPBACK])].join(','),
      headersTimeout: 0,
      bodyTimeout: 0,
    }),
  );
}

/** The main process's way to the network. */
export class HttpClient {
  #ready?: Promise<void>;

  /** The first request loads what it needs; the start of the program does without it. */
  readonly fetch: typeof fetch = async (input, init) => {
    await (this.#ready ??= installProxyAgent());
    return fetch(input instanceof URL ? input.href : input, init);
  };
}
