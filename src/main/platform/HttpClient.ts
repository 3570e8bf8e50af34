import { EnvHttpProxyAgent, setGlobalDispatcher } from 'undici';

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
export function installProxyAgent(environment: NodeJS.ProcessEnv = process.env): void {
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
  readonly fetch: typeof fetch = (input, init) => fetch(input instanceof URL ? input.href : input, init);
}
