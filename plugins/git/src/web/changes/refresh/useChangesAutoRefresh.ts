/*
 * Feeds file changes and returns to the window into a refresh cycle, which decides when the diff
 * is really refreshed. One effect owns the cycle and another the watchers; they meet in a ref, so
 * a new refresh function replaces the cycle without restarting the watchers.
 */
import { useQuery } from '@tanstack/react-query';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { watchFileChanges, watchReturns } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useMemo, useRef } from 'react';
import { repositoryObject } from '../../../contracts';
import { repositoryTypeQuery } from '../../queries/gitQueries';
import { changesWatchScopes } from './changesWatchScopes';
import { RefreshCycle } from './RefreshCycle';
import type { VisibilityTracker } from './VisibilityTracker';

interface AutoRefreshOptions {
  directory: string;
  refresh: () => Promise<void>;
  /** While nothing can be shown anyway. */
  paused: boolean;
  visibility: VisibilityTracker;
}

/** Keeps the diff of a folder current as its files change. */
export function useChangesAutoRefresh({ directory, refresh, paused, visibility }: AutoRefreshOptions): void {
  const sdk = useSdk();
  const { data: repository } = useQuery(repositoryTypeQuery(useDomainObject(repositoryObject), directory));
  // Before the repository is known the scopes are guessed from the folder; its arrival makes new
  // ones, and the watchers start anew.
  const scopes = useMemo(() => changesWatchScopes(directory, repository), [directory, repository]);

  const cycle = useRef<RefreshCycle>(undefined);
  useEffect(() => {
    // The arrow function keeps the tracker as this, which its private fields need.
    const own = new RefreshCycle({ refresh, whenVisible: (signal) => visibility.whenVisible(signal) });
    cycle.current = own;
    return () => own.dispose();
  }, [directory, refresh, visibility]);

  useEffect(() => {
    if (paused) {
      // A change still waiting is dropped, so it causes no refresh during the pause.
      cycle.current?.forget();
      return undefined;
    }
    const changed = () => cycle.current?.changed();
    const stops = [...scopes.map((scope) => watchFileChanges(sdk, scope, changed)), watchReturns(sdk, changed)];
    return () => {
      for (const stop of stops) void stop();
    };
  }, [sdk, scopes, paused]);
}
