/*
 * Draws the catalog as a table in which just the rows near the visible part exist. The caller
 * supplies sorted rows and the scrolling box; the rows component measures its distance from the
 * top of that box, and the virtualizer turns scroll position and distance into the rows to draw. A
 * click, Enter or a blank on a row reports its model to the caller. An empty list shows a hint
 * with a button to clear the search instead.
 */
import { useVirtualizer } from '@tanstack/react-virtual';
import {
  Button,
  Empty,
  EmptyDescription,
  EmptyHeader,
  EmptyIcon,
  EmptyTitle,
  focusRing,
  mergeClasses,
  type PartProps,
} from '@vorn/ui';
import { SearchX } from 'lucide-react';
import { type KeyboardEvent, memo, type RefObject, useEffect, useRef, useState } from 'react';
import type { CatalogModel, HardwareProfile } from '../../../contracts';
import { hasEstimableQuantization } from '../../../shared/modelFit';
import type { CatalogRow } from '../rules/sortCatalogModels';
import { CapabilityBadges } from './CapabilityBadges';
import { CatalogModelIdentity } from './CatalogModelIdentity';
import { ModelPerformanceCell } from './ModelPerformanceCell';

/**
 * In pixels, and equal to the min-h-12 of a row at the usual root size of 16 pixels; keep the two
 * together.
 */
const ROW_HEIGHT = 48;

/** The capabilities show where there is room for them. The widths follow the size of the text. */
export const catalogColumnsClass =
  'grid grid-cols-[minmax(0,1fr)_12.5em] items-center gap-x-4 px-3.25 @xl:grid-cols-[minmax(0,1fr)_9em_19em]';
/**
 * Must switch at the same width as the three-column grid: in the narrow grid a visible
 * capabilities cell would take the column of the performance.
 */
const wideOnly = 'hidden @xl:block';

/** The head of the table, and its rows. */
export const CatalogTable = ({ children, ...props }: PartProps<'div'>) => (
  <div role="table" aria-label="Models" {...props} className="@container">
    <div
      role="row"
      className={mergeClasses(catalogColumnsClass, 'h-8 border-b font-medium text-muted-foreground *:text-xs')}
    >
      <span role="columnheader">Model</span>
      <span role="columnheader" className={wideOnly}>
        Capabilities
      </span>
      <span role="columnheader">
        <span className="@xl:hidden">Performance</span>
        <span className="hidden @xl:inline">Estimated performance</span>
      </span>
    </div>
    {children}
  </div>
);

export const CatalogSearchEmpty = ({ onClear }: { onClear: () => void }) => (
  <Empty>
    <EmptyHeader>
      <EmptyIcon variant="icon">
        <SearchX />
      </EmptyIcon>
      <EmptyTitle>No matching models</EmptyTitle>
      <EmptyDescription>Try a different model name or publisher.</EmptyDescription>
    </EmptyHeader>
    <Button variant="outline" size="sm" onClick={onClear}>
      Clear search
    </Button>
  </Empty>
);

/** How far a list is from the top of the box that scrolls it: what stands above may wrap when the box gets narrow. */
function useScrollMargin(list: RefObject<HTMLElement | null>, scroller: HTMLElement | null) {
  const [margin, setMargin] = useState(0);
  useEffect(() => {
    // The box may not be mounted yet; the effect runs again when it is passed in.
    if (!scroller) return;
    const observer = new ResizeObserver(() => {
      const top = list.current?.getBoundingClientRect().top;
      // Adding the scroll offset makes the result independent of scrolling: a list at 300 in a box
      // at 100, scrolled by 50, gives 250, and scrolled by 150 the list stands at 200 and gives
      // 250 again.
      if (top !== undefined) setMargin(Math.round(top - scroller.getBoundingClientRect().top + scroller.scrollTop));
    });
    // An observer reports once when it starts, so this also makes the first measurement.
    observer.observe(scroller);
    return () => observer.disconnect();
  }, [list, scroller]);
  return margin;
}

/**
 * The rows component is memoized and compares these by identity: a new array or callback on each
 * render of the parent would draw the rows again.
 */
interface CatalogTableRowsProps {
  rows: readonly CatalogRow[];
  /**
   * Undefined makes the performance cells say that the machine is still being checked.
   */
  hardware: HardwareProfile | undefined;
  /** The box that scrolls the rows. */
  scroller: HTMLElement | null;
  selectedModelId: string | undefined;
  onSelectModel: (model: CatalogModel) => void;
  onClear: () => void;
}

/** The models in their order. Only the rows in view are drawn, and none again while the person types. */
export const CatalogTableRows = memo(({ rows, onClear, ...props }: CatalogTableRowsProps) =>
  rows.length === 0 ? <CatalogSearchEmpty onClear={onClear} /> : <Rows rows={rows} {...props} />,
);

/**
 * A component of its own, because hooks may not stand behind the check for an empty list. It
 * mounts together with the list it measures.
 */
function Rows({ rows, hardware, scroller, selectedModelId, onSelectModel }: Omit<CatalogTableRowsProps, 'onClear'>) {
  const list = useRef<HTMLDivElement>(null);
  const scrollMargin = useScrollMargin(list, scroller);
  const virtual = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scroller,
    // A first guess; each drawn row is then measured, since larger text can make it taller.
    estimateSize: () => ROW_HEIGHT,
    // Keyed by model, so a measured height follows its model when the order changes.
    getItemKey: (index) => rows[index]?.model.id ?? index,
    scrollMargin,
    overscan: 6,
  });
  const press = (event: KeyboardEvent, model: CatalogModel) => {
    // Other keys keep their usual effect, such as Tab to move between rows.
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // A blank would scroll the list.
    event.preventDefault();
    onSelectModel(model);
  };
  // The head counts as a row: 20 models make 21 rows, and the first model is row 2.
  return (
    <CatalogTable aria-rowcount={rows.length + 1}>
      <div ref={list} role="rowgroup" className="relative" style={{ height: virtual.getTotalSize() }}>
        {virtual.getVirtualItems().map(({ index, key, start }) => {
          // The virtualizer counts up to the number of rows, so the index has a row. Its start
          // includes the scroll margin, which is taken off again below because rows are placed
          // from the top of the list: with a margin of 250, a start of 346 becomes 96.
          const { model, compatibility } = rows[index]!;
          const isSelected = model.id === selectedModelId;
          return (
            <div
              key={key}
              ref={virtual.measureElement}
              data-index={index}
              role="row"
              tabIndex={0}
              aria-rowindex={index + 2}
              aria-selected={isSelected}
              aria-label={`View ${model.name} details`}
              onClick={() => onSelectModel(model)}
              onKeyDown={(event) => press(event, model)}
              style={{ transform: `translateY(${start - scrollMargin}px)` }}
              className={mergeClasses(
                catalogColumnsClass,
                'absolute inset-x-0 top-0 min-h-12 cursor-default border-b border-border-subtle py-1 ring-inset hover:bg-state-hover',
                focusRing,
                isSelected && 'on-tint bg-state-selected hover:bg-state-selected',
              )}
            >
              <div role="cell" className="min-w-0">
                <CatalogModelIdentity model={model} />
              </div>
              <div role="cell" className={wideOnly}>
                <CapabilityBadges model={model} />
              </div>
              <div role="cell">
                <ModelPerformanceCell
                  layout="columns"
                  compatibility={compatibility}
                  hasHardware={hardware !== undefined}
                  hasQuantizations={hasEstimableQuantization(model)}
                />
              </div>
            </div>
          );
        })}
      </div>
    </CatalogTable>
  );
}
