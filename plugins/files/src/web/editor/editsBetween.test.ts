/*
 * Applies the computed edits to a real document and compares the outcome, besides counting them.
 */
import { TextDocument } from '@pierre/diffs/edit';
import { expect, test } from 'vitest';
import { editsBetween } from './editsBetween';

// In the second case `new` comes in, `c` goes and `end` is appended: three edits.
test.each([
  ['one\ntwo\nthree', 'one\n2\nthree', 1],
  ['a\nb\nc\nd\n', 'new\na\nb\nd\nend', 3],
  ['', 'first\n', 1],
  ['only\n', '', 1],
  ['same', 'same', 0],
  ['cut', 'cut\n', 1],
])('%j becomes %j by %i edits', (before, after, count) => {
  const edits = editsBetween(before, after);
  expect(edits).toHaveLength(count);
  const document = new TextDocument('a.txt', before, 'text');
  if (count > 0) document.applyEdits(edits);
  expect(document.getText()).toBe(after);
});
