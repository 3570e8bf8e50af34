import papaparse from 'papaparse';
import { headingOf, plainHeadingOf, ROW_NUMBERS } from './columnNames';
import type { DataGrid } from './perspective';
import { type FileCells, fullText } from './showValues';

type Columns = Record<string, (string | number | boolean | null)[]> & { __ID__: number[][] };

/** As a spreadsheet takes them. */
const textOf = (lines: string[][]) =>
  lines.map((cells) => cells.map((cell) => cell.replace(/[\t\r\n]+/g, ' ')).join('\t')).join('\n');

/** Groups have sums in place of the file's values. */
async function textOfGroups({ model }: DataGrid): Promise<string> {
  const csv = await model._view.to_csv();
  const [names = [], ...groups] = papaparse.parse<string[]>(csv, { delimiter: ',', skipEmptyLines: true }).data;
  return textOf([names.map(plainHeadingOf), ...groups]);
}

/** The headings and all rows in their present order. */
async function textOfAll({ model }: DataGrid, { columns, rows }: FileCells): Promise<string> {
  const { __ID__: ids, ...values } = JSON.parse(await model._view.to_columns_string({ id: true })) as Columns;
  const names = Object.keys(values).filter((name) => name !== ROW_NUMBERS);
  const cellOf = (name: string, row: number) => {
    const value = values[name]?.[row];
    const inFile = rows?.[ids[row]?.[0] ?? -1]?.[columns.indexOf(headingOf(name))];
    return inFile ?? fullText(value, model._schema[name]) ?? String(value ?? '');
  };
  return textOf([names.map(plainHeadingOf), ...ids.map((_id, row) => names.map((name) => cellOf(name, row)))]);
}

/** The grid draws only what is in view, and the browser would copy no more than that after Ctrl+A. */
export function copyAll(plugin: DataGrid, cells: () => FileCells | undefined): void {
  const grid = plugin.regular_table;
  const body = () => grid.querySelector('tbody')!;
  const isAllSelected = () => {
    const shadowRoots = plugin.shadowRoot ? [plugin.shadowRoot] : [];
    // What is selected with the mouse begins within a cell.
    return getSelection()?.getComposedRanges({ shadowRoots })[0]?.startContainer === body();
  };
  grid.addEventListener('keydown', (event) => {
    if (!(event.ctrlKey || event.metaKey) || event.shiftKey || event.key.toLowerCase() !== 'a') return;
    event.preventDefault();
    getSelection()?.selectAllChildren(body());
  });
  grid.addEventListener('copy', (event) => {
    const file = cells();
    const { group_by: groups, split_by: splits } = plugin.model._config;
    if (!isAllSelected() || !file) return;
    event.preventDefault();
    const text = groups.length + splits.length > 0 ? textOfGroups(plugin) : textOfAll(plugin, file);
    // Begun at once: some seconds after the keys were pressed, as a long table takes, the browser refuses.
    void navigator.clipboard.write([new ClipboardItem({ 'text/plain': text })]);
  });
}
