import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { extname, resolve, sep } from 'node:path';
import { isFile } from '@vorn/kernel/files';

const staticContentTypes: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.htm': 'text/html; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.lottie': 'application/zip',
  '.map': 'application/json; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
};

export const contentTypeOf = (file: string) =>
  staticContentTypes[extname(file).toLowerCase()] ?? 'application/octet-stream';

/** The regular file that a URL's path names below a folder, or undefined. Only the root path has an index document. */
export async function resolveStaticFile(folder: string, urlPath: string): Promise<string | undefined> {
  let decoded: string;
  try {
    decoded = decodeURIComponent(urlPath);
  } catch {
    return undefined;
  }
  if (decoded.includes('\0')) return undefined;
  const root = resolve(folder);
  const file = resolve(root, decoded.replace(/^\/+/, '') || 'index.html');
  if (file !== root && !file.startsWith(root + sep)) return undefined;
  return (await isFile(file)) ? file : undefined;
}

/** The file that a URL's path names below a folder, as a response; 404 when there is none. */
export async function serveStaticFile(folder: string, urlPath: string): Promise<Response> {
  const file = await resolveStaticFile(folder, urlPath);
  if (!file) return new Response(null, { status: 404 });
  return new Response(await readFile(file), { headers: { 'Content-Type': contentTypeOf(file) } });
}

const SCRIPT_ELEMENT = /<script\b([^>]*)>([\s\S]*?)<\/script\s*>/gi;
const HAS_SOURCE = /(?:^|\s)src(?:\s*=|\s|$)/i;

/** The policy source of each inline script of a page, in document order. */
export function inlineScriptHashes(html: string): string[] {
  return [...html.matchAll(SCRIPT_ELEMENT)]
    .filter(([, attributes = '']) => !HAS_SOURCE.test(attributes))
    .map(([, , text = '']) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`);
}
