// Changes of a board. Each answers the very same board when it changes nothing, so that callers can skip saving.

import { MAX_BOARD_COLUMNS, type Board, type BoardColumn } from './board';

export interface BoardPlacement {
  columnId: string;
  index: number;
}

const without = (ids: readonly string[], id: string) => ids.filter((other) => other !== id);

/** Cuts an index to a whole number among the places of a list. */
const placeIn = (length: number, index: number) => Math.min(Math.max(Math.trunc(index), 0), length);

function changeColumn(board: Board, columnId: string, change: (column: BoardColumn) => BoardColumn): Board {
  return { ...board, columns: board.columns.map((column) => (column.id === columnId ? change(column) : column)) };
}

export function findBoardPlacement({ columns }: Board, sessionId: string): BoardPlacement | null {
  const column = columns.find(({ sessionIds }) => sessionIds.includes(sessionId));
  return column ? { columnId: column.id, index: column.sessionIds.indexOf(sessionId) } : null;
}

/** The index counts among the column's other sessions; one beyond the end appends. */
export function placeSessionOnBoard(board: Board, sessionId: string, columnId: string, index: number): Board {
  const target = board.columns.find(({ id }) => id === columnId);
  if (!target) return board;
  const others = without(target.sessionIds, sessionId);
  const place = placeIn(others.length, index);
  const present = findBoardPlacement(board, sessionId);
  if (present?.columnId === columnId && present.index === place) return board;
  return changeColumn(removeSessionFromBoard(board, sessionId), columnId, (column) => ({
    ...column,
    sessionIds: others.toSpliced(place, 0, sessionId),
  }));
}

export function removeSessionFromBoard(board: Board, sessionId: string): Board {
  const placement = findBoardPlacement(board, sessionId);
  if (!placement) return board;
  return changeColumn(board, placement.columnId, (column) => ({
    ...column,
    sessionIds: without(column.sessionIds, sessionId),
  }));
}

export function addBoardColumn(board: Board, columnId: string, label: string): Board {
  const { columns } = board;
  if (columns.length >= MAX_BOARD_COLUMNS || columns.some(({ id }) => id === columnId)) return board;
  return { ...board, columns: [...columns, { id: columnId, label, sessionIds: [] }] };
}

export function renameBoardColumn(board: Board, columnId: string, label: string): Board {
  const column = board.columns.find(({ id }) => id === columnId);
  return !column || column.label === label ? board : changeColumn(board, columnId, () => ({ ...column, label }));
}

/** The column that takes over the sessions of a deleted one: the next, or the one before the last. */
export function boardColumnDestination({ columns }: Board, columnId: string): BoardColumn | null {
  const index = columns.findIndex(({ id }) => id === columnId);
  return index < 0 ? null : (columns[index + 1] ?? columns[index - 1] ?? null);
}

/** The only column is never deleted. */
export function deleteBoardColumn(board: Board, columnId: string): Board {
  const column = board.columns.find(({ id }) => id === columnId);
  const neighbour = boardColumnDestination(board, columnId);
  if (!column || !neighbour) return board;
  const left = { ...board, columns: board.columns.filter((other) => other !== column) };
  return changeColumn(left, neighbour.id, () => ({
    ...neighbour,
    sessionIds: [...neighbour.sessionIds, ...column.sessionIds],
  }));
}

/** The index counts among the other columns. */
export function moveBoardColumn(board: Board, columnId: string, index: number): Board {
  const { columns } = board;
  const present = columns.findIndex(({ id }) => id === columnId);
  const column = columns[present];
  if (!column) return board;
  const place = placeIn(columns.length - 1, index);
  return place === present ? board : { ...board, columns: columns.toSpliced(present, 1).toSpliced(place, 0, column) };
}

export function clearBoard(board: Board): Board {
  if (board.columns.every(({ sessionIds }) => sessionIds.length === 0)) return board;
  return { ...board, columns: board.columns.map((column) => ({ ...column, sessionIds: [] })) };
}

/** Puts other ids in the place of sessions; one that stands on the board already is not placed again. */
export function remapBoardSessions(board: Board, replacements: ReadonlyMap<string, string>): Board {
  const placed = new Set(board.columns.flatMap(({ sessionIds }) => sessionIds));
  let isChanged = false;
  const columns = board.columns.map((column) => {
    const sessionIds = column.sessionIds.flatMap((id) => {
      const replacement = replacements.get(id) ?? id;
      if (replacement === id) return [id];
      isChanged = true;
      if (placed.has(replacement)) return [];
      placed.add(replacement);
      return [replacement];
    });
    const isSame =
      sessionIds.length === column.sessionIds.length && sessionIds.every((id, at) => id === column.sessionIds[at]);
    return isSame ? column : { ...column, sessionIds };
  });
  return isChanged ? { ...board, columns } : board;
}

/** All sessions on the board, also those that no view shows. */
export const boardCardCount = ({ columns }: Board): number =>
  columns.reduce((sum, { sessionIds }) => sum + sessionIds.length, 0);
