/*
 * Checks how a file's media type is settled from its declared type, its name and its bytes, and
 * that an unreadable file is reported once, by name.
 */
import { expect, it } from 'vitest';
import { EagerAttachmentAdapter, resolveAttachmentMediaType } from './attachmentAdapter';

/**
 * Of 1000 bytes the first are control characters, the rest the letter A. The limit is 1000 * 0.3 =
 * 300, inclusive, so 300 pass and 301 do not.
 */
const withControls = (controls: number) => new Uint8Array(1000).fill(65).fill(1, 0, controls);

it.each([
  ['an image says so itself', new File(['x'], 'a.bin', { type: 'image/png' }), 'image/png'],
  ['an image known by its name', new File(['x'], 'a.PNG'), 'image/png'],
  ['a drawing is text', new File(['<svg/>'], 'a.svg', { type: 'image/svg+xml' }), 'text/plain'],
  ['JSON with parameters', new File(['{}'], 'a', { type: 'application/json; charset=utf-8' }), 'text/plain'],
  ['few control characters', new File([withControls(300)], 'a'), 'text/plain'],
  ['too many', new File([withControls(301)], 'a'), undefined],
  ['a zero byte', new File([new Uint8Array([65, 0, 65])], 'a.txt'), undefined],
])('%s', async (_name, file, type) => {
  expect(await resolveAttachmentMediaType(file)).toBe(type);
});

it('says so when a folder is dropped, which cannot be read', async () => {
  const said: string[] = [];
  const folder = new File([], 'drafts');
  // With no declared type and no extension, the look has to read the bytes, and it does so through
  // slice, so the failure must come from there.
  folder.slice = () => Object.assign(new Blob(), { arrayBuffer: () => Promise.reject(new Error('NotFoundError')) });
  const attachment = new EagerAttachmentAdapter((message) => said.push(message)).add({ file: folder });
  await expect(attachment.next()).rejects.toThrow();
  expect(said).toEqual(['drafts is a folder, or could not be read']);
});
