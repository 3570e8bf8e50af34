/*
 * Reads the release manifest and the release notes from the update feed as JSON and checks them
 * against their schemas. Both go through one reader, which bounds a request in time and size,
 * throws on a refusal and answers undefined when the shape is wrong. The callers differ in what a
 * failure costs: a manifest that can't be had rejects, while missing notes are logged and come
 * back as undefined. The history is built on the notes, by following their links to earlier
 * versions.
 */
import { anySignal, type ReleaseNote } from '@vorn/kernel';
import { gt } from 'semver';
import type { ZodType } from 'zod';
import type { Logger } from '../logger';
import type { ReleaseTrack } from '../stores/PreferencesStore';
import { releaseManifestUrl, releaseNotesUrl } from './feedAddresses';
import { ReleaseManifest, ReleaseNotesDocument } from './feedDocuments';
import { UpdateFeedError } from './UpdateFeedError';

const SIZE_LIMIT = 262_144;
const TIME_LIMIT_MS = 5000;
const ITEM_LIMIT = 220;
const HISTORY_LIMIT = 6;

interface ReleaseDocumentsOptions {
  publishUrls: Partial<Record<ReleaseTrack, string | undefined>>;
  fetch: typeof fetch;
  /** Ends every request. */
  signal: AbortSignal;
  logger: Logger;
}

/** What the feed tells of its releases, beside the packages. */
export class ReleaseDocuments {
  constructor(private readonly options: ReleaseDocumentsOptions) {}

  /** Undefined when its version is not newer than the given one. */
  async newerRelease(track: ReleaseTrack, current: string, signal: AbortSignal): Promise<ReleaseManifest | undefined> {
    const url = releaseManifestUrl(track, this.options.publishUrls[track]);
    if (!url) throw new UpdateFeedError('Update manifest URL is unavailable.');
    const manifest = await this.#read(url, ReleaseManifest, signal);
    if (manifest?.track !== track) {
      throw new UpdateFeedError('Update manifest did not match the expected schema or track.');
    }
    // Equal versions count as not newer, so 1.1.0 against a running 1.1.0 gives undefined.
    return gt(manifest.version, current) ? manifest : undefined;
  }

  /** The notes of a version, else of the newest one. Updates do without them, so nothing fails here. */
  async notes(track: ReleaseTrack, version?: string): Promise<ReleaseNotesDocument | undefined> {
    const { publishUrls, logger } = this.options;
    try {
      const url = releaseNotesUrl(track, publishUrls[track], version);
      const notes = url && (await this.#read(url, ReleaseNotesDocument));
      // Without a requested version, whatever version the feed holds is taken; with one, notes of
      // another version are refused like a wrong track.
      if (!notes || notes.track !== track || (version !== undefined && notes.version !== version)) {
        throw new UpdateFeedError('Release notes did not match the expected schema or track.');
      }
      return { ...notes, items: notes.items.map(shorten) };
    } catch (error) {
      // Disposal aborts the requests, and such an end is no news for the log.
      if (!this.options.signal.aborted) logger.warn('Release notes are unavailable', error);
      return undefined;
    }
  }

  /** Whoever gets previews reads all that has changed since the running version. */
  async history(newest: ReleaseNotesDocument | undefined, current: string): Promise<ReleaseNote[]> {
    const list: ReleaseNotesDocument[] = [];
    let notes = newest;
    while (notes) {
      list.push(notes);
      const { track, previousVersion: previous } = notes;
      // Stable readers get the newest notes alone. For previews, 1.3.0 followed by 1.2.0 with
      // 1.1.0 running stops after two entries, since 1.2.0 names the running version as its
      // previous one.
      if (track === 'stable' || !previous || previous === current || list.length === HISTORY_LIMIT) break;
      if (list.some(({ version }) => version === previous)) {
        this.options.logger.warn('Preview release-note history contains a cycle.');
        break;
      }
      // Undefined here ends the loop and keeps what was gathered so far.
      notes = await this.notes(track, previous);
    }
    return list;
  }

  /** Undefined when the document is not what was expected. */
  async #read<Value>(url: string, schema: ZodType<Value>, signal?: AbortSignal): Promise<Value | undefined> {
    const headers = { Accept: 'application/json' };
    // The signal also covers reading the body, so the five seconds span the whole answer.
    const end = anySignal(this.options.signal, signal, AbortSignal.timeout(TIME_LIMIT_MS));
    const response = await this.options.fetch(url, { headers, signal: end });
    if (!response.ok) {
      await response.body?.cancel();
      throw new UpdateFeedError(`${url} returned HTTP ${response.status}.`, response.status);
    }
    const text = await readText(response, SIZE_LIMIT);
    if (text === undefined) throw new UpdateFeedError(`${url} exceeded the size limit.`);
    return schema.safeParse(JSON.parse(text)).data;
  }
}

/** The text of an answer, or undefined when it is longer than so many bytes. */
export async function readText({ body }: Response, limit: number): Promise<string | undefined> {
  const chunks: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of body ?? []) {
    size += chunk.length;
    // Leaving the loop early also cancels the stream. Exactly the limit still passes.
    if (size > limit) return undefined;
    chunks.push(chunk);
  }
  // Joined before decoding, because a character of several bytes may be split between two chunks.
  return Buffer.concat(chunks).toString();
}

const shorten = (item: string) =>
  item.length > ITEM_LIMIT ? `${item.slice(0, ITEM_LIMIT - '...'.length).trimEnd()}...` : item;
