import { Listeners } from './listeners';

/** A value that changes, for who reads it now and who follows it. */
export interface Value<Held> extends FollowedValue<Held> {
  /** Takes the next value, or what makes it of the one before. Nobody hears of the same value again. */
  set(next: Held | ((before: Held) => Held)): void;
}

export interface FollowedValue<Held> {
  /** The same object until it changes. */
  get(): Held;
  /** Answers what ends it. */
  subscribe(listener: () => void): () => void;
}

/** A value in memory. */
export function createValue<Held>(initial: Held): Value<Held> {
  const listeners = new Listeners();
  let current = initial;
  return {
    get: () => current,
    set(next) {
      const before = current;
      current = next instanceof Function ? next(before) : next;
      if (!Object.is(before, current)) listeners.notify();
    },
    subscribe: (listener) => listeners.add(listener),
  };
}
