/*
 * Shows the catalog in a dialog with a search box, type toggles, category tiles and the matching
 * items. The listing passes through three steps: buildCatalogRows takes the search and the
 * categories, the type filter follows, and groupRowsByCategory makes the sections. The search text
 * belongs to the caller, while the chosen types and categories are state of the outer component.
 * The body then shows an error, placeholders, an empty state or the sections, tried in that order.
 */
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle, SearchBox } from '@vorn/ui';
import { type ReactNode, useCallback, useDeferredValue, useMemo, useRef, useState } from 'react';
import type { MarketplaceItem, MarketplaceItemType, MarketplaceListing } from '../../contracts';
import { TypeFilterToggles } from '../filters/TypeFilterToggles';
import { buildCatalogRows, groupRowsByCategory } from '../model/rows';
import { MarketplaceEmpty, MarketplaceLoadError } from '../MarketplaceEmpty';
import { CatalogLoading } from './CatalogLoading';
import { CategoryTiles } from './CategoryTiles';
import { MarketplaceCategorySection } from './MarketplaceCategorySection';

interface CatalogProps {
  /** Absent while it loads. */
  listing: MarketplaceListing | undefined;
  error: Error | null;
  /**
   * Held by the caller. Clearing the filters sets it to an empty string through onSearchChange.
   */
  search: string;
  onSearchChange: (search: string) => void;
  onInstall: (item: MarketplaceItem) => void;
}

interface MarketplaceCatalogDialogProps extends CatalogProps {
  isOpen: boolean;
  onClose: () => void;
  /** Dialogs that stand over this one. */
  children: ReactNode;
}

/** What of the catalog is shown. It stays while the dialog is closed. */
function useCatalogFilter() {
  // An empty set means no filter, so that rows of each type pass.
  const [types, setTypes] = useState<ReadonlySet<MarketplaceItemType>>(new Set());
  const [categories, setCategories] = useState<ReadonlySet<string>>(new Set());
  return { types, setTypes, categories, setCategories };
}

/** Everything that can be installed. The dialog keeps its height, whatever it shows. */
export function MarketplaceCatalogDialog({ isOpen, onClose, children, ...catalog }: MarketplaceCatalogDialogProps) {
  // Held above DialogContent, so that the choices do not depend on the content staying mounted.
  const filter = useCatalogFilter();
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DialogContent
        className="@container/catalog flex h-[min(48rem,calc(100%-4rem))] max-h-none w-[min(72rem,calc(100%-4rem))] max-w-none flex-col overflow-hidden pb-0 sm:max-w-none dark:bg-card"
        data-qa-id="marketplace-catalog"
      >
        <Catalog {...catalog} filter={filter} />
      </DialogContent>
      {children}
    </Dialog>
  );
}

function Catalog(props: CatalogProps & { filter: ReturnType<typeof useCatalogFilter> }) {
  const { listing, error, search, onSearchChange, onInstall, filter } = props;
  const { types, setTypes, categories, setCategories } = filter;
  const scroller = useRef<HTMLDivElement>(null);
  // The search box shows the typed text at once, while the rows are built from this value, which
  // may lag behind so that typing stays smooth.
  const lateSearch = useDeferredValue(search);
  // Taken apart so that the memos depend on the two lists. A new listing object that holds the
  // same lists does not rebuild the rows.
  const { items, installed } = listing ?? {};
  const rows = useMemo(
    () => items && installed && buildCatalogRows({ items, installed }, lateSearch, categories),
    [items, installed, lateSearch, categories],
  );
  // The types are applied here and not in the rows, because TypeFilterToggles is given the rows as
  // they are before this filter. Choosing a type therefore does not change what the toggles work
  // from.
  const sections = useMemo(
    () => rows && groupRowsByCategory(rows.filter(({ item }) => types.size === 0 || types.has(item.type))),
    [rows, types],
  );
  // Taken from all items and not from the filtered rows, so that the tiles stay put while filters
  // change. The set drops repeats: b, a, b becomes a, b.
  const allCategories = useMemo(() => items && [...new Set(items.map(({ category }) => category))].toSorted(), [items]);
  // Stays the same function between renders, because the memoised sections take it as a prop.
  const viewAll = useCallback(
    (category: string) => {
      // The chosen category is read from its start, not from where the longer list was scrolled
      // to.
      scroller.current?.scrollTo({ top: 0 });
      // The button that was pressed goes.
      scroller.current?.focus({ preventScroll: true });
      // One chosen category also makes isWhole true below, so its section shows all rows and loses
      // its "View all" button.
      setCategories(new Set([category]));
    },
    [setCategories],
  );
  const clearFilters = () => {
    onSearchChange('');
    setTypes(new Set());
    setCategories(new Set());
  };

  function body() {
    // An error hides the items only when there is no listing. With one at hand, the items stay in
    // view.
    if (error && !listing) return <MarketplaceLoadError error={error} />;
    if (!sections) return <CatalogLoading />;
    if (sections.length === 0) {
      // Asks lateSearch, from which the rows were built. With search, the message could speak of a
      // filter that the list does not show yet. Spaces alone do not count as a search.
      const isFiltered = lateSearch.trim() !== '' || types.size > 0 || categories.size > 0;
      return <MarketplaceEmpty list="catalog" onClearFilters={isFiltered ? clearFilters : undefined} />;
    }
    return sections.map((section) => (
      <MarketplaceCategorySection
        key={section.category}
        section={section}
        isWhole={categories.size > 0}
        targets={listing!.targets}
        onInstall={onInstall}
        onViewAll={viewAll}
      />
    ));
  }

  return (
    <>
      <DialogHeader>
        <DialogTitle>Vorn Marketplace</DialogTitle>
        <DialogDescription>Browse specialized agents, skills, and MCPs to add to Vorn.</DialogDescription>
      </DialogHeader>
      <div className="flex flex-wrap items-center gap-2 max-md:*:last:w-full">
        <SearchBox
          label="Search Vorn Marketplace"
          size="default"
          value={search}
          onChange={onSearchChange}
          data-qa-id="marketplace-catalog-search"
        />
        <TypeFilterToggles rows={rows} hasFailed={error !== null} selected={types} onSelectedChange={setTypes} />
      </div>
      {(listing || !error) && (
        <CategoryTiles categories={allCategories} selected={categories} onSelectedChange={setCategories} />
      )}
      <div
        ref={scroller}
        role="region"
        aria-label="Marketplace items"
        tabIndex={-1}
        className="-mx-4 grid min-h-0 flex-1 content-start gap-7 overflow-y-auto border-t border-border-subtle pt-2 pr-2 pb-4 pl-4 outline-hidden [scrollbar-gutter:stable]"
      >
        {body()}
      </div>
    </>
  );
}
