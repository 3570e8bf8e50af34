/*
 * Turns what is known of pull requests into verdicts on whether a work session may be cleaned up.
 * Each rule finds the session's directory, looks up the pull request there and answers match, keep
 * or null for no opinion. The rules share one subscription to the pull request state, which wakes
 * their listeners only when the fingerprint of that state changes.
 */
import { type Disposer, Listeners, type PluginSdk, type StateOf } from '@vorn/kernel';
import {
  type CleanupRule,
  type CleanupRuleInput,
  type CleanupVerdict,
  type WorkSession,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import { gitPlugin, type PullRequest, pullRequestsObject, workSessionDirectory } from '../../contracts';

type PullRequestsState = StateOf<typeof pullRequestsObject>;

const KEEP: CleanupVerdict = { verdict: 'keep' };

/** All that the rules look at. */
function fingerprint({ byDirectory, githubStatus }: PullRequestsState): string {
  // A rule that starts to read another field needs it here too, or a change in it wakes nobody.
  const seen = Object.entries(byDirectory).map(([directory, { snapshot }]) => {
    const { state, headBranch, url, mergedAt, closedAt } = snapshot.pullRequest ?? {};
    return [directory, snapshot.branch, state, headBranch, url, mergedAt, closedAt];
  });
  // Sorted by directory, so that the same entries in another order give the same string.
  return JSON.stringify([githubStatus?.status, seen.sort(([one], [other]) => (one! < other! ? -1 : 1))]);
}

/** What the pull request of a session says of its cleanup. */
export function registerSessionCleanupRules(sdk: PluginSdk): void {
  const pullRequests = sdk.domainObjects.get(pullRequestsObject);
  // The rules below rely on this check where they use pullRequests with an exclamation mark.
  if (!pullRequests) return;

  const directoryOf = (session: WorkSession) =>
    workSessionDirectory(session, sdk.domainObjects.get(workspacesObject)?.getState().workspaces ?? []);

  function pullRequestOf(session: WorkSession): PullRequest | undefined {
    const found = pullRequests?.lookup(directoryOf(session) ?? '')?.snapshot.pullRequest;
    // A session without a branch takes whatever pull request its directory has; any other needs
    // the same head branch.
    const isOfSession = session.branch === null || found?.headBranch === session.branch;
    return found && isOfSession ? found : undefined;
  }

  /** A session in which the person wrote since then is not done. */
  const endedAs =
    (state: 'merged' | 'closed') =>
    ({ workSession, userActivityAt }: CleanupRuleInput): CleanupVerdict | null => {
      const pullRequest = pullRequestOf(workSession);
      if (pullRequest?.state !== state) return null;
      const endedAt = Date.parse((state === 'merged' ? pullRequest.mergedAt : pullRequest.closedAt) ?? '');
      // Ended at 5000, activity at 5000 still matches and activity at 5001 does not. A time that
      // cannot be parsed is NaN, which fails this comparison too.
      return endedAt >= userActivityAt
        ? { verdict: 'match', reason: `pull-request:${pullRequest.url}:${state}` }
        : null;
    };

  function isPending(session: WorkSession): boolean {
    const directory = directoryOf(session);
    const { byDirectory, githubStatus } = pullRequests!.getState();
    // Holds the session until its directory has an entry. A GitHub status not yet known counts as
    // ready; any other status ends the wait.
    return directory !== undefined && !byDirectory[directory] && (githubStatus?.status ?? 'ready') === 'ready';
  }

  const listeners = new Listeners();
  let unsubscribe: Disposer | undefined;
  function subscribe(listener: () => void): Disposer {
    const leave = listeners.add(listener);
    let known = fingerprint(pullRequests!.getState());
    // Only the first subscriber opens this, and its fingerprint serves those who join later.
    unsubscribe ??= pullRequests!.subscribe((state) => {
      const seen = fingerprint(state);
      if (seen === known) return;
      known = seen;
      listeners.notify();
    });
    return () => {
      leave();
      if (listeners.size > 0) return;
      void unsubscribe?.();
      // Without this reset the next subscriber would find the old disposer and never hear of
      // changes.
      unsubscribe = undefined;
    };
  }

  const rules: Record<keyof typeof gitPlugin.sessionCleanupRules, CleanupRule['evaluate']> = {
    'pull-request-merged': endedAs('merged'),
    'pull-request-closed': endedAs('closed'),
    'pull-request-keep': ({ workSession }) => (pullRequestOf(workSession)?.state === 'open' ? KEEP : null),
    'pull-request-pending': ({ workSession }) => (isPending(workSession) ? KEEP : null),
  };
  for (const [id, evaluate] of Object.entries(rules)) {
    const contribution = gitPlugin.sessionCleanupRules[id as keyof typeof rules];
    sdk.extensions.implement(contribution, { evaluate, subscribe });
  }
}
