// The grid with its compiled engine: some 9 MB, which load when the first table is shown.

import serverWorkerUrl from '@perspective-dev/client/dist/cdn/perspective-server.worker.js?url';
import serverWasmUrl from '@perspective-dev/server/dist/wasm/perspective-server.wasm?url';
import viewerWasmUrl from '@perspective-dev/viewer/dist/wasm/perspective-viewer.wasm?url';
import { messageOf } from '@vorn/kernel';
import papaparse from 'papaparse';
import initParquet, { readParquet } from 'parquet-wasm';
import parquetWasmUrl from 'parquet-wasm/esm/parquet_wasm_bg.wasm?url';
import { FILE_READ_LIMIT_BYTES } from '../../contracts';
import { answerGrid, namesOf, ROW_NUMBERS } from './columnNames';
import { type ConfigUpdate, engine, startViewer, type ViewerElement, viewerModule } from './perspective';
import { showValues } from './showValues';

/** A text whose cells are divided by commas or tabs, or the bytes of a Parquet file. */
export type TableSource = { kind: 'csv'; text: string; delimiter: ',' | '\t' } | { kind: 'bytes'; bytes: Uint8Array };

const MAX_ROWS = 1_000_000;
const MAX_COLUMNS = 1024;
/** A packed table may hold much more than its file says. */
const MAX_DECODED_BYTES = 512 * 1024 * 1024;

engine.init_server(fetch(serverWasmUrl));

const starting = (async () => {
  // The page's policy allows no code that is made at run time, which both would do by themselves.
  await startViewer(fetch(viewerWasmUrl), viewerModule);
  return engine.worker(Promise.resolve(new Worker(serverWorkerUrl, { type: 'module' })));
})();

let parquet: Promise<unknown> | undefined;

const headOf = (text: string, delimiter: string) => papaparse.parse<string[]>(text, { delimiter, preview: 1 }).data[0];

/** Where numbers have a decimal comma, spreadsheets divide the cells of a CSV file by semicolons. */
function dividedBy(text: string, delimiter: string): string {
  if (delimiter !== ',' || headOf(text, ',')?.length !== 1) return delimiter;
  return (headOf(text, ';')?.length ?? 0) > 1 ? ';' : delimiter;
}

/** What the engine reads, and of a text its cells. */
async function readSource(source: TableSource): Promise<{ data: string | ArrayBuffer; cells?: string[][] }> {
  if (source.kind === 'bytes') {
    parquet ??= initParquet({ module_or_path: parquetWasmUrl });
    await parquet;
    return { data: Uint8Array.from(readParquet(source.bytes).intoIPCStream()).buffer };
  }
  const { text } = source;
  const delimiter = dividedBy(text, source.delimiter);
  const cells = papaparse.parse<string[]>(text, { delimiter, skipEmptyLines: true }).data;
  const [headings = [], ...rows] = cells;
  const names = namesOf(headings);
  // The engine reads only commas between cells, and points in numbers.
  if (delimiter === ',' && names.every((name, index) => name === headings[index])) return { data: text, cells };
  const toNumber = (cell: string) => cell.replace(/^(-?\d+),(\d+)$/, '$1.$2');
  const values = delimiter === ';' ? rows.map((row) => row.map(toNumber)) : rows;
  return { data: papaparse.unparse([names, ...values]), cells };
}

function refuseMoreThan(limit: number, kind: 'input' | 'decoded', size: number): void {
  if (size > limit) throw new Error(`Table file exceeds ${kind} bytes limit (${size} > ${limit})`);
}

/** What only a style within the grid can say. */
const cellStyle = new CSSStyleSheet();
cellStyle.replaceSync(`
  regular-table :is(td, th) { padding-inline: 12px !important; font-variant-numeric: tabular-nums; }
  regular-table .rt-column-resize { border-top-width: 0 !important; }
  regular-table :is(thead, tbody tr:hover) { background: var(--state-hover); }
  regular-table { --psp-datagrid--hover--border-color: var(--border-subtle) !important; }
  regular-table .row-number { color: var(--text-muted) !important; }
`);

let names = 0;

/** How the person has sorted, filtered and grouped a table. */
export interface TableOrder {
  /** Those that they have made themselves, as far as they are shown. */
  columns: readonly string[];
  config: object;
}

/** Takes the place of what the holder shows. */
function createViewer(holder: HTMLElement): ViewerElement {
  const viewer = document.createElement('perspective-viewer') as ViewerElement;
  viewer.className = 'absolute inset-0 invisible';
  answerGrid(viewer);
  // Its own menu is for many tables side by side.
  const askHolder = (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    holder.dispatchEvent(new MouseEvent(event.type, event));
  };
  viewer.addEventListener('contextmenu', askHolder, { capture: true });
  holder.replaceChildren(viewer);
  return viewer;
}

/** Shows the table in an element, and answers what takes it away. */
export async function showTable(
  holder: HTMLElement,
  source: TableSource,
  title: string,
  isDark: boolean,
  left?: TableOrder,
  onOrder?: (order: TableOrder) => void,
): Promise<() => void> {
  const size = source.kind === 'csv' ? source.text.length : source.bytes.byteLength;
  if (size === 0) throw new Error('Table file is empty');
  refuseMoreThan(FILE_READ_LIMIT_BYTES, 'input', size);
  const { data, cells } = await readSource(source);
  refuseMoreThan(MAX_DECODED_BYTES, 'decoded', typeof data === 'string' ? data.length : data.byteLength);
  const client = await starting;
  const name = `table-${++names}`;
  // A heading alone counts as one only where its line ends.
  const table = await client.table(typeof data === 'string' ? `${data}\n` : data, { name }).catch((error: unknown) => {
    // What is wrong with which row stands behind words of the engine's own.
    throw new Error(messageOf(error, '').replace(/^Abort\(\): (Invalid: )?/, ''), { cause: error });
  });
  const [rows, columns] = [await table.size(), await table.columns()];
  if (rows > MAX_ROWS || columns.length > MAX_COLUMNS) {
    await table.delete();
    throw new Error(`This table is too large to show: ${rows} rows and ${columns.length} columns.`);
  }
  const fileColumns = [ROW_NUMBERS, ...columns];
  const open = async (order?: TableOrder) => {
    const viewer = createViewer(holder);
    const config = {
      table: name,
      title,
      expressions: { [ROW_NUMBERS]: 'integer(index() + 1)' },
      plugin: 'Datagrid',
      settings: false,
      theme: isDark ? 'Pro Dark' : 'Pro Light',
      ...order?.config,
      columns: [...fileColumns, ...(order?.columns ?? [])],
    };
    try {
      await viewer.load(client);
      await viewer.restore(config);
    } catch (error) {
      // It would show nothing any more.
      void viewer.delete().catch(() => {});
      throw error;
    }
    return viewer;
  };
  // The file may have lost a column by which it was sorted.
  const viewer = await open(left).catch(() => open());
  viewer.addEventListener('perspective-config-update', (event) => {
    const {
      columns: shown,
      expressions,
      sort,
      filter,
      group_by,
      split_by,
      aggregates,
      settings,
    } = (event as ConfigUpdate).detail.getConfig();
    onOrder?.({
      columns: shown.filter((column) => !fileColumns.includes(column)),
      config: { expressions, sort, filter, group_by, split_by, aggregates, settings },
    });
  });
  viewer.querySelector('perspective-viewer-datagrid')?.shadowRoot?.adoptedStyleSheets.push(cellStyle);
  const isSameTable = cells?.length === rows + 1 && cells[0]?.length === columns.length;
  await showValues(viewer, columns, isSameTable ? cells.slice(1) : undefined);
  viewer.classList.remove('invisible');
  return () => {
    viewer.remove();
    // Nobody sees it any more.
    void viewer
      .delete()
      .then(() => table.delete())
      .catch(() => {});
  };
}
