/*
 * Tests the search by the headings and ids it returns, which shows grouping, order and matching at
 * once. The fixtures hold a live session, one in a workspace and an archived one, all small enough
 * to trace by hand.
 */
import type { Workspace, WorkSession } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { findSessions, type SearchScope } from './findSessions';

const session = (id: string, title: string, more: Partial<WorkSession> = {}) =>
  ({ id, title, archived: false, workspaceId: null, directory: null, updatedAt: 0, ...more }) as WorkSession;
const workspaces = [{ id: 'w', name: 'API', folders: [{ path: '/code/server', isPrimary: true }] }] as Workspace[];
const sessions = [
  session('a', 'Mend the api', { updatedAt: 1 }),
  session('b', 'Colours', { updatedAt: 2, workspaceId: 'w' }),
  session('c', 'Old api', { archived: true }),
];

/**
 * Turns each group into its heading followed by the ids of its entries.
 */
const find = (query: string, scope: SearchScope = 'all', among: readonly WorkSession[] = sessions) =>
  findSessions({ query, scope, sessions: among, workspaces }).map(({ heading, entries }) => [
    heading,
    ...entries.map(({ id }) => id),
  ]);

test('finds titles and the sessions of a workspace, the latest first', () => {
  // Session b matches only through its workspace, API, and stands before a because 2 is later than
  // 1.
  expect(find(' API ')).toEqual([
    ['Sessions', 'chat:b', 'chat:a'],
    ['Archived', 'chat:c'],
    ['Workspaces', 'workspace:w'],
  ]);
  expect(find('the api')).toEqual([['Sessions', 'chat:a']]);
  // The words are sought as one piece, so their order counts.
  expect(find('api the')).toEqual([]);
  expect(find('server', 'workspaces')).toEqual([[undefined, 'workspace:w']]);
});

test('finds a name from a Mac, whose umlauts have two parts', () => {
  const named = [session('a', 'Bu\u0308cher'), session('b', 'Bücher'), session('c', 'Bucher')];
  // Both spellings normalize to the same letters. Their times are equal, so the stable sort keeps
  // a before b.
  expect(find('bücher', 'chats', named)).toEqual([[undefined, 'chat:a', 'chat:b']]);
});

test('lists fifty, under a heading only where there is something to tell apart', () => {
  const many = Array.from({ length: 60 }, (_, index) => session(`${index}`, 'x', { updatedAt: index }));
  const [[heading, first, ...others] = []] = find('', 'chats', many);
  // Of the times 0 to 59 the latest fifty remain: 59 first, then 49 others.
  expect([heading, first, others.length]).toEqual([undefined, 'chat:59', 49]);
});
