/*
 * Reads simulated chats through listAllChats and records the cursor of each request.
 */
import { expect, test } from 'vitest';
import { listAllChats } from './listAllChats';

/** Answers like the agent: the newest first, a hundred at a time, only those from before the cursor. */
async function listChats(times: number[]) {
  const chats = times.map((updated, index) => ({ id: `chat-${index}`, time: { updated } }));
  const cursors: (number | undefined)[] = [];
  const listed = await listAllChats(async (cursor) => {
    cursors.push(cursor);
    const before = chats.filter(({ time }) => cursor === undefined || time.updated < cursor);
    return before.sort((one, other) => other.time.updated - one.time.updated).slice(0, 100);
  });
  return { cursors, ids: listed.map(({ id }) => id) };
}

test('250 chats are read in three requests, none twice', async () => {
  const { cursors, ids } = await listChats(Array.from({ length: 250 }, (_, index) => index + 1));
  // The first page holds 250 to 151, so the next asks for less than 152. That brings 151 to 52,
  // then less than 53 brings the last 52. Chats 151 and 52 arrive twice but count once.
  expect(cursors).toEqual([undefined, 152, 53]);
  expect(new Set(ids).size).toBe(250);
  expect(ids).toHaveLength(250);
});

test('chats that changed in the same moment are found on both sides of a page', async () => {
  // The first page ends with two of the four fives. Cursor 6 brings all four again, and the 1.
  const { ids } = await listChats([...Array.from({ length: 98 }, () => 9), 5, 5, 5, 5, 1]);
  expect(ids).toHaveLength(103);
});
