/*
 * Defines app updates as one object: its state tells the track, the versions and how far an update
 * is, and its methods check, install and change track. Every method answers with the whole state,
 * so a caller can show the outcome without a second read.
 */
import { z } from 'zod';
import { defineDomainObject, defineMethod } from '../definitions/domainObjects';
import { noValue } from '../definitions/schemas';

const Text = z.string().min(1);

/**
 * `previousVersion` may be missing or null. The body may be empty and so may the list of items,
 * but an item itself may not.
 */
export const ReleaseNote = z.object({
  version: Text,
  previousVersion: Text.nullable().optional(),
  title: Text,
  publishedAt: Text,
  bodyMarkdown: z.string(),
  items: z.array(Text),
});
export type ReleaseNote = z.infer<typeof ReleaseNote>;

export const UpdaterStatus = z.enum([
  'disabled',
  'idle',
  'checking',
  'downloading',
  'downloaded',
  'available',
  'up-to-date',
  'error',
]);
export type UpdaterStatus = z.infer<typeof UpdaterStatus>;

/**
 * Values that are not known are null, not left out: a state that lacks one of the nullable fields
 * does not parse.
 */
export const UpdaterState = z.object({
  enabled: z.boolean(),
  status: UpdaterStatus,
  /** The release track chosen; `installedTrack` is that of the running build. */
  track: Text,
  installedTrack: Text,
  currentVersion: z.string(),
  availableVersion: z.string().nullable(),
  downloadedVersion: z.string().nullable(),
  downloadUrl: z.string().nullable(),
  message: z.string().nullable(),
  checkedAt: z.string().nullable(),
  releaseNotes: z.array(ReleaseNote),
});
export type UpdaterState = z.infer<typeof UpdaterState>;

/**
 * A refused request is an ordinary answer with `accepted` false, so callers must check it and not
 * rely on a rejection.
 */
export const UpdateResult = z.object({ accepted: z.boolean(), state: UpdaterState });
export type UpdateResult = z.infer<typeof UpdateResult>;

export const kernelUpdaterObject = defineDomainObject({
  id: 'kernel/updater',
  home: 'main',
  description: 'App updates: check, download and install.',
  permission: 'updater',
  state: UpdaterState,
  methods: {
    check: defineMethod(noValue, UpdateResult),
    install: defineMethod(noValue, UpdateResult),
    setTrack: defineMethod(z.object({ track: z.string() }), UpdateResult),
  },
});
