/*
 * Turns the board into contributions for the session list: menu items that place or remove a
 * session, and a grouping by column. Both read the store's current snapshot when they are asked,
 * and changes go back through the store.
 */
import type {
  WorkSessionCategory,
  WorkSessionGrouping,
  WorkSessionMenuImplementation,
} from '@vorn/plugin-work-sessions/contracts';
import { type Board, findBoardPlacement } from '../contracts';
import type { TrackBoardEvent } from './boardActions';
import { type BoardStore, END_OF_COLUMN } from './createBoardStore';

/** The items of a session's menu, by the ids of their contributions. */
export function boardMenuItems(
  store: BoardStore,
  track: TrackBoardEvent,
): Record<'add-to-board' | 'move-on-board' | 'remove-from-board', WorkSessionMenuImplementation> {
  // Undefined means that the session is not on the board, which the checks below rely on.
  const columnOf = (sessionId: string) => findBoardPlacement(store.snapshot(), sessionId)?.columnId;
  const place: Pick<WorkSessionMenuImplementation, 'choices' | 'run'> = {
    choices: ({ id }) =>
      store.snapshot().columns.map((column) => ({
        id: column.id,
        title: column.label,
        checked: column.id === columnOf(id),
      })),
    // Adding without a choice takes the first column; with no column at all nothing is placed or
    // tracked.
    run({ id }, columnId = store.snapshot().columns[0]?.id) {
      if (columnId === undefined) return;
      store.place(id, columnId, END_OF_COLUMN);
      track('board-session-placed', { source: 'menu' });
    },
  };
  // An unreachable board offers none of the three items. Otherwise a session gets either the add
  // item or the other two.
  const isOnBoard: WorkSessionMenuImplementation['appliesTo'] = ({ id }) =>
    store.available() && columnOf(id) !== undefined;
  // Adding and moving are the same operation and differ just in when they are offered.
  return {
    'add-to-board': { ...place, appliesTo: ({ id }) => store.available() && columnOf(id) === undefined },
    'move-on-board': { ...place, appliesTo: isOnBoard },
    'remove-from-board': { appliesTo: isOnBoard, run: ({ id }) => store.remove(id) },
  };
}

/** Groups the session list by the columns of the board. */
export function boardGrouping(store: BoardStore): WorkSessionGrouping {
  // The snapshot that `categories` was made from. It starts undefined, so the first `get` builds
  // the groups.
  let board: Board | undefined;
  let categories: WorkSessionCategory[] = [];
  return {
    get() {
      const current = store.snapshot();
      // Comparing identity is enough because the store keeps the same record until the board
      // changes. Callers thus get the same array back, and can tell by identity that nothing
      // changed.
      if (current !== board) {
        board = current;
        categories = current.columns.map(({ id, label, sessionIds }) => ({ id, label, workSessionIds: sessionIds }));
      }
      return categories;
    },
    subscribe: (listener) => store.subscribe(listener),
  };
}
