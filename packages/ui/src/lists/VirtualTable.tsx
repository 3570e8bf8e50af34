import { useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, type Ref, useCallback, useState } from 'react';
import { TableBody } from '../layout/Table';
import { scrollerOf } from '../settings/scrollIntoScrollParent';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';

/** For the `TableRow` of a row. */
export interface RowPlace {
  ref: Ref<HTMLTableRowElement>;
  'data-index': number;
  'aria-rowindex': number;
}

interface VirtualTableProps<Row> extends Omit<PartProps<'table'>, 'rows'> {
  rows: readonly Row[];
  /** Without it a drawn row belongs to its place, so a search that changes all rows mounts none anew. */
  getKey?: (row: Row) => string;
  renderRow: (row: Row, place: RowPlace) => ReactNode;
  columns: number;
  /** The cells of the header, which stays in view. */
  head: ReactNode;
  /** On which the header stands. */
  headClassName?: string;
  /** Pixels. Drawn rows are measured; the others are taken to be this high. */
  estimatedRowHeight?: number;
  /** Further rows below the others. */
  children?: ReactNode;
}

/** Where the table begins in the whole of what its scroller holds. */
const offsetIn = (scroller: Element, table: Element) =>
  table.getBoundingClientRect().top - scroller.getBoundingClientRect().top + scroller.scrollTop;

/** A table of any length that scrolls with what is around it: only the rows in view are drawn, and a few around them. */
export function VirtualTable<Row>({
  rows,
  getKey,
  renderRow,
  columns,
  head,
  headClassName,
  estimatedRowHeight = 36,
  className,
  children,
  ...props
}: VirtualTableProps<Row>) {
  const [place, setPlace] = useState<{ scroller: HTMLElement; offset: number }>();
  const findScroller = useCallback((table: HTMLTableElement | null) => {
    const scroller = table && scrollerOf(table);
    if (scroller) setPlace({ scroller, offset: offsetIn(scroller, table) });
  }, []);
  const list = useVirtualizer({
    count: rows.length,
    getScrollElement: () => place?.scroller ?? null,
    estimateSize: () => estimatedRowHeight,
    getItemKey: (index) => getKey?.(rows[index]!) ?? index,
    scrollMargin: place?.offset ?? 0,
    overscan: 12,
  });
  const drawn = list.getVirtualItems();
  const before = (drawn[0]?.start ?? 0) - (drawn.length > 0 ? list.options.scrollMargin : 0);
  const after = drawn.length > 0 ? list.getTotalSize() - (drawn.at(-1)!.end - list.options.scrollMargin) : 0;
  const spacer = (height: number) =>
    height > 0 && (
      <tr aria-hidden>
        <td colSpan={columns} style={{ height }} className="p-0" />
      </tr>
    );
  return (
    <table
      data-slot="table"
      aria-rowcount={rows.length + 1}
      {...props}
      ref={findScroller}
      className={mergeClasses('w-full table-fixed text-sm', className)}
    >
      {/* A border would stay behind in the table when the header does not. */}
      <thead className={mergeClasses('sticky top-0 z-10 shadow-[inset_0_-1px_var(--border)]', headClassName)}>
        <tr>{head}</tr>
      </thead>
      <TableBody>
        {spacer(before)}
        {drawn.map(({ index, key }) => (
          <RowWithKey key={key}>
            {renderRow(rows[index]!, { ref: list.measureElement, 'data-index': index, 'aria-rowindex': index + 2 })}
          </RowWithKey>
        ))}
        {spacer(after)}
        {children}
      </TableBody>
    </table>
  );
}

const RowWithKey = ({ children }: { children: ReactNode }) => children;
