/*
 * Runs the plugin's main part on storage in memory and checks what callers are answered against
 * what is saved. The tests go from single changes and refusals to the start: taking over earlier
 * boards, meeting a record of a later version, and swapping chat ids for sessions. Some pass the
 * `saved` object of one start on, or look into it afterwards, because it stands for the disk.
 */
import { expect, test } from 'vitest';
import { defaultBoard } from '../contracts';
import { createSession } from '../testing/createSession';
import { column } from '../testing/createTestStore';
import { startBoard } from '../testing/startBoard';

/**
 * A record as `save` leaves it, with both earlier boards marked as dealt with.
 */
const stored = (...columns: ReturnType<typeof column>[]) => ({
  board: { version: 1, state: { columns }, importedFromOrigin: true, adoptedPrevious: true },
});
/**
 * The text of an earlier board's file. `importedFromOrigin` is carried over with the board and
 * decides whether the origin's board is still looked for.
 */
const text = (columns: ReturnType<typeof column>[], importedFromOrigin = false) =>
  JSON.stringify({ version: 1, state: { columns }, importedFromOrigin });
const missing = async () => null;

test('a change is on the disk before it is answered, and one that changes nothing is neither written nor sent', async () => {
  const { board, saved } = await startBoard();
  // `review` is empty, so index 9 is cut to 0, and the revision goes from 0 to 1.
  expect(await board.methods.place({ sessionId: 's', columnId: 'review', index: 9 })).toBe(1);
  expect(saved.board).toMatchObject({ version: 1, state: { columns: board.getState().board.columns } });
  const written = saved.board;
  // The session is at 0 already: the board stays the same object, and the answer is the old
  // revision.
  expect(await board.methods.place({ sessionId: 's', columnId: 'review', index: 0 })).toBe(1);
  expect(saved.board).toBe(written);
});

test('what can not be done says why, and leaves the board as it is', async () => {
  const { board, storage, saved } = await startBoard({ saved: stored(column('a')) });
  const { place, addColumn, deleteColumn } = board.methods;
  // Without the check in `change` this would resolve, as `placeSessionOnBoard` answers an unknown
  // column with the unchanged board.
  await expect(place({ sessionId: 's', columnId: 'x', index: 0 })).rejects.toMatchObject({
    code: 'NOT_FOUND',
    message: 'Board column not found.',
  });
  await expect(addColumn({ columnId: 'a', label: 'A' })).rejects.toThrow('That column already exists.');
  await expect(deleteColumn({ columnId: 'a' })).rejects.toThrow('A board needs at least one column.');
  // Adds columns 1 to 19 beside `a`, which makes 20.
  for (let number = 1; number < 20; number++) await addColumn({ columnId: `${number}`, label: 'More' });
  await expect(addColumn({ columnId: 'z', label: 'Z' })).rejects.toThrow('A board can have at most 20 columns.');

  const before = board.getState();
  // Makes the record read-only, so that the next save throws.
  Object.defineProperty(storage.saved, 'board', { value: saved.board, writable: false });
  await expect(place({ sessionId: 's', columnId: 'a', index: 0 })).rejects.toThrow(
    'Could not save the board. Please try again.',
  );
  // The state is set only after a successful save, so the failed one leaves no trace in it.
  expect(board.getState()).toEqual(before);
});

// In the first row the previous board carries `true`, so the origin's is not read; with `false` it
// would replace `old`. In the last, `{` does not parse and `null` is no board, which leaves the
// default board and its first column, `backlog`.
test.each([
  ['that of the previous id', text([column('old', 's')], true), text([column('origin')]), 'old'],
  ['that of the earlier app', null, text([column('origin')]), 'origin'],
  ['none that is damaged', '{', 'null', 'backlog'],
])('of earlier boards it takes over %s, and looks only once', async (_, previous, origin, expected) => {
  const { board, saved } = await startBoard({
    readPreviousBoard: async () => previous,
    readOriginBoard: async () => origin,
  });
  expect(board.getState().board.columns[0]?.id).toBe(expected);
  expect(saved.board).toMatchObject({ importedFromOrigin: true, adoptedPrevious: true });
});

test('an earlier board that can not be read is tried again at the next start', async () => {
  const refuse = () => Promise.reject(new Error('EACCES'));
  const { saved } = await startBoard({ readPreviousBoard: refuse, readOriginBoard: missing });
  // A failed read leaves the mark unset, while a file that is missing sets it.
  expect(saved.board).not.toHaveProperty('adoptedPrevious');
  const again = await startBoard({ saved, readPreviousBoard: async () => text([column('old')]) });
  expect(again.board.getState().board.columns[0]?.id).toBe('old');
});

test('a board that a later version wrote stays as it is until the next change, and then beside the new one', async () => {
  // Version 2 fails the schema, but its marks are read from the raw record, so neither reader is
  // called and nothing is written at the start.
  const later = { version: 2, state: { lanes: [] }, importedFromOrigin: true, adoptedPrevious: true };
  const { board, saved } = await startBoard({
    saved: { board: later },
    readPreviousBoard: missing,
    readOriginBoard: missing,
  });
  expect(board.getState().board).toEqual(defaultBoard);
  expect(saved).toEqual({ board: later });
  // The first real change finds the stored record invalid and has it copied before replacing it.
  await board.methods.renameColumn({ columnId: 'done', label: 'Shipped' });
  expect(saved).toMatchObject({ board: { version: 1 }, 'board-damaged': later });
});

test('the session of a chat takes its place once, and a deleted session leaves the board', async () => {
  const { board, workSessions } = await startBoard({
    saved: stored(column('a', 'chat-2', 'gone'), column('b', 'chat-1')),
    sessions: [createSession('s', { chatIds: ['chat-1', 'chat-2'] })],
  });
  // `chat-2` comes first and turns into `s`; `chat-1` stands for the same session and is dropped.
  // No session claims `gone`, so it stays.
  expect(board.getState().board.columns).toEqual([column('a', 's', 'gone'), column('b')]);
  workSessions.emit('deleted', { workSession: createSession('s') });
  expect(board.getState().board.columns).toEqual([column('a', 'gone'), column('b')]);
});
