import papaparse from 'papaparse';
import { headingOf, plainHeadingOf, ROW_NUMBERS } from './columnNames';
import { keepSelection, placeOf, type Range, rowOf } from './keepSelection';
import type { DataGrid } from './perspective';
import { type FileCells, fullText } from './showValues';

type Columns = Record<string, (string | number | boolean | null)[]> & { __ID__: number[][] };

/** The rows of the table that a range touches. */
const rowsIn = ([from, to]: Range) => ({ start_row: rowOf(from), ...(to < Infinity && { end_row: rowOf(to) + 1 }) });

/** As a spreadsheet takes them: what is selected of these rows, or all with their headings. */
function textOf([headings = [], ...rows]: string[][], columnsInGrid: number[], range: Range): string {
  const [from, to] = range;
  const isSelected = (row: number) => (_cell: string, index: number) => {
    const place = placeOf({ x: columnsInGrid[index], y: rowOf(from) + row });
    return from <= place && place <= to;
  };
  const lines = rows.map((cells, row) => cells.filter(isSelected(row))).filter(({ length }) => length > 0);
  return [...(to === Infinity ? [headings.map(plainHeadingOf)] : []), ...lines]
    .map((cells) => cells.map((cell) => cell.replace(/[\t\r\n]+/g, ' ')).join('\t'))
    .join('\n');
}

/** Groups have sums in place of the file's values. */
async function textOfGroups({ model }: DataGrid, range: Range): Promise<string> {
  const csv = await model._view.to_csv(rowsIn(range));
  const lines = papaparse.parse<string[]>(csv, { delimiter: ',', skipEmptyLines: true }).data;
  const columnsInGrid = (lines[0] ?? []).map((_name, index) => Math.max(-1, index - model._config.group_by.length));
  return textOf(lines, columnsInGrid, range);
}

/** In their present order. */
async function textOfRows({ model }: DataGrid, { columns, rows }: FileCells, range: Range): Promise<string> {
  const text = await model._view.to_columns_string({ id: true, ...rowsIn(range) });
  const { __ID__: ids, ...values } = JSON.parse(text) as Columns;
  const drawn = Object.keys(values);
  const names = drawn.filter((name) => name !== ROW_NUMBERS);
  const cellOf = (name: string, row: number) => {
    const value = values[name]?.[row];
    const inFile = rows?.[ids[row]?.[0] ?? -1]?.[columns.indexOf(headingOf(name))];
    return inFile ?? fullText(value, model._schema[name]) ?? String(value ?? '');
  };
  const lines = [names, ...ids.map((_id, row) => names.map((name) => cellOf(name, row)))];
  const columnsInGrid = names.map((name) => drawn.indexOf(name));
  return textOf(lines, columnsInGrid, range);
}

/** The grid draws only what is in view, and the browser would copy no more than that. */
export function copyAll(plugin: DataGrid, cells: () => FileCells | undefined): void {
  const grid = plugin.regular_table;
  const selection = keepSelection(plugin);
  grid.addEventListener('keydown', (event) => {
    if (!(event.ctrlKey || event.metaKey) || event.shiftKey || event.key.toLowerCase() !== 'a') return;
    event.preventDefault();
    selection.selectAll();
  });
  grid.addEventListener('copy', (event) => {
    const file = cells();
    const { group_by: groups, split_by: splits } = plugin.model._config;
    const range = selection.range();
    if (!range || !file) return;
    event.preventDefault();
    const text = groups.length + splits.length > 0 ? textOfGroups(plugin, range) : textOfRows(plugin, file, range);
    // Begun at once: some seconds after the keys were pressed, as a long table takes, the browser refuses.
    void navigator.clipboard.write([new ClipboardItem({ 'text/plain': text })]);
  });
}
