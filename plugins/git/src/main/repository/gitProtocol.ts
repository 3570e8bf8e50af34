/*
 * Answers requests on the program's own URL scheme with the uncommitted diff of one folder. The
 * query is checked before git has any work to do; then the service makes a patch file, which is
 * read in chunks into the response. The first chunk is read ahead, because the status can't change
 * once the answer has begun. From the moment the patch exists, the handler has to release it on
 * each way out: when it is empty, when it can't be read, and when the stream closes.
 */
import { isAbsolute } from 'node:path';
import { Readable } from 'node:stream';
import { GitPatchTooLargeError, readPatch } from '@vorn/git-client';
import { KernelError } from '@vorn/kernel';
import { isFolder } from '@vorn/kernel/files';
import { GIT_PROTOCOL_SCHEME, PATCH_BYTE_LENGTH_HEADER } from '../../contracts';
import type { GitService } from './GitService';

interface GitProtocolOptions {
  service: Pick<GitService, 'createPatch' | 'releasePatch'>;
  /** The origins of the program's own windows, at this moment. */
  allowedOrigins: () => readonly string[];
}

async function* prepend(first: Buffer, rest: AsyncGenerator<Buffer>) {
  yield first;
  yield* rest;
}

/** Serves the uncommitted diff of a folder as a stream, so that no patch is ever held whole. */
export function createGitProtocolHandler({ service, allowedOrigins }: GitProtocolOptions) {
  return async (request: Request): Promise<Response> => {
    const origin = request.headers.get('Origin');
    // An origin is echoed only while it is on the list, which is asked anew for each answer.
    // Without that header a browser keeps the answer from a page of another origin.
    const answer = (status: number, body: string | ReadableStream<Uint8Array>, headers: Record<string, string> = {}) =>
      new Response(body, {
        status,
        headers: {
          'Content-Type': 'text/plain; charset=utf-8',
          'Cache-Control': 'no-store',
          ...(origin && allowedOrigins().includes(origin) && { 'Access-Control-Allow-Origin': origin }),
          ...headers,
        },
      });

    const url = new URL(request.url);
    if (url.protocol !== `${GIT_PROTOCOL_SCHEME}:` || url.hostname !== 'diff' || url.pathname !== '/patch') {
      return answer(404, 'Unknown endpoint.');
    }
    const cwd = url.searchParams.get('cwd');
    const unlimited = url.searchParams.get('unlimited');
    if (!cwd) return answer(400, 'The `cwd` query parameter is required.');
    if (!isAbsolute(cwd)) return answer(400, '`cwd` must be an absolute directory path.');
    if (!(await isFolder(cwd))) return answer(400, '`cwd` must be an existing directory.');
    // `unlimited=0` is refused, too, instead of being taken for false.
    if (unlimited !== null && unlimited !== '1') return answer(400, '`unlimited` must be "1" when present.');

    const failed = () => answer(500, 'The diff could not be generated.');
    try {
      const patch = await service.createPatch({ cwd, unlimited: unlimited === '1' });
      if (!patch) return answer(404, 'Not a git repository.');
      // A file that stays goes when the program ends.
      const release = () => void service.releasePatch(patch.patchPath).catch(() => {});
      if (patch.byteLength === 0) {
        release();
        return answer(200, '');
      }
      const bytes = readPatch(patch);
      // The first bytes show whether the file can be read, before the answer begins.
      const first = await bytes.next().catch(() => undefined);
      // Only a failed read leaves nothing here. A generator that simply ends still gives an
      // object, without a value, and goes on as an empty buffer.
      if (!first) {
        release();
        return failed();
      }
      const stream = Readable.from(prepend(first.value ?? Buffer.alloc(0), bytes), { objectMode: false });
      // A stream that closes early may end `prepend` before it has reached `rest`, so the reader
      // of the file is closed here as well, and before the file is released.
      const end = async () => {
        // Whoever reads has heard of the failure.
        await bytes.return(undefined).catch(() => {});
        release();
      };
      stream.once('close', () => void end());
      return answer(200, Readable.toWeb(stream) as ReadableStream<Uint8Array>);
    } catch (error) {
      if (error instanceof GitPatchTooLargeError) {
        // Scripts of another origin can read a custom header only when it is exposed by name.
        return answer(413, error.message, {
          [PATCH_BYTE_LENGTH_HEADER]: String(error.byteLength),
          'Access-Control-Expose-Headers': PATCH_BYTE_LENGTH_HEADER,
        });
      }
      if (error instanceof KernelError) return answer(error.code === 'VALIDATION' ? 403 : 503, error.message);
      return failed();
    }
  };
}
