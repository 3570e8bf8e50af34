import {
  appOrigin,
  embeddedHostOf,
  embeddedHostOrigin,
  embeddedHostUrl,
  featureAddressOf,
  isMainPageUrl,
} from '@vorn/addresses';
import type { EmbeddedHost, ProtocolHandler } from '@vorn/kernel';
import {
  appContentSecurityPolicy,
  cdnContentPolicy,
  embeddedHostContentSecurityPolicy,
  untrustedContentPolicy,
} from './policies';
import { inlineScriptHashes, serveStaticFile } from './staticFiles';

interface WebHostOptions {
  /** The folder of the built window pages. */
  rendererRoot: string;
  /** The program's name, which every window bears until it has its own. */
  title: string;
  /** The origin of a development web server that serves the window pages in place of the folder. */
  developmentOrigin?: string;
  embeddedHosts: () => EmbeddedHost[];
  /**
   * The embedded hosts that window pages may frame: all that plugins declare, because a page is there before they are
   * registered, and outlives them.
   */
  framedHosts: readonly string[];
}

type PolicyBuilder = (scriptHashes: string[]) => string;

const notFound = () => new Response(null, { status: 404 });

/** Answers every request of the program's pages: window pages, plugins' embedded pages and plugins' own schemes. */
export class EmbeddedWebHost {
  readonly #options: WebHostOptions;
  readonly #featureSchemes = new Map<string, ProtocolHandler>();

  constructor(options: WebHostOptions) {
    this.#options = options;
  }

  registerFeatureScheme(scheme: string, handler: ProtocolHandler): void {
    this.#featureSchemes.set(scheme, handler);
  }

  unregisterFeatureScheme(scheme: string): void {
    this.#featureSchemes.delete(scheme);
  }

  dispose(): void {
    this.#featureSchemes.clear();
  }

  async handle(request: Request): Promise<Response> {
    const featureAddress = featureAddressOf(request.url);
    if (featureAddress) return this.#serveFeature(request, featureAddress);
    const url = new URL(request.url);
    if (url.origin === appOrigin) return withSecurityHeaders(await this.#serveApp(url), this.#appPolicy);
    const host = this.#options.embeddedHosts().find((candidate) => candidate.host === embeddedHostOf(request.url));
    if (!host) return withSecurityHeaders(notFound(), this.#appPolicy);
    const page = await withSecurityHeaders(
      await serveEmbeddedHost(host, url.pathname),
      policyOfPage(host, url.pathname),
    );
    return host.securityProfiles?.[url.pathname] ? withoutHints(page) : page;
  }

  /** The pages whose HTML the agent wrote. They may never leave their frame for another page. */
  renderedHtmlPages(): string[] {
    return this.#options.embeddedHosts().flatMap(({ host, securityProfiles = {} }) =>
      Object.entries(securityProfiles)
        .filter(([, profile]) => profile === 'html-render-content')
        .map(([path]) => embeddedHostUrl(host, path)),
    );
  }

  readonly #appPolicy: PolicyBuilder = (scriptHashes) =>
    appContentSecurityPolicy({
      developmentOrigin: this.#options.developmentOrigin,
      scriptHashes,
      embeddedHosts: this.#options.framedHosts,
    });

  async #serveFeature(request: Request, address: string): Promise<Response> {
    const handler = this.#featureSchemes.get(new URL(address).protocol.slice(0, -1));
    return handler ? handler(new Request(address, request)) : notFound();
  }

  async #serveApp(url: URL): Promise<Response> {
    const { developmentOrigin, rendererRoot, title } = this.#options;
    if (developmentOrigin) return fetch(new URL(url.pathname + url.search, developmentOrigin));
    const file = await serveStaticFile(rendererRoot, url.pathname);
    const response = url.pathname === '/' ? await withTitle(file, title) : file;
    // Their addresses change with their content. Of scripts that it keeps, the browser keeps the compiled code too.
    if (response.ok && (url.pathname.startsWith('/assets/') || isMainPageUrl(url.href))) {
      response.headers.set('Cache-Control', 'public, max-age=31536000, immutable');
    }
    return response;
  }
}

async function withTitle(page: Response, title: string): Promise<Response> {
  const html = await page.text();
  return new Response(html.replace(/<title>.*?<\/title>/, `<title>${title}</title>`), page);
}

async function serveEmbeddedHost(host: EmbeddedHost, path: string): Promise<Response> {
  const route = host.routes?.[path];
  if (route) return Response.json(await route({ origin: embeddedHostOrigin(host.host) }));
  const document = host.documents?.[path];
  if (document !== undefined) {
    return new Response(document, { headers: { 'Content-Type': 'text/html; charset=utf-8' } });
  }
  return host.root ? serveStaticFile(host.root, path) : notFound();
}

function policyOfPage(host: EmbeddedHost, path: string): PolicyBuilder {
  const profile = host.securityProfiles?.[path];
  if (profile === 'active-untrusted-content') return untrustedContentPolicy;
  if (profile === 'html-render-content') return () => cdnContentPolicy();
  return embeddedHostContentSecurityPolicy;
}

/**
 * A policy has no word for what the browser does ahead: it connects to whatever a page hints at or leads to. What a stranger's
 * content has read could leave as such an address, so this names the sites of the policy once more.
 */
function withoutHints(page: Response): Response {
  const sites = page.headers.get('Content-Security-Policy')?.match(/https?:[^ ;]+/g) ?? [];
  const patterns = [...new Set(sites)].map((site) => `"${site}/*"`);
  page.headers.set('Connection-Allowlist', `(${['response-origin', ...patterns].join(' ')});redirects=allow`);
  return page;
}

async function withSecurityHeaders(response: Response, buildPolicy: PolicyBuilder): Promise<Response> {
  const isHtml = /text\/html/i.test(response.headers.get('Content-Type') ?? '');
  const body = isHtml ? await response.text() : response.body;
  const headers = new Headers(response.headers);
  headers.set('Content-Security-Policy', buildPolicy(typeof body === 'string' ? inlineScriptHashes(body) : []));
  headers.set('X-Content-Type-Options', 'nosniff');
  return new Response(body, { status: response.status, statusText: response.statusText, headers });
}
