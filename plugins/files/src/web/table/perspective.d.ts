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
export const viewerModule: unknown;
