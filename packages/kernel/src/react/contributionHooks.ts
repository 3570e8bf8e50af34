import { useCallback } from 'react';
import type { Contribution, ExtensionPointDefinition } from '../definitions/extensionPoints';
import type { ContributionOf, ExclusiveContribution } from '../sdk/types';
import { useKernel } from './KernelProvider';
import { areListsEqual, useSyncedValue } from './useSyncedValue';

/** Whether two readings of a contribution look the same to those who render it. */
function isSameContribution(a: Contribution, b: Contribution): boolean {
  return (
    a.key === b.key &&
    a.metadata === b.metadata &&
    a.implementation === b.implementation &&
    a.implementedRemotely === b.implementedRemotely
  );
}

function usePointSubscription(pointId: string) {
  const { extensions } = useKernel();
  return useCallback(
    (listener: () => void) =>
      extensions.subscribe((changedId) => {
        if (changedId === pointId) listener();
      }),
    [extensions, pointId],
  );
}

/** The contributions to a point that apply now, in order. */
export function useContributions<Point extends ExtensionPointDefinition>(point: Point): ContributionOf<Point>[] {
  const { extensions } = useKernel();
  return useSyncedValue(
    usePointSubscription(point.id),
    () => extensions.list(point),
    (a, b) => areListsEqual(a, b, isSameContribution),
  );
}

/** The contribution that wins an exclusive point, and those that would take its place. */
export function useExclusiveContribution<Point extends ExtensionPointDefinition>(
  point: Point,
): ExclusiveContribution<Point> {
  const { extensions } = useKernel();
  return useSyncedValue(
    usePointSubscription(point.id),
    () => extensions.exclusive(point),
    (a, b) => areListsEqual(a.chain, b.chain, isSameContribution),
  );
}

export function useContextKey(key: string): boolean {
  const { contextKeys } = useKernel();
  const subscribe = useCallback((listener: () => void) => contextKeys.subscribe(listener), [contextKeys]);
  return useSyncedValue(subscribe, () => contextKeys.get(key));
}
