import { isUtf8 } from 'node:buffer';
import { readFile, realpath, stat } from 'node:fs/promises';
import { isAbsolute, join, relative } from 'node:path';
import { pageUrlOf } from '@vorn/addresses';
import { localFilePathFromUrl, localFileUrlFromPath } from '@vorn/plugin-browser/contracts';
import { cdnContentPolicy } from './policies';
import { contentTypeOf } from './staticFiles';

export const LOCAL_FILE_MAX_BYTES = 64 * 1024 * 1024;

/** Answers by a file's absolute real path what its page may read: all below these folders. None may read a file without any. */
type AuthorizeLocalFile = (path: string) => Promise<readonly string[]>;

/**
 * What a page gets beside its policy, which has no word for two ways out: calls to other computers, which any list of addresses
 * shuts, and passkeys, as the browser asks the site that they name.
 */
const WAYS_OUT_SHUT = {
  'Connection-Allowlist': '(response-origin "*://*:*/*" "*:*");redirects=allow',
  'Permissions-Policy': 'publickey-credentials-get=(), publickey-credentials-create=()',
};

/** Answers a request for a local file. A page cannot tell a file that it may not read from one that does not exist. */
export async function serveLocalFile({ url }: Request, authorize: AuthorizeLocalFile | undefined): Promise<Response> {
  const path = localFilePathFromUrl(url, process.platform === 'win32');
  const content = path && authorize && (await readAuthorized(path, authorize).catch(() => undefined));
  if (!content) return new Response('Not found', { status: 404 });
  return new Response(content.bytes, {
    headers: {
      'Content-Type': typeOf(content),
      'Content-Security-Policy': cdnContentPolicy(
        content.folders.map((folder) => pageUrlOf(localFileUrlFromPath(join(folder, '/')))),
      ),
      ...WAYS_OUT_SHUT,
      'X-Content-Type-Options': 'nosniff',
      'Cache-Control': 'no-store',
    },
  });
}

/** A page in another charset says itself which it is, and the browser would not listen. A few broken letters make it none. */
function typeOf({ file, bytes }: { file: string; bytes: Buffer }): string {
  const type = contentTypeOf(file);
  if (!type.includes('charset') || isUtf8(bytes)) return type;
  const letters = bytes.toString().replace(/\p{ASCII}+/gu, '');
  const readable = letters.replaceAll('\ufffd', '');
  return readable.length * 2 >= letters.length ? type : type.replace(/;.*/, '');
}

async function readAuthorized(path: string, authorize: AuthorizeLocalFile) {
  // A link could lead out of the folders that are allowed.
  const file = await realpath(path);
  const allowed = await authorize(file);
  const real = await Promise.all(allowed.map((folder) => realpath(folder).catch(() => folder)));
  const folders = [...new Set([...allowed, ...real])];
  // A page loads by address what lies in its folders, so no such address may lead to the files of others.
  if (!folders.some((folder) => isBelow(folder, path))) return undefined;
  const entry = await stat(file);
  if (!entry.isFile() || entry.size > LOCAL_FILE_MAX_BYTES) return undefined;
  return { folders, file, bytes: await readFile(file) };
}

function isBelow(folder: string, path: string): boolean {
  const segments = (text: string) => text.split(/[/\\]/);
  const way = relative(folder, path);
  // To the browser `..%2F` is part of a name, and no way up.
  return !isAbsolute(way) && !segments(way).includes('..') && !segments(path).includes('..');
}
