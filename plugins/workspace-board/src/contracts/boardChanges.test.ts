/*
 * Checks the pure board changes through a compact notation: `board` builds a board from strings, a
 * change runs on it, and `draw` turns the result back into text. One table holds changes that do
 * something, the other those that must hand back the very same object. The last two tests cover
 * chats that merge into one session and what the schema accepts.
 */
import { expect, test } from 'vitest';
import { Board, defaultBoard } from './board';
import {
  addBoardColumn,
  clearBoard,
  deleteBoardColumn,
  moveBoardColumn,
  placeSessionOnBoard,
  remapBoardSessions,
  removeSessionFromBoard,
  renameBoardColumn,
} from './boardChanges';

/** Such as `{ a: 'xyz' }`: the column `a` with the sessions `x`, `y` and `z`. */
const board = (columns: Record<string, string>): Board => ({
  columns: Object.entries(columns).map(([id, sessions]) => ({ id, label: id, sessionIds: sessions.split('') })),
});
/**
 * Labels are left out, so a rename would not show. Ids are joined without a separator: `c:new` is
 * the one session `new`.
 */
const draw = ({ columns }: Board) => columns.map(({ id, sessionIds }) => `${id}:${sessionIds.join('')}`).join(' ');

const start = board({ a: 'xyz', b: 'w', c: '' });

// Places are cut to the list: 7 in the empty `c` becomes 0, and 10 for a column becomes 2, as two
// others remain. With `x` put at 1 in its own column, the others are `yz`, which gives `yxz`.
test.each<[string, (from: Board) => Board, string]>([
  ['a session to another column', (from) => placeSessionOnBoard(from, 'x', 'b', 0), 'a:yz b:xw c:'],
  ['a session beyond the end', (from) => placeSessionOnBoard(from, 'new', 'c', 7), 'a:xyz b:w c:new'],
  ['a session down its own column', (from) => placeSessionOnBoard(from, 'x', 'a', 1), 'a:yxz b:w c:'],
  ['a session off the board', (from) => removeSessionFromBoard(from, 'y'), 'a:xz b:w c:'],
  ['a new column', (from) => addBoardColumn(from, 'd', 'D'), 'a:xyz b:w c: d:'],
  ['a deleted column', (from) => deleteBoardColumn(from, 'a'), 'b:wxyz c:'],
  ['the last column deleted', (from) => deleteBoardColumn(from, 'c'), 'a:xyz b:w'],
  ['a column beyond the end', (from) => moveBoardColumn(from, 'a', 10), 'b:w c: a:xyz'],
  ['all sessions cleared', clearBoard, 'a: b: c:'],
])('%s', (_, change, drawn) => {
  // The rows share `start`, so a change that altered its input in place would spoil the rows after
  // it.
  expect(draw(change(start))).toBe(drawn);
});

const full = board(Object.fromEntries(Array.from({ length: 20 }, (_, index) => [`c${index}`, ''])));

test.each<[string, Board, (from: Board) => Board]>([
  ['a session placed where it is', start, (from) => placeSessionOnBoard(from, 'x', 'a', 0)],
  ['a column that does not exist', start, (from) => placeSessionOnBoard(from, 'x', 'gone', 0)],
  ['a session that is not there', start, (from) => removeSessionFromBoard(from, 'gone')],
  ['a column too many', full, (from) => addBoardColumn(from, 'one-more', 'One more')],
  ['a column that exists', start, (from) => addBoardColumn(from, 'a', 'Again')],
  ['the same label', start, (from) => renameBoardColumn(from, 'a', 'a')],
  ['the only column deleted', board({ a: 'x' }), (from) => deleteBoardColumn(from, 'a')],
  ['a column moved to its place', start, (from) => moveBoardColumn(from, 'b', 1)],
  ['an empty board cleared', defaultBoard, clearBoard],
  ['ids that stay', start, (from) => remapBoardSessions(from, new Map([['x', 'x']]))],
])('%s: the very same board', (_, from, change) => {
  // `toBe` compares identity, so an equal copy fails; `change` in provideBoard.ts skips the save
  // on this ground.
  expect(change(from)).toBe(from);
});

test('two chats of one session leave one entry, and none beside the session itself', () => {
  const replacements = new Map([
    ['x', 's'],
    ['w', 's'],
  ]);
  // `x` becomes `s` first; `w` then finds `s` placed and is dropped.
  expect(draw(remapBoardSessions(start, replacements))).toBe('a:syz b: c:');
  // Here `s` is on the board from the outset, so even the `x` before it is dropped.
  expect(draw(remapBoardSessions(board({ a: 'xs', b: 'w' }), replacements))).toBe('a:s b:');
});

test('limits of a board', () => {
  const issuesOf = (value: Board) => Board.safeParse(value).error?.issues.map(({ message }) => message) ?? [];
  const sessions = (from: number, count: number) => Array.from({ length: count }, (_, index) => `s${from + index}`);
  const column = (id: string, sessionIds: string[] = []) => ({ id, label: id, sessionIds });
  // The ids run from `s0` to `s999` without a repeat, so that no issue about duplicates mixes in.
  expect(issuesOf({ columns: [column('a', sessions(0, 500)), column('b', sessions(500, 500))] })).toEqual([]);
  expect(issuesOf({ columns: [column('a', sessions(0, 500)), column('b', sessions(500, 501))] })).toEqual([
    'The board is full.',
  ]);
  expect(issuesOf({ columns: [column('a', ['x']), column('a', ['x'])] })).toEqual([
    'Column IDs must be unique.',
    'A session can only appear once on the board.',
  ]);
  // `addBoardColumn` takes the blank label as it is; the schema refuses it.
  expect(issuesOf(addBoardColumn(board({ a: '' }), 'b', '  '))).toHaveLength(1);
});
