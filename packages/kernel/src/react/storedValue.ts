import type { z } from 'zod';
import { Listeners } from '../listeners';
import type { Value } from '../value';

/** The storage can refuse every access. What is set then lasts as long as the window. */
function attempt<Result>(access: () => Result): Result | undefined {
  try {
    return access();
  } catch {
    return undefined;
  }
}

const read = (key: string): string | null => attempt(() => localStorage.getItem(key)) ?? null;

/** Text stands as it is, everything else as JSON. Undefined leaves nothing behind. */
const write = (key: string, value: unknown) =>
  attempt(() =>
    value === undefined
      ? localStorage.removeItem(key)
      : localStorage.setItem(key, typeof value === 'string' ? value : JSON.stringify(value)),
  );

function parse<Held>(text: string, schema: z.ZodType<Held>): z.ZodSafeParseResult<Held> {
  const value = attempt(() => JSON.parse(text) as unknown);
  const parsed = value === undefined || typeof value === 'string' ? undefined : schema.safeParse(value);
  return parsed?.success ? parsed : schema.safeParse(text);
}

/**
 * A value that the window's storage keeps and all windows share. Where nothing stands that can be used, it is the
 * fallback. A function makes the first value of all, such as from what an earlier version kept, and that is stored.
 */
export function storedValue<Held>(key: string, schema: z.ZodType<Held>, fallback: Held | (() => Held)): Value<Held> {
  const listeners = new Listeners();
  /** What the storage held when the value was read or set: another text comes from another window. */
  let known: { text: string | null; value: Held } | undefined;

  const keep = (value: Held): Held => {
    write(key, value);
    known = { text: read(key), value };
    return value;
  };
  const get = (): Held => {
    const text = read(key);
    if (known && known.text === text) return known.value;
    const stored = text === null ? undefined : parse(text, schema);
    const value = stored?.success ? stored.data : fallback instanceof Function ? fallback() : fallback;
    if (text === null && fallback instanceof Function) return keep(value);
    known = { text, value };
    return value;
  };
  const hearOtherWindows = (event: StorageEvent) => {
    if (event.key === key || event.key === null) listeners.notify();
  };

  return {
    get,
    set(next) {
      const before = get();
      if (!Object.is(before, keep(next instanceof Function ? next(before) : next))) listeners.notify();
    },
    subscribe(listener) {
      if (listeners.size === 0) addEventListener('storage', hearOtherWindows);
      const end = listeners.add(listener);
      return () => {
        end();
        if (listeners.size === 0) removeEventListener('storage', hearOtherWindows);
      };
    },
  };
}
