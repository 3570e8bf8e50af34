/*
 * Reads several contributed stores as one external store, whose snapshot is the list of their
 * values.
 */
import type { ContributedStore } from '@vorn/plugin-work-sessions/contracts';
import { useCallback, useMemo, useSyncExternalStore } from 'react';

/** What the stores answer now; the same list until one of them answers something else. */
export function useStores<Value>(stores: readonly ContributedStore<Value>[]): readonly Value[] {
  const subscribe = useCallback(
    (listener: () => void) => {
      const stops = stores.map((store) => store.subscribe(listener));
      return () => {
        for (const stop of stops) stop();
      };
    },
    [stores],
  );
  const read = useMemo(() => {
    // React compares snapshots by identity, so a fresh array on each read would make it render
    // without end. The last list is held and replaced only when its length or a value differs.
    let held: readonly Value[] = [];
    return () => {
      const next = stores.map((store) => store.get());
      if (next.length !== held.length || next.some((value, index) => value !== held[index])) held = next;
      return held;
    };
  }, [stores]);
  return useSyncExternalStore(subscribe, read);
}
