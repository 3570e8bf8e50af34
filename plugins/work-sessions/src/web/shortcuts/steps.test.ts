/*
 * Checks the pure functions that choose an id from a list: the cyclic step, the pick by digit and
 * the next candidate.
 */
import { expect, test } from 'vitest';
import { nextCandidateAfter, pickNumbered, stepCyclic } from './steps';

const ids = ['a', 'b', 'c'];

test.each([
  [ids, 'c', 1, 'a'],
  [ids, 'c', -1, 'b'],
  [ids, 'a', -1, 'c'],
  // An archived session is open, which the list does not show.
  [ids, 'archived', 1, 'a'],
  [ids, null, -1, 'c'],
  [[], 'a', 1, undefined],
] as const)('from %j the step from %s by %i leads to %s', (list, current, direction, next) => {
  // From c forward, (2 + 1 + 3) % 3 is 0, so a; from a back, (0 - 1 + 3) % 3 is 2, so c.
  expect(stepCyclic(list, current, direction)).toBe(next);
});

test('9 picks the last one, the other digits only what is there', () => {
  const five = ['a', 'b', 'c', 'd', 'e'];
  expect([1, 5, 8, 9].map((digit) => pickNumbered(five, digit))).toEqual(['a', 'e', undefined, 'e']);
});

test.each([
  [['a', 'c'], 'b', 'c'],
  [['a', 'c'], 'c', 'a'],
  [['b'], 'b', undefined],
  [['b', 'c'], undefined, 'b'],
])('of the candidates %j the one after %s is %s', (candidates, current, next) => {
  // After c no candidate has a higher place in ids, so the first other one is taken.
  expect(nextCandidateAfter(ids, candidates, current)).toBe(next);
});
