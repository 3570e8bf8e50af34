/*
 * Checks the two pure functions that turn keys and drags into a ratio of the chat's height.
 */
import { expect, test } from 'vitest';
import { ratioAfterDrag, ratioAfterKey } from './useComposerResize';

// Without a ratio the steps start from 0.5, so ArrowUp gives 0.52.
test.each([
  ['ArrowUp', false, undefined, 0.52],
  ['ArrowUp', true, undefined, 0.55],
  ['ArrowUp', false, 0.7, 0.7],
  ['ArrowDown', false, undefined, 0.5],
  ['End', false, undefined, 0.7],
  ['Enter', false, 0.6, undefined],
  ['a', false, 0.6, null],
])('%s (Shift: %s) goes from %s to %s', (key, isShifted, from, to) => {
  expect(ratioAfterKey(key, isShifted, from)).toBe(to);
});

// Moving up is negative: -250 would give 0.75 and is held at 0.7.
test('a drag stays between half and 70 % of the chat', () => {
  expect([-50, -250, 100].map((moved) => ratioAfterDrag({ input: 500, thread: 1000 }, moved))).toEqual([
    0.55, 0.7, 0.5,
  ]);
  expect(ratioAfterDrag({ input: 500, thread: 0 }, -50)).toBe(0.5);
});
