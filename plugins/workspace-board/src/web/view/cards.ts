import { UNSCOPED_FOCUS, type WorkSession } from '@vorn/plugin-work-sessions/contracts';
import { type Board, boardColumnDestination } from '../../contracts';
import { END_OF_COLUMN } from '../createBoardStore';

/** The type under which a dragged column carries its id. */
export const COLUMN_DRAG_TYPE = 'application/x-vorn-board-column';

/** The id of a column's heading, which names the column for assistive technology. */
export function boardColumnHeadingId(columnId: string): string {
  return `workspace-board-column-heading-${columnId}`;
}

export function formatSessionCount(count: number): string {
  return count === 1 ? '1 session' : `${count} sessions`;
}

/**
 * Where a dropped card goes among all cards of a column, of which only those of the focused workspace are shown.
 * `position` counts among the visible cards.
 */
export function boardDropIndex(
  { sessionIds, visibleIds }: { sessionIds: readonly string[]; visibleIds: readonly string[] },
  position: number,
  draggedId: string,
): number {
  if (position === 0) return 0;
  const before = visibleIds.filter((id) => id !== draggedId)[position - 1];
  const index = before === undefined ? -1 : sessionIds.filter((id) => id !== draggedId).indexOf(before);
  return index < 0 ? END_OF_COLUMN : index + 1;
}

interface ViewColumnSources {
  board: Board;
  workSessions: readonly WorkSession[];
  /** As in the props of a view of the sessions. */
  focus: string | null;
}

/** A column as it is shown: only with sessions that there are, of the workspace in focus. */
export interface BoardViewColumn {
  id: string;
  label: string;
  /** Of all its sessions, shown or not. */
  sessionIds: readonly string[];
  cards: readonly WorkSession[];
  /** The label of the column that gets its sessions when it is deleted; null for the only column. */
  deleteDestination: string | null;
}

export function boardViewColumns({ board, workSessions, focus }: ViewColumnSources): BoardViewColumn[] {
  const sessions = new Map(workSessions.map((session) => [session.id, session]));
  const isInFocus = ({ workspaceId }: WorkSession) =>
    focus === null || (focus === UNSCOPED_FOCUS ? workspaceId === null : workspaceId === focus);
  return board.columns.map(({ id, label, sessionIds }) => ({
    id,
    label,
    sessionIds,
    cards: sessionIds.flatMap((sessionId) => {
      const session = sessions.get(sessionId);
      return session && isInFocus(session) ? [session] : [];
    }),
    deleteDestination: boardColumnDestination(board, id)?.label ?? null,
  }));
}

/** How many of the elements end before the pointer, by their middle. */
export function insertionIndex(elements: Iterable<Element>, pointer: number, axis: 'x' | 'y'): number {
  let index = 0;
  for (const element of elements) {
    const { left, top, width, height } = element.getBoundingClientRect();
    if ((axis === 'x' ? left + width / 2 : top + height / 2) < pointer) index++;
  }
  return index;
}
