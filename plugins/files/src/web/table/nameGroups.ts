import papaparse from 'papaparse';
import { headingOf } from './columnNames';
import type { CellPlace, DataGrid } from './perspective';
import { type FileCells, fullText } from './showValues';

/** By column, and by the value that the engine has in their place. */
type Texts = Map<string, Map<string, string>>;

const withoutMilliseconds = (time: string) => time.replace(/( \d\d:\d\d:\d\d)\.000$/, '$1');

async function readTexts({ table, columns, rows = [] }: FileCells): Promise<Texts> {
  const view = await table.view({ columns });
  const [, ...values] = papaparse.parse<string[]>(await view.to_csv(), { delimiter: ',' }).data;
  await view.delete();
  const texts: Texts = new Map(columns.map((column) => [column, new Map()]));
  // Where several rows write a value, the first one counts.
  rows.forEach((row, y) =>
    columns.forEach((column, x) => {
      const [value, known] = [withoutMilliseconds(values[y]?.[x] ?? ''), texts.get(column)!];
      if (value && !known.has(value)) known.set(value, row[x]!);
    }),
  );
  return texts;
}

/**
 * Groups are called as the file writes what their rows have in common. The grid would write that as the person's country does,
 * and a time as it is in their zone. Answers how the engine's CSV of groups reads with these names.
 */
export async function nameGroups(plugin: DataGrid, cells: () => FileCells | undefined) {
  const known = new WeakMap<FileCells, Texts>();
  const learn = async () => {
    const { group_by: groups, split_by: splits } = plugin.model._config;
    const file = cells();
    if (file?.rows && !known.has(file) && groups.length + splits.length > 0) known.set(file, await readTexts(file));
  };
  const { activate } = plugin;
  plugin.activate = async (view) => {
    await activate.call(plugin, view);
    await learn();
  };
  await learn();

  const textOf = (column: string, inEngine: string) => {
    const [file, value] = [cells(), withoutMilliseconds(inEngine)];
    return (file && known.get(file)?.get(headingOf(column))?.get(value)) ?? value;
  };
  /** The last part of a heading is that of its column. */
  const nameParts = (heading: string) => {
    const { split_by: splits } = plugin.model._config;
    const parts = heading.split('|');
    return parts.map((part, level) => (splits[level] && level < parts.length - 1 ? textOf(splits[level], part) : part));
  };
  /**
   * Grouped by `day` and divided by `city`, a table has the columns `day`, `Oslo|sum`, `Oslo|count`, `Rome|sum` and `Rome|count`.
   * Behind those of the groups only days stand in the file, and all where rows are not summed up.
   */
  const nameCell = (x: number, value: string | number | null | undefined) => {
    const { _config: config, _schema: types, _table_schema: fileTypes } = plugin.model;
    const { group_by: groups, columns } = config;
    const column = groups[x] ?? columns[(x - groups.length) % columns.length] ?? '';
    const type = (x < groups.length ? fileTypes : types)[column];
    const isInFile = x < groups.length || groups.length === 0 || type?.startsWith('date');
    return isInFile ? textOf(column, fullText(value, type) ?? String(value ?? '')) : undefined;
  };

  const grid = plugin.regular_table;
  const nameAt = ({ type, x = 0, y = 0, y0 = 0, column_header_y: line = 0, user, ...place }: CellPlace) => {
    const { _ids: ids, _config: config, _column_paths: paths } = plugin.model;
    const { group_by: groups } = config;
    // Bars in texts leave headings without a column.
    if (type === 'column_header') return nameParts(paths[x] ?? '').slice(0, -1)[line];
    if (type === 'body') return nameCell(groups.length + x, user);
    // Before them may stand what all groups have together.
    const level = (place.row_header_x ?? 0) + groups.length - (place.row_header?.length ?? 0);
    return level < 0 ? undefined : nameCell(level, ids[y - y0]?.[level]);
  };
  grid.addStyleListener(() => {
    const { group_by: groups, split_by: splits } = plugin.model._config;
    if (groups.length + splits.length === 0) return;
    for (const cell of grid.querySelectorAll('thead th > :first-child, tbody :is(th, td)')) {
      const place = cell.textContent && grid.getMeta(cell.closest('th, td')!);
      const name = place && nameAt(place);
      if (name && name !== cell.textContent) cell.textContent = name;
    }
  });

  return ([headings = [], ...rows]: string[][]): string[][] => [
    headings.map((heading) => nameParts(heading).join('|')),
    ...rows.map((row) => row.map((text, x) => nameCell(x, text) ?? text)),
  ];
}
