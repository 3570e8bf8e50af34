/*
 * Checks that pictureFor goes by the first bytes of a file and not by its declared type, and that
 * it answers with a sentence for the model where there is no picture to send.
 */
import { expect, test } from 'vitest';
import { pictureFor } from './pictures';

const PNG = '\x89PNG ... IEND';
const JPEG = '\xFF\xD8\xFF ... \xFF\xD9';
const MEGABYTE = 1024 * 1024;
const media = (mime: string, bytes: string) => ({
  type: 'media' as const,
  mime,
  data: Buffer.from(bytes, 'latin1').toString('base64'),
  filename: 'chart.png',
});

test.each([
  ['image/png', JPEG, 'image/jpeg'],
  ['image/jpeg', PNG, 'image/png'],
  ['image/jpeg', 'GIF89a ...', 'image/gif'],
  ['image/png', 'RIFF\n\x00\x00\x00WEBPVP8 ', 'image/webp'],
  ['application/pdf', PNG, 'image/png'],
  ['application/pdf', '%PDF-1.7', 'application/pdf'],
  ['audio/wav', 'RIFF\n\x00\x00\x00WAVEfmt ', 'audio/wav'],
])('what is called %s goes to the model as what it is', (mime, bytes, real) => {
  const given = media(mime, bytes);
  expect(pictureFor(given, MEGABYTE)).toEqual({ ...given, mime: real });
});

// The half download is the first eight characters, which still begin like a PNG but lack IEND. The
// large one keeps IEND, so it gets as far as the size check, where it is 13 bytes over.
test.each([
  ['an empty one', '', 'the file is empty'],
  ['a web page', '<html>Not found</html>', 'it is no PNG, JPEG, GIF or WebP picture, whatever its name says'],
  ['half a download', PNG.slice(0, 8), 'the picture is broken, its end is missing'],
  [
    'one that is too large',
    PNG + ' '.repeat(MEGABYTE),
    'it is larger than the 1 MB that the provider takes. Make a smaller copy, and read that',
  ],
])('of %s the model reads why it does not see it', (_which, bytes, reason) => {
  expect(pictureFor(media('image/png', bytes), MEGABYTE)).toBe(`(You cannot see chart.png: ${reason}.)`);
});
