/*
 * Stands in for the catalog's recommendations, search bar and table while their data is loading.
 * It borrows the grid classes and cell placeholders of the real views, so a change to those shared
 * columns carries over here as well.
 */
import { mergeClasses, SkeletonBlock, SkeletonText } from '@vorn/ui';
import { IdentityPlaceholder } from '../table/CatalogModelIdentity';
import { CatalogTable, catalogColumnsClass } from '../table/CatalogTable';
import { PerformancePlaceholder } from '../table/ModelPerformanceCell';
import { recommendationsClass } from './ModelRecommendations';

/**
 * Each width is also the React key of its row, so the values must stay distinct. The table uses
 * all four, and each of the two recommendation cards takes the first three: 2 × 3 + 4 = 10
 * placeholder rows.
 */
const WIDTHS = ['w-32', 'w-44', 'w-28', 'w-36'];

export const CatalogLoadingSkeleton = () => (
  <div role="status" aria-label="Loading model catalog" aria-busy className="grid animate-late gap-4">
    <div className="@container grid gap-2">
      <SkeletonText className="w-36" />
      <div className={recommendationsClass}>
        {['chat', 'small'].map((group) => (
          <div key={group} className="divide-y divide-border-subtle rounded-lg border">
            <div className="flex h-9 items-center px-3">
              <SkeletonText className="w-24" />
            </div>
            {WIDTHS.slice(0, 3).map((width) => (
              <div key={width} className="grid min-h-12 grid-cols-[minmax(0,1fr)_11em] items-center gap-x-2 px-3 py-1">
                <IdentityPlaceholder width={width} />
                <PerformancePlaceholder />
              </div>
            ))}
          </div>
        ))}
      </div>
    </div>
    <div className="flex gap-2">
      <SkeletonBlock className="h-control-sm flex-1" />
      <SkeletonBlock className="size-control-sm" />
    </div>
    <CatalogTable aria-hidden>
      {WIDTHS.map((width) => (
        <div key={width} className={mergeClasses(catalogColumnsClass, 'min-h-12 border-b border-border-subtle')}>
          <IdentityPlaceholder width={width} />
          <SkeletonBlock className="hidden h-5 w-14 rounded-full @xl:block" />
          <PerformancePlaceholder />
        </div>
      ))}
    </CatalogTable>
  </div>
);
