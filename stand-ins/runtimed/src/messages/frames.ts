// What travels between the daemon and everyone who has a notebook open: its page, the agent, the program. Each holds a
// copy of the document (a `YNotebook`), and the copies merge.
//
// Both sides begin with a `vector`, and answer the other's with an `update` of what it lacks. From then on each sends
// its changes. A page that was alone for a while brings its words back the same way.

/** The calls that the daemon answers. A call sees every change that was sent before it. */
export interface NotebookCalls {
  /** Queues code cells, in this order. It is answered when they are queued, not when they have run. */
  execute: { cellIds: string[] };
  /** Stops the cell that runs, and forgets those that wait. */
  interrupt: object;
  /** Starts Python anew, without its variables. */
  restart: object;
  complete: { code: string; cursor: number };
  /** Without a path into the notebook's own file. */
  save: { path?: string; overwrite?: boolean };
  /** Gives up the unsaved changes: the notebook is what its file holds. */
  discard: object;
  /** Installs the packages that wait, if they still are those that the fingerprint stands for. */
  approvePackages: { fingerprint: string };
  listPackages: object;
}

export interface NotebookAnswers {
  execute: null;
  interrupt: null;
  restart: null;
  /** Positions in the code, in characters of JavaScript. */
  complete: { matches: string[]; from: number; to: number };
  /** `changed-on-disk`: nothing was written, because somebody else wrote the file. */
  save: { outcome: 'saved'; path: string } | { outcome: 'changed-on-disk' | 'no-path' };
  discard: null;
  approvePackages: null;
  listPackages: { name: string; version: string }[];
}

export type NotebookCall = {
  [Method in keyof NotebookCalls]: { type: 'call'; id: number; method: Method; params: NotebookCalls[Method] };
}[keyof NotebookCalls];

export interface Python {
  /** The folder around its `.conda` or `.venv`, else the program's name. */
  name: string;
  version: string;
  path: string;
}

/** Packages that the notebook names and Python lacks. */
export interface PackageRequest {
  packages: string[];
  fingerprint: string;
  isInstalling: boolean;
  /** Why the last attempt failed. */
  error?: string;
}

export interface CellTime {
  /** In milliseconds since 1970. */
  startedAt: number;
  /** How long the cell ran; absent while it does. */
  ms?: number;
}

export interface NotebookState {
  lifecycle: 'NotStarted' | 'AwaitingTrust' | 'Installing' | 'Starting' | 'Running' | 'Ended' | 'Failed';
  /** Why Python could not be started. */
  error: string | null;
  python: Python | null;
  /** What waits for an approval, or is being installed. */
  packages: PackageRequest | null;
  /** The ids of the cells that run or wait; the first one runs. */
  queue: string[];
  times: Record<string, CellTime>;
  /** The absolute path of the notebook's file. */
  path: string | null;
  /** It holds changes that its file has not. Without a file: it holds anything at all. */
  isDirty: boolean;
}

export type DaemonMessage =
  /** First the whole state, then what has changed of it. `times` is added to what is known. */
  | { type: 'state'; state: Partial<NotebookState> }
  | { type: 'answer'; id: number; result: NotebookAnswers[keyof NotebookAnswers] }
  | { type: 'answer'; id: number; error: string };

export type Frame =
  | { kind: 'vector'; data: Uint8Array }
  | { kind: 'update'; data: Uint8Array }
  | { kind: 'message'; message: NotebookCall | DaemonMessage };

/** The first byte of a frame is the place of its kind in this list. */
const KINDS = ['vector', 'update', 'message'] as const;

export function encodeFrame(frame: Frame): Uint8Array {
  const data = frame.kind === 'message' ? new TextEncoder().encode(JSON.stringify(frame.message)) : frame.data;
  const bytes = new Uint8Array(data.length + 1);
  bytes[0] = KINDS.indexOf(frame.kind);
  bytes.set(data, 1);
  return bytes;
}

/** Throws for bytes that are no frame. A message is only known to be JSON. */
export function decodeFrame(bytes: Uint8Array): Frame {
  const kind = KINDS[bytes[0] ?? -1];
  if (!kind) throw new Error(`A notebook frame of the unknown kind ${bytes[0]}.`);
  const data = bytes.subarray(1);
  return kind === 'message' ? { kind, message: JSON.parse(new TextDecoder().decode(data)) } : { kind, data };
}
