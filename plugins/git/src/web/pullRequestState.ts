import { useQueryClient } from '@tanstack/react-query';
import { useDomainState } from '@vorn/kernel/react';
import { useCallback, useSyncExternalStore } from 'react';
import { type StatusSummary, type PullRequest, type PullRequestEntry, pullRequestsObject } from '../contracts';
import { gitQueryKey } from './queries/gitQueries';

/** What this window last saw checked out in a folder. */
export interface ObservedBranch {
  branch: string | undefined;
  observedAt: number;
}

/** The branch that was checked out since the pull request was looked up, or null while the entry still holds. */
export function pullRequestBranchChanged(
  entry: PullRequestEntry | undefined,
  observed: ObservedBranch | undefined,
): string | null {
  if (!entry || !observed?.branch || observed.observedAt < entry.updatedAt) return null;
  return observed.branch === entry.snapshot.branch ? null : observed.branch;
}

export const currentPullRequest = (
  entry: PullRequestEntry | undefined,
  observed: ObservedBranch | undefined,
): PullRequest | null =>
  pullRequestBranchChanged(entry, observed) === null ? (entry?.snapshot.pullRequest ?? null) : null;

export const normalizeDefaultBranch = (branch: string | undefined): string | null =>
  branch?.replace(/^origin\//, '') ?? null;

/** The class that colours whatever stands for the pull request. */
export function pullRequestStateColor(pullRequest: PullRequest | null): string | undefined {
  if (!pullRequest) return undefined;
  if (pullRequest.state === 'merged') return 'text-kind-violet';
  if (pullRequest.state === 'closed') return 'text-destructive';
  return pullRequest.isDraft ? 'text-muted-foreground' : 'text-kind-emerald';
}

/** Reads the status that another view has fetched, and never fetches one. */
function useObservedBranch(directory: string): ObservedBranch | undefined {
  const queries = useQueryClient();
  const cache = queries.getQueryCache();
  const subscribe = useCallback((listener: () => void) => cache.subscribe(listener), [cache]);
  const read = () => queries.getQueryState<StatusSummary | null>(gitQueryKey('statusSummary', directory));
  const state = useSyncExternalStore(subscribe, read);
  return state?.data ? { branch: state.data.currentBranch, observedAt: state.dataUpdatedAt } : undefined;
}

/** The pull request of what is checked out in the folder, as far as it is known. */
export function useDirectoryPullRequest(directory: string | undefined): PullRequest | null {
  const entry = useDomainState(pullRequestsObject, (state) =>
    directory === undefined ? undefined : state.byDirectory[directory],
  );
  return currentPullRequest(entry, useObservedBranch(directory ?? ''));
}
