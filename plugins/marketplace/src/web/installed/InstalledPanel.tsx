/*
 * Shows the installed items as a searchable list, grouped by type, from a listing that the parent
 * loads. The search text belongs to the parent too, while the type toggles and the filter menu
 * keep their state here. Rows are built from the listing, the deferred search and the menu filter,
 * and then narrowed by type. The panel also holds what the rows share, namely which of them are
 * open, the sign-in mutation and the removal dialog, and hands it down as values and callbacks.
 */
import { SearchBox, SettingsList, useDialog } from '@vorn/ui';
import { memo, useCallback, useDeferredValue, useMemo, useRef, useState } from 'react';
import type { InstalledItem, MarketplaceItem, MarketplaceItemType, MarketplaceListing } from '../../contracts';
import { isFiltering, MarketplaceFilterMenu, NO_FILTER } from '../filters/MarketplaceFilterMenu';
import { TypeFilterToggles } from '../filters/TypeFilterToggles';
import { MarketplaceEmpty, MarketplaceLoadError } from '../MarketplaceEmpty';
import { mcpStatusAt } from '../model/installations';
import { ITEM_TYPES, type ShownItem } from '../model/items';
import { buildInstalledRows } from '../model/rows';
import { useMarketplaceMutation } from '../queries/marketplaceQueries';
import { InstalledLoading } from './InstalledLoading';
import { MarketplaceInstalledRow } from './MarketplaceInstalledRow';
import { type Removal, RemoveItemDialog } from './RemoveItemDialog';
import { useOpenRows } from './useOpenRows';

interface InstalledPanelProps {
  /** Absent while it loads. */
  listing: MarketplaceListing | undefined;
  error: Error | null;
  onRetry: () => void;
  workspaceId: string | undefined;
  search: string;
  onSearchChange: (search: string) => void;
  /** While the catalog covers the list, nothing is open here. */
  isCovered: boolean;
  onBrowse: () => void;
  onInstall: (item: MarketplaceItem) => void;
  /** What was just installed: its row opens as soon as it is there. */
  revealed: { key: string } | undefined;
}

export const InstalledPanel = memo(function InstalledPanel(props: InstalledPanelProps) {
  const { listing, error, onRetry, workspaceId, search, onSearchChange, isCovered, onBrowse, onInstall, revealed } =
    props;
  // An empty set means that every type is shown, not that none is.
  const [types, setTypes] = useState<ReadonlySet<MarketplaceItemType>>(new Set());
  const [filter, setFilter] = useState(NO_FILTER);
  const list = useRef<HTMLDivElement>(null);
  const removal = useDialog<Removal>();
  // One mutation serves all rows, so the panel follows one sign-in at a time. Its variables tell
  // which place it belongs to, and a reset drops its pending state and its error.
  const signIn = useMarketplaceMutation('authenticateMcp');

  // Held first, deferred second: a search that changes while the catalog covers the panel leaves
  // these rows alone, and afterwards they may lag behind the text field for a render.
  const lateSearch = useDeferredValue(usePausedValue(search, isCovered));
  // Without a listing these are all undefined, and so are the rows below. That is how loading is
  // told from an empty result.
  const { items, installed, included, mcpStatuses, mcpInstallationStatuses } = listing ?? {};
  const rows = useMemo(
    () => items && installed && included && buildInstalledRows({ items, installed, included }, lateSearch, filter),
    [items, installed, included, lateSearch, filter],
  );
  // Kept apart from the rows because the type toggles are given the rows before this step.
  const shown = useMemo(() => rows?.filter(({ item }) => types.size === 0 || types.has(item.type)), [rows, types]);
  // A reveal must wait for the deferred search. With stale rows the hook could find the new item
  // hidden, mark it as handled and never open it.
  const openRows = useOpenRows({
    shown,
    installed,
    isCovered,
    // The rows may still be those of the search before.
    revealed: lateSearch === search ? revealed : undefined,
  });

  const statusAt = useCallback(
    (installation: InstalledItem) =>
      mcpStatuses &&
      mcpInstallationStatuses &&
      mcpStatusAt(installation, { mcpStatuses, mcpInstallationStatuses }, workspaceId),
    [mcpStatuses, mcpInstallationStatuses, workspaceId],
  );
  const { mutate, error: signInError, variables: signInPlace } = signIn;
  // Pairs the error with the variables of the same attempt, so that a row can tell whether the
  // failure is its own.
  const signInFailure = useMemo(
    () => (signInError && signInPlace ? { ...signInPlace, reason: signInError.message } : undefined),
    [signInError, signInPlace],
  );
  // Passes on just the id and the workspace. They become the variables that the details compare
  // with each installation.
  const authenticate = useCallback(
    ({ id, workspaceId: place }: InstalledItem) => mutate({ id, workspaceId: place }),
    [mutate],
  );
  const { show: showRemoval } = removal;
  const remove = useCallback(
    (item: ShownItem, installation: InstalledItem) => showRemoval({ item, installation }),
    [showRemoval],
  );

  const clearFilters = () => {
    onSearchChange('');
    setTypes(new Set());
    setFilter(NO_FILTER);
  };
  // Judged by the deferred search, as the rows are, so that the offer to clear the filters fits
  // the list on show. Blanks alone are no search.
  const isFiltered = lateSearch.trim() !== '' || types.size > 0 || isFiltering(filter);

  function body() {
    // The error takes over only when there is no listing at all; a failed reload leaves the old
    // list in place.
    if (error && !listing) return <MarketplaceLoadError error={error} onRetry={onRetry} />;
    if (!shown) return <InstalledLoading />;
    if (shown.length === 0) {
      return (
        <MarketplaceEmpty list="installed" onClearFilters={isFiltered ? clearFilters : undefined} onBrowse={onBrowse} />
      );
    }
    // The groups follow the order of ITEM_TYPES, and a type without rows gets no heading. The
    // listing must exist by now, since the shown rows are made from it.
    return ITEM_TYPES.map(({ type, label }) => ({ label, rows: shown.filter(({ item }) => item.type === type) }))
      .filter((group) => group.rows.length > 0)
      .map((group) => (
        <fieldset key={group.label} className="min-w-0">
          <legend className="mb-2 font-medium">{group.label}</legend>
          <SettingsList>
            {group.rows.map((row) => (
              <MarketplaceInstalledRow
                key={row.key}
                row={row}
                isOpen={openRows.keys.has(row.key)}
                onToggle={openRows.toggle}
                targets={listing!.targets}
                statusAt={statusAt}
                signingIn={signIn.isPending ? signIn.variables : undefined}
                signInFailure={signInFailure}
                onAddLocation={onInstall}
                onAuthenticate={authenticate}
                // Nobody waits for it any more. Who finishes it in the browser after all is signed in.
                onCancelSignIn={signIn.reset}
                onRemove={remove}
              />
            ))}
          </SettingsList>
        </fieldset>
      ));
  }

  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <SearchBox
          label="Search installed items"
          value={search}
          onChange={onSearchChange}
          data-qa-id="marketplace-installed-search"
        />
        <div className="flex items-center justify-between gap-2 max-md:w-full">
          <TypeFilterToggles rows={rows} hasFailed={error !== null} selected={types} onSelectedChange={setTypes} />
          <MarketplaceFilterMenu filter={filter} onFilterChange={setFilter} targets={listing?.targets ?? []} />
        </div>
      </div>
      <div
        ref={list}
        role="region"
        aria-label="Installed items"
        tabIndex={-1}
        className="mt-2 grid gap-6 outline-hidden"
      >
        {body()}
      </div>
      {removal.subject && <RemoveItemDialog removal={removal.subject} frame={removal.frame} list={list} />}
    </>
  );
});

/** The value as it was before the pause, until that is over. */
function usePausedValue<Value>(value: Value, isPaused: boolean): Value {
  const [held, setHeld] = useState(value);
  // Stored while rendering, not in an effect, and the comparison ends the repeated render. If
  // "git" is held when the pause begins, a change to "gitlab" still returns "git"; the first
  // render after the pause returns "gitlab".
  if (!isPaused && held !== value) setHeld(value);
  return isPaused ? held : value;
}
