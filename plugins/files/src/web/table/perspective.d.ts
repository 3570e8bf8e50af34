export interface Table {
  size(): Promise<number>;
  columns(): Promise<string[]>;
  delete(): Promise<void>;
}
export interface Client {
  table(data: string | ArrayBuffer, options: { name: string }): Promise<Table>;
}
export interface ViewerElement extends HTMLElement {
  load(client: Client): Promise<void>;
  restore(config: object): Promise<void>;
  delete(): Promise<void>;
}
export const engine: {
  init_server(wasm: Promise<Response>): void;
  worker(worker: Promise<Worker>): Promise<Client>;
};
export function startViewer(wasm: Promise<Response>, module: unknown): Promise<void>;
export interface View {
  to_columns_string(range?: object): Promise<string>;
}
export const viewerModule: { View: { prototype: View } };
interface RegularTable extends HTMLElement {
  addStyleListener(style: () => void): void;
  getMeta(cell: Element): { y?: number; y0?: number; column_header?: string[]; user?: unknown } | undefined;
  /** Columns are as wide as their cells again. */
  resetAutoSize(): void;
  draw(): Promise<void>;
}
export interface DataGrid extends HTMLElement {
  regular_table: RegularTable;
  model: {
    /** Of the rows in view. */
    _ids: number[][];
    _config: { group_by: string[]; split_by: string[] };
    _schema: Record<string, string>;
  };
}
