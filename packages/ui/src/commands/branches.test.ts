/*
 * Checks how branches are grouped for a choice and how a search narrows and reorders those groups.
 * Most searches run on groups built by groupBaseBranches, with a scoring function passed in:
 * simple stand-alone ones where only the order matters, and the real scoreCommand where its scores
 * decide.
 */
import { expect, it } from 'vitest';
import { groupBaseBranches, type ListedBranch, searchBranchGroups, splitRemoteBranch } from './branches';
import { scoreCommand } from './Command';

const local = (name: string): ListedBranch => ({ name, kind: 'local', ref: `refs/heads/${name}` });
const remote = (name: string): ListedBranch => ({ name, kind: 'remote', ref: `refs/remotes/${name}` });

it('offers each branch once, the likely ones first', () => {
  const branches = [local('main'), local('fix'), local('old'), remote('origin/main')];
  // "main" is already the default and is not repeated as recent, and "deleted" matches no listed
  // branch, so "fix" alone remains.
  const groups = groupBaseBranches({ branches, defaultBranch: 'main', recentBranches: ['fix', 'main', 'deleted'] });
  expect(groups.map(({ label, branches: names }) => [label, ...names.map(({ name }) => name)])).toEqual([
    ['Default', 'main'],
    ['Recent', 'fix'],
    ['Local', 'old'],
    ['Remote', 'origin/main'],
  ]);
  // Only the first slash separates the remote, so the branch keeps its own.
  expect(splitRemoteBranch(remote('origin/feature/x'))).toEqual(['origin', 'feature/x']);
});

it('finds branches in their groups, the best first', () => {
  const branches = [local('main'), local('a-fix'), local('fix'), remote('origin/x')];
  const groups = groupBaseBranches({ branches, defaultBranch: 'main', recentBranches: [] });
  // The earlier the match, the higher the score: "fix" gets 1 and "a-fix" gets 1/3.
  const score = (name: string, search: string) => (name.includes(search) ? 1 / (name.indexOf(search) + 1) : 0);
  const found = (search: string) =>
    searchBranchGroups(groups, search, score).map(({ branches: names }) => names.map(({ name }) => name));
  // Blanks around the search are dropped, so a lone blank counts as no search and returns all
  // three groups.
  expect([found(' fix '), found('zzz'), found(' ').length]).toEqual([[['fix', 'a-fix']], [], 3]);
});

it('finds the branch that was named before those that have its letters somewhere', () => {
  const branches = [local('conflict-side'), local('old/thing')];
  const groups = groupBaseBranches({ branches, defaultBranch: null, recentBranches: ['conflict-side'] });
  const found = (search: string) =>
    searchBranchGroups(groups, search, () => 1).flatMap(({ branches: names }) => names.map(({ name }) => name));
  // The score is 1 for everything here. "Old" occurs in one name, which shuts out the other
  // branch, while "old t" occurs in none, so both stay in group order.
  expect([found('Old'), found('old t')]).toEqual([['old/thing'], ['conflict-side', 'old/thing']]);
});

it('finds the branch of exactly that name first, and none whose letters are scattered over a name', () => {
  const names = ['develop', 'dev', 'fix-login', 'feature/settings'];
  const groups = groupBaseBranches({
    branches: [...names.map(local), remote('origin/fix')],
    defaultBranch: 'develop',
    recentBranches: ['fix-login'],
  });
  const found = (search: string) =>
    searchBranchGroups(groups, search, scoreCommand).flatMap(({ branches }) => branches.map(({ name }) => name));
  // "dev" and "fix" put the group with the exact name first, for a remote branch without its
  // "origin/". "fl" matches the beginnings of words, "ogin" stands in one piece, and "test" is
  // only scattered over "feature/settings".
  expect(['dev', 'fix', 'fl', 'ogin', 'test'].map(found)).toEqual([
    ['dev', 'develop'],
    ['origin/fix', 'fix-login'],
    ['fix-login'],
    ['fix-login'],
    [],
  ]);
});
