// The addresses that the program speaks of, and what a page loads in their place. Chromium serves no schemes of our
// own, so each becomes a host below `localhost`. What is stored or shown always has the form with the scheme.

const PACKAGED_APP_SCHEME = 'vorn-zudovuz';
const DEVELOPMENT_APP_SCHEME = 'vorn-desktop-dev';
export const LOCAL_FILE_SCHEME = 'vorn-file';

/** The host of the window pages; every other host below `localhost` is an embedded host of a plugin. */
export const APP_HOST = 'app.localhost';
export const appOrigin = `http://${APP_HOST}`;
export const appRootUrl = `${appOrigin}/#/`;

/** Where a web page of a pane finds the local files. The name belongs to nobody, so it leads nowhere by itself. */
const LOCAL_FILE_PAGES = 'https://local.vorn-file.invalid';
const LOCAL_FILES = `${LOCAL_FILE_SCHEME}://local`;

/** Requests that only a local page may send, as a pattern. */
export const localFilePagePattern = `${LOCAL_FILE_PAGES}/*`;

/** What a pane loads for an address that it shows. */
export function pageUrlOf(address: string): string {
  return address.startsWith(`${LOCAL_FILES}/`) ? LOCAL_FILE_PAGES + address.slice(LOCAL_FILES.length) : address;
}

/** The address to show for what a pane has loaded. */
export function addressOfPageUrl(url: string): string {
  return url.startsWith(`${LOCAL_FILE_PAGES}/`) ? LOCAL_FILES + url.slice(LOCAL_FILE_PAGES.length) : url;
}

const BUILD_PARAMETER = 'build';

/**
 * The main window's page under an address that each build changes. So the browser may keep it, and shows it at the next
 * start before the program can serve it.
 */
export const mainPageUrl = (build: string) => `${appOrigin}/?${BUILD_PARAMETER}=${build}#/`;

export function isMainPageUrl(text: string): boolean {
  const url = urlOf(text);
  return url?.origin === appOrigin && url.pathname === '/' && url.searchParams.has(BUILD_PARAMETER);
}

/** With this behind its address a window shows the component gallery in place of the program. */
export const GALLERY_SEARCH = '?gallery';
export const galleryUrl = `${appOrigin}/${GALLERY_SEARCH}`;

/** The origins that window pages send with their requests. */
export const rendererOrigins = [appOrigin];

/** The path below the app's host at which a plugin's own scheme is served, so that the app's cookie goes along. */
const FEATURE_PATH = '/-/';

const urlOf = (text: string) => (URL.canParse(text) ? new URL(text) : undefined);

export function appScheme(isDevelopment: boolean): string {
  return isDevelopment ? DEVELOPMENT_APP_SCHEME : PACKAGED_APP_SCHEME;
}

/** Whether a page at this address is one of the program's own window pages. */
export function isAppUrl(text: string): boolean {
  return urlOf(text)?.origin === appOrigin;
}

export function embeddedHostOrigin(host: string): string {
  return `http://${host}.localhost`;
}

export function embeddedHostUrl(host: string, path: string): string {
  return embeddedHostOrigin(host) + path;
}

/** The embedded host that a page belongs to, or undefined for the app's own pages and everything else. */
export function embeddedHostOf(text: string): string | undefined {
  const url = urlOf(text);
  const host =
    url?.protocol === 'http:' && url.port === '' ? /^([a-z0-9-]+)\.localhost$/.exec(url.hostname)?.[1] : undefined;
  return host === 'app' ? undefined : host;
}

/** What a page requests for an address of a plugin's own scheme: `vorn-git://diff/patch?cwd=/w`. */
export function featureUrl(address: string): string {
  const [scheme, rest] = splitScheme(address);
  return `${appOrigin}${FEATURE_PATH}${scheme}/${rest}`;
}

/** The plugin's own address behind a request that `featureUrl` made, or undefined. */
export function featureAddressOf(requestUrl: string): string | undefined {
  const url = urlOf(requestUrl);
  if (url?.origin !== appOrigin || !url.pathname.startsWith(FEATURE_PATH)) return undefined;
  const [scheme, ...rest] = url.pathname.slice(FEATURE_PATH.length).split('/');
  return scheme ? `${scheme}://${rest.join('/')}${url.search}` : undefined;
}

function splitScheme(address: string): [scheme: string, rest: string] {
  const end = address.indexOf('://');
  if (end < 1) throw new Error(`"${address}" has no scheme.`);
  return [address.slice(0, end), address.slice(end + 3)];
}

/**
 * Where a window finds the agent server: under a host name of its own, because all windows together get only six
 * connections to one host, and an event stream holds one for good.
 */
export function agentUrlForWindow(serverUrl: string, windowId: string): string {
  const url = new URL(serverUrl);
  url.hostname = `${windowId}.agent.localhost`;
  return url.origin;
}

/** The sources under which the policy of app pages admits the agent server. */
export const agentPolicySources = ['http://127.0.0.1:*', 'http://*.agent.localhost:*'];

export const BOKEH_CDN = 'https://cdn.bokeh.org';
export const HOLOVIZ_CDN = 'https://cdn.holoviz.org';

/** The script hosts that rendered HTML pages may load from. */
export const cdnAllowList = [
  'https://cdn.jsdelivr.net',
  'https://unpkg.com',
  'https://cdnjs.cloudflare.com',
  'https://cdn.plot.ly',
  BOKEH_CDN,
  HOLOVIZ_CDN,
];
