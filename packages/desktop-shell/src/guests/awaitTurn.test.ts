/*
 * Checks both ways out of the loop in `awaitTurn`.
 */
import { expect, test } from 'vitest';
import { awaitTurn } from './awaitTurn';

test('a page asks at once for a click in it, and by itself only when nobody types any more', async () => {
  const now = Date.now();
  expect(
    await awaitTurn(
      async () => now,
      () => now,
    ),
  ).toEqual({ isUnexpected: false });
  let letters = 3;
  // Three deeds of this moment keep it waiting; the fourth is ten seconds old, longer than the
  // pause.
  const lastDeed = async () => (letters-- > 0 ? Date.now() : now - 10_000);
  expect(await awaitTurn(lastDeed, () => -Infinity)).toEqual({ isUnexpected: true });
  expect(letters).toBeLessThan(0);
});
