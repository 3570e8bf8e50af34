import type { QueryClient } from '@tanstack/react-query';
import type { Disposer, PluginSdk } from '@vorn/kernel';
import { fileWatcherObject, watchReturns } from '@vorn/plugin-work-sessions/contracts';
import { repositoryObject } from '../contracts';
import { invalidateGitQueries } from './queries/gitQueries';
import { watchGitQueryInvalidation } from './queries/watchGitQueryInvalidation';

interface GitWindowSdk {
  domainObjects: Pick<PluginSdk['domainObjects'], 'track'>;
  onDispose(disposer: Disposer): Disposer;
}

/** Keeps the window's answers about repositories up to date. */
export function startGitWindow({ domainObjects, onDispose }: GitWindowSdk, queries: QueryClient): void {
  // The library itself hears only of a window that was hidden, and would ask again for every cache of the window.
  onDispose(watchReturns({ domainObjects }, () => queries.getQueryCache().onFocus()));

  let stopWatching: Disposer = () => {};
  domainObjects.track(fileWatcherObject, {
    added: (watcher) => (stopWatching = watchGitQueryInvalidation(queries, watcher)),
    removed: () => stopWatching(),
  });
  onDispose(() => stopWatching());

  domainObjects.track(repositoryObject, {
    added: (repository) =>
      repository.on('worktree-branch-renamed', () => void invalidateGitQueries(queries, ['branches', 'statusSummary'])),
  });
}
