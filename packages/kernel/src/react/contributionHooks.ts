import { useCallback } from 'react';
import type { ContextKeyService } from '../context-keys/ContextKeyService';
import type { Contribution, ExtensionPointDefinition } from '../definitions/extensionPoints';
import type { WhenClause } from '../definitions/when';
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

/** What `read` finds out with the context keys. Only another answer, by identity, draws the view again. */
function useContextKeys<Value>(read: (contextKeys: ContextKeyService) => Value): Value {
  const { contextKeys } = useKernel();
  const subscribe = useCallback((listener: () => void) => contextKeys.subscribe(listener), [contextKeys]);
  return useSyncedValue(subscribe, () => read(contextKeys));
}

export const useContextKey = (key: string): boolean => useContextKeys((contextKeys) => contextKeys.get(key));

/** What `read` finds out by asking which `when` clauses hold. Its answer is compared by identity. */
export const useWhenClauses = <Value>(read: (holds: (clause: WhenClause | undefined) => boolean) => Value): Value =>
  useContextKeys((contextKeys) => read((clause) => contextKeys.evaluate(clause)));
