/*
 * Lets the person narrow the catalog by category, by way of FilterToggles. Until the categories
 * are known, it draws placeholders in the same grid. The selection lives with the caller: it comes
 * in as a set, and each change goes out as a new one.
 */
import { SkeletonBlock, SkeletonText } from '@vorn/ui';
import { FilterToggles } from '../filters/FilterToggles';
import { CategoryIcon } from '../filters/icons';
import { categoryLabel } from '../model/items';

/**
 * One more is drawn to stand for "All categories", so 8 in all.
 */
const PLACEHOLDERS = 7;

interface CategoryTilesProps {
  /** Absent while they load. */
  categories: readonly string[] | undefined;
  selected: ReadonlySet<string>;
  onSelectedChange: (selected: ReadonlySet<string>) => void;
}

/**
 * A column is at least 12.5rem wide, but min() with 100% keeps it from growing wider than a narrow
 * container.
 */
const tilesClass = [
  'grid w-full flex-none grid-cols-[repeat(auto-fill,minmax(min(12.5rem,100%),1fr))] gap-x-2 gap-y-1',
  // In a low window they stand in one row, so that the items have room.
  '[@media(max-height:40rem)]:flex [@media(max-height:40rem)]:overflow-x-auto',
].join(' ');

export function CategoryTiles({ categories, selected, onSelectedChange }: CategoryTilesProps) {
  // Only an absent list counts as loading. An empty one goes on and draws the "All categories"
  // tile alone.
  if (!categories) {
    return (
      <div aria-hidden className={`animate-late ${tilesClass}`}>
        {Array.from({ length: PLACEHOLDERS + 1 }, (_, index) => (
          <div key={index} className="flex h-control items-center gap-2 px-2.5">
            <SkeletonBlock className="size-3.5" />
            <SkeletonText className="w-24" />
          </div>
        ))}
      </div>
    );
  }
  return (
    <FilterToggles
      label="Marketplace categories"
      className={tilesClass}
      itemClassName="h-control justify-start gap-2 px-2.5"
      selected={selected}
      onSelectedChange={onSelectedChange}
      all={
        <>
          <CategoryIcon />
          All categories
        </>
      }
      options={categories.map((category) => ({
        value: category,
        content: (
          <>
            <CategoryIcon category={category} />
            <span className="truncate">{categoryLabel(category)}</span>
          </>
        ),
      }))}
    />
  );
}
