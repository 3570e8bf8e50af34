import { readFile, realpath, stat } from 'node:fs/promises';
import { localFilePathFromUrl } from '@vorn/plugin-browser/contracts';
import { cdnContentPolicy } from './policies';
import { contentTypeOf } from './staticFiles';

export const LOCAL_FILE_MAX_BYTES = 64 * 1024 * 1024;

/** Decides by a file's absolute real path whether pages may read it. */
type AuthorizeLocalFile = (path: string) => Promise<boolean>;

/** Answers a request for a local file. A page cannot tell a file that it may not read from one that does not exist. */
export async function serveLocalFile({ url }: Request, authorize: AuthorizeLocalFile | undefined): Promise<Response> {
  const path = localFilePathFromUrl(url, process.platform === 'win32');
  const content = path && authorize && (await readAuthorized(path, authorize).catch(() => undefined));
  if (!content) return new Response('Not found', { status: 404 });
  return new Response(content.bytes, {
    headers: {
      'Content-Type': contentTypeOf(content.file),
      'Content-Security-Policy': cdnContentPolicy({ isLocalFile: true }),
      'X-Content-Type-Options': 'nosniff',
      'Cache-Control': 'no-store',
    },
  });
}

async function readAuthorized(path: string, authorize: AuthorizeLocalFile) {
  // A link could lead out of the folders that are allowed.
  const file = await realpath(path);
  if (!(await authorize(file))) return undefined;
  const entry = await stat(file);
  return entry.isFile() && entry.size <= LOCAL_FILE_MAX_BYTES ? { file, bytes: await readFile(file) } : undefined;
}
