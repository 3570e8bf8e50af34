/*
 * Reads a followed value inside React through `useSyncedValue`, whole or narrowed by `select`.
 */
import type { FollowedValue } from '../value';
import { type Equality, useSyncedValue } from './useSyncedValue';

/** Follows a value, or what is selected of it. */
export function useValue<Held>(value: FollowedValue<Held>): Held;
export function useValue<Held, Selected>(
  value: FollowedValue<Held>,
  select: (held: Held) => Selected,
  isEqual?: Equality<Selected>,
): Selected;
export function useValue(
  { get, subscribe }: FollowedValue<unknown>,
  select?: (held: unknown) => unknown,
  isEqual?: Equality<unknown>,
): unknown {
  // `select` runs at each read, so one that builds a new list or object needs an `isEqual`: under
  // the default `Object.is` each read would count as a change.
  return useSyncedValue(subscribe, () => (select ? select(get()) : get()), isEqual);
}
