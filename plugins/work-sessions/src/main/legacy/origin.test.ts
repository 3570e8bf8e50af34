/*
 * Checks the takeover from the earlier app against real SQLite files in a temporary folder, and
 * the merging of sessions on plain objects. The reader tests cover a database that is still open
 * elsewhere, a missing one and several broken ones. Each test gets its own folder, which is
 * removed afterwards.
 */
import { DatabaseSync } from '@photostructure/sqlite';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { session } from '../../testing/sessionFixtures';
import { mergeOriginSessions } from './mergeOriginSessions';
import { createOriginReader } from './originDatabase';

let folder: string;
let path: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'origin-'));
  path = join(folder, 'data.db');
});
afterEach(() => rmSync(folder, { recursive: true }));

const warn = vi.fn();
const readerOf = () => createOriginReader(path, { debug: warn, info: warn, error: warn, warn });

it('reads what another program still has in its write-ahead log, and changes nothing', async () => {
  // Stays open until the end of the test, so that the rows are still in the write-ahead log when
  // the reader comes.
  const database = new DatabaseSync(path);
  database.exec(`
    PRAGMA journal_mode = WAL;
    CREATE TABLE sessions (id, created_at);
    CREATE TABLE session_chats (vorn_session_id, session_id, created_at);
    CREATE TABLE workspaces (id, name, color, created_at, updated_at);
    CREATE TABLE workspace_folders (id, workspace_id, path, is_primary, position);
    INSERT INTO sessions VALUES ('s1', 5), ('s2', 'yesterday');
    INSERT INTO session_chats VALUES ('c2', 's1', 2), ('c1', 's1', 1);
    INSERT INTO workspaces VALUES ('w1', 'App', '#abc', 1, 2), ('w2', NULL, NULL, 1, 2);
    INSERT INTO workspace_folders VALUES ('f1', 'w1', '/a', 0, 0), ('f2', 'w1', '/b', 1, 1);
  `);
  const files = [path, `${path}-wal`];
  // The bytes of both files are kept to prove at the end that reading changed neither.
  const before = files.map((file) => readFileSync(file));
  // s2 is missing because its created_at is a text. The chats come in the order of their times, 1
  // before 2, and not in the order of insertion.
  expect(await readerOf().sessions()).toEqual([{ id: 's1', createdAt: 5, chatIds: ['c1', 'c2'] }]);
  // w2 has no name and is left out. f2 comes first because it is marked as primary, and the
  // positions are counted anew from 0.
  expect(await readerOf().workspaces()).toEqual([
    {
      id: 'w1',
      name: 'App',
      color: '#AABBCC',
      folders: [
        { id: 'f2', path: '/b', isPrimary: true, position: 0 },
        { id: 'f1', path: '/a', isPrimary: false, position: 1 },
      ],
      createdAt: 1,
      updatedAt: 2,
    },
  ]);
  expect(files.map((file) => readFileSync(file))).toEqual(before);
  database.close();
});

it.each([
  ['no database', () => {}],
  ['a text', () => writeFileSync(path, 'No database, but long enough to be looked at. '.repeat(40))],
  ['a database without the tables', () => new DatabaseSync(path).close()],
  [
    'a damaged database',
    () => {
      const database = new DatabaseSync(path);
      database.exec('CREATE TABLE sessions (id, created_at); CREATE TABLE workspaces (id)');
      database.close();
      // The first 100 bytes, SQLite's file header, stay intact, so the file still passes for a
      // database at first sight; what follows is overwritten.
      writeFileSync(path, Buffer.concat([readFileSync(path).subarray(0, 100), Buffer.alloc(8000, 7)]));
    },
  ],
])('takes nothing over from %s', async (_what, make) => {
  make();
  expect(await readerOf().sessions()).toEqual([]);
});

it('puts the sessions together again that the earlier app had as one', () => {
  const made = (id: string, chat: string, more = {}) => session(id, { title: id, chatIds: [chat], ...more });
  const current = [made('a', 'c2'), made('b', 'c1', { pinned: true }), made('other', '', { chatIds: ['own', 'c9'] })];
  // s1 owns c1 and c2, so it replaces both 'a' and 'b'. 'other' begins with a chat that nobody
  // here owns and is kept, along with c9. That leaves 'held' without chats, so it is not made,
  // while 'empty' had none from the start and is.
  const merged = mergeOriginSessions(current, [
    { id: 's1', createdAt: 1, chatIds: ['c1', 'c2'] },
    { id: 'held', createdAt: 2, chatIds: ['c9'] },
    { id: 'empty', createdAt: 3, chatIds: [] },
  ]);
  expect(merged.map(({ id }) => id)).toEqual(['other', 's1', 'empty']);
  // The title comes from 'b', which has c1, the first chat of s1. One pinned session among those
  // replaced is enough to pin the new one.
  expect(merged[1]).toMatchObject({ title: 'b', pinned: true, chatIds: ['c1', 'c2'], replaces: ['a', 'b'] });
});
