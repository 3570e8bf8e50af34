/*
 * Provides the board object of the main part and keeps it in step with its file and with the work
 * sessions. The methods that callers use and the changes that follow from work sessions both run
 * through `change`, which reads, computes, checks, saves and then publishes. Earlier boards are
 * taken over before the object exists, and work sessions are tracked after it.
 */
import { type DomainObjectHandle, KernelError, type PluginSdk } from '@vorn/kernel';
import { workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import {
  addBoardColumn,
  Board,
  boardObject,
  clearBoard,
  deleteBoardColumn,
  MAX_BOARD_COLUMNS,
  moveBoardColumn,
  placeSessionOnBoard,
  remapBoardSessions,
  removeSessionFromBoard,
  renameBoardColumn,
} from '../contracts';
import { type EarlierBoards, openBoardFile } from './boardFile';

/**
 * Keeps the board. Each change reads the file's record, writes the new one and shows it in one turn, so that two windows
 * never undo each other's changes.
 */
export async function provideBoard(sdk: PluginSdk, earlier: EarlierBoards): Promise<void> {
  const file = openBoardFile(sdk);
  // Must finish before the object is provided, because `initialState` reads the file and would
  // otherwise miss a board that is taken over.
  await file.adoptEarlierBoards(earlier);

  // The revision is not stored: it begins at 0 with each start and grows by one with each change
  // that is saved.
  const object = sdk.domainObjects.provide(boardObject, () => ({
    initialState: { board: file.read(), revision: 0 },
    methods: {
      place: ({ sessionId, columnId, index }) =>
        change(columnId, (board) => placeSessionOnBoard(board, sessionId, columnId, index)),
      remove: ({ sessionId }) => change(null, (board) => removeSessionFromBoard(board, sessionId)),
      clear: () => change(null, clearBoard),
      // `addBoardColumn` would answer both cases with the unchanged board, which `change` takes
      // for success; throwing here tells the caller why.
      addColumn: ({ columnId, label }) =>
        change(null, (board) => {
          if (board.columns.some(({ id }) => id === columnId)) {
            throw new KernelError('VALIDATION', 'That column already exists.');
          }
          if (board.columns.length >= MAX_BOARD_COLUMNS) {
            throw new KernelError('BUSINESS', `A board can have at most ${MAX_BOARD_COLUMNS} columns.`);
          }
          return addBoardColumn(board, columnId, label);
        }),
      renameColumn: ({ columnId, label }) => change(columnId, (board) => renameBoardColumn(board, columnId, label)),
      moveColumn: ({ columnId, index }) => change(columnId, (board) => moveBoardColumn(board, columnId, index)),
      deleteColumn: ({ columnId }) =>
        change(columnId, (board) => {
          // `deleteBoardColumn` keeps the only column without a word, so the refusal is raised
          // here.
          if (board.columns.length === 1) throw new KernelError('BUSINESS', 'A board needs at least one column.');
          return deleteBoardColumn(board, columnId);
        }),
    },
  }));

  /** Answers the revision after the change. `columnId` is a column that must be there. */
  function change(columnId: string | null, compute: (board: Board) => Board): number {
    // Nothing is awaited from here to `setState`, so no other change can come in between and work
    // from the same old board.
    const before = file.read();
    if (columnId !== null && !before.columns.some(({ id }) => id === columnId)) {
      throw new KernelError('NOT_FOUND', 'Board column not found.');
    }
    // `compute` may throw; nothing has been written by then.
    const board = compute(before);
    const { revision } = object.state;
    // Works by identity, so a `compute` that copies without need would cause a save and a new
    // revision.
    if (board === before) return revision;
    // The pure changes do not count sessions; that limit is found only here, before anything
    // reaches the disk.
    if (!Board.safeParse(board).success) throw new KernelError('VALIDATION', 'The board is full.');
    try {
      file.save(board);
    } catch (error) {
      sdk.logger.error('Could not save the board', error);
      throw new KernelError('BUSINESS', 'Could not save the board. Please try again.', { cause: error });
    }
    // Comes after the save, so that windows are never shown a board that is not on the disk.
    object.setState({ board, revision: revision + 1 });
    return revision + 1;
  }

  /** A change that nobody asked for: when it fails, the next one tries again. */
  function changeQuietly(compute: (board: Board) => Board): void {
    try {
      change(null, compute);
    } catch {
      // Logged already.
    }
  }

  /** Earlier boards name chats. The session that holds the chat takes its place. */
  function placeSessionsOfChats(workSessions: DomainObjectHandle<typeof workSessionsObject>): void {
    const sessions = workSessions.getState().workSessions;
    const known = new Set(sessions.map(({ id }) => id));
    // Ids on the board that belong to no session: chats from an earlier board, or sessions that
    // are not in the list.
    const strangers = new Set(
      object.state.board.columns.flatMap(({ sessionIds }) => sessionIds.filter((id) => !known.has(id))),
    );
    if (strangers.size === 0) return;
    // Maps each such chat to its session: with `chatIds` of `chat-1` and `chat-2` in session `s`,
    // both lead to `s`. `remapBoardSessions` then keeps one entry. Ids that no session claims get
    // no replacement and stay.
    const replacements = new Map(
      sessions.flatMap(({ id, chatIds }) =>
        chatIds.filter((chatId) => strangers.has(chatId)).map((chatId): [string, string] => [chatId, id]),
      ),
    );
    if (replacements.size > 0) changeQuietly((board) => remapBoardSessions(board, replacements));
  }

  // Work sessions may turn up later or not at all. The direct call handles the sessions that are
  // there already, the subscription those that change afterwards.
  sdk.domainObjects.track(workSessionsObject, {
    added(workSessions) {
      workSessions.subscribe(() => placeSessionsOfChats(workSessions));
      workSessions.on('deleted', ({ workSession }) =>
        changeQuietly((board) => removeSessionFromBoard(board, workSession.id)),
      );
      placeSessionsOfChats(workSessions);
    },
  });
}
