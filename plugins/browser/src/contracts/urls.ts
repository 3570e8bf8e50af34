import { LOCAL_FILE_SCHEME } from '@vorn/addresses';

/** Where a Browser pane shows a file of this computer: this origin, followed by the file's path. */
export const LOCAL_FILE_ORIGIN = `${LOCAL_FILE_SCHEME}://local`;

/** A text that begins with an address of this computer, which speaks plain HTTP. */
export const LOOPBACK_ADDRESS_PATTERN = /^(?:localhost|127(?:\.\d{1,3}){3}|\[::1\])(?::\d+)?(?:[/?#]|$)/i;

export const MAX_URL_LENGTH = 32_768;

const SCHEME_PATTERN = /^[a-z][a-z0-9+.-]*:\/\//i;
const WEB_ONLY = 'Only HTTP and HTTPS URLs are supported.';

/** The address that a typed text stands for. Fails with a sentence for the user. */
export function normalizeBrowserUrl(text: string): string {
  const typed = text.trim();
  if (typed === '') throw new Error('Enter a URL.');
  const address = SCHEME_PATTERN.test(typed) ? typed : `${assumedScheme(typed)}://${typed}`;
  if (!URL.canParse(address)) throw new Error('Enter a valid URL.');
  const url = new URL(address);
  // A window takes words with blanks between them for a host, the main process does not.
  if (url.hostname.includes('%')) throw new Error('Enter a valid URL.');
  if (!['http:', 'https:', `${LOCAL_FILE_SCHEME}:`].includes(url.protocol)) throw new Error(WEB_ONLY);
  if (url.href.length > MAX_URL_LENGTH) throw new Error('This address is too long.');
  return url.href;
}

const assumedScheme = (typed: string) => (LOOPBACK_ADDRESS_PATTERN.test(typed) ? 'http' : 'https');

/** What of a normalised address may be shown, told and kept: all but a name and a password. */
export function withoutSignIn(address: string): string {
  const url = new URL(address);
  url.username = '';
  url.password = '';
  return url.href;
}

/** Like `normalizeBrowserUrl`, for texts that are not the user's own: these reach no local file. */
export function normalizeWebUrl(text: string): string {
  const url = normalizeBrowserUrl(text);
  if (!isWebUrl(url)) throw new Error(WEB_ONLY);
  return url;
}

export function isWebUrl(text: string | null | undefined): boolean {
  return /^\s*https?:\/\//i.test(text ?? '');
}

export function localFileUrlFromPath(path: string): string {
  const segments = path.startsWith('/') ? path.slice(1).split('/') : path.split(/[/\\]/);
  return `${LOCAL_FILE_ORIGIN}/${segments.map(encodeURIComponent).join('/')}`;
}

/** The path of the local file that a URL shows, or undefined for every other address. */
export function localFilePathFromUrl(text: string, isWindows: boolean): string | undefined {
  if (!URL.canParse(text)) return undefined;
  const url = new URL(text);
  if (`${url.protocol}//${url.host}` !== LOCAL_FILE_ORIGIN) return undefined;
  const path = decodedPath(url.pathname);
  if (path === undefined || path.includes('\0')) return undefined;
  return isWindows ? path.replace(/^\/(?=[a-z]:\/)/i, '') : path;
}

function decodedPath(path: string): string | undefined {
  try {
    return path.split('/').map(decodeURIComponent).join('/');
  } catch {
    return undefined;
  }
}
