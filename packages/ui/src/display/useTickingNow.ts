/*
 * Gives components the current time and renders them anew at each tick. An entry in the shared map
 * is made by the first listener of a period and removed with its last, so no timer runs without
 * listeners.
 */
import { useEffect, useState } from 'react';

const clocks = new Map<number, { listeners: Set<(now: number) => void>; timer: ReturnType<typeof setInterval> }>();

/** The time, anew every so often. All who ask for one period share one timer. */
export function useTickingNow(periodMs: number): number {
  const [now, setNow] = useState(() => Date.now());
  useEffect(() => {
    const listeners = clocks.get(periodMs)?.listeners ?? new Set();
    listeners.add(setNow);
    if (!clocks.has(periodMs)) {
      const tick = () => {
        // The time is read once for each tick, so all listeners of a period show the same moment.
        const time = Date.now();
        for (const listener of listeners) listener(time);
      };
      clocks.set(periodMs, { listeners, timer: setInterval(tick, periodMs) });
    }
    return () => {
      listeners.delete(setNow);
      if (listeners.size > 0) return;
      clearInterval(clocks.get(periodMs)?.timer);
      clocks.delete(periodMs);
    };
  }, [periodMs]);
  return now;
}
