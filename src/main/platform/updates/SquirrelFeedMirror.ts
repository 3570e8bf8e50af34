/*
 * Downloads the newest full package that the feed's RELEASES file lists and leaves it, with a
 * RELEASES file of its own, in a local folder. A run reads the feed, tidies the folder, fetches
 * what is missing and writes RELEASES last. The download grows under a .partial name, which
 * survives a broken connection so that the next run can ask for the rest, and gets its final name
 * once size and SHA-1 match. Runs share the folder without a lock, so the caller must not let two
 * overlap.
 */
import { createHash, type Hash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { mkdir, open, readdir, rename, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { anySignal } from '@vorn/kernel';
import { gt } from 'semver';
import { type FullPackage, parseReleasesFile } from './parseReleasesFile';
import { readText } from './ReleaseDocuments';
import { UpdateFeedError } from './UpdateFeedError';

const RELEASES_LIMIT = 2 ** 20;
const RELEASES_LIMIT_MS = 15_000;
/**
 * Counts the time without a new chunk, not the whole download, which may take as long as it needs.
 */
const STALL_LIMIT_MS = 60_000;

interface MirrorOptions {
  directory: string;
  packageName: string;
  fetch: typeof fetch;
  stallLimit?: number;
}

interface Preparation {
  /** The feed of this platform. */
  feedUrl: string;
  currentVersion: string;
  signal: AbortSignal;
  /** Not called when the package is there already. */
  onDownloadStart: (version: string) => void;
}

/** Brings the newest package from the feed into a folder of this computer, from which the platform's updater takes it. */
export class SquirrelFeedMirror {
  readonly directory: string;
  readonly #options: MirrorOptions;

  constructor(options: MirrorOptions) {
    this.directory = options.directory;
    this.#options = options;
  }

  async prepare({ feedUrl, currentVersion, signal, onDownloadStart }: Preparation): Promise<'ready' | 'up-to-date'> {
    const newest = await this.#findNewest(feedUrl, signal);
    if (!gt(newest.version, currentVersion)) {
      await this.clear();
      return 'up-to-date';
    }
    const { fileName, sha1, size, version } = newest;
    await mkdir(this.directory, { recursive: true });
    const kept = [fileName, `${fileName}.partial`];
    // An old RELEASES goes too, so while a package is being fetched the folder names none.
    const others = (await readdir(this.directory)).filter((name) => !kept.includes(name));
    await Promise.all(others.map((name) => rm(join(this.directory, name), { recursive: true, force: true })));
    if (!(await isComplete(join(this.directory, fileName), newest))) {
      onDownloadStart(version);
      await this.#download(`${feedUrl}/${encodeURIComponent(fileName)}`, newest, signal);
    }
    await writeFile(join(this.directory, 'RELEASES'), `${sha1} ${fileName} ${size}`);
    return 'ready';
  }

  clear(): Promise<void> {
    return rm(this.directory, { recursive: true, force: true });
  }

  async #findNewest(feedUrl: string, signal: AbortSignal): Promise<FullPackage> {
    const limit = anySignal(signal, AbortSignal.timeout(RELEASES_LIMIT_MS));
    const response = await this.#request(`${feedUrl}/RELEASES`, limit);
    const text = await readText(response, RELEASES_LIMIT);
    if (text === undefined) throw new UpdateFeedError('The update RELEASES file exceeded the size limit.');
    const newest = parseReleasesFile(text, this.#options.packageName);
    if (!newest) throw new UpdateFeedError('The update RELEASES file lists no full package.');
    return newest;
  }

  async #request(url: string, signal: AbortSignal, headers: Record<string, string> = {}): Promise<Response> {
    const response = await this.#options.fetch(url, { headers: { 'Cache-Control': 'no-cache', ...headers }, signal });
    if (response.ok) return response;
    await response.body?.cancel();
    throw new UpdateFeedError(`The update server returned HTTP ${response.status}.`, response.status);
  }

  async #download(url: string, wanted: FullPackage, signal: AbortSignal): Promise<void> {
    const file = join(this.directory, wanted.fileName);
    const partial = `${file}.partial`;
    // A controller of its own lets the catch below tell a stall from a cancellation by the caller.
    const stall = new AbortController();
    // It runs before the request is made, so waiting for the response headers counts too.
    const timer = setTimeout(() => stall.abort(), this.#options.stallLimit ?? STALL_LIMIT_MS);
    try {
      const held = await usableSize(partial, wanted.size);
      const range: Record<string, string> = held > 0 ? { Range: `bytes=${held}-` } : {};
      const response = await this.#request(url, anySignal(signal, stall.signal), range);
      if (!response.body) throw new UpdateFeedError('The update package response was empty.');
      // A server that doesn't know ranges sends all of it.
      const start = response.status === 206 ? held : 0;
      const digest = await save(response.body, { partial, start, size: wanted.size, onChunk: () => timer.refresh() });
      // A body that ended early gives undefined here and loses its part, whereas a connection that
      // breaks throws from save and keeps it.
      if (digest !== wanted.sha1.toLowerCase()) {
        await rm(partial, { force: true });
        throw new UpdateFeedError('The downloaded update package failed verification.');
      }
      await rename(partial, file);
    } catch (error) {
      // 416 means that the server can't serve the range asked for; without the part the next
      // attempt starts at the first byte.
      if (error instanceof UpdateFeedError && error.status === 416) await rm(partial, { force: true });
      if (stall.signal.aborted && !signal.aborted) throw new UpdateFeedError('The update download stalled.');
      throw error;
    } finally {
      clearTimeout(timer);
    }
  }
}

/** How much of the package is there from an earlier attempt. */
async function usableSize(partial: string, size: number): Promise<number> {
  const held = await sizeOf(partial);
  // A part as long as the package or longer leaves nothing to ask for: 6,000,000 held of 6,000,000
  // is dropped, and the download starts over.
  if (held < size) return held;
  await rm(partial, { force: true });
  return 0;
}

interface PartialFile {
  partial: string;
  /** What stands before it came with an earlier attempt. */
  start: number;
  size: number;
  onChunk: () => void;
}

/** Writes what arrives to the end of the file; answers the SHA-1 of the whole, or undefined when it is too short. */
async function save(body: AsyncIterable<Uint8Array>, { partial, start, size, onChunk }: PartialFile) {
  // The digest is of the whole file, so the bytes held already are hashed before the new ones.
  const hash = start > 0 ? await hashFile(partial) : createHash('sha1');
  // Appending keeps those bytes; 'w' empties a part that the server is sending anew.
  const file = await open(partial, start > 0 ? 'a' : 'w');
  let total = start;
  try {
    for await (const chunk of body) {
      onChunk();
      total += chunk.length;
      // Checked before writing, so the part doesn't outgrow the announced size.
      if (total > size) throw new UpdateFeedError('The update package is larger than RELEASES declares.');
      hash.update(chunk);
      await file.appendFile(chunk);
    }
  } finally {
    await file.close();
  }
  return total === size ? hash.digest('hex') : undefined;
}

async function isComplete(file: string, { size, sha1 }: FullPackage): Promise<boolean> {
  // The size is compared first, which spares reading the file when it differs.
  return (await sizeOf(file)) === size && (await hashFile(file)).digest('hex') === sha1.toLowerCase();
}

/**
 * A file that can't be examined counts as empty.
 */
const sizeOf = (file: string): Promise<number> =>
  stat(file).then(
    ({ size }) => size,
    () => 0,
  );

/**
 * Answers the hash unfinished, so that save can go on feeding it.
 */
async function hashFile(file: string): Promise<Hash> {
  const hash = createHash('sha1');
  for await (const chunk of createReadStream(file)) hash.update(chunk as Buffer);
  return hash;
}
