/*
 * Stands in for the web part's board store in tests: the board is held in a plain value, and the
 * real pure changes are applied to it at once. There is no saving and no main part, so a refused
 * change just leaves the board as it was.
 */
import {
  addBoardColumn,
  type Board,
  clearBoard,
  deleteBoardColumn,
  moveBoardColumn,
  placeSessionOnBoard,
  removeSessionFromBoard,
  renameBoardColumn,
} from '../contracts';
import type { BoardStore } from '../web/createBoardStore';
import { createValue } from '@vorn/kernel';

/** A board that lives in this test alone. */
export function createTestStore(initial: Board, newColumn: string | null = 'new'): BoardStore {
  const board = createValue(initial);
  const change = (compute: (board: Board) => Board) => board.set(compute(board.get()));
  return {
    snapshot: board.get,
    subscribe: board.subscribe,
    available: () => true,
    place: (id, columnId, index = 0) => change((now) => placeSessionOnBoard(now, id, columnId, index)),
    remove: (id) => change((now) => removeSessionFromBoard(now, id)),
    clear: () => change(clearBoard),
    // Answers `newColumn`, the id a test chose in advance; null plays an add that fails and leaves
    // the board alone.
    addColumn(label) {
      if (newColumn !== null) change((now) => addBoardColumn(now, newColumn, label));
      return newColumn;
    },
    renameColumn: (id, label) => change((now) => renameBoardColumn(now, id, label)),
    moveColumn: (id, index) => change((now) => moveBoardColumn(now, id, index)),
    deleteColumn: (id) => change((now) => deleteBoardColumn(now, id)),
  };
}

/**
 * `column('a', 's')` gives the id `a`, the label `A` and the session `s`.
 */
export const column = (id: string, ...sessionIds: string[]) => ({ id, label: id.toUpperCase(), sessionIds });
