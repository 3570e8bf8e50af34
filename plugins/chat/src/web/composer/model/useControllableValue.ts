import { useCallback, useRef, useState } from 'react';

/** A value that the caller holds when it is given, and else the component. Every change is told in both cases. */
export function useControllableValue<Value>(
  given: Value | undefined,
  initial: Value | undefined,
  onChange?: (value: Value) => void,
): [value: Value | undefined, setValue: (value: Value) => void] {
  const [own, setOwn] = useState(initial);
  const listener = useRef(onChange);
  listener.current = onChange;
  const setValue = useCallback((value: Value) => {
    setOwn(value);
    listener.current?.(value);
  }, []);
  return [given ?? own, setValue];
}
