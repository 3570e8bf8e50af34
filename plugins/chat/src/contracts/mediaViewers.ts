/*
 * Defines what a media viewer can show and how much of it. Limits apply in layers: a length for
 * each item, a number of items, and a budget for all but the largest. `show` takes items that
 * passed them and answers a revision; the shared state holds just such revisions, and the items
 * are fetched with `items`, which may answer null.
 */
import { defineDomainObject, defineMethod, noValue } from '@vorn/kernel';
import { z } from 'zod';
import { MAX_PAGE_LENGTH } from './htmlPages';

const Label = z.string().min(1).max(1000);

export const MediaItem = z.discriminatedUnion('kind', [
  z.object({
    kind: z.literal('image'),
    id: Label,
    src: z
      .string()
      .max(14_680_064)
      .regex(/^data:image\/[a-z0-9.+-]+[;,]/i, 'Only inline image data can be shown.'),
    alt: z.string().max(1000).optional(),
    filename: z.string().max(1000).optional(),
  }),
  z.object({ kind: z.literal('mermaid'), id: Label, code: z.string().min(1).max(50_000), label: Label }),
  z.object({ kind: z.literal('page'), id: Label, title: Label, html: z.string().min(1).max(MAX_PAGE_LENGTH) }),
]);
export type MediaItem = z.infer<typeof MediaItem>;

/**
 * Counts the characters of the field that carries the content, not bytes; labels and file names
 * are left out.
 */
export function mediaItemSize(item: MediaItem): number {
  switch (item.kind) {
    case 'image':
      return item.src.length;
    case 'mermaid':
      return item.code.length;
    case 'page':
      return item.html.length;
  }
}

const MEDIA_BUDGET = 8_388_608;

/** One item may be large; the others together may not. */
export function fitsMediaBudget(items: readonly MediaItem[]): boolean {
  const sizes = items.map(mediaItemSize);
  // Sizes of 14,000,000, 5,000,000 and 4,000,000 leave 9,000,000 without the largest, which is
  // over the budget. The 0 keeps an empty list from yielding -Infinity.
  return sizes.reduce((sum, size) => sum + size, 0) - Math.max(0, ...sizes) <= MEDIA_BUDGET;
}

export const MAX_VIEWER_ITEMS = 20;

const MediaItems = z
  .array(MediaItem)
  .min(1)
  .max(MAX_VIEWER_ITEMS)
  .refine(fitsMediaBudget, 'Too much media for one viewer.');

export const MediaViewerAddress = z.object({ workSessionId: z.string().min(1), paneId: z.string().min(1) });
export type MediaViewerAddress = z.infer<typeof MediaViewerAddress>;

/**
 * The state's records are looked up by this string, so whoever writes or reads them must build it
 * the same way.
 */
export function mediaViewerKey({ workSessionId, paneId }: MediaViewerAddress): string {
  return `${workSessionId}/${paneId}`;
}

const Revision = z.object({ revision: z.int().min(0) });

export const mediaViewersObject = defineDomainObject({
  id: 'vorn.chat/media-viewers',
  home: 'main',
  description: 'The diagrams and images each media viewer pane shows, kept until it closes.',
  /** By `mediaViewerKey`. The items themselves are too large for a state that every window mirrors. */
  state: z.object({ viewers: z.record(z.string(), Revision) }),
  lookup: (state, key) => state.viewers[key],
  methods: {
    show: defineMethod(MediaViewerAddress.extend({ items: MediaItems }), Revision),
    items: defineMethod(MediaViewerAddress, z.array(MediaItem).nullable()),
    /** Drops the items unless the viewer's pane exists. */
    discard: defineMethod(MediaViewerAddress, noValue),
  },
});

/**
 * Checks one item alone; the budget and the number of items are checked in the input of `show`.
 */
export function isMediaItem(value: unknown): value is MediaItem {
  return MediaItem.safeParse(value).success;
}

export function mediaItemLabel(item: MediaItem): string {
  switch (item.kind) {
    case 'image':
      // `||` rather than `??`, so that a description of nothing but spaces also falls through to
      // the file name.
      return item.alt?.trim() || item.filename || 'Image';
    case 'mermaid':
      return item.label;
    case 'page':
      return item.title;
  }
}
