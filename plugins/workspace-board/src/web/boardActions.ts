/*
 * Holds the decisions behind the board's buttons and commands, apart from any rendering. The
 * actions read the store and the state of the sessions window when they are called, and reach
 * editor, dialog and toast through the callbacks they were given.
 */
import type { DomainObjectHandle } from '@vorn/kernel';
import type { sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import { BOARD_VIEW_KEY, boardCardCount } from '../contracts';
import type { BoardStore } from './createBoardStore';

/** Sends one of the board's telemetry events. */
export type TrackBoardEvent = (event: string, data?: Record<string, unknown>) => void;

interface BoardActionsOptions {
  store: BoardStore;
  track: TrackBoardEvent;
  /** Opens the label editor of a column. */
  editLabel(columnId: string): void;
  openClearDialog(): void;
  tell(message: string): void;
}

/**
 * Narrowed to the two members used here, so that a small object can take the window's place in
 * tests.
 */
type WorkSessionsWindow = Pick<DomainObjectHandle<typeof sessionsWindowObject>, 'getState' | 'methods'>;

/** What the board's buttons and commands do. */
export function createBoardActions({ store, track, editLabel, openClearDialog, tell }: BoardActionsOptions) {
  // The view that was open stays.
  const showView = (window: WorkSessionsWindow, view: string | null) =>
    void window.methods.showView({ view }).catch(() => {});

  function showBoard(window: WorkSessionsWindow | null, source: string): void {
    if (!window) return;
    // Read before `showView`, which may change it: the event is for a board that was neither the
    // current view nor detached.
    const { view, detachedViews } = window.getState();
    if (view !== BOARD_VIEW_KEY && !detachedViews.includes(BOARD_VIEW_KEY)) track('board-opened', { source });
    showView(window, BOARD_VIEW_KEY);
  }

  return {
    showBoard,
    toggleBoard(window: WorkSessionsWindow | null, source: string): void {
      // A missing window also fails this comparison and ends in `showBoard`, which does nothing
      // without one.
      if (window?.getState().view === BOARD_VIEW_KEY) showView(window, null);
      else showBoard(window, source);
    },
    addColumnFromView(): void {
      const columnId = store.addColumn('New column');
      // The store answers null when it added nothing, so there is no label to edit and nothing to
      // report.
      if (columnId === null) return;
      editLabel(columnId);
      track('board-column-added');
    },
    requestClearBoard(): void {
      // Counts cards, not columns: a board with empty columns gets the message.
      if (boardCardCount(store.snapshot()) === 0) {
        tell('The board is already empty');
      } else {
        openClearDialog();
      }
    },
  };
}
