import { expect, it } from 'vitest';
import { formatSeconds, formatTenths } from './elapsed';

it.each([
  [59_999, '59s'],
  [60_000, '1m 0s'],
  [3_725_000, '62m 5s'],
  [-5, '0s'],
])('%i ms read as %s', (milliseconds, text) => {
  expect(formatSeconds(milliseconds)).toBe(text);
});

it('counts tenths of a second', () => {
  expect([123, 620].map(formatTenths)).toEqual(['12.3s', '1m 2.0s']);
});
