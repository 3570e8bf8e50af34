import { useQuery, useQueryClient } from '@tanstack/react-query';
import { isKernelError } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk, useValue } from '@vorn/kernel/react';
import { notificationsObject, showToast } from '@vorn/plugin-shell/contracts';
import { focusedPlace } from '@vorn/ui';
import { useCallback, useEffect, useRef, useState } from 'react';
import { pullRequestsObject, repositoryObject } from '../../contracts';
import { countedChanges } from '../changes/countedChanges';
import { openInBrowser } from '../openInBrowser';
import { currentPullRequest, normalizeDefaultBranch, pullRequestBranchChanged } from '../pullRequestState';
import {
  branchesQuery,
  defaultBranchQuery,
  invalidateGitQueries,
  originUrlQuery,
  repositoryTypeQuery,
  statusQuery,
  workingTreeStatsQuery,
} from '../queries/gitQueries';
import { deriveRepositoryActions, type QuickActionKind, type RepositoryMenuId } from './deriveRepositoryActions';
import { type RepositoryActionProgress, type RunningAction, useRunningAction } from './RepositoryActionProgress';
import { type OperationError, refreshedKinds, type RepositoryFlows, runRepositoryAction } from './runRepositoryAction';

/** What can be done in a folder's repository, and how. Null while nothing is known of it. */
export function useRepositoryActions(directory: string, progress: RepositoryActionProgress) {
  const sdk = useSdk();
  const queries = useQueryClient();
  const repository = useDomainObject(repositoryObject);
  const pullRequests = useDomainObject(pullRequestsObject);
  const notifications = useDomainObject(notificationsObject);
  const status = useQuery(statusQuery(repository, directory));
  const type = useQuery(repositoryTypeQuery(repository, directory));
  const origin = useQuery(originUrlQuery(repository, directory));
  const stats = useQuery(workingTreeStatsQuery(repository, directory));
  const branches = useQuery({
    ...branchesQuery(repository, directory),
    enabled: repository !== undefined && type.data?.kind === 'regular',
  });
  // The list names no "master" that no remote and no setting tells of, as "git init" makes it.
  const mainBranch = useQuery({
    ...defaultBranchQuery(repository, directory),
    enabled: !!branches.data && branches.data.defaultBranch === undefined,
  });
  // Beside the open changes another figure would look like a mistake.
  const counted = useValue(countedChanges)[directory];
  const running = useRunningAction(progress, directory);
  const [operationError, setOperationError] = useState<OperationError | null>(null);
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => void (isShown.current = false);
  }, []);

  const entry = useDomainState(pullRequestsObject, (state) => state.byDirectory[directory]);
  const observed = status.data && { branch: status.data.currentBranch, observedAt: status.dataUpdatedAt };
  const newBranch = pullRequestBranchChanged(entry, observed ?? undefined);
  useEffect(() => {
    // Without the remote, what was known of it holds.
    if (newBranch !== null) pullRequests?.methods.refresh({ directory }).catch(() => {});
  }, [directory, newBranch, pullRequests]);

  /** Hears from the remote, and looks at everything anew. */
  const refresh = useCallback(async () => {
    // The repository itself is looked at also without the remote.
    pullRequests?.methods.refresh({ directory }).catch(() => {});
    await repository?.methods.fetch({ directory }).catch(() => {});
    await invalidateGitQueries(queries, refreshedKinds);
  }, [directory, pullRequests, queries, repository]);
  useEffect(() => void refresh(), [refresh]);

  // The last answer stays also when the folder is gone.
  if (!status.data || isKernelError(status.error, 'NOT_FOUND')) return null;
  const defaultBranch = normalizeDefaultBranch(branches.data?.defaultBranch ?? mainBranch.data ?? undefined);
  const actions = deriveRepositoryActions({
    status: status.data,
    origin: origin.data ?? null,
    defaultBranch,
    pullRequest: currentPullRequest(entry, observed ?? undefined),
  });

  const run = async (action: RunningAction, work: (flows: RepositoryFlows) => Promise<void>) => {
    setOperationError(null);
    notifications?.methods.dismiss({ id: directory }).catch(() => {});
    const context = { sdk, queries, progress, directory, defaultBranch };
    const failure = await runRepositoryAction(context, action, work);
    // Who waits has the keyboard on the button that they pressed. From a text the dialog would take the rest of a sentence.
    const isWaiting = isShown.current && !focusedPlace()?.matches(':read-write, iframe');
    if (failure && isWaiting) setOperationError(failure);
    else if (failure) {
      // The person works elsewhere by now, and would take it for done.
      const folder = directory.split(/[/\\]/).at(-1);
      const title = `Unable to ${failure.operation} in ${folder}`;
      showToast(sdk, { level: 'error', title, description: failure.details });
      // Hooks say a lot, and the reason is wanted once the person comes back.
      notifications?.methods.post({ id: directory, level: 'error', title, detail: failure.details }).catch(() => {});
    }
  };
  const viewPullRequest = () => actions.pullRequest && void openInBrowser(sdk, actions.pullRequest.url);
  const createPullRequest = () =>
    run('pr', async (flows) => {
      if (!actions.hasUpstream || actions.ahead > 0) await flows.push();
      await flows.createPullRequest();
    });
  const push = () => run('push', (flows) => flows.push());

  const quickActions: Record<QuickActionKind, () => unknown> = {
    disabled: () => {},
    'view-pr': viewPullRequest,
    push,
    pull: () => run('pull', (flows) => flows.pull()),
    'create-pr': createPullRequest,
    commit: () => run('commit', (flows) => flows.commit()),
    'commit-push': () =>
      run('commit', async (flows) => {
        await flows.commit();
        await flows.push();
      }),
    'commit-push-pr': () =>
      run('commit', async (flows) => {
        await flows.commit();
        await flows.push();
        await flows.createPullRequest();
      }),
  };
  const menuActions: Record<RepositoryMenuId, () => unknown> = {
    commit: quickActions.commit,
    push,
    pull: quickActions.pull,
    'view-pr': viewPullRequest,
    'create-pr': createPullRequest,
  };

  return {
    ...actions,
    stats: counted ? { additions: counted.addedLines, deletions: counted.deletedLines } : stats.data,
    filesChanged: counted?.fileCount ?? actions.filesChanged - (stats.data?.moves ?? 0),
    busy: running !== undefined,
    progressLabel: running?.label ?? null,
    stop: running?.stop,
    operationError,
    dismissOperationError: () => setOperationError(null),
    refreshMenu: refresh,
    lookAgain: () => void invalidateGitQueries(queries, ['statusSummary', 'workingTreeStats']),
    /** The same question once more, with an answer of this moment. */
    async readQuickAction() {
      const fresh = await queries.fetchQuery(statusQuery(repository, directory));
      if (!fresh) return null;
      const now = deriveRepositoryActions({
        status: fresh,
        origin: origin.data ?? null,
        defaultBranch,
        pullRequest: actions.pullRequest,
      });
      return { branch: now.currentBranch, ...now.quickAction };
    },
    push,
    runQuickAction: () => void quickActions[actions.quickAction.kind](),
    runKind: (kind: QuickActionKind) => void quickActions[kind](),
    menu: actions.menu.map((item) => ({ ...item, run: () => void menuActions[item.id]() })),
  };
}

export type UsableRepositoryActions = NonNullable<ReturnType<typeof useRepositoryActions>>;
