import { SkeletonText } from '@vorn/ui';
import type { MarketplaceItemType } from '../../contracts';
import { ITEM_TYPES } from '../model/items';
import { countTypes, type MarketplaceRow } from '../model/rows';
import { FilterToggles } from './FilterToggles';
import { ItemTypeIcon } from './icons';

interface TypeFilterTogglesProps {
  /** All rows that the other filters leave; absent while they load. */
  rows: readonly MarketplaceRow[] | undefined;
  selected: ReadonlySet<MarketplaceItemType>;
  onSelectedChange: (selected: ReadonlySet<MarketplaceItemType>) => void;
}

export function TypeFilterToggles({ rows, selected, onSelectedChange }: TypeFilterTogglesProps) {
  const counts = rows && countTypes(rows);
  return (
    <FilterToggles
      label="Marketplace item type"
      className="flex-wrap"
      selected={selected}
      onSelectedChange={onSelectedChange}
      all={
        <>
          All <Count count={rows?.length} />
        </>
      }
      options={ITEM_TYPES.map(({ type, label }) => ({
        value: type,
        content: (
          <>
            <ItemTypeIcon type={type} />
            {label} <Count count={counts?.[type]} />
          </>
        ),
      }))}
    />
  );
}

const Count = ({ count }: { count: number | undefined }) => (
  <span className="on-tint min-w-[1ch] text-xs font-normal text-muted-foreground tabular-nums">
    {count ?? (
      <span className="animate-late">
        <SkeletonText className="w-[1ch]" />
      </span>
    )}
  </span>
);
