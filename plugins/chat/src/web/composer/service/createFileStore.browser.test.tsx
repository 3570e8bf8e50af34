/*
 * Checks the file store against a real IndexedDB. A database of version 1 is laid down first, then
 * drafts are saved and emptied through the store, and a new store reads everything back, so the
 * expectation rests on what was written to disk and not on memory.
 */
import { expect, test } from 'vitest';
import { createFileStore } from './createFileStore';
import type { DraftFile } from './DraftFiles';

const file = (id: string, text: string): DraftFile => ({
  id,
  type: 'file',
  name: `${id}.txt`,
  file: new File([text], id),
});

test('drafts keep their files as bytes, each once, and those that an earlier version had kept as text', async () => {
  const content = [{ type: 'file', data: `data:text/plain;base64,${btoa('old')}`, mimeType: 'text/plain' }];
  await new Promise<void>((resolve) => {
    const request = indexedDB.open('vorn.chat', 1);
    request.onupgradeneeded = () => {
      const drafts = request.result.createObjectStore('draft-files');
      drafts.put([{ id: '0', type: 'file', name: 'old.txt', content }], 'earlier');
    };
    request.onsuccess = () => {
      // An open connection of version 1 would block the store's upgrade to version 2.
      request.result.close();
      resolve();
    };
  });

  const store = createFileStore();
  const [one, two] = [file('1', 'one'), file('2', 'two')];
  await store.save('a', [one, two]);
  await store.save('b', [one]);
  // File 1 leaves this draft, but 'b' still lists it, so its bytes must stay.
  await store.save('a', [two]);
  await store.save('sent', [file('3', 'three')]);
  // Another window has given it back, and this one has not heard of that.
  await createFileStore().save('back', [file('3', 'three')]);
  // An empty list deletes the key; the bytes of file 3 stay because 'back' lists the same id.
  await store.save('sent', []);

  const drafts = await createFileStore().load();
  const read = async ({ name, file: bytes }: DraftFile) => [name, await bytes?.text()];
  const found = await Promise.all(drafts.map(async ([key, files]) => [key, ...(await Promise.all(files.map(read)))]));
  expect(found).toEqual([
    ['a', ['2.txt', 'two']],
    ['b', ['1.txt', 'one']],
    ['back', ['3.txt', 'three']],
    ['earlier', ['old.txt', 'old']],
  ]);
});
