/*
 * Filters and orders environments by what people see of them, the label or the folder. Both
 * functions return a new array and leave the given one in its order.
 */
import type { CondaEnvironment } from '../../contracts';
import { environmentLabel } from './environmentNames';
import type { Sorting } from '@vorn/ui';

export const ENVIRONMENT_SORT_FIELDS = { name: 'Name', location: 'Location' } as const;
export type EnvironmentSorting = Sorting<keyof typeof ENVIRONMENT_SORT_FIELDS>;

/** The environments whose name or folder holds the text. */
export function searchEnvironments(environments: readonly CondaEnvironment[], search: string): CondaEnvironment[] {
  // Blank text becomes '', which every string includes, so an empty search keeps the whole list.
  const text = search.trim().toLowerCase();
  return environments.filter((environment) =>
    [environmentLabel(environment), environment.prefix].some((part) => part.toLowerCase().includes(text)),
  );
}

export function sortEnvironments(
  environments: readonly CondaEnvironment[],
  { field, direction }: EnvironmentSorting,
): CondaEnvironment[] {
  const keyOf = (environment: CondaEnvironment) =>
    field === 'name' ? environmentLabel(environment) : environment.prefix;
  // The sign turns the comparison and not the sorted result, so equal keys keep their incoming
  // order in both directions.
  const sign = direction === 'asc' ? 1 : -1;
  return environments.toSorted((a, b) => sign * keyOf(a).localeCompare(keyOf(b)));
}
