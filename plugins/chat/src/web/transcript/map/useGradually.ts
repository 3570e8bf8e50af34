import { useEffect, useState } from 'react';

const STEP = 250;

/**
 * How many of so many small things are to be drawn by now: more with each frame. To draw thousands at once would hold up
 * who writes meanwhile.
 */
export function useGradually(length: number): number {
  const next = (count: number) => (count + STEP < length ? count + STEP : Infinity);
  const [count, setCount] = useState(() => next(0));
  const isWhole = count === Infinity;
  useEffect(() => {
    if (isWhole) return undefined;
    const frame = requestAnimationFrame(() => setCount(next));
    return () => cancelAnimationFrame(frame);
  });
  return count;
}
