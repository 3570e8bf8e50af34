/*
 * Draws the row of toggles that filters marketplace items by type, with a count beside each label
 * and the total beside "All". The selection belongs to the parent and passes straight through to
 * FilterToggles; only the counts are worked out here, from the rows that the other filters leave.
 */
import { SettingTarget, SkeletonText } from '@vorn/ui';
import { useRef } from 'react';
import type { MarketplaceItemType } from '../../contracts';
import { ITEM_TYPES } from '../model/items';
import { countTypes, type MarketplaceRow } from '../model/rows';
import { FilterToggles } from './FilterToggles';
import { ItemTypeIcon } from './icons';

interface TypeFilterTogglesProps {
  /** All rows that the other filters leave; absent while they load, and when they could not be loaded. */
  rows: readonly MarketplaceRow[] | undefined;
  /**
   * Ends the placeholders: without rows and without this flag, the counts would look as if they
   * were still loading.
   */
  hasFailed: boolean;
  selected: ReadonlySet<MarketplaceItemType>;
  onSelectedChange: (selected: ReadonlySet<MarketplaceItemType>) => void;
}

export function TypeFilterToggles({ rows, hasFailed, selected, onSelectedChange }: TypeFilterTogglesProps) {
  // Stays undefined without rows, so each count shows a placeholder or nothing rather than a false
  // 0.
  const counts = rows && countTypes(rows);
  return (
    <FilterToggles
      label="Marketplace item type"
      className="flex-wrap"
      selected={selected}
      onSelectedChange={onSelectedChange}
      all={
        <>
          All <Count count={rows?.length} isLoading={!hasFailed} />
        </>
      }
      options={ITEM_TYPES.map(({ type, label }) => ({
        value: type,
        content: (
          <SettingTarget setting={`vorn.marketplace/${type}`} className="flex items-center gap-1.5">
            <ItemTypeIcon type={type} />
            {label} <Count count={counts?.[type]} isLoading={!hasFailed} />
          </SettingTarget>
        ),
      }))}
    />
  );
}

/** As wide as the longest number so far: while one types, the search field beside the counts keeps its width. */
function Count({ count, isLoading }: { count: number | undefined; isLoading: boolean }) {
  // A ref and not state, because the width is needed in this same render and must not cause
  // another. A count of 120 sets it to 3, and a later 7 leaves it at 3; a missing count has length
  // 0 and changes nothing.
  const digits = useRef(1);
  digits.current = Math.max(digits.current, String(count ?? '').length);
  return (
    <span
      style={{ minWidth: `${digits.current}ch` }}
      className="on-tint text-right text-xs font-normal text-muted-foreground tabular-nums"
    >
      {count ??
        (isLoading && (
          <span className="animate-late">
            <SkeletonText className="w-[1ch]" />
          </span>
        ))}
    </span>
  );
}
