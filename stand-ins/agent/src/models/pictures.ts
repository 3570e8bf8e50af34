import type { MediaContent } from './model';

/** The pictures that models can see, by how each begins. Where half a one can be told by its end, that stands here too. */
const KINDS = [
  { mime: 'image/png', start: /^\x89PNG/, end: 'IEND' },
  { mime: 'image/jpeg', start: /^\xFF\xD8\xFF/, end: '\xFF\xD9' },
  { mime: 'image/gif', start: /^GIF8[79]a/, end: '' },
  { mime: 'image/webp', start: /^RIFF.{4}WEBP/s, end: '' },
];

const MEGABYTE = 1024 * 1024;

const kindOf = (bytes: Buffer) => KINDS.find(({ start }) => start.test(bytes.toString('latin1', 0, 16)));

/** The type of a picture, by its first bytes. Undefined for everything else. */
export const pictureTypeOf = (bytes: Buffer): string | undefined => kindOf(bytes)?.mime;

/**
 * A picture as what it is, whatever its name says, or why the model does not get to see it: for one that is broken or too
 * large, providers refuse the whole conversation. Other media stay as they are.
 */
export function pictureFor(media: MediaContent, maxBytes: number): MediaContent | string {
  const { data, filename = 'the picture' } = media;
  const bytes = Buffer.from(data, 'base64');
  const kind = kindOf(bytes);
  if (!kind && !media.mime.startsWith('image/')) return media;
  const without = (reason: string) => `(You cannot see ${filename}: ${reason}.)`;
  if (bytes.length === 0) return without('the file is empty');
  if (!kind) return without('it is no PNG, JPEG, GIF or WebP picture, whatever its name says');
  if (!bytes.includes(kind.end, 0, 'latin1')) return without('the picture is broken, its end is missing');
  if (bytes.length > maxBytes)
    return without(
      `it is larger than the ${maxBytes / MEGABYTE} MB that the provider takes. Make a smaller copy, and read that`,
    );
  return { ...media, mime: kind.mime };
}
