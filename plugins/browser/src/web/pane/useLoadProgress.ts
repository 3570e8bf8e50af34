import { useEffect, useState } from 'react';

const FIRST = 4;
const CEILING = 90;
const TICK_MS = 120;
const FULL_MS = 220;

/** Where the line stands when a load begins. One that begins again goes on from where it was. */
const begin = (value: number) => (value > 0 && value < 95 ? value : FIRST);

const advance = (value: number) =>
  value >= CEILING ? value : Math.min(CEILING, value + Math.max(0.5, (CEILING - value) * 0.08));

const end = (value: number) => (value === 0 ? 0 : 100);

/** Nobody knows how long a page takes, so the line only comes ever closer to its end. 0 means no line. */
export function useLoadProgress(isLoading: boolean): number {
  const [wasLoading, setWasLoading] = useState(false);
  const [value, setValue] = useState(0);
  if (isLoading !== wasLoading) {
    setWasLoading(isLoading);
    setValue(isLoading ? begin : end);
  }
  useEffect(() => {
    if (isLoading) {
      const ticks = setInterval(() => setValue(advance), TICK_MS);
      return () => clearInterval(ticks);
    }
    const rest = setTimeout(() => setValue(0), FULL_MS);
    return () => clearTimeout(rest);
  }, [isLoading]);
  return value;
}
