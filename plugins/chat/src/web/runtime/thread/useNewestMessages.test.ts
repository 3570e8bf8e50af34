import { expect, test } from 'vitest';
import { startOfNewest } from './useNewestMessages';

test.each([
  ['a short chat from its beginning', 20, 0],
  ['the newest ones of a long chat', 1000, 970],
  ['and the prompt of a reply that would come first', 1001, 970],
])('the kit gets %s', (_what, count, start) => {
  const messages = Array.from({ length: count }, (_, index) => ({ role: index % 2 ? 'assistant' : 'user' }) as const);
  expect(startOfNewest(messages)).toBe(start);
});
