/*
 * Draws one category of the catalog: a heading with icon, label and count, then a grid of cards.
 * Unless the whole category is asked for, it stops at a preview, and a button hands the category
 * to onViewAll, so that the caller can show the rest. It is memoised, so its props should keep
 * their identity while nothing changes.
 */
import { Button } from '@vorn/ui';
import { memo, useId } from 'react';
import type { MarketplaceItem, MarketplaceTarget } from '../../contracts';
import { CategoryIcon } from '../filters/icons';
import { isCatalogItem } from '../model/items';
import type { CatalogSection } from '../model/rows';
import { MarketplaceCatalogCard } from './MarketplaceCatalogCard';

/**
 * Six cards fill whole rows in one, two or three columns alike.
 */
const PREVIEW_COUNT = 6;

/**
 * The widths are those of the container named catalog, which the dialog's content declares, not of
 * the window. Outside such a container the grid stays at one column.
 */
export const cardGridClass = 'grid grid-cols-1 gap-3 @min-[36rem]/catalog:grid-cols-2 @min-[64rem]/catalog:grid-cols-3';

interface MarketplaceCategorySectionProps {
  section: CatalogSection;
  /** Shows every item, not only the first ones. */
  isWhole: boolean;
  targets: readonly MarketplaceTarget[];
  onInstall: (item: MarketplaceItem) => void;
  onViewAll: (category: string) => void;
}

export const MarketplaceCategorySection = memo(function MarketplaceCategorySection({
  section: { category, label, rows },
  isWhole,
  targets,
  onInstall,
  onViewAll,
}: MarketplaceCategorySectionProps) {
  const headingId = useId();
  // With 8 rows the preview holds 6 and "View all" appears. With exactly 6 nothing is left out, so
  // there is no button. The count in the heading is that of all rows in both cases.
  const shown = isWhole ? rows : rows.slice(0, PREVIEW_COUNT);
  return (
    <section aria-labelledby={headingId} className="grid gap-1">
      <div className="flex h-control items-center gap-2">
        <CategoryIcon category={category} />
        <h2 id={headingId} className="font-medium">
          {label}
        </h2>
        <span className="text-muted-foreground tabular-nums">
          <span className="sr-only">Items: </span>
          {rows.length}
        </span>
        {shown.length < rows.length && (
          <Button
            variant="ghost"
            size="sm"
            className="ml-auto"
            aria-label={`View all ${label}`}
            onClick={() => onViewAll(category)}
            data-qa-id="marketplace-view-all"
          >
            View all
          </Button>
        )}
      </div>
      <div className={cardGridClass}>
        {shown.map(
          ({ key, item, installations }) =>
            isCatalogItem(item) && (
              <MarketplaceCatalogCard key={key} {...{ item, installations, targets, onInstall }} />
            ),
        )}
      </div>
    </section>
  );
});
