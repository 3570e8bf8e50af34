export interface Table {
  size(): Promise<number>;
  columns(): Promise<string[]>;
  view(config?: object): Promise<View>;
  delete(options: { lazy: boolean }): Promise<void>;
}
export interface Client {
  table(data: string | ArrayBuffer, options: { name: string }): Promise<Table>;
}
export interface ViewerElement extends HTMLElement {
  load(client: Client): Promise<void>;
  /** Whether it stops while nobody sees it. */
  setAutoPause(pauses: boolean): Promise<void>;
  restore(config: object, ...where: unknown[]): Promise<void>;
  /** Settles once nothing is under way, and all events have told of it. */
  flush(): Promise<void>;
  save(): Promise<object>;
  getTable(): Promise<Table>;
  toggleColumnSettings(column: string, ...where: unknown[]): Promise<void>;
  /** Each shows a table of its own, the first one is there from the start. */
  getPanelNames(): string[];
  addPanel(config: object): Promise<string>;
  removePanel(name: string): Promise<void>;
  /** Opens or closes the column in which people filter and group. */
  toggleConfig(): Promise<void>;
  delete(): Promise<void>;
}
export type ConfigUpdate = CustomEvent<{
  getConfig(): { columns: string[]; expressions: object } & Record<
    'sort' | 'filter' | 'group_by' | 'split_by' | 'aggregates' | 'settings',
    unknown
  >;
}>;
export const engine: {
  init_server(wasm: Promise<Response>): void;
  worker(worker: Promise<Worker>): Promise<Client>;
};
export function startViewer(wasm: Promise<Response>, module: unknown): Promise<void>;
interface ViewConfig {
  columns: (string | null)[];
  group_by: string[];
  split_by: string[];
}
export interface View {
  to_columns_string(range?: object): Promise<string>;
  to_csv(range?: object): Promise<string>;
  get_config(): Promise<ViewConfig>;
  delete(): Promise<void>;
}
export const viewerModule: { View: { prototype: View }; Table: { prototype: object } };
export interface CellPlace {
  type?: 'corner' | 'column_header' | 'row_header' | 'body';
  x?: number;
  y?: number;
  /** The first row in view. */
  y0?: number;
  /** The groups of columns first. */
  column_header?: string[];
  column_header_y?: number;
  row_header?: unknown[];
  row_header_x?: number;
  /** The value of a cell. */
  user?: string | number | null;
}
interface RegularTable extends HTMLElement {
  addStyleListener(style: () => void): void;
  getMeta(cell: Element): CellPlace | undefined;
  /** Columns are as wide as their cells again. */
  resetAutoSize(): void;
  draw(): Promise<void>;
}
export interface DataGrid extends HTMLElement {
  regular_table: RegularTable;
  model: {
    _view: View;
    /** Of the rows in view. A group has the values that its rows have in common. */
    _ids: number[][];
    _num_rows: number;
    /** Of all columns that were shown so far. */
    _column_paths: string[];
    _config: ViewConfig;
    _schema: Record<string, string>;
    /** Also of those that are not shown, and not of what they are summed up to. */
    _table_schema: Record<string, string>;
  };
  activate(view: View): Promise<void>;
  restore(look: object, columns?: object): void;
}
export const GridElement: { prototype: DataGrid };
