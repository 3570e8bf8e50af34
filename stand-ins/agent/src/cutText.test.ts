/*
 * Checks that cuts through the two code units of an emoji drop the remaining half.
 */
import { expect, test } from 'vitest';
import { endOf, startOf } from './cutText';

test('a cut leaves no half emoji', () => {
  expect(startOf('ab🚀cd', 3)).toBe('ab');
  expect(startOf('ab🚀cd', 4)).toBe('ab🚀');
  expect(endOf('ab🚀cd', 3)).toBe('cd');
});
