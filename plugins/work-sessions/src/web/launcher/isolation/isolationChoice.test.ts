import type { BranchOption } from '@vorn/plugin-work-sessions/contracts';
import { expect, it } from 'vitest';
import { defaultIsolationChoice, groupBaseBranches, splitRemoteBranch } from './isolationChoice';

const local = (name: string): BranchOption => ({ name, kind: 'local', ref: `refs/heads/${name}`, upstream: null });
const remote = (name: string): BranchOption => ({ name, kind: 'remote', ref: `refs/remotes/${name}`, upstream: null });
const options = { directory: '/r', currentBranch: null, defaultBranch: 'main', recentBranches: [], copies: [] };

it('offers each branch once, the likely ones first', () => {
  const branches = [local('main'), local('fix'), local('old'), remote('origin/main')];
  const groups = groupBaseBranches({ branches, defaultBranch: 'main', recentBranches: ['fix', 'main', 'deleted'] });
  expect(groups.map(({ label, branches: names }) => [label, ...names.map(({ name }) => name)])).toEqual([
    ['Default', 'main'],
    ['Recent', 'fix'],
    ['Local', 'old'],
    ['Remote', 'origin/main'],
  ]);
  expect(splitRemoteBranch(remote('origin/feature/x'))).toEqual(['origin', 'feature/x']);
});

it('starts in the folder itself where there is no commit to branch from', () => {
  expect(defaultIsolationChoice({ ...options, branches: [local('main')] }, 'worktree')).toEqual({
    kind: 'new-copy',
    baseBranch: 'main',
  });
  expect(defaultIsolationChoice({ ...options, branches: [] }, 'worktree')).toEqual({ kind: 'local' });
});
