/*
 * Checks whether a model file is already on disk, and fetches it if it has to be. Bytes flow from
 * the response through a stream that counts and hashes them into a `.part` file, which takes the
 * final name only after size, digest and GGUF header have proved right. A cancelled signal
 * surfaces as its own abort reason, other trouble with the network as a `DownloadFailure`. The
 * `.part` file of a failed download is left to the caller.
 */
import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { open, rename, rm, stat } from 'node:fs/promises';
import { Transform } from 'node:stream';
import type { ReadableStream } from 'node:stream/web';
import { pipeline } from 'node:stream/promises';
import { isGguf } from '../models/LocalModelRegistry';
import type { LayoutFile } from './managedDownloadLayout';

/** Its message is for the person. */
export class DownloadFailure extends Error {}

const damaged = () => new DownloadFailure('The downloaded model failed its integrity check.');

interface Expected {
  sizeBytes: number;
  sha256: string;
}

/** Whether the file is there already, whole and undamaged. */
export async function isPresent({ path, sizeBytes, sha256 }: LayoutFile, signal: AbortSignal): Promise<boolean> {
  try {
    const file = await stat(path);
    // The cheap checks come first, so that gigabytes are hashed only when size and header already
    // match.
    if (!file.isFile() || file.size !== sizeBytes || !(await isGguf(path))) return false;
    const hash = createHash('sha256');
    for await (const chunk of createReadStream(path, { signal, highWaterMark: 2 ** 20 })) hash.update(chunk as Buffer);
    return hash.digest('hex') === sha256.toLowerCase();
  } catch {
    // A cancelled check must not pass for a missing file, which would be fetched again.
    signal.throwIfAborted();
    return false;
  }
}

/** Passes bytes on, and fails when they are not those that are expected. */
function verifiedDownloadStream({ sizeBytes, sha256 }: Expected, onBytes: (count: number) => void): Transform {
  const hash = createHash('sha256');
  let received = 0;
  return new Transform({
    transform(chunk: Buffer, _encoding, done) {
      received += chunk.length;
      // Stops at the first byte too many, before the excess is written.
      if (received > sizeBytes) return done(damaged());
      hash.update(chunk);
      onBytes(chunk.length);
      done(null, chunk);
    },
    flush(done) {
      const isWhole = received === sizeBytes && hash.digest('hex') === sha256.toLowerCase();
      done(isWhole ? null : damaged());
    },
  });
}

interface DownloadOptions {
  url: string;
  fetch: typeof fetch;
  signal: AbortSignal;
  onBytes: (count: number) => void;
}

export const partFileOf = (path: string) => `${path}.part`;

/** Fetches a file. Only what is whole gets its name. */
export async function downloadFile(target: LayoutFile, { url, fetch, signal, onBytes }: DownloadOptions) {
  const part = partFileOf(target.path);
  const interrupted = (error: unknown) => {
    signal.throwIfAborted();
    throw new DownloadFailure('The model download was interrupted.', { cause: error });
  };
  const response = await fetch(url, { signal }).catch(interrupted);
  if (!response.ok || !response.body) {
    await response.body?.cancel();
    throw new DownloadFailure('The model file could not be downloaded.');
  }
  const { body } = response;
  // Only errors in reading the response count as an interruption. Those of the check or the disk
  // keep their own message.
  async function* receive() {
    try {
      yield* body as ReadableStream<Uint8Array>;
    } catch (error) {
      interrupted(error);
    }
  }
  // Opened by the stream itself, the file could come after a failure, when what is left has been taken away.
  const file = await open(part, 'w');
  await pipeline(receive, verifiedDownloadStream(target, onBytes), file.createWriteStream(), { signal });
  if (!(await isGguf(part))) throw new DownloadFailure('The downloaded file is not a valid GGUF model.');
  signal.throwIfAborted();
  // An older file gives way only now that its replacement is complete.
  await rm(target.path, { force: true });
  await rename(part, target.path);
}
