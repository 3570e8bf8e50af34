import { useEffect, useState } from 'react';

/** Follows a value once it has stayed the same for so long. It is compared as text. */
export function useSettledValue<Value>(value: Value, delayMs: number): Value {
  const [settled, setSettled] = useState(value);
  const key = JSON.stringify(value);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), delayMs);
    return () => clearTimeout(timer);
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- The same text is the same value.
  }, [key, delayMs]);
  return JSON.stringify(settled) === key ? value : settled;
}
