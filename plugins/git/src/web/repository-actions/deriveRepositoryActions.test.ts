/*
 * Checks which next step and which menu items follow from the state of a repository. Each case
 * names only what differs from a plain one: a clean feature branch, level with its upstream, with
 * a GitHub origin and no pull request. derive turns that into a full status. The last test is
 * about currentPullRequest, which decides whether a known pull request still belongs to the
 * branch.
 */
import { expect, test } from 'vitest';
import type { PullRequest, StatusSummary } from '../../contracts';
import { currentPullRequest } from '../pullRequestState';
import { deriveRepositoryActions } from './deriveRepositoryActions';

const GITHUB = 'git@github.com:acme/demo.git';
const pullRequest = (state: PullRequest['state']): PullRequest => ({
  number: 7,
  url: 'https://github.com/acme/demo/pull/7',
  title: 'Seven',
  baseBranch: 'main',
  headBranch: 'feat',
  state,
  isDraft: false,
});

interface Situation {
  /**
   * Null stands for no branch checked out; left out, it is "feat".
   */
  branch?: string | null;
  files?: number;
  upstream?: boolean;
  ahead?: number;
  behind?: number;
  /** The upstream branch is not there, or not yet. */
  gone?: boolean;
  /**
   * Makes all the changed files conflicts, so it has no effect while files is 0.
   */
  conflict?: boolean;
  underWay?: StatusSummary['underWay'];
  origin?: string | null;
  pullRequest?: PullRequest;
}

/**
 * Defaults replace only undefined. A null given for branch or origin stays null, which is how a
 * case asks for a missing one.
 */
function derive({
  branch = 'feat',
  files = 0,
  upstream = true,
  ahead = 0,
  behind = 0,
  gone = false,
  conflict = false,
  origin = GITHUB,
  ...given
}: Situation) {
  // Absent values are left out instead of being set to undefined. With gone, the upstream is still
  // named but has no counts, and that is how the code under test tells the two apart.
  const status: StatusSummary = {
    exists: true,
    filesChanged: files,
    conflicts: conflict ? Array.from({ length: files }, (_, index) => `${index}.txt`) : [],
    ...(branch !== null && { currentBranch: branch }),
    ...(given.underWay && { underWay: given.underWay }),
    ...(upstream && { currentUpstreamBranch: `origin/${branch}` }),
    ...(upstream && !gone && { branchAheadBehind: { ahead, behind } }),
  };
  return deriveRepositoryActions({ status, origin, defaultBranch: 'main', pullRequest: given.pullRequest ?? null });
}

// The order of the checks decides several rows. With one own commit, an open pull request gives
// "View PR", as it is looked at before the push, but a merged one gives "Push". When the upstream
// is gone, a push is possible with 0 commits ahead, yet a merged pull request still leads to "View
// PR".
test.each<[string, Situation, string, string | null]>([
  ['no branch', { branch: null, files: 1 }, 'Commit', 'Checkout a branch before running repository actions.'],
  [
    'a rebase that waits',
    { branch: null, files: 1, underWay: { operation: 'rebase', command: 'git rebase --continue' } },
    'Commit',
    'A "git rebase" is under way. Run "git rebase --continue" in a terminal to go on with it, or "git rebase --abort" to give it up.',
  ],
  ['changes', { files: 1 }, 'Commit, push & PR', null],
  ['changes on the default branch', { files: 1, branch: 'main' }, 'Commit & push', null],
  ['changes with an open pull request', { files: 1, pullRequest: pullRequest('open') }, 'Commit & push', null],
  ['changes while the branch is behind', { files: 1, behind: 1 }, 'Commit', null],
  ['changes without a remote', { files: 1, origin: null }, 'Commit', null],
  [
    'conflicts',
    { files: 7, conflict: true },
    'Commit, push & PR',
    'Resolve the conflicts before committing: 0.txt, 1.txt, 2.txt, 3.txt, 4.txt and 2 more',
  ],
  [
    'commits on both sides',
    { ahead: 2, behind: 1 },
    'Sync branch',
    'Branch has diverged from upstream. Rebase or merge first.',
  ],
  ['commits of others', { behind: 1 }, 'Pull', null],
  ['own commits and an open pull request', { ahead: 1, pullRequest: pullRequest('open') }, 'View PR', null],
  ['own commits and a merged pull request', { ahead: 1, pullRequest: pullRequest('merged') }, 'Push', null],
  ['a merged pull request', { pullRequest: pullRequest('merged') }, 'View PR', null],
  ['a branch that was never pushed', { upstream: false }, 'Push', null],
  ['a branch that the remote does not have', { gone: true }, 'Push', null],
  ['one that went with its merged pull request', { gone: true, pullRequest: pullRequest('merged') }, 'View PR', null],
  ['a pushed branch', {}, 'Create PR', null],
  [
    'a pushed branch elsewhere',
    { origin: 'https://example.org/a/b' },
    'Commit',
    'Branch is up to date. No action needed.',
  ],
])('the next step with %s', (_, situation, label, reason) => {
  // The label and the reason are compared together, since a disabled step may carry the same label
  // as one that can run.
  const { quickAction } = derive(situation);
  expect([quickAction.label, quickAction.disabledReason]).toEqual([label, reason]);
});

test('a closed pull request can be seen, and another one be made', () => {
  const ids = (situation: Situation) => derive(situation).menu.map(({ id }) => id);
  // Closed is not open, so the item for a new pull request is added after the one for viewing the
  // old.
  expect(ids({ pullRequest: pullRequest('closed') })).toEqual(['commit', 'push', 'pull', 'view-pr', 'create-pr']);
  expect(ids({ pullRequest: pullRequest('open') })).toEqual(['commit', 'push', 'pull', 'view-pr']);
});

test('a branch with an upstream can be pulled, also while nothing is known of new commits there', () => {
  const pull = (situation: Situation) => derive(situation).menu.find(({ id }) => id === 'pull')?.disabledReason;
  // Both commit counts are 0 or unknown here, and neither blocks the pull. Only a missing upstream
  // name does.
  expect([pull({}), pull({ gone: true }), pull({ upstream: false })]).toEqual([
    null,
    null,
    'The branch has no upstream to pull from.',
  ]);
});

test('a pull request counts until a newer look shows another branch', () => {
  const snapshot = {
    identity: null,
    branch: 'a',
    repository: null,
    parentRepository: null,
    pullRequest: pullRequest('open'),
    githubStatus: 'ready' as const,
  };
  // The pull request was seen on branch a at time 10.
  const entry = { snapshot, updatedAt: 10 };
  const counts = (branch: string | undefined, observedAt: number) =>
    currentPullRequest(entry, { branch, observedAt }) !== null;
  // Another branch observed at 9 is older than the snapshot and doesn't count against it; at 10,
  // the same time, it does. The same branch or an unknown one leaves the pull request in place.
  expect([counts('b', 9), counts('b', 10), counts('a', 10), counts(undefined, 10)]).toEqual([true, false, true, true]);
});
