/*
 * Works out from a repository's status, origin, default branch and pull request what the main
 * button offers and what the menu holds. It first finds a reason against each of commit, push,
 * pull and creating a pull request, where null means possible. The quick action is then chosen by
 * a fixed order of checks, some of which use these reasons. Everything is computed from the
 * arguments, so the same state gives the same result.
 */
import { explainUnderWay, githubWebUrl, type PullRequest, type StatusSummary } from '../../contracts';
import { pullRequestStateColor } from '../pullRequestState';

export type QuickActionKind =
  | 'commit'
  | 'commit-push'
  | 'commit-push-pr'
  | 'pull'
  | 'push'
  | 'view-pr'
  | 'create-pr'
  | 'disabled';

export type RepositoryMenuId = 'commit' | 'push' | 'pull' | 'view-pr' | 'create-pr';

export interface RepositoryMenuItem {
  id: RepositoryMenuId;
  label: string;
  /** Why it is not possible now. */
  disabledReason: string | null;
  className?: string;
}

interface RepositoryState {
  status: StatusSummary;
  origin: string | null;
  defaultBranch: string | null;
  pullRequest: PullRequest | null;
}

/** What can be done next in a repository, and why not the rest. */
export function deriveRepositoryActions({ status, origin, defaultBranch, pullRequest }: RepositoryState) {
  const { currentBranch, currentUpstreamBranch, branchAheadBehind, filesChanged, conflicts } = status;
  // Without counts both are 0, which alone would look like a branch that is level with its
  // upstream. hasUpstream keeps the two cases apart.
  const { ahead = 0, behind = 0 } = branchAheadBehind ?? {};
  // A merge under way has to be concluded by a commit even if no file differs, so it counts as a
  // change.
  const hasChanges = filesChanged > 0 || status.underWay?.operation === 'merge';
  // One that the remote has no longer, or not yet, is named all the same.
  const hasUpstream = branchAheadBehind !== undefined;
  const repositoryUrl = origin === null ? null : githubWebUrl(origin);
  // False as well while the default branch is unknown, and then no confirmation is asked for.
  const isDefaultBranch = currentBranch !== undefined && currentBranch === defaultBranch;
  const isOpen = pullRequest?.state === 'open';

  const underWay = explainUnderWay(status);
  // In a clean worktree, an operation under way is the better explanation, so it replaces the
  // plain reason.
  const commitDisabled = firstReason([
    [!hasChanges, underWay ?? 'Worktree is clean.'],
    [conflicts.length > 0, whyResolve(conflicts)],
  ]);
  // The last rule needs an upstream: a branch that was never pushed has 0 commits ahead and can
  // still be pushed.
  const pushDisabled = firstReason([
    [!currentBranch, 'Checkout a branch before pushing.'],
    [origin === null, 'Add an "origin" remote before pushing.'],
    [behind > 0, 'Branch is behind its upstream. Pull or rebase first.'],
    [ahead === 0 && hasUpstream, 'No local commits to push.'],
  ]);
  // What the remote has is not always known: no fetch that nobody asked for obeys what a repository sets for the way.
  const pullDisabled = firstReason([
    [!currentBranch, 'Checkout a branch before pulling.'],
    [!currentUpstreamBranch, 'The branch has no upstream to pull from.'],
  ]);
  const createDisabled = firstReason([
    [!currentBranch, 'Checkout a branch before creating a pull request.'],
    [hasChanges, 'Commit local changes before creating a pull request.'],
    [repositoryUrl === null, 'Pull request creation currently requires a GitHub origin remote.'],
    [defaultBranch === null, 'The repository default branch could not be detected.'],
    [isDefaultBranch, 'Create a feature branch before opening a pull request.'],
    [behind > 0, 'Branch is behind its upstream. Pull or rebase first.'],
  ]);

  // The first match wins, so the order matters: local changes come before anything about the
  // remote, and a branch that is behind is dealt with before a pull request or a push.
  function findQuickAction(): [label: string, kind: QuickActionKind] {
    if (!currentBranch) return ['Commit', 'disabled'];
    if (hasChanges) {
      // With no origin there is nowhere to push to, and while behind a push is held back, so only
      // the commit is offered.
      if (origin === null || behind > 0) return ['Commit', 'commit'];
      // A pull request is made along with the push only if none is open, the branch isn't the
      // default one, and both the GitHub address and the default branch are known.
      const hasNoRequest = !isOpen && !isDefaultBranch && repositoryUrl !== null && defaultBranch !== null;
      return hasNoRequest ? ['Commit, push & PR', 'commit-push-pr'] : ['Commit & push', 'commit-push'];
    }
    if (ahead > 0 && behind > 0) return ['Sync branch', 'disabled'];
    if (behind > 0) return ['Pull', 'pull'];
    if (isOpen) return ['View PR', 'view-pr'];
    // A branch without an upstream can be pushed at 0 commits ahead, but only if it has no pull
    // request. Otherwise a merged branch that the remote has deleted would be offered for a push
    // again.
    if (pushDisabled === null && (ahead > 0 || !pullRequest)) return ['Push', 'push'];
    if (pullRequest) return ['View PR', 'view-pr'];
    return createDisabled === null ? ['Create PR', 'create-pr'] : ['Commit', 'disabled'];
  }
  const [label, kind] = findQuickAction();
  // Used only for the kind "disabled". The rule with true comes last, so there is a reason in any
  // case.
  const whyNothing =
    underWay ??
    firstReason([
      [!currentBranch, 'Checkout a branch before running repository actions.'],
      [ahead > 0 && behind > 0, 'Branch has diverged from upstream. Rebase or merge first.'],
      [true, 'Branch is up to date. No action needed.'],
    ]);
  // Covers "commit", "commit-push" and "commit-push-pr", which all begin with the commit and so
  // share its reasons, such as unresolved conflicts.
  const isCommit = kind.startsWith('commit');
  const quickAction = {
    label,
    kind,
    disabledReason: kind === 'disabled' ? whyNothing : isCommit ? commitDisabled : null,
  };

  const stateColor = pullRequestStateColor(pullRequest);
  // The actions bar puts its separator after the first three items, so their number and place
  // matter there.
  const menu: RepositoryMenuItem[] = [
    { id: 'commit', label: 'Commit', disabledReason: commitDisabled },
    { id: 'push', label: 'Push', disabledReason: pushDisabled },
    { id: 'pull', label: 'Pull', disabledReason: pullDisabled },
  ];
  if (pullRequest) {
    const className = stateColor && { className: stateColor };
    menu.push({ id: 'view-pr', label: `PR #${pullRequest.number}`, disabledReason: null, ...className });
  }
  // For a closed or merged pull request this follows the item that shows it; for an open one it is
  // left out.
  if (!isOpen) menu.push({ id: 'create-pr', label: 'Create PR', disabledReason: createDisabled });

  return {
    currentBranch,
    hasChanges,
    filesChanged,
    hasUpstream,
    ahead,
    behind,
    defaultBranch,
    isDefaultBranch,
    /** What others start from is not changed by one click. */
    confirmQuickAction: isDefaultBranch && (kind === 'commit-push' || kind === 'push'),
    pullRequest,
    quickAction,
    menu,
  };
}

function whyResolve(files: readonly string[]): string {
  // Of 7 files the first 5 are named, followed by "and 2 more"; with 5 or fewer nothing is added.
  const more = files.length > 5 ? ` and ${files.length - 5} more` : '';
  return `Resolve the conflicts before committing: ${files.slice(0, 5).join(', ')}${more}`;
}

function firstReason(rules: readonly [applies: boolean, reason: string][]): string | null {
  // Rules are tried in the order given, so the more basic reason belongs first. If none applies,
  // null says that the action is possible.
  return rules.find(([applies]) => applies)?.[1] ?? null;
}
