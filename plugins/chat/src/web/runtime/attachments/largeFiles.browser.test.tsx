/*
 * Sends files along the way that attachments take and looks at what comes out. Each test builds a
 * file from computed bytes or from noise and has attach turn it into message parts. Some then
 * check the type, size or direction of the picture. Others pass the parts on to bringFiles, where
 * a map gathers the pieces in place of the main process, and the last test gives the result to
 * readAnswer, so the same bytes go there and back.
 */
import type { QueuedPrompt } from '@vorn/plugin-chat/contracts';
import { expect, it } from 'vitest';
import { readAnswer } from '../backend/readAnswer';
import { bringFiles } from '../queue/bringFiles';
import { attachmentFileParts, EagerAttachmentAdapter } from './attachmentAdapter';
import { isTurned } from './isTurned';
import type { PartWithFile } from './largeFiles';

/**
 * The bytes are the same at each call and are no picture: they begin with 0, 247, 238, as 2 * 7919
 * >> 5 is 494 and a byte keeps 494 - 256. Decoding them fails, so they have to arrive unchanged.
 */
function bytesOf(size: number): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(size);
  for (let index = 0; index < size; index++) bytes[index] = (index * 7919) >> 5;
  return bytes;
}

/** Comparing millions of numbers as a test usually does takes many seconds. */
async function holds(content: Blob, wanted: Uint8Array): Promise<boolean> {
  const bytes = new Uint8Array(await content.arrayBuffer());
  return bytes.length === wanted.length && bytes.every((byte, index) => byte === wanted[index]);
}

async function attach(file: File) {
  let last;
  for await (const attachment of new EagerAttachmentAdapter().add({ file })) last = attachment;
  return attachmentFileParts({ content: [], attachments: [last as never] });
}

/** The prompt's files as the main process gets them. */
async function bring(attachmentParts: QueuedPrompt['attachmentParts']): Promise<string[]> {
  const brought = new Map<string, string>();
  // Pieces are joined in the order in which they come, so one that overtakes another would spoil
  // the file.
  const bringFile = async ({ fileId, piece }: { fileId: string; piece: string }) =>
    void brought.set(`brought:${fileId}`, (brought.get(`brought:${fileId}`) ?? '') + piece);
  const prompt = await bringFiles({ text: '', textParts: [], attachmentParts }, { methods: { bringFile } } as never);
  return prompt.attachmentParts.map((part) => (part.type === 'file' ? (brought.get(part.url) ?? part.url) : ''));
}

it('a photo that cannot be brought is not sent without its bytes', async () => {
  // With 500,000 bytes it is above LARGE, so its URL is only a name, and sending that alone would
  // lose the photo.
  const attachmentParts = await attach(new File([bytesOf(500_000)], 'photo.png', { type: 'image/png' }));
  await expect(bringFiles({ text: '', textParts: [], attachmentParts }, undefined)).rejects.toThrow(
    "couldn't be queued",
  );
});

async function drawNoise(width: number, height: number): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  // Noise hardly compresses, so the PNG stays large; an even picture of this size would fall below
  // the limits under test.
  const pixels = new Uint8ClampedArray(width * height * 4).map(() => Math.random() * 256);
  canvas.getContext('2d')!.putImageData(new ImageData(pixels, width, height), 0, 0);
  return new File([await canvas.convertToBlob({ type: 'image/png' })], 'photo.png', { type: 'image/png' });
}

it('a picture that is too large for models reaches the agent smaller, and as what it is then', async () => {
  // These 4.5 million pixels are scaled by about 0.943 to 2829 by 1415. Both sides are rounded up,
  // so the ratio is only close to 2.
  const photo = await drawNoise(3000, 1500);
  const [part] = await attach(photo);
  const { width, height } = await createImageBitmap(part!.file!);
  expect([photo.size > 5_000_000, part!.file!.size < 4_000_000]).toEqual([true, true]);
  expect([part!.mime, part!.file!.type, width / height]).toEqual(['image/jpeg', 'image/jpeg', expect.closeTo(2, 2)]);
});

it.each([
  ['small', 100],
  ['large', 900],
])('a %s photo for which the phone was held upright reaches the agent upright', async (_name, height) => {
  const bitmap = await createImageBitmap(await drawNoise(height * 2, height));
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
  canvas.getContext('2d')!.drawImage(bitmap, 0, 0);
  const drawn = await (await canvas.convertToBlob({ type: 'image/jpeg' })).arrayBuffer();
  // "Turn me by 90 degrees", as cameras write it.
  const exif = 'Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0';
  // The length of the segment counts its own two bytes: the 32 letters of exif give 34, which fits
  // into the lower byte.
  const turn = Uint8Array.from(`\xFF\xE1\0${String.fromCharCode(exif.length + 2)}${exif}`, (letter) =>
    letter.charCodeAt(0),
  );
  const [part] = await attach(new File([drawn.slice(0, 2), turn, drawn.slice(2)], 'photo.jpg', { type: 'image/jpeg' }));
  // A small photo has no file, and its bytes are in its data URL.
  const sent = part!.file ?? (await (await fetch(part!.url)).blob());
  const { width, height: sentHeight } = await createImageBitmap(sent, { imageOrientation: 'none' });
  // The pixels themselves must stand upright, and no orientation may be left, or whoever heeds it
  // would turn them once more.
  expect([part!.mime, sentHeight / width, await isTurned(sent)]).toEqual(['image/jpeg', 2, false]);
});

it('a screenshot of a long page reaches the agent no longer than every provider takes', async () => {
  // With 360,000 pixels only the longest side counts: 8000 / 9000 turns 40 by 9000 into 36 by
  // 8000.
  const [part] = await attach(await drawNoise(40, 9000));
  const { width, height } = await createImageBitmap(part!.file!);
  expect([width, height]).toEqual([36, 8000]);
});

it.each([
  ['small', 100_000],
  ['large', 500_000],
  ['very large', 2_000_001],
  ['broken', 4_000_000],
])('a %s photo reaches the agent as it is, and is known again when it comes back', async (_name, size) => {
  const bytes = bytesOf(size);
  const parts = await attach(new File([bytes], 'photo.png', { type: 'image/png' }));
  const [url = ''] = await bring(parts);
  expect(await holds(await (await fetch(url)).blob(), bytes)).toBe(true);

  const answer = [
    {
      parts: [
        { type: 'text', text: 'Schön' },
        { ...parts[0], file: undefined, url },
      ],
    },
  ];
  const [message] = (await readAnswer(Response.json(answer))) as typeof answer;
  const [text, photo] = message?.parts ?? [];
  // The name is made from the bytes alone, so the large photo that comes back has the URL it was
  // attached with.
  expect([text, photo]).toMatchObject([{ text: 'Schön' }, { url: parts[0]?.url }]);
  const { file } = photo as PartWithFile;
  expect(file === undefined).toBe(size < 190_000);
  if (file) expect(await holds(file, bytes)).toBe(true);
});
