/*
 * Checks the range and both flags of turnsAround against one list whose turns start at 0, 1, 4 and
 * 6.
 */
import { expect, test } from 'vitest';
import { turnsAround } from './turnsAround';

const messages = ['assistant', 'user', 'assistant', 'assistant', 'user', 'assistant', 'user'].map((role, index) => ({
  id: String(index),
  role,
}));

// Third row: message 4 is in turn 2, 2 - 9 is clamped to 0, and no turn 4 exists, so the end is 7.
test.each([
  ['3', 0, 0, { start: 1, end: 4, hasEarlier: true, hasLater: true }],
  ['4', 1, 0, { start: 1, end: 6, hasEarlier: true, hasLater: true }],
  ['4', 9, 1, { start: 0, end: 7, hasEarlier: false, hasLater: false }],
  ['0', 0, 0, { start: 0, end: 1, hasEarlier: false, hasLater: true }],
])('around message %s with %i before and %i after', (id, before, after, range) => {
  expect(turnsAround(messages, id, { before, after })).toEqual(range);
});
