// The first message of each connection says what it is for, and the daemon's first one answers it.
import type { Failure } from '../protocol';

export interface DaemonInfo {
  version: string;
  socketPath: string;
  isDevMode: boolean;
  blobPort?: number;
  /** The program that started it was killed. */
  isLeft?: boolean;
}

export interface RelayInfo {
  notebookId: string;
  notebookPath?: string;
  cellCount?: number;
  needsTrustApproval?: boolean;
  ephemeral?: boolean;
  runtime?: string;
  actorLabel?: string;
  connectionScope?: string;
  keyedDocKinds: string[];
  commentsDocId?: string;
  commentsNotebookRef?: unknown;
  /** What is written while no daemon runs waits here for the next one: the `unsent` of a copy. */
  unsentFile: string;
  daemonVersion?: string;
  socketPath: string;
  isDevMode: boolean;
  blobPort?: number;
}

/** What a notebook without any page is up to. */
export interface OpenNotebookInfo {
  notebookId: string;
  path: string | null;
  unsaved: boolean;
  /** Why what is unsaved will end with the daemon. */
  keepProblem: string | null;
  /** Whether cells run or wait. */
  busy: boolean;
}

export interface NotebookTarget {
  path?: string;
  notebookId?: string;
  workingDir?: string;
  /** Without it, an id that the daemon does not know is refused. */
  mayCreate?: boolean;
}

export type Greeting =
  /** With the digest of the only release that the asker would use, if it has one. */
  | { type: 'info'; release?: string }
  | { type: 'list' }
  /** Ends a daemon that is left, with all that runs in it. */
  | { type: 'end' }
  | ({ type: 'open'; peerLabel: string; description?: string } & NotebookTarget)
  | { type: 'telemetry'; hostId: string; source: string; allowed: boolean };

export interface Answers {
  info: DaemonInfo;
  list: OpenNotebookInfo[];
  end: null;
  open: RelayInfo;
  telemetry: null;
}

export type Answer = { type: 'answer'; result?: unknown; error?: Failure };
