/*
 * Filters the installed packages by name and available updates, then sorts the rest by one field,
 * without changing the list it was given.
 */
import type { Sorting } from '@vorn/ui';
import type { CondaPackage } from '../../contracts';
import { isPipPackage, type NewerVersions } from './updates';

/**
 * Apart from source, which is derived, a key here must name a text field of CondaPackage, because
 * it is read straight from the package.
 */
export const PACKAGE_SORT_FIELDS = { name: 'Name', version: 'Version', source: 'Source', channel: 'Channel' } as const;
export type PackageSorting = Sorting<keyof typeof PACKAGE_SORT_FIELDS>;

export const packageSource = (pkg: Pick<CondaPackage, 'channel'>): 'pip' | 'conda' =>
  isPipPackage(pkg) ? 'pip' : 'conda';

interface TableView {
  search: string;
  onlyWithUpdates: boolean;
  newer: NewerVersions;
  sorting: PackageSorting;
}

/** The packages that the table shows, in its order. Versions are sorted as texts. */
export function filterAndSortPackages(
  packages: readonly CondaPackage[],
  { search, onlyWithUpdates, newer, sorting: { field, direction } }: TableView,
): CondaPackage[] {
  // An empty text is contained in every name, so a blank search hides nothing.
  const text = search.trim().toLowerCase();
  // As texts, '10.1' comes before '9.2', because '1' sorts before '9'.
  const keyOf = (pkg: CondaPackage) => (field === 'source' ? packageSource(pkg) : pkg[field].toLowerCase());
  // Equal keys give zero under either sign, and the sort is stable, so ties keep their incoming
  // order in both directions.
  const sign = direction === 'asc' ? 1 : -1;
  return packages
    .filter(({ name }) => (!onlyWithUpdates || newer.has(name)) && name.toLowerCase().includes(text))
    .toSorted((a, b) => sign * keyOf(a).localeCompare(keyOf(b)));
}
