// The grid with its compiled engine: some 9 MB, which load when the first table is shown.

import serverWorkerUrl from '@perspective-dev/client/dist/cdn/perspective-server.worker.js?url';
import serverWasmUrl from '@perspective-dev/server/dist/wasm/perspective-server.wasm?url';
import viewerWasmUrl from '@perspective-dev/viewer/dist/wasm/perspective-viewer.wasm?url';
import papaparse from 'papaparse';
import initParquet, { readParquet } from 'parquet-wasm';
import parquetWasmUrl from 'parquet-wasm/esm/parquet_wasm_bg.wasm?url';
import { FILE_READ_LIMIT_BYTES } from '../../contracts';
import { engine, startViewer, type ViewerElement, viewerModule } from './perspective';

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

async function readBytes(source: TableSource): Promise<string | ArrayBuffer> {
  if (source.kind === 'bytes') {
    parquet ??= initParquet({ module_or_path: parquetWasmUrl });
    await parquet;
    return Uint8Array.from(readParquet(source.bytes).intoIPCStream()).buffer;
  }
  // The engine reads only commas.
  if (source.delimiter === ',') return source.text;
  return papaparse.unparse(papaparse.parse<string[]>(source.text, { delimiter: source.delimiter }).data);
}

function refuseMoreThan(limit: number, kind: 'input' | 'decoded', size: number): void {
  if (size > limit) throw new Error(`Table file exceeds ${kind} bytes limit (${size} > ${limit})`);
}

let names = 0;

/** Shows the table in an element, and answers what takes it away. */
export async function showTable(
  holder: HTMLElement,
  source: TableSource,
  title: string,
  isDark: boolean,
): Promise<() => void> {
  const size = source.kind === 'csv' ? source.text.length : source.bytes.byteLength;
  if (size === 0) throw new Error('Table file is empty');
  refuseMoreThan(FILE_READ_LIMIT_BYTES, 'input', size);
  const data = await readBytes(source);
  refuseMoreThan(MAX_DECODED_BYTES, 'decoded', typeof data === 'string' ? data.length : data.byteLength);
  const client = await starting;
  const name = `table-${++names}`;
  const table = await client.table(data, { name });
  const [rows, columns] = [await table.size(), (await table.columns()).length];
  if (rows > MAX_ROWS || columns > MAX_COLUMNS) {
    await table.delete();
    throw new Error(`This table is too large to show: ${rows} rows and ${columns} columns.`);
  }
  const viewer = document.createElement('perspective-viewer') as ViewerElement;
  viewer.className = 'absolute inset-0';
  holder.replaceChildren(viewer);
  await viewer.load(client);
  await viewer.restore({
    table: name,
    title,
    plugin: 'Datagrid',
    settings: false,
    theme: isDark ? 'Pro Dark' : 'Pro Light',
  });
  return () => {
    viewer.remove();
    void viewer
      .delete()
      .then(() => table.delete())
      .catch(() => {});
  };
}
