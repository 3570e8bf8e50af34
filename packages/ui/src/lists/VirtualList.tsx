import { defaultKeyExtractor, defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual';
import { type ComponentProps, type ReactNode, type Ref, useImperativeHandle, useRef } from 'react';
import { mergeClasses } from '../styling/mergeClasses';

export interface VirtualListHandle {
  scroller: HTMLElement | null;
  scrollToIndex: (index: number) => void;
}

interface VirtualListProps extends Omit<ComponentProps<'div'>, 'ref'> {
  ref?: Ref<VirtualListHandle>;
  count: number;
  /** Pixels. Drawn rows are measured; the others are taken to be this high. */
  estimateSize: (index: number) => number;
  getKey?: (index: number) => string | number;
  renderRow: (index: number) => ReactNode;
  gap?: number;
  /** How many rows are drawn beyond each edge. */
  overscan?: number;
  /** Stands below the rows, or in their place. */
  children?: ReactNode;
}

/** A scrolling list of any length: only the rows in view are drawn, and a few around them. */
export function VirtualList({
  ref,
  count,
  estimateSize,
  getKey = defaultKeyExtractor,
  renderRow,
  gap = 0,
  overscan = 10,
  className,
  children,
  ...props
}: VirtualListProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const focusedKey = useRef<string | number>(undefined);
  /**
   * The row that had the keyboard last stays drawn when it is scrolled out of sight: the keyboard would be lost with it, or
   * not find back there from a dialog or another window.
   */
  const drawnRows = (range: Range) => {
    const rows = defaultRangeExtractor(range);
    const isFocused = (index: number) => getKey(index) === focusedKey.current;
    if (focusedKey.current === undefined || rows.some(isFocused)) return rows;
    const focused = Array.from({ length: count }, (_, index) => index).find(isFocused);
    return focused === undefined ? rows : [...rows, focused].sort((one, other) => one - other);
  };
  const list = useVirtualizer({
    count,
    getScrollElement: () => scroller.current,
    estimateSize,
    getItemKey: getKey,
    rangeExtractor: drawnRows,
    gap,
    overscan,
    // A row that is scrolled to is seen to its end, with the ring around it. The scroller's own padding counts for that.
    scrollPaddingEnd: 6,
  });
  useImperativeHandle(ref, () => ({
    get scroller() {
      return scroller.current;
    },
    scrollToIndex: (index) => list.scrollToIndex(index),
  }));
  return (
    <div
      data-slot="virtual-list"
      {...props}
      ref={scroller}
      className={mergeClasses('overflow-x-hidden overflow-y-auto overscroll-contain', className)}
    >
      {count > 0 && (
        <div role="list" className="relative" style={{ height: list.getTotalSize() }}>
          {list.getVirtualItems().map(({ index, key, start }) => (
            <div
              key={key}
              ref={list.measureElement}
              role="listitem"
              aria-posinset={index + 1}
              aria-setsize={count}
              data-index={index}
              onFocus={() => (focusedKey.current = getKey(index))}
              className="absolute inset-x-0 top-0"
              style={{ transform: `translateY(${start}px)` }}
            >
              {renderRow(index)}
            </div>
          ))}
        </div>
      )}
      {children}
    </div>
  );
}
