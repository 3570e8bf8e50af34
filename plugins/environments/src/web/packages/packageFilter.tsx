/*
 * Holds the search, the updates filter and the sorting of the package list, and draws the controls
 * that change them. The hook derives the visible packages from this state on each render; the bar
 * and the empty message receive the hook's result and write back through its setters. All of them
 * must share the result of one hook call, since a second call would have state of its own.
 */
import { Button, EmptyState, SearchBox, SortMenu } from '@vorn/ui';
import { useState } from 'react';
import type { CondaPackage } from '../../contracts';
import { filterAndSortPackages, PACKAGE_SORT_FIELDS, type PackageSorting } from './packageTable';
import type { NewerVersions } from './updates';

/** Which of the installed packages are shown, and in which order. */
export function usePackageFilter(installed: readonly CondaPackage[], newer: NewerVersions) {
  // Kept as typed, so the box shows spaces and capitals; trimming and lower case are applied
  // during filtering.
  const [search, setSearch] = useState('');
  const [onlyWithUpdates, setOnlyWithUpdates] = useState(false);
  const [sorting, setSorting] = useState<PackageSorting>({ field: 'name', direction: 'asc' });
  return {
    visible: filterAndSortPackages(installed, { search, onlyWithUpdates, newer, sorting }),
    search,
    setSearch,
    onlyWithUpdates,
    setOnlyWithUpdates,
    sorting,
    setSorting,
  };
}

/**
 * Taken from the hook's return value, so a field added there reaches the components without a
 * second declaration.
 */
type PackageFilter = ReturnType<typeof usePackageFilter>;

interface PackageFilterBarProps {
  filter: PackageFilter;
  /**
   * Decides whether the menu offers the updates filter. It does not change the filter's state.
   */
  hasUpdates: boolean;
}

export const PackageFilterBar = ({ filter, hasUpdates }: PackageFilterBarProps) => (
  <div className="flex gap-2">
    <SearchBox
      label="Search packages"
      value={filter.search}
      onChange={filter.setSearch}
      data-qa-id="environments-conda-detail-search"
    />
    <SortMenu
      label="Sort and filter packages"
      fields={PACKAGE_SORT_FIELDS}
      sorting={filter.sorting}
      onSortingChange={filter.setSorting}
      filters={
        hasUpdates
          ? [
              {
                label: 'Only packages with updates',
                checked: filter.onlyWithUpdates,
                onCheckedChange: filter.setOnlyWithUpdates,
              },
            ]
          : []
      }
      data-qa-id="environments-conda-detail-view-menu"
    />
  </div>
);

export function NoPackagesMatch({ filter: { search, setSearch, setOnlyWithUpdates } }: { filter: PackageFilter }) {
  // Trimmed as in the filter. If nothing is left, the search matches every name, so the message
  // blames the updates filter instead; ' abc ' is quoted as “abc”.
  const words = search.trim();
  return (
    <EmptyState
      data-qa-id="environments-conda-detail-empty"
      title="No packages match"
      description={words === '' ? 'No installed packages have updates available.' : `Nothing matches “${words}”.`}
    >
      <Button
        variant="outline"
        size="sm"
        onClick={() => {
          // Both filters are reset, since either may have emptied the list. The sorting is kept
          // because it hides nothing.
          setSearch('');
          setOnlyWithUpdates(false);
        }}
      >
        Clear filters
      </Button>
    </EmptyState>
  );
}
