import { expect, test } from 'vitest';
import { createChunker } from './messageChunks';

const ids = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => `m${from + index}`);

test('chunks keep their messages when the history before them arrives and the chat goes on', () => {
  const chunksOf = createChunker();
  const newest = chunksOf(ids(100, 125));
  expect(newest.map((chunk) => chunk.ids.length)).toEqual([5, 5, 5, 5, 5]);

  const all = chunksOf(ids(7, 126));
  expect(all.flatMap((chunk) => chunk.ids)).toEqual(ids(7, 126));
  expect(all.slice(-6, -1).map(({ key }) => key)).toEqual(newest.map(({ key }) => key));
  expect(all.at(-6)?.ids).toEqual(newest[0]?.ids);
  expect(all.at(-1)).toMatchObject({ start: 118, ids: ['m125'] });

  const later = chunksOf(ids(7, 127));
  expect(later.map((chunk, index) => chunk === all[index])).toEqual([...Array(24).fill(true), false]);
});

test('a chat that is reverted to before where it was first shown is counted anew', () => {
  const chunksOf = createChunker();
  chunksOf(ids(50, 60));
  expect(chunksOf(ids(0, 7)).map((chunk) => chunk.ids.length)).toEqual([5, 2]);
  expect(chunksOf([])).toEqual([]);
});
