/*
 * Shows the packages a search has found as a virtual table in which rows are ticked and versions
 * chosen. Results come from the search object and choices live in the selection object, so the
 * table itself keeps no state. An invisible row at the end asks the search for the next page when
 * the person scrolls near it. That page arrives as a longer packages array, under which a fresh
 * invisible row is mounted until there is no more or the cap is reached.
 */
import {
  Badge,
  Checkbox,
  EmptyState,
  mergeClasses,
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectTrigger,
  SelectValue,
  SkeletonText,
  TableCell,
  TableHead,
  TableRow,
  type RowPlace,
  VirtualTable,
} from '@vorn/ui';
import { useCallback } from 'react';
import type { RepodataPackage } from '../../contracts';
import { formatPackageSize, packageRowSize, type PackageSelection } from './packageSelection';
import type { RepodataSearch } from './useRepodataSearch';

/**
 * Has to match the number of head cells and of cells in a row, since the full-width rows span this
 * many columns.
 */
const COLUMNS = 4;
/** Stands for the newest version where a choice needs a value. */
const LATEST = '__latest__';

interface PackageSearchTableProps {
  search: RepodataSearch;
  query: string;
  selection: PackageSelection;
  /** The versions of what is installed, which cannot be chosen. */
  installed?: ReadonlyMap<string, string>;
  disabled?: boolean;
  qaPrefix: string;
}

/** What a search has found, to be ticked. More comes as the person scrolls down. */
export function PackageSearchTable({
  search,
  query,
  selection,
  installed,
  disabled,
  qaPrefix,
}: PackageSearchTableProps) {
  const { packages, loading, loadingMore, hasMore, atCap, loadMore } = search;
  // A query of nothing but spaces counts as no query, just as it does in the search itself.
  const text = query.trim();
  // Waits until loading is over, so the message does not flash up before the first answer. A
  // failed search ends here too, because the search reports it as an empty result.
  if (!loading && packages.length === 0) {
    return (
      <EmptyState
        data-qa-id={`${qaPrefix}-empty`}
        title={text === '' ? 'No packages available' : `No results for “${text}”`}
        description={
          text === ''
            ? 'The selected channels do not provide any packages.'
            : 'Check the spelling or choose other channels.'
        }
      />
    );
  }
  // Six grey rows fill the table on a first load and three follow the list while a further page is
  // fetched. When a new search starts with earlier packages still on screen, those stay and no
  // grey rows are added.
  const placeholders = loading && packages.length === 0 ? 6 : loadingMore ? 3 : 0;
  return (
    <div
      data-qa-id={`${qaPrefix}-results`}
      aria-busy={loading || loadingMore}
      className="min-h-0 flex-1 overflow-y-auto overscroll-contain [scrollbar-gutter:stable]"
    >
      <VirtualTable
        rows={packages}
        getKey={({ name }) => name}
        columns={COLUMNS}
        estimatedRowHeight={40}
        aria-label="Packages"
        headClassName="bg-popover dark:bg-card"
        head={
          <>
            <TableHead className="h-9 w-8">
              <span className="sr-only">Selected</span>
            </TableHead>
            <TableHead className="h-9 text-muted-foreground">Package</TableHead>
            <TableHead className="h-9 w-22 text-right text-muted-foreground">Size</TableHead>
            <TableHead className="h-9 w-36 text-muted-foreground">Version</TableHead>
          </>
        }
        renderRow={(pkg, place) => (
          <PackageSearchRow
            place={place}
            pkg={pkg}
            selection={selection}
            installedVersion={installed?.get(pkg.name)}
            disabled={disabled ?? false}
            qaPrefix={qaPrefix}
          />
        )}
      >
        {Array.from({ length: placeholders }, (_, index) => (
          <tr key={index} aria-hidden className="h-10 border-b">
            <td />
            <td className="px-2">
              <SkeletonText className="w-1/3" />
            </td>
            <td className="px-2 text-right">
              <SkeletonText className="w-10" />
            </td>
            <td className="px-2">
              <SkeletonText className="w-full" />
            </td>
          </tr>
        ))}
        {hasMore && !loadingMore && <LoadMoreRow key={packages.length} onReached={loadMore} />}
        {atCap && (
          <tr data-qa-id={`${qaPrefix}-refine-hint`}>
            <td colSpan={COLUMNS} className="py-3 text-center text-muted-foreground">
              Refine your search to see more results
            </td>
          </tr>
        )}
      </VirtualTable>
    </div>
  );
}

/** Asks for more shortly before it comes into view. */
function LoadMoreRow({ onReached }: { onReached: () => void }) {
  // The empty dependency list keeps this ref the same between renders. Otherwise React would
  // detach and attach it on each render, and each new observer reports once at the start, which
  // could call onReached again. The row therefore holds on to the onReached it was mounted with.
  // That fits because its key is the number of packages and it is unmounted while a page loads, so
  // the next page gets a new row with a new callback.
  const watch = useCallback(
    (row: HTMLTableRowElement | null) => {
      if (!row) return undefined;
      // Finds the scrolling div by its aria-busy attribute, which React writes even when the value
      // is false. If the attribute went away, root would be null and the browser viewport would be
      // watched instead.
      const scroller = row.closest('[aria-busy]');
      const observer = new IntersectionObserver(
        ([entry]) => {
          // The bottom margin of 120px counts the row as visible while it is still that far below
          // the edge of the scroller.
          if (entry?.isIntersecting) onReached();
        },
        { root: scroller, rootMargin: '0px 0px 120px 0px' },
      );
      observer.observe(row);
      // React runs this returned function when the row is unmounted, so no observer outlives its
      // row.
      return () => observer.disconnect();
    },
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- It is made anew for each page.
    [],
  );
  return (
    <tr ref={watch} aria-hidden>
      <td colSpan={COLUMNS} className="h-px p-0" />
    </tr>
  );
}

/**
 * The place comes from the virtual table and is spread onto the row element.
 */
interface PackageSearchRowProps {
  place: RowPlace;
  pkg: RepodataPackage;
  selection: PackageSelection;
  installedVersion: string | undefined;
  disabled: boolean;
  qaPrefix: string;
}

/**
 * One result. A press anywhere on the row toggles it, except in the checkbox and version cells,
 * which stop the event. Without that, a press on the checkbox would toggle twice and change
 * nothing, and picking a version would also tick or untick the package.
 */
function PackageSearchRow({ place, pkg, selection, installedVersion, disabled, qaPrefix }: PackageSearchRowProps) {
  const { name, version: newest, versions } = pkg;
  const isInstalled = installedVersion !== undefined;
  // Installed packages stay in the list but cannot be ticked, and they show their installed
  // version as plain text and no size.
  const isLocked = isInstalled || disabled;
  const isSelected = selection.has(name);
  // Null stands for the newest version. It is kept for rows that are not ticked as well, so a
  // version can be chosen first and the package ticked later.
  const rowVersion = selection.rowVersion(name);
  // The select needs a string, so null is mapped to LATEST on the way in and back to null on the
  // way out. With newest 2.1 and versions 2.1 and 2.0 the choices are 2.1 (latest), 2.1 and 2.0:
  // the first stores null, the second pins 2.1.
  const choices = [
    { value: LATEST, label: `${newest ?? 'latest'} (latest)` },
    ...versions.map(({ version }) => ({ value: version, label: version })),
  ];
  return (
    <TableRow
      {...place}
      data-state={isSelected ? 'selected' : undefined}
      data-qa-id={`${qaPrefix}-row`}
      aria-disabled={isLocked}
      onClick={() => isLocked || selection.toggle(pkg)}
      className={mergeClasses('h-10', !isLocked && 'cursor-pointer')}
    >
      <TableCell onClick={stopHere} className="py-1">
        <Checkbox
          aria-label={`Select ${name}`}
          checked={isSelected}
          disabled={isLocked}
          onCheckedChange={() => selection.toggle(pkg)}
          data-qa-id={`${qaPrefix}-checkbox-${name}`}
        />
      </TableCell>
      <TableCell className="py-1 font-medium">
        <span className="flex items-center gap-2">
          <span className="truncate">{name}</span>
          {isInstalled && (
            <Badge variant="secondary" data-qa-id={`${qaPrefix}-row-installed`}>
              Installed
            </Badge>
          )}
        </span>
      </TableCell>
      <TableCell className="py-1 text-right tabular-nums" data-qa-id={`${qaPrefix}-size-${name}`}>
        {!isInstalled && formatPackageSize(packageRowSize(pkg, rowVersion))}
      </TableCell>
      <TableCell onClick={stopHere} className="py-1 tabular-nums">
        {isInstalled || versions.length === 0 ? (
          <span className="px-2 text-muted-foreground">{installedVersion ?? newest ?? 'latest'}</span>
        ) : (
          <Select
            items={choices}
            value={rowVersion ?? LATEST}
            disabled={isLocked}
            onValueChange={(value: string | null) =>
              selection.changeVersion(pkg, value === null || value === LATEST ? null : value)
            }
          >
            <SelectTrigger size="sm" aria-label={`Version for ${name}`} className="w-full">
              <SelectValue>{(value: string) => (value === LATEST ? 'latest' : value)}</SelectValue>
            </SelectTrigger>
            <SelectContent>
              <SelectGroup>
                {choices.map(({ value, label }) => (
                  <SelectItem key={value} value={value}>
                    {label}
                  </SelectItem>
                ))}
              </SelectGroup>
            </SelectContent>
          </Select>
        )}
      </TableCell>
    </TableRow>
  );
}

/** A press on a control of the row does not mean the row. */
const stopHere = (event: { stopPropagation: () => void }) => event.stopPropagation();
