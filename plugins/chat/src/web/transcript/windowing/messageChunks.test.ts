/*
 * Checks that a chunker, called with one list of messages after another, hands back unchanged
 * chunks as the same objects under the same keys. Each test makes its own chunker, since every
 * call is compared with the one before, so the order of calls matters.
 */
import { expect, test } from 'vitest';
import { createChunker } from './messageChunks';

const chunker = () => {
  const partsOf = createChunker();
  return (messages: readonly string[]) => partsOf(messages).chunks;
};
const ids = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => `m${from + index}`);

test('chunks keep their messages when the history before them arrives and the chat goes on', () => {
  const chunksOf = chunker();
  const newest = chunksOf(ids(100, 225));
  expect(newest.map((chunk) => chunk.ids.length)).toEqual([25, 25, 25, 25, 25]);

  // The origin moves to 93, so the first chunk, number -4, ends at 18 and holds only 18 messages.
  // The old borders stay.
  const all = chunksOf(ids(7, 226));
  expect(all.flatMap((chunk) => chunk.ids)).toEqual(ids(7, 226));
  // The same objects: none of them is drawn again.
  expect(all.slice(-6, -1).map((chunk, index) => chunk === newest[index])).toEqual(Array(5).fill(true));

  // Only the last chunk grows, from one message to two, so it alone is a new object.
  const later = chunksOf(ids(7, 227));
  expect(later.map((chunk, index) => chunk === all[index])).toEqual([...Array(9).fill(true), false]);
});

test('what is taken back leaves the chunks before it, also where the chat was first shown after that place', () => {
  const chunksOf = chunker();
  chunksOf(ids(100, 160));
  const all = chunksOf(ids(0, 160));
  // The origin stays at 100, beyond the 60 messages left. The third chunk is cut to 10.
  expect(chunksOf(ids(0, 60)).map((chunk, index) => chunk === all[index])).toEqual([true, true, false]);
  expect(chunksOf(ids(0, 160)).map(({ key }) => key)).toEqual(all.map(({ key }) => key));
});

test('other messages are counted anew', () => {
  const chunksOf = chunker();
  chunksOf(ids(50, 60));
  expect(chunksOf(ids(0, 30)).map((chunk) => chunk.ids.length)).toEqual([25, 5]);
  expect(chunksOf([])).toEqual([]);
});

test('a place leads to its message, also once older ones have come', () => {
  const partsOf = createChunker();
  for (const messages of [ids(100, 160), ids(7, 160), ids(7, 90)]) {
    const { chunks, origin } = partsOf(messages);
    // Starts may be negative: -93 with origin 93 gives place 0.
    expect(chunks.map(({ start }) => messages[origin + start])).toEqual(chunks.map((chunk) => chunk.ids[0]));
  }
});
