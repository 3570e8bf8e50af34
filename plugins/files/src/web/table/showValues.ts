import { headingOf, renameColumns, ROW_NUMBERS } from './columnNames';
import { type DataGrid, type Table, type View, viewerModule } from './perspective';

const fetchColumns = viewerModule.View.prototype.to_columns_string;
/** Numbers that JavaScript would round come as texts, which sort and show like the others. */
viewerModule.View.prototype.to_columns_string = async function exactly(this: View, range?: object): Promise<string> {
  const columns = await renameColumns(this, await fetchColumns.call(this, range));
  if (!/\d{16}/.test(columns)) return columns;
  const exact = (_name: string, value: unknown, { source = '' }: { source?: string }) =>
    Number.isInteger(value) && !Number.isSafeInteger(value) && /^-?\d+$/.test(source) ? source : value;
  return JSON.stringify(JSON.parse(columns, exact as Parameters<typeof JSON.parse>[1]));
};

/** A value with all that it holds. */
export function fullText(value: unknown, type: string | undefined): string | undefined {
  if (typeof value !== 'number') return typeof value === 'string' ? value : undefined;
  if (type !== 'date' && type !== 'datetime') return String(value);
  const time = new Date(value).toISOString();
  return type === 'date' ? time.slice(0, 10) : time.replace('T', ' ').replace(/(\.000)?Z$/, '');
}

/** What stands in a table's file. */
export interface FileCells {
  table: Table;
  columns: readonly string[];
  /** The texts of the cells, where the file has such, by the number of the row. */
  rows: readonly string[][] | undefined;
}

/**
 * Has the grid show what stands in the file, which it would round and write as the person's country does. Sorted and
 * filtered is by value.
 */
export function showValues(plugin: DataGrid, cells: () => FileCells | undefined): void {
  const grid = plugin.regular_table;
  grid.addStyleListener(() => {
    for (const label of grid.querySelectorAll('thead th > :first-child')) {
      const heading = headingOf(label.textContent);
      if (heading !== label.textContent) label.textContent = heading;
    }
    const { _ids: ids, _config: config, _schema: types } = plugin.model;
    // `nameGroups` sees to those.
    if (config.group_by.length > 0 || config.split_by.length > 0) return;
    const { columns = [], rows } = cells() ?? {};
    for (const cell of grid.querySelectorAll('tbody td')) {
      const { y = 0, y0 = 0, column_header: [column = ''] = [], user } = grid.getMeta(cell) ?? {};
      const row = rows?.[ids[y - y0]?.[0] ?? -1];
      const isRowNumber = column === ROW_NUMBERS;
      cell.classList.toggle('row-number', isRowNumber);
      // Numbers that the person has worked out stay rounded. The grid would write times as they are in their zone.
      const isRounded = row && !isRowNumber && !types[column]?.startsWith('date');
      const inFile = row?.[columns.indexOf(headingOf(column))];
      const text = inFile ?? (isRounded ? undefined : fullText(user, types[column]));
      if (text !== undefined && text !== cell.textContent) cell.textContent = text;
    }
  });
}
