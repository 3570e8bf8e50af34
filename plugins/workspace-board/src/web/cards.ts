import { END_OF_COLUMN } from './BoardStore';

/** The type under which a dragged column carries its id. */
export const COLUMN_DRAG_TYPE = 'application/x-vorn-board-column';

/** The id of a column's heading, which names the column for assistive technology. */
export function boardColumnHeadingId(columnId: string): string {
  return `workspace-board-column-heading-${columnId}`;
}

const MINUTE = 60_000;

/** How long ago something was, in a word; after a week its date. */
export function formatCardAge(time: number, now: number): string {
  const minutes = Math.floor(Math.max(0, now - time) / MINUTE);
  if (minutes < 1) return 'now';
  if (minutes < 60) return `${minutes}m`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return `${hours}h`;
  const days = Math.floor(hours / 24);
  return days < 7 ? `${days}d` : new Date(time).toLocaleDateString(undefined, { month: 'short', day: 'numeric' });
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
