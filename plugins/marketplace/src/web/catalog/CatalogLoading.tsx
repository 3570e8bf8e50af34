/*
 * Draws placeholders in the layout of the catalog while it loads: sections with a heading row over
 * a grid of cards. It takes cardGridClass from the real sections, so that the columns change at
 * the same widths and less moves when the items arrive.
 */
import { LoadingBars, SkeletonBlock, SkeletonText } from '@vorn/ui';
import { cardGridClass } from './MarketplaceCategorySection';

/**
 * The number of cards in each section. It is also the section's React key, so the numbers must
 * differ: two sections of 6 would clash.
 */
const SECTIONS = [6, 3];

export const CatalogLoading = () => (
  <LoadingBars label="Loading Marketplace catalog">
    {SECTIONS.map((cards) => (
      <div key={cards} className="mb-5 grid gap-1">
        <div className="flex h-control items-center gap-2">
          <SkeletonBlock className="size-3.5" />
          <SkeletonText className="w-24" />
        </div>
        <div className={cardGridClass}>
          {Array.from({ length: cards }, (_, index) => (
            <div key={index} className="grid gap-2 rounded-lg border p-3">
              <div className="flex h-control-xs items-center gap-2.5">
                <SkeletonBlock className="size-4" />
                <SkeletonText className="w-32" />
              </div>
              <div className="grid min-h-[2lh] leading-snug">
                <SkeletonText className="w-4/5" />
                <SkeletonText className="w-1/2" />
              </div>
              <div className="flex h-control-xs items-center justify-between">
                <SkeletonText className="w-20" />
                <SkeletonText className="w-16" />
              </div>
            </div>
          ))}
        </div>
      </div>
    ))}
  </LoadingBars>
);
