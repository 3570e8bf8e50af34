/*
 * Styles the native table elements. Cells and heads do not wrap their text, so a table can outgrow
 * its place, and the box around it then scrolls.
 */
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';

/** A table that scrolls sideways in its own box when it is wider. */
export function Table({ className, ...props }: PartProps<'table'>) {
  // Props and `className` reach the `table`; the box takes nothing from the caller.
  return (
    <div data-slot="table-container" className="relative w-full overflow-x-auto">
      <table data-slot="table" {...props} className={mergeClasses('w-full caption-bottom text-sm', className)} />
    </div>
  );
}

export const TableHeader = styledPart('thead', 'table-header', '[&_tr]:border-b');

export const TableBody = styledPart('tbody', 'table-body', '[&_tr:last-child]:border-0');

/**
 * A selected row is left out of the hover rule and keeps its colour under the pointer. A row that
 * holds something expanded, such as an open menu's button, stays tinted meanwhile.
 */
export const TableRow = styledPart(
  'tr',
  'table-row',
  'border-b transition-colors not-data-[state=selected]:hover:bg-state-hover has-aria-expanded:bg-state-hover data-[state=selected]:bg-state-selected',
);

export const TableHead = styledPart(
  'th',
  'table-head',
  'h-10 px-2 text-left align-middle text-xs font-medium whitespace-nowrap has-[[role=checkbox]]:pr-0',
);

export const TableCell = styledPart(
  'td',
  'table-cell',
  'p-2 align-middle whitespace-nowrap has-[[role=checkbox]]:pr-0',
);
