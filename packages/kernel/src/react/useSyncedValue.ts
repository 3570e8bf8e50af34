import { useRef, useSyncExternalStore } from 'react';

export type Equality<Value> = (a: Value, b: Value) => boolean;

/** Follows a value outside of React. Values that are equal keep their identity and draw nothing again. */
export function useSyncedValue<Value>(
  /** Keeps its identity between renders, or the subscription is made anew each time. */
  subscribe: (listener: () => void) => () => void,
  read: () => Value,
  isEqual: Equality<Value> = Object.is,
): Value {
  const held = useRef<{ value: Value } | undefined>(undefined);
  return useSyncExternalStore(subscribe, () => {
    const value = read();
    if (!held.current || !isEqual(held.current.value, value)) held.current = { value };
    return held.current.value;
  });
}

export function areListsEqual<Item>(a: readonly Item[], b: readonly Item[], isEqual: Equality<Item> = Object.is) {
  return a.length === b.length && a.every((item, index) => isEqual(item, b[index] as Item));
}
