/*
 * Checks that ages are rounded down to their unit, and that a time still to come is now.
 */
import { expect, test } from 'vitest';
import { formatRelativeTime } from './timeLabels';

test.each([
  [59_000, 'now'],
  [59 * 60_000, '59m'],
  [90 * 60_000, '1h'],
  [23 * 3_600_000, '23h'],
  [6 * 86_400_000, '6d'],
  [-5000, 'now'],
])('%i ms ago is %s', (age, text) => {
  expect(formatRelativeTime(1e12 - age, 1e12)).toBe(text);
});
