/*
 * Checks grouping, search, counts and age labels against one small set of saved items. The `list`
 * helper calls groupSaved with defaults that a test overrides in part, and reduces each group to
 * its heading, whether it is current, and its joined ids.
 */
import type { SavedItem, Workspace } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { session } from '../../testing/sessionFixtures';
import { countSaved, groupSaved, savedAgeLabel, type SavedSource } from './savedList';

const source = (key: string, presentation: 'quote' | 'bookmark', filter: 'text' | 'chats') =>
  ({ key, metadata: { label: key, presentation, filter } }) as SavedSource;
const sources = [source('text', 'quote', 'text'), source('mark', 'bookmark', 'chats')];

const item = (id: string, workSessionId: string, fields: Partial<SavedItem> = {}): SavedItem => ({
  id,
  source: 'text',
  workSessionId,
  ref: { type: 'chat', id: 'c' },
  title: `Chat of ${id}`,
  text: `words of ${id}`,
  anchor: '',
  createdAt: 0,
  ...fields,
});

/**
 * The creation times are all 0, so the expected order can't come from them.
 */
const items = [
  item('5', 'schema'),
  item('4', 'login', { source: 'mark', text: '' }),
  item('3', 'schema', { source: 'gone', text: '' }),
  item('2', 'old'),
  item('1', 'login', { source: 'gone' }),
];
const sessions = [session('schema', { workspaceId: 'w' }), session('login'), session('old', { workspaceId: 'w' })];
const workspaces = [{ id: 'w', name: 'Atlas' } as Workspace];

const list = (wish: Partial<Parameters<typeof groupSaved>[0]>) =>
  groupSaved({
    items,
    sources,
    sessions,
    workspaces,
    activeWorkSessionId: 'old',
    filter: 'all',
    query: '',
    ...wish,
  }).map(({ heading, isCurrent, items: found }) => [heading, isCurrent, found.map(({ id }) => id).join()]);

test('what was saved stands by session: the open one first, the others by their newest item', () => {
  expect(list({})).toEqual([
    ['old · Atlas', true, '2'],
    ['schema · Atlas', false, '5,3'],
    ['login', false, '4,1'],
  ]);
  // Without its session, a group takes its heading from the item's title, and the search ignores
  // case.
  expect(list({ sessions: [], query: 'CHAT OF 2' })).toEqual([['Chat of 2', true, '2']]);
});

test.each([
  ['a workspace by its name', { query: ' atlas ' }, '2 5,3'],
  ['a passage by its words', { query: 'words of 1' }, '1'],
  ['chats, also of a source that is gone', { filter: 'chats' as const }, '4 3'],
  ['nothing', { query: 'Atlas!' }, ''],
])('finds %s', (_what, wish, found) => {
  expect(
    list(wish)
      .map(([, , ids]) => ids)
      .join(' '),
  ).toBe(found);
  // Items 3 and 1 have a source that isn't registered: the one without text counts as a chat, the
  // other as text.
  expect(countSaved(items, sources)).toEqual({ all: 5, chats: 2, text: 3 });
});

// Rounding comes before the choice of unit: 59.6 minutes become 60 and so an hour, 23.6 hours
// become a day.
test.each([
  [20_000, 'just now'],
  [5 * 60_000, '5 minutes ago'],
  [59.6 * 60_000, '1 hour ago'],
  [23.6 * 3_600_000, 'yesterday'],
  [3 * 86_400_000, '3 days ago'],
])('an item of %d ms was saved %s', (age, label) => expect(savedAgeLabel(0, age)).toBe(label));
