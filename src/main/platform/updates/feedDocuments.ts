/*
 * Describes the JSON documents of the feed as zod schemas, from which the types of the same names
 * are derived. Both documents must have schema version 1 and a known track. Downloads are sifted
 * before they are checked, so that unknown kinds vanish while damaged entries of known kinds fail
 * the document.
 */
import { ReleaseNote } from '@vorn/kernel';
import { valid } from 'semver';
import { z } from 'zod';

const Text = z.string().min(1);
const Track = z.enum(['preview', 'stable']);

const Download = z.object({
  platform: z.enum(['linux', 'macos', 'windows']),
  arch: Text,
  type: z.enum(['deb', 'dmg', 'rpm', 'setup', 'zip']),
  fileName: Text,
  url: Text,
  size: z.int().min(0),
  sha256: Text,
});

const Kind = z.object({ platform: z.string(), type: z.string() });
const KnownKind = Download.pick({ platform: true, type: true });

/** A later feed may name platforms and packages that this version has not heard of. */
const isForLaterVersions = (entry: unknown) => Kind.safeParse(entry).success && !KnownKind.safeParse(entry).success;

/**
 * The order matters: checked first, a single freebsd entry would fail the list. Now it is dropped,
 * while a linux deb without sha256 passes the filter and is then refused.
 */
const Downloads = z
  .array(z.unknown())
  .transform((entries) => entries.filter((entry) => !isForLaterVersions(entry)))
  .pipe(z.array(Download, 'Malformed download entry.'));

export const ReleaseManifest = z.object({
  schemaVersion: z.literal(1),
  track: Track,
  version: z.string().refine((version) => valid(version) !== null, 'Expected a semver version.'),
  publishedAt: Text,
  releaseNotesUrl: Text,
  downloads: Downloads,
  additionalDownloads: Downloads.default([]),
});
export type ReleaseManifest = z.infer<typeof ReleaseManifest>;

export const ReleaseNotesDocument = ReleaseNote.extend({
  schemaVersion: z.literal(1),
  track: Track,
  items: z.array(Text).max(50),
});
export type ReleaseNotesDocument = z.infer<typeof ReleaseNotesDocument>;
