/*
 * Checks where the newest messages begin and which whole turns are picked from the earlier ones.
 */
import { expect, test } from 'vitest';
import { startOfNewest, turnsWith } from './useNewestMessages';

/**
 * Even numbers are prompts and odd ones replies, so each turn is a pair such as m40 and m41.
 */
const chatOf = (count: number) =>
  Array.from({ length: count }, (_, index) => ({
    message: { id: `m${index}`, role: index % 2 ? ('assistant' as const) : ('user' as const) },
  }));

// For 1001 messages, 1001 - 30 = 971 is a reply, so the start moves back to 970. From m940 on
// there are exactly 60, still allowed; from m40 there are 960, too many.
test.each([
  ['a short chat from its beginning', 20, undefined, 0],
  ['the newest of a long chat', 1000, undefined, 970],
  ['the prompt too of a reply that would come first', 1001, undefined, 970],
  ['what was new when the chat was opened', 1000, 'm940', 940],
  ['the newest when half a chat comes back', 1000, 'm40', 970],
  ['a prompt that is heard of after its reply', 2, 'm1', 0],
])('the kit gets %s', (_what, count, firstId, start) => {
  expect(startOfNewest(chatOf(count), firstId, 30)).toBe(start);
});

test('somebody who looks at a few places of a chat has their turns whole, and nothing between them', () => {
  const messages = chatOf(1000).map(({ message }) => message);
  const shown = turnsWith(messages, (id) => ['m41', 'm42', 'm500'].includes(id));
  expect(shown.map(({ id }) => id)).toEqual(['m40', 'm41', 'm42', 'm43', 'm500', 'm501']);
});
