// The messages of one open notebook, between a copy of it (page, agent) and the daemon.

/** How far the notebook's Python is. */
export type Lifecycle =
  /** No cell ran yet. */
  | 'NotStarted'
  /** This machine has no Python for notebooks yet, and it is being installed. */
  | 'SettingUp'
  /** Packages are missing, and a person has to agree before they are installed. Cells wait. */
  | 'AwaitingTrust'
  /** Packages. */
  | 'Installing'
  | 'Starting'
  | 'Running'
  /** It ended by itself, or with the daemon. Its variables are gone; the next cell starts a new one. */
  | 'Ended'
  /** It could not start; `problem` says why. */
  | 'Failed';

export interface CellRun {
  status: 'waiting' | 'running' | 'done';
  /** When it began, in milliseconds since 1970. */
  startedAt?: number;
  /** Of a cell that is done, in milliseconds. */
  duration?: number;
}

export interface PythonInfo {
  /** The name of the folder around its `.conda`, `.venv` or `venv`; "Python" for one of the system. */
  name: string;
  version: string;
  executable: string;
}

export interface RuntimeState {
  lifecycle: Lifecycle;
  /** A sentence for the person: what went wrong, and what helps. */
  problem: string | null;
  python: PythonInfo | null;
  /** The notebook's file, absolute. */
  path: string | null;
  /** Whether the notebook holds what its file does not. One without a file always does. */
  unsaved: boolean;
  /** Whether someone else changed the file, and the notebook has unsaved changes. Saving then needs `overwrite`. */
  changedOnDisk: boolean;
  /** Set while the notebook's file is not where it was. Saving then needs `overwrite`, and makes it anew. */
  missingFile: { renamedTo: string | null } | null;
  /** Why the daemon cannot keep what is unsaved. It then lasts as long as the daemon. */
  keepProblem: string | null;
  /** The packages that are named but not installed, as they were written. */
  missingPackages: string[];
  /** The cells that wait, run or ran since Python started. */
  runs: Record<string, CellRun>;
}

export interface DependencyStatus {
  trust: { needsApproval: boolean; status: 'trusted' | 'untrusted' };
  /** Of the packages that wait. Approving takes it, and refuses another. */
  fingerprint: string;
  /** Of the packages below those that Python lacks. */
  missing: string[];
  uv?: { dependencies: string[] };
  conda?: { dependencies: string[] };
  pixi?: { dependencies: string[]; pypiDependencies: string[] };
}

/** What can be asked of the daemon about an open notebook: each method's parameters and answer. */
export interface NotebookMethods {
  /**
   * Runs cells after those that wait already, and answers when they are done. With `code`, a cell that holds other code
   * by now is refused: what somebody agreed to is what runs.
   */
  execute: [{ cells: { id: string; code?: string }[] }, { status: 'ok' | 'error' | 'aborted' }];
  /** Stops the running cell, and takes back those that wait. */
  interrupt: [null, null];
  /** The same for these cells only: somebody else may have others run. */
  stopCells: [{ cells: string[] }, null];
  /** Ends Python and starts it anew. */
  restart: [null, null];
  /** What can be written at the cursor, which is a position in the code like those of JavaScript. */
  complete: [{ code: string; cursor: number }, { matches: string[]; start: number; end: number }];
  /**
   * Writes the file, or another one from now on. Fails with the code `NO_FILE` without any. Without `overwrite` it fails
   * where another file is, with `CHANGED_ON_DISK` when someone else changed the notebook's own, and with `FILE_MISSING` when
   * they renamed or deleted it.
   */
  save: [{ path?: string; overwrite?: boolean }, { path: string }];
  /** Somebody renamed the notebook's file, which is at this path now. */
  move: [{ path: string }, null];
  /** Gives the notebook what its file holds, in place of unsaved changes. */
  reload: [null, null];
  /** Drops unsaved changes, whatever its file holds. A notebook without a file is empty afterwards, and its Python ends. */
  discard: [null, null];
  /** Ends Python, and drops unsaved changes. */
  end: [null, null];
  /** The packages that its Python has. */
  packages: [null, { name: string; version: string }[]];
  dependencies: [null, DependencyStatus];
  /** The script that draws the plots of plotly. It comes with the package; null without that. */
  plotScript: [null, string | null];
  /** Installs what the fingerprint stands for, then starts Python and runs the cells that wait. */
  approve: [{ fingerprint: string }, null];
  /** Looks again for missing packages, and installs them when they were approved. */
  syncEnvironment: [null, null];
}

export type NotebookMethod = keyof NotebookMethods;

/** A failure that the other side tells apart by its code. */
export interface Failure {
  code?: string;
  message: string;
}

export type CopyMessage =
  /** The body is the state vector of the copy: the daemon sends what it lacks, and asks the same. */
  | { type: 'sync'; lineage?: string }
  /** The body is a change of the document. */
  | { type: 'update' }
  | { type: 'request'; id: number; method: NotebookMethod; params: unknown };

export type DaemonMessage =
  /** The body is the daemon's state vector. A copy of another lineage cannot be merged. */
  | { type: 'sync'; lineage: string }
  | { type: 'update' }
  | { type: 'state'; changes: Partial<RuntimeState> }
  | { type: 'run'; cell: string; run: CellRun | null }
  | { type: 'response'; id: number; result?: unknown; error?: Failure };
