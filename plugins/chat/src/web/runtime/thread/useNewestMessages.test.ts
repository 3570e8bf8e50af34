import { expect, test } from 'vitest';
import { startOfNewest } from './useNewestMessages';

test.each([
  ['a short chat from its beginning', 20, undefined, 0],
  ['the newest of a long chat', 1000, undefined, 970],
  ['the prompt too of a reply that would come first', 1001, undefined, 970],
  ['what somebody went back to', 1000, 'm40', 40],
  ['a prompt that is heard of after its reply', 2, 'm1', 0],
])('the kit gets %s', (_what, count, firstId, start) => {
  const messages = Array.from({ length: count }, (_, index) => ({
    message: { id: `m${index}`, role: index % 2 ? ('assistant' as const) : ('user' as const) },
  }));
  expect(startOfNewest(messages, firstId)).toBe(start);
});
