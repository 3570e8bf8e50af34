/*
 * Runs the board's actions, session menu, grouping and drop index against a test store, without
 * rendering anything. What the actions would do to the outside is written to a log or list, and
 * the tests compare that with the expected calls and the store's snapshot.
 */
import type { WorkSession } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { BOARD_VIEW_KEY } from '../contracts';
import { createBoardActions } from './boardActions';
import type { BoardStore } from './createBoardStore';
import { column, createTestStore } from '../testing/createTestStore';
import { boardDropIndex } from './view/cards';
import { boardGrouping, boardMenuItems } from './sessionContributions';

/**
 * The code under test reads just the id of a session, so the rest is left out.
 */
const session = (id: string) => ({ id }) as WorkSession;

/**
 * All callbacks write to one log, so a test can also check the order between them, such as editor
 * before event.
 */
function createActions(store: BoardStore) {
  const log: string[] = [];
  const actions = createBoardActions({
    store,
    track: (event) => void log.push(event),
    editLabel: (id) => void log.push(`edit ${id}`),
    openClearDialog: () => void log.push('ask'),
    tell: (message) => void log.push(message),
  });
  return { actions, log };
}

test('a session is put on the board, moved and taken off from its menu', () => {
  const store = createTestStore({ columns: [column('a', 'x'), column('b')] });
  const items = boardMenuItems(store, () => {});
  // The names of the items whose `appliesTo` accepts the session; an item without that check would
  // count as not offered.
  const offered = (id: string) =>
    Object.entries(items).flatMap(([name, item]) => (item.appliesTo?.(session(id)) ? name : []));
  expect(offered('y')).toEqual(['add-to-board']);
  // Without a chosen column the first one is taken, here a, and the session goes after x.
  void items['add-to-board'].run(session('y'));
  expect(store.snapshot().columns[0]?.sessionIds).toEqual(['x', 'y']);
  expect(offered('y')).toEqual(['move-on-board', 'remove-from-board']);
  expect(items['move-on-board'].choices?.(session('y'))).toEqual([
    { id: 'a', title: 'A', checked: true },
    { id: 'b', title: 'B', checked: false },
  ]);
  // Placing a session that is already on the board moves it: y is expected in b, and the menu then
  // offers to remove it.
  void items['move-on-board'].run(session('y'), 'b');
  expect(store.snapshot().columns[1]?.sessionIds).toEqual(['y']);
  void items['remove-from-board'].run(session('y'));
  expect(offered('y')).toEqual(['add-to-board']);
});

test('the session list gets the same groups until the board changes', () => {
  const store = createTestStore({ columns: [column('a', 'x')] });
  const grouping = boardGrouping(store);
  const groups = grouping.get();
  expect(groups).toEqual([{ id: 'a', label: 'A', workSessionIds: ['x'] }]);
  // Compares identity, not content: a new but equal array would fail here.
  expect(grouping.get()).toBe(groups);
  store.remove('x');
  expect(grouping.get()).toEqual([{ id: 'a', label: 'A', workSessionIds: [] }]);
});

test('a new column opens its label editor, and a full board stays as it is', () => {
  const { actions, log } = createActions(createTestStore({ columns: [column('a')] }));
  actions.addColumnFromView();
  expect(log).toEqual(['edit new', 'board-column-added']);
  // The null makes `addColumn` answer null, as on a full board; neither the editor nor the event
  // may follow.
  const full = createActions(createTestStore({ columns: [column('a')] }, null));
  full.actions.addColumnFromView();
  expect(full.log).toEqual([]);
});

test('only a board with sessions asks before it is cleared', () => {
  const cleared = (...sessions: string[]) => {
    const { actions, log } = createActions(createTestStore({ columns: [column('a', ...sessions)] }));
    actions.requestClearBoard();
    return log;
  };
  // No cards lead to the message, a single card is enough for the question.
  expect([cleared(), cleared('x')]).toEqual([['The board is already empty'], ['ask']]);
});

// Each row gives the current view, the detached views, the view that `showView` must receive and
// the expected events. Hiding passes null. A detached board is asked for again but not reported as
// opened, since it was open already.
test.each([
  ['hidden', null, [], BOARD_VIEW_KEY, ['board-opened']],
  ['shown', BOARD_VIEW_KEY, [], null, []],
  ['in a window of its own', null, [BOARD_VIEW_KEY], BOARD_VIEW_KEY, []],
])('the board button while the board is %s', (_, view, detachedViews, expected, events) => {
  const { actions, log } = createActions(createTestStore({ columns: [column('a')] }));
  const shown: (string | null)[] = [];
  const window = {
    // Records the requested view instead of showing it; the state stays as the row gave it.
    getState: () => ({ focus: null, activeWorkSessionId: null, view, detachedViews }),
    methods: { showView: async (input: { view: string | null }) => void shown.push(input.view) },
  };
  actions.toggleBoard(window as unknown as Parameters<typeof actions.toggleBoard>[0], 'toggle');
  expect([shown, log]).toEqual([[expected], events]);
});

// In the second row position 2 follows the visible card b, which is at index 2 of a, x, b, so the
// drop index is 3 and the hidden x is counted. In the last row the dragged card is the sole
// visible one; without it there is no card to follow, and the end of the column is taken.
test.each([
  ['the beginning', ['a', 'x', 'b'], ['a', 'b'], 0, 0],
  ['after a card that follows a hidden one', ['a', 'x', 'b'], ['a', 'b'], 2, 3],
  ['the end when nothing else is visible', ['drag', 'x'], ['drag'], 1, Number.MAX_SAFE_INTEGER],
])('a card dropped at %s', (_, sessionIds, visibleIds, position, index) => {
  expect(boardDropIndex({ sessionIds, visibleIds }, position, 'drag')).toBe(index);
});
