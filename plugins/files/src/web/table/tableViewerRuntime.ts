// The grid with its compiled engine: some 9 MB, which load when the first table is shown.

import serverWorkerUrl from '@perspective-dev/client/dist/cdn/perspective-server.worker.js?url';
import serverWasmUrl from '@perspective-dev/server/dist/wasm/perspective-server.wasm?url';
import viewerWasmUrl from '@perspective-dev/viewer/dist/wasm/perspective-viewer.wasm?url';
import { messageOf } from '@vorn/kernel';
import initParquet, { readParquet } from 'parquet-wasm';
import parquetWasmUrl from 'parquet-wasm/esm/parquet_wasm_bg.wasm?url';
import { FILE_READ_LIMIT_BYTES } from '../../contracts';
import { answerGrid, ROW_NUMBERS } from './columnNames';
import { copySelection } from './copySelection';
import {
  type ConfigUpdate,
  type DataGrid,
  engine,
  startViewer,
  type Table,
  type ViewerElement,
  viewerModule,
} from './perspective';
import { nameGroups } from './nameGroups';
import { readCsv } from './readCsv';
import { type FileCells, showValues } from './showValues';

/** A text whose cells are divided by commas or tabs, or the bytes of a Parquet file. */
export type TableSource = { kind: 'csv'; text: string; delimiter: ',' | '\t' } | { kind: 'bytes'; bytes: Uint8Array };

const MAX_ROWS = 1_000_000;
const MAX_COLUMNS = 1024;
/** A packed table may hold much more than its file says. */
const MAX_DECODED_BYTES = 512 * 1024 * 1024;

engine.init_server(fetch(serverWasmUrl));

/** The table of viewers that show none. The menu that puts another view beside the first one lists it, too. */
const NOTHING = 'Empty table';

const starting = (async () => {
  // The page's policy allows no code that is made at run time, which both would do by themselves.
  await startViewer(fetch(viewerWasmUrl), viewerModule);
  const client = await engine.worker(Promise.resolve(new Worker(serverWorkerUrl, { type: 'module' })));
  await client.table('nothing\n', { name: NOTHING });
  return client;
})();

const { getTimezoneOffset } = Date.prototype;
/**
 * Times in a file hold for no zone. What is typed into a filter the viewer would take for one of the person's zone of 1970,
 * which it asks for in this way alone. The whole window has this, for that one moment.
 */
Date.prototype.getTimezoneOffset = function inNoZone() {
  return this.getTime() === 0 ? 0 : getTimezoneOffset.call(this);
};

type Listener = (event: Event) => unknown;
const { prototype: grid } = customElements.get('regular-table')!;
const { addEventListener: listen } = grid;
/**
 * What the grid asks about rows fails when they are replaced just then. It draws the new ones anyway, but catches nothing
 * where somebody scrolls or clicks.
 */
grid.addEventListener = function patiently(type: string, listener: Listener, options?: AddEventListenerOptions) {
  const hear = async (event: Event) => {
    try {
      await listener(event);
    } catch (error) {
      if (messageOf(error, '') !== 'View not found') throw error;
    }
  };
  // It takes the others away again.
  listen.call(this, type, options?.capture ? listener : hear, options);
};

let parquet: Promise<unknown> | undefined;

/** What the engine reads, and of a text its cells. */
async function readSource(source: TableSource): Promise<{ data: string | ArrayBuffer; cells?: string[][] }> {
  if (source.kind === 'bytes') {
    parquet ??= initParquet({ module_or_path: parquetWasmUrl });
    await parquet;
    return { data: Uint8Array.from(readParquet(source.bytes).intoIPCStream()).buffer };
  }
  return readCsv(source.text, source.delimiter);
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
  regular-table tbody :is(td, th):not(.row-number) { user-select: text; }
  regular-table .row-number { color: var(--text-muted) !important; }
  /* Where the file says "NULL" among numbers, the grid's own dash for it stood behind that. */
  regular-table td.psp-null:not(:empty)::after { content: none; }
`);

/** These write other values than the table shows, such as 1067 for 01067, or take words that nothing saves. */
const viewerStyle = new CSSStyleSheet();
viewerStyle.replaceSync(`
  #export, #copy, #plugin-settings, fieldset:has(#edit_mode-label) { display: none !important; }
`);

let names = 0;

/** How the person has sorted, filtered and grouped a table. */
export interface TableOrder {
  /** Those that they have made themselves, as far as they are shown. */
  columns: readonly string[];
  config: object;
}

interface TableOrders {
  recall(): TableOrder | undefined;
  keep(order: TableOrder): void;
}

/** A table that nobody has arranged. */
const UNARRANGED: TableOrder = {
  columns: [],
  config: {
    expressions: { [ROW_NUMBERS]: 'integer(index() + 1)' },
    sort: [],
    filter: [],
    group_by: [],
    split_by: [],
    aggregates: {},
    settings: false,
  },
};

async function createViewer(onConfig: (event: ConfigUpdate) => void): Promise<ViewerElement> {
  const client = await starting;
  const viewer = document.createElement('perspective-viewer') as ViewerElement;
  viewer.className = 'absolute inset-0';
  answerGrid(viewer);
  // Its own menu is for many tables side by side.
  const askHolder = (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    viewer.parentElement?.dispatchEvent(new MouseEvent(event.type, event));
  };
  viewer.addEventListener('contextmenu', askHolder, { capture: true });
  viewer.addEventListener('perspective-config-update', (event) => onConfig(event as ConfigUpdate));
  await viewer.load(client);
  // It would show its next table only some time after it is on the page again.
  await viewer.setAutoPause(false);
  return viewer;
}

interface OpenTable {
  table: Table;
  name: string;
  cells: FileCells;
}

async function openTable(source: TableSource): Promise<OpenTable> {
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
    await table.delete({ lazy: true });
    throw new Error(`This table is too large to show: ${rows} rows and ${columns.length} columns.`);
  }
  const isSameTable = cells?.length === rows + 1 && cells[0]?.length === columns.length;
  return { table, name, cells: { table, columns, rows: isSameTable ? cells.slice(1) : undefined } };
}

/** The library never lets go of a viewer. One whose table was closed shows the next. */
const unused: TableView[] = [];

/** Shows the table of a file. When the file changes, its new table takes the place of the old one in the same viewer. */
export class TableView {
  #viewer: ViewerElement | undefined;
  #grid: DataGrid | undefined;
  #open: OpenTable | undefined;
  #orders: TableOrders | undefined;
  /** The order that the viewer has told or was told last. */
  #order = '';
  #wanted: TableSource | undefined;
  #last: Promise<unknown> = Promise.resolve();

  static open(): TableView {
    return unused.pop() ?? new TableView();
  }

  /** Settles once the table is shown, or another one is wanted. */
  show(holder: HTMLElement, source: TableSource, title: string, isDark: boolean, orders?: TableOrders): Promise<void> {
    this.#wanted = source;
    const showing = this.#last.then(async () => {
      if (this.#wanted !== source) return;
      const table = await openTable(source);
      // The person may just have changed the order.
      await this.#viewer?.flush();
      this.#orders = orders;
      await this.#replace(table, () => this.#show(holder, table, { title, theme: isDark ? 'Pro Dark' : 'Pro Light' }));
    });
    this.#last = showing.catch(() => {});
    return showing;
  }

  close(): void {
    this.#wanted = undefined;
    void this.#last
      .then(async () => {
        const viewer = this.#viewer;
        this.#orders = undefined;
        viewer?.remove();
        await this.#replace(undefined, async () =>
          viewer?.restore({ table: NOTHING, columns_config: null, plugin_config: null }),
        );
        unused.push(this);
      })
      .catch(() => {});
  }

  async #replace(table: OpenTable | undefined, show: () => Promise<void>): Promise<void> {
    const before = this.#open;
    this.#open = table;
    try {
      // Those that the person has put beside the first one would still ask for the former table.
      for (const panel of this.#viewer?.getPanelNames().slice(1) ?? []) await this.#viewer?.removePanel(panel);
      await show();
    } finally {
      // It goes once nothing looks at it any more, which may be long after.
      void before?.table.delete({ lazy: true }).catch(() => {});
    }
  }

  async #show(holder: HTMLElement, { name, cells }: OpenTable, look: object): Promise<void> {
    const viewer = (this.#viewer ??= await createViewer((event) => this.#tellOrder(event)));
    if (viewer.parentElement !== holder) {
      // It still has its former table.
      viewer.classList.add('invisible');
      holder.replaceChildren(viewer);
    }
    const arrange = (order: TableOrder) => {
      this.#order = JSON.stringify(order);
      return viewer.restore(
        {
          ...look,
          table: name,
          plugin: 'Datagrid',
          ...order.config,
          columns: [ROW_NUMBERS, ...cells.columns, ...order.columns],
        },
        { suppress_errors: true },
      );
    };
    // The file may have lost a column by which it was sorted.
    await arrange(this.#orders?.recall() ?? UNARRANGED).catch(() => arrange(UNARRANGED));
    if (!this.#grid) {
      this.#grid = viewer.querySelector<DataGrid>('perspective-viewer-datagrid')!;
      this.#grid.shadowRoot?.adoptedStyleSheets.push(cellStyle);
      viewer.shadowRoot?.adoptedStyleSheets.push(viewerStyle);
      showValues(this.#grid, () => this.#open?.cells);
      copySelection(this.#grid, () => this.#open?.cells, await nameGroups(this.#grid, () => this.#open?.cells));
    }
    if (!viewer.classList.contains('invisible')) return;
    this.#grid.regular_table.resetAutoSize();
    await this.#grid.regular_table.draw();
    viewer.classList.remove('invisible');
  }

  #tellOrder({ detail }: ConfigUpdate): void {
    if (!this.#orders || !this.#open) return;
    const { columns, expressions, sort, filter, group_by, split_by, aggregates, settings } = detail.getConfig();
    // Where a file has lost a column, the viewer first arranges it by itself.
    if (!(ROW_NUMBERS in expressions)) return;
    const fileColumns = [ROW_NUMBERS, ...this.#open.cells.columns];
    const order = {
      columns: columns.filter((column) => !fileColumns.includes(column)),
      config: { expressions, sort, filter, group_by, split_by, aggregates, settings },
    };
    const told = JSON.stringify(order);
    if (told !== this.#order) this.#orders.keep(order);
    this.#order = told;
  }
}
