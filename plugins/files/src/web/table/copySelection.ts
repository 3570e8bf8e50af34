import papaparse from 'papaparse';
import { headingOf, plainHeadingOf, ROW_NUMBERS } from './columnNames';
import { keepSelection, placeOf, type Range, rowOf } from './keepSelection';
import type { DataGrid } from './perspective';
import { type FileCells, fullText } from './showValues';

type Columns = Record<string, (string | number | boolean | null)[]> & { __ID__: number[][] };

/** As a spreadsheet takes them. */
const textOf = (lines: string[][]) =>
  lines.map((cells) => cells.map((cell) => cell.replace(/[\t\r\n]+/g, ' ')).join('\t')).join('\n');

const rowsIn = ([from, to]: Range) => ({ start_row: rowOf(from), ...(to < Infinity && { end_row: rowOf(to) + 1 }) });

/** Groups have sums in place of the file's values. Their rows come whole. */
async function textOfGroups(
  { model }: DataGrid,
  range: Range,
  named: (csv: string[][]) => string[][],
): Promise<string> {
  const csv = await model._view.to_csv(rowsIn(range));
  const [names = [], ...groups] = named(papaparse.parse<string[]>(csv, { delimiter: ',', skipEmptyLines: true }).data);
  return textOf(range[1] === Infinity ? [names.map(plainHeadingOf), ...groups] : groups);
}

/** What is selected of the rows in their present order, or all with the headings. */
async function textOfRows({ model }: DataGrid, { columns, rows }: FileCells, range: Range): Promise<string> {
  const text = await model._view.to_columns_string({ id: true, ...rowsIn(range) });
  const { __ID__: ids, ...values } = JSON.parse(text) as Columns;
  const cellOf = (name: string, row: number) => {
    const value = values[name]?.[row];
    const inFile = rows?.[ids[row]?.[0] ?? -1]?.[columns.indexOf(headingOf(name))];
    return inFile ?? fullText(value, model._schema[name]) ?? String(value ?? '');
  };
  const namesIn = (row: number) =>
    Object.keys(values).filter((name, x) => {
      const place = placeOf({ x, y: rowOf(range[0]) + row });
      return name !== ROW_NUMBERS && range[0] <= place && place <= range[1];
    });
  const lines = ids.map((_id, row) => namesIn(row).map((name) => cellOf(name, row)));
  return textOf(range[1] === Infinity ? [namesIn(0).map(plainHeadingOf), ...lines] : lines);
}

/** The grid draws only what is in view, and the browser would copy no more than that. */
export function copySelection(
  plugin: DataGrid,
  cells: () => FileCells | undefined,
  named: (csv: string[][]) => string[][],
): void {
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
    const text =
      groups.length + splits.length > 0 ? textOfGroups(plugin, range, named) : textOfRows(plugin, file, range);
    // Begun at once: some seconds after the keys were pressed, as a long table takes, the browser refuses.
    void navigator.clipboard.write([new ClipboardItem({ 'text/plain': text })]);
  });
}
