import { type Board, clearBoard, placeSessionOnBoard, removeSessionFromBoard } from '../contracts';
import type { BoardStore } from '../web/BoardStore';

/** A board that lives in this test alone. */
export function createTestStore(board: Board, newColumn: string | null = 'new'): BoardStore {
  return {
    snapshot: () => board,
    subscribe: () => () => {},
    available: () => true,
    place: (id, columnId, index = 0) => void (board = placeSessionOnBoard(board, id, columnId, index)),
    remove: (id) => void (board = removeSessionFromBoard(board, id)),
    clear: () => void (board = clearBoard(board)),
    addColumn: () => newColumn,
  };
}

export const column = (id: string, ...sessionIds: string[]) => ({ id, label: id.toUpperCase(), sessionIds });
