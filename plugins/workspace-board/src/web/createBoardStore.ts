import { type DomainObjectHandle, Listeners, messageOf, type PluginSdk } from '@vorn/kernel';
import { showToast } from '@vorn/plugin-shell/contracts';
import {
  addBoardColumn,
  type Board,
  boardObject,
  clearBoard,
  defaultBoard,
  deleteBoardColumn,
  findBoardPlacement,
  MAX_BOARD_COLUMNS,
  moveBoardColumn,
  placeSessionOnBoard,
  removeSessionFromBoard,
  renameBoardColumn,
} from '../contracts';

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
  renameColumn(columnId: string, label: string): void;
  moveColumn(columnId: string, index: number): void;
  deleteColumn(columnId: string): void;
}

type BoardHandle = DomainObjectHandle<typeof boardObject>;

/** Follows the board for as long as the part of the plugin lives that the SDK belongs to. */
export function createBoardStore(sdk: Pick<PluginSdk, 'domainObjects' | 'logger' | 'onDispose'>): BoardStore {
  const listeners = new Listeners((error) => sdk.logger.error('A listener of the board failed', error));
  let main: BoardHandle | undefined;
  /** With the changes that the main process has not shown yet. */
  let optimistic: Board | undefined;
  let callsInFlight = 0;
  /** The highest revision that a call has answered. */
  let acknowledged = 0;
  let hasFailed = false;

  /** The window's own board goes once no call is on its way and the main process shows its changes, or refused one. */
  function settle(): void {
    if (callsInFlight > 0 || !optimistic) return;
    if (!hasFailed && (main?.getState().revision ?? 0) < acknowledged) return;
    hasFailed = false;
    optimistic = undefined;
  }

  function snapshot(): Board {
    return optimistic ?? main?.getState().board ?? defaultBoard;
  }

  function tell(error: unknown): void {
    const description = messageOf(error, 'Please try again.');
    showToast(sdk, { level: 'error', title: 'Could not update the board', description });
  }

  /** Shows a change at once, and sends it. */
  async function change(
    compute: (board: Board) => Board,
    send: (methods: BoardHandle['methods']) => Promise<number>,
  ): Promise<void> {
    const before = snapshot();
    const board = main ? compute(before) : before;
    if (!main || board === before) return;
    optimistic = board;
    callsInFlight++;
    listeners.notify();
    try {
      acknowledged = Math.max(acknowledged, await send(main.methods));
    } catch (error) {
      hasFailed = true;
      tell(error);
    }
    callsInFlight--;
    settle();
    listeners.notify();
  }

  sdk.domainObjects.track(boardObject, {
    added(handle) {
      main = handle;
      // Revisions begin anew with each provision.
      acknowledged = 0;
      handle.subscribe(() => {
        settle();
        listeners.notify();
      });
      listeners.notify();
    },
    removed() {
      main = undefined;
      optimistic = undefined;
      listeners.notify();
    },
  });

  return {
    snapshot,
    subscribe: (listener) => listeners.add(listener),
    available: () => main !== undefined,
    place: (sessionId, columnId, index = END_OF_COLUMN) =>
      void change(
        (board) => placeSessionOnBoard(board, sessionId, columnId, index),
        ({ place }) => place({ sessionId, columnId, index }),
      ),
    remove(sessionId) {
      if (!findBoardPlacement(snapshot(), sessionId)) return;
      void change(
        (board) => removeSessionFromBoard(board, sessionId),
        ({ remove }) => remove({ sessionId }),
      );
    },
    clear: () => void change(clearBoard, ({ clear }) => clear()),
    addColumn(label) {
      if (!main || snapshot().columns.length >= MAX_BOARD_COLUMNS) return null;
      const columnId = crypto.randomUUID();
      const column = { columnId, label: label.trim() };
      void change(
        (board) => addBoardColumn(board, columnId, column.label),
        ({ addColumn }) => addColumn(column),
      );
      return columnId;
    },
    renameColumn(columnId, label) {
      const column = { columnId, label: label.trim() };
      void change(
        (board) => renameBoardColumn(board, columnId, column.label),
        ({ renameColumn }) => renameColumn(column),
      );
    },
    moveColumn: (columnId, index) =>
      void change(
        (board) => moveBoardColumn(board, columnId, index),
        ({ moveColumn }) => moveColumn({ columnId, index }),
      ),
    deleteColumn: (columnId) =>
      void change(
        (board) => deleteBoardColumn(board, columnId),
        ({ deleteColumn }) => deleteColumn({ columnId }),
      ),
  };
}
