/*
 * Holds one value outside React and rerenders the components that read it through the hook when
 * `set` replaces it.
 */
import { useSyncExternalStore } from 'react';

/** A value of this window that views follow. */
export interface WindowValue<Value> {
  get(): Value;
  set(value: Value): void;
  subscribe(listener: () => void): () => void;
}

export function createWindowValue<Value>(initial: Value): WindowValue<Value> {
  const listeners = new Set<() => void>();
  let current = initial;
  return {
    get: () => current,
    set(value) {
      // Compares by identity: an object changed in place and set again notifies nobody, so pass a
      // new one.
      if (value === current) return;
      current = value;
      for (const listener of listeners) listener();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

export const useWindowValue = <Value>({ subscribe, get }: WindowValue<Value>): Value =>
  useSyncExternalStore(subscribe, get);
