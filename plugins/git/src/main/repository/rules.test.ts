/*
 * Checks small rules with tables of made-up cases: which branch counts as the default one, when
 * two paths are the same or one lies in the other, how a path with missing parts is resolved, and
 * how free text becomes a branch name. The platform and realpath are passed in, so the cases for
 * darwin and win32 can run on another system.
 */
import { expect, test } from 'vitest';
import { managedBranchName } from './branchNames';
import { type BranchChoice, findDefaultBranch } from './findDefaultBranch';
import { createPathIdentity } from './pathIdentity';

const local = (name: string, upstream: string | null = null): BranchChoice => ({ name, kind: 'local', upstream });
const remote = (name: string): BranchChoice => ({ name, kind: 'remote', upstream: null });

// In the first row a local "trunk" exists too, but "dev" tracks origin/trunk, and tracking counts
// for more than the name. In the second row both track origin/a, so the name decides.
test.each([
  ['the branch that tracks it', [local('trunk'), local('dev', 'origin/trunk')], 'trunk', null, 'dev'],
  ['its namesake among those', [local('dev', 'origin/a'), local('a', 'origin/a')], 'a', null, 'a'],
  ['the configured one', [local('main'), local('master')], null, 'master', 'master'],
  ['the remote one when no other is there', [local('x'), remote('origin/main')], 'main', null, 'origin/main'],
  ['none', [local('x')], null, null, undefined],
] as const)('the default branch is %s', (_name, branches, originHead, configured, expected) => {
  expect(findDefaultBranch(branches, originHead, configured)).toBe(expected);
});

test.each([
  ['darwin', '/Users/a/Repo', '/users/a/repo/', true],
  ['linux', '/Users/a/Repo', '/users/a/repo/', false],
] as const)('letter case on %s', (platform, one, other, same) => {
  expect(createPathIdentity({ platform }).same(one, other)).toBe(same);
});

// "/a/bc" starts with the letters of "/a/b" and still lies beside it, so whole names must be
// compared. "/a/b/../c" is "/a/c", while "..c" is an ordinary name that begins with two dots.
test.each([
  ['linux', '/a/b', '/a/b', true],
  ['linux', '/a/b', '/a/bc', false],
  ['linux', '/a/b', '/a/b/../c', false],
  ['linux', '/a/b', '/a/b/..c', true],
  ['win32', 'C:\\a', 'D:\\a\\b', false],
] as const)('on %s, whether %s holds %s', (platform, folder, path, within) => {
  expect(createPathIdentity({ platform }).within(folder, path)).toBe(within);
});

test('what does not exist keeps its name below the real folder', async () => {
  // Both "/link/missing/child" and "/link/missing" throw, so the answer has to come from the
  // nearest parent that resolves, with the other names put behind it.
  const realpath = async (path: string) => {
    if (path === '/link') return '/real';
    throw new Error('missing');
  };
  expect(await createPathIdentity({ platform: 'linux', realpath }).canonical('/link/missing/child')).toBe(
    '/real/missing/child',
  );
});

test.each([
  ['Fix the Löwe & more!', 'vorn/fix-the-lowe-more'],
  ['vorn/already', 'vorn/already'],
  ['--force', 'vorn/force'],
  ['日本', ''],
])('"%s" becomes the branch "%s"', (text, branch) => {
  expect(managedBranchName(text)).toBe(branch);
});
