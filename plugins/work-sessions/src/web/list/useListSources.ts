/*
 * Hooks that feed the session list from a shared view value and from what plugins contribute.
 * Contributions without an implementation are left out. The stores of the others are read through
 * useStores, and the results are matched back to their contributions by position.
 */
import { useContributions, useValue } from '@vorn/kernel/react';
import { workSessionFacetPoint, workSessionGroupingPoint } from '@vorn/plugin-work-sessions/contracts';
import { useMemo } from 'react';
import type { SessionGrouping } from './model/groupSessionList';
import { DEFAULT_VIEW, sessionListView, type SessionListView } from './model/listView';
import { useStores } from '../panes/useStores';

/** The view options, and how to change them. */
export function useSessionListView() {
  return {
    view: useValue(sessionListView),
    // Merges into the value held at the time of the call, so the fields not named stay as they
    // are.
    update: (fields: Partial<SessionListView>) => sessionListView.set((view) => ({ ...view, ...fields })),
    reset: () => sessionListView.set(DEFAULT_VIEW),
  };
}

/** The groupings that plugins offer. */
export function useSessionGroupings(): readonly SessionGrouping[] {
  const contributions = useContributions(workSessionGroupingPoint);
  const implemented = useMemo(
    () =>
      contributions.flatMap(({ key, metadata, implementation }) =>
        implementation ? [{ key, metadata, implementation }] : [],
      ),
    [contributions],
  );
  const groups = useStores(useMemo(() => implemented.map(({ implementation }) => implementation), [implemented]));
  return useMemo(
    () =>
      implemented.map(({ key, metadata }, index) => ({ id: key, title: metadata.title, groups: groups[index] ?? [] })),
    [implemented, groups],
  );
}

/** The state of each session's pull request, or undefined while no plugin knows of any. */
export function usePullRequestFacet(): Readonly<Record<string, string>> | undefined {
  const contributions = useContributions(workSessionFacetPoint);
  const stores = useMemo(() => {
    const facet = contributions.find(
      ({ metadata, implementation }) => metadata.facet === 'pull-request' && implementation,
    );
    // Without a match the array is empty and index 0 below gives undefined. The hook still runs on
    // each render, as React requires, instead of being skipped by an early return.
    return facet?.implementation ? [facet.implementation] : [];
  }, [contributions]);
  return useStores(stores)[0];
}
