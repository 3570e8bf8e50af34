import type { Board } from '../contracts';

/** What `place` takes for the end of a column. */
export const END_OF_COLUMN = Number.MAX_SAFE_INTEGER;

/** This window's copy of the board: changes show at once and are then sent to the main process. */
export interface BoardStore {
  /** The same record until the board changes. */
  snapshot(): Board;
  subscribe(listener: () => void): () => void;
  /** The window reaches the board of the main process. */
  available(): boolean;
  place(sessionId: string, columnId: string, index?: number): void;
  remove(sessionId: string): void;
  clear(): void;
  /** Answers the new column's id; null when there can be no further one. */
  addColumn(label: string): string | null;
}

/** Sends one of the board's telemetry events. */
export type TrackBoardEvent = (event: string, data?: Record<string, unknown>) => void;
