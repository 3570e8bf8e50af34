/*
 * Pins the split between the two helpers: one repairs text during typing, the other refuses on
 * submit what typing has to let through, such as "fix/" on the way to "fix/a".
 */
import { expect, test } from 'vitest';
import { isValidBranchName, sanitizeBranchName } from './branchNames';

test.each([
  ['my feature', 'my-feature'],
  [' - x', 'x'],
  ['-/a//b', 'a/b'],
  ['..a', 'a'],
  ['a..b', 'a.b'],
  ['x@{1}', 'x@1}'],
  ['feat:1?\t', 'feat1'],
  ['ä'.repeat(300), 'ä'.repeat(255)],
])('"%s" becomes "%s" while it is typed', (typed, name) => {
  expect(sanitizeBranchName(typed)).toBe(name);
});

test('names that git refuses cannot be submitted', () => {
  expect(['', '@', 'fix/', 'rel.', 'a.lock/b', 'release/a.lock'].filter(isValidBranchName)).toEqual([]);
  expect(isValidBranchName('a@b/c.d')).toBe(true);
});
