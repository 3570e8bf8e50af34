/*
 * Checks that the remembered mode 'worktree' gives a new worktree only if there is a branch to
 * start it from.
 */
import type { BranchOption } from '@vorn/plugin-work-sessions/contracts';
import { expect, it } from 'vitest';
import { defaultIsolationChoice } from './isolationChoice';

const local = (name: string): BranchOption => ({ name, kind: 'local', ref: `refs/heads/${name}`, upstream: null });
const options = { directory: '/r', currentBranch: null, defaultBranch: 'main', recentBranches: [], copies: [] };

it('starts in the folder itself where there is no commit to branch from', () => {
  expect(defaultIsolationChoice({ ...options, branches: [local('main')] }, 'worktree')).toEqual({
    kind: 'new-copy',
    baseBranch: 'main',
  });
  // The default branch is still 'main' here, so it is the empty list of branches that decides.
  expect(defaultIsolationChoice({ ...options, branches: [] }, 'worktree')).toEqual({ kind: 'local' });
});
