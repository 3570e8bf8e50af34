import {
  agentPolicySources,
  appOrigin,
  BOKEH_CDN,
  cdnAllowList,
  embeddedHostOrigin,
  HOLOVIZ_CDN,
} from '@vorn/addresses';

const SELF = "'self'";
const NONE = "'none'";
const INLINE = "'unsafe-inline'";
const WASM = "'wasm-unsafe-eval'";
const ANY_SCRIPT = [INLINE, "'unsafe-eval'", WASM, 'blob:'];
const LOOPBACK = 'http://127.0.0.1:*';

/** A policy as its directives in order; one without sources is left out. */
function policy(directives: Record<string, string[] | undefined>): string {
  return Object.entries(directives)
    .flatMap(([name, sources]) => (sources ? [[name, ...sources].join(' ')] : []))
    .join('; ');
}

interface AppPolicyOptions {
  /** The development web server's origin, when there is one. */
  developmentOrigin?: string;
  scriptHashes: string[];
  embeddedHosts: readonly string[];
}

/** The policy of the program's own window pages. */
export function appContentSecurityPolicy({ developmentOrigin, scriptHashes, embeddedHosts }: AppPolicyOptions): string {
  const development = developmentOrigin ? [developmentOrigin, 'ws:'] : [];
  return policy({
    'default-src': [SELF],
    'script-src': [SELF, ...(developmentOrigin ? [INLINE] : scriptHashes), WASM, ...development],
    'style-src': [SELF, INLINE],
    'img-src': [SELF, 'data:', 'blob:'],
    'font-src': [SELF, 'data:'],
    'connect-src': [SELF, ...agentPolicySources, ...development],
    'frame-src': [SELF, 'blob:', ...embeddedHosts.map(embeddedHostOrigin)],
    'object-src': [NONE],
    'base-uri': [NONE],
    'frame-ancestors': [SELF],
  });
}

/** The policy of a plugin's embedded pages, which only the program's own pages may frame. */
export function embeddedHostContentSecurityPolicy(scriptHashes: string[]): string {
  const media = [SELF, 'data:', 'blob:', LOOPBACK];
  return policy({
    'default-src': [SELF],
    'script-src': [SELF, WASM, ...scriptHashes],
    'style-src': [SELF, INLINE],
    'img-src': media,
    'font-src': [SELF, 'data:'],
    'media-src': media,
    'connect-src': [SELF, LOOPBACK],
    'worker-src': [SELF, 'blob:'],
    'object-src': [NONE],
    'base-uri': [NONE],
    'form-action': [NONE],
    'frame-ancestors': [appOrigin],
  });
}

/** The policy of a frame that runs content of unknown origin, such as a notebook's output. */
export function untrustedContentPolicy(): string {
  const media = [SELF, 'data:', 'blob:', LOOPBACK];
  return policy({
    'default-src': [NONE],
    'script-src': [SELF, ...ANY_SCRIPT, BOKEH_CDN, HOLOVIZ_CDN],
    'style-src': [SELF, INLINE, HOLOVIZ_CDN],
    'img-src': media,
    'font-src': [SELF, 'data:', 'blob:', HOLOVIZ_CDN],
    'media-src': media,
    'connect-src': [SELF, LOOPBACK],
    'worker-src': [SELF, 'blob:'],
    'frame-src': [SELF, 'data:', 'blob:'],
    'object-src': [NONE],
    'base-uri': [NONE],
    'form-action': [NONE],
  });
}

/**
 * The policy of pages that may load scripts from the listed CDNs and connect to nothing. The page of a local file also loads
 * what lies below the addresses of its folders.
 */
export function cdnContentPolicy(own: string[] = []): string {
  return policy({
    'default-src': [NONE],
    'script-src': [...own, ...ANY_SCRIPT, ...cdnAllowList],
    'style-src': [...own, INLINE, ...cdnAllowList],
    'img-src': [...own, 'data:', 'blob:'],
    'font-src': [...own, 'data:', ...cdnAllowList],
    'media-src': [...own, 'data:', 'blob:'],
    'connect-src': [NONE],
    'worker-src': ['blob:'],
    'frame-src': own.length === 0 ? [NONE] : own,
    'object-src': [NONE],
    'base-uri': [NONE],
    'form-action': [NONE],
  });
}
