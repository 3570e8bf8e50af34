// What a page and the main process say to each other over the socket of the bridge.

export type PageMessage =
  | ['request', id: number, channel: string, payload: unknown]
  | ['send', channel: string, payload: unknown]
  /** The person dropped or picked files: where do they lie? */
  | ['file-paths', id: number];

export type ShellMessage =
  | ['answer', id: number, value: unknown]
  | ['failure', id: number, message: string]
  | ['message', channel: string, payload: unknown];

export const BRIDGE_PATH = '/-shell/bridge';
export const PORT_PATH = '/-shell/port';
