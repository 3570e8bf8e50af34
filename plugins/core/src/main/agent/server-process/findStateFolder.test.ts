/*
 * Checks, on real temporary folders, which of two places findStateFolder picks and what ends up in
 * each. The tests call find several times on the same folders, because a call can leave a note
 * that decides the later ones. Between the calls they add chats or move a folder away, as would
 * happen between two launches.
 */
import { mkdirSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../testing/startCore';
import { findStateFolder } from './findStateFolder';

/** Two places for the agent's state, and the chats that each has. */
function placesWith(chats: { own?: string[]; named?: string[] }) {
  const folder = temporaryFolder();
  const own = join(folder, 'agent/vorn');
  const stateHome = join(folder, 'home');
  const named = join(stateHome, 'vorn');
  // Has to come before begin: without the recursive option mkdirSync throws when the folder is
  // already there, and begin creates it for own chats.
  mkdirSync(join(folder, 'agent'));
  const begin = (place: string, chat: string) => mkdirSync(join(place, 'sessions', chat), { recursive: true });
  for (const chat of chats.own ?? []) begin(own, chat);
  for (const chat of chats.named ?? []) begin(named, chat);
  // Any warning fails the test, since expect.unreachable throws.
  const find = (home?: string) =>
    findStateFolder({
      stateDirectory: join(folder, 'agent'),
      runtimeDirectory: folder,
      stateHome: home,
      logger: { warn: expect.unreachable },
    });
  return { own, named, stateHome, begin, find };
}

test('chats stay where they began when another place is named one day', async () => {
  const { own, named, stateHome, begin, find } = placesWith({ own: ['old'] });
  expect(await find()).toBe(own);
  expect(await find(stateHome)).toBe(own);
  // From here on own and named hold one chat each. A fresh count would pick named on a tie, so
  // only the note from the call before keeps own.
  begin(named, 'of another program');
  expect(await find(stateHome)).toBe(own);
});

test('chats stay where they began when the place is not named one day', async () => {
  const { named, stateHome, begin, find } = placesWith({});
  expect(await find(stateHome)).toBe(named);
  // The note is followed only while the folder it names exists, and with no chats nothing has
  // created that folder yet.
  begin(named, 'first');
  expect(await find()).toBe(named);
});

test('another program that keeps its chats at the place that is named one day takes over nothing', async () => {
  const { own, named, stateHome, find } = placesWith({ own: ['one', 'two'], named: ['foreign'] });
  writeFileSync(join(own, 'credentials.json'), 'own');
  writeFileSync(join(named, 'credentials.json'), 'foreign');
  // Two chats against one, so own wins. The foreign chat is copied into own, but files that own
  // already has, such as its credentials, are not overwritten.
  expect(await find(stateHome)).toBe(own);
  expect(readFileSync(join(own, 'credentials.json'), 'utf8')).toBe('own');
  expect(readdirSync(join(named, 'sessions'))).toEqual(['foreign']);
});

test('chats that lie in both places come together', async () => {
  const { named, stateHome, find } = placesWith({ own: ['of a slow day'], named: ['one', 'two'] });
  expect(await find(stateHome)).toBe(named);
  expect(readdirSync(join(named, 'sessions'))).toEqual(['of a slow day', 'one', 'two']);
});

test('chats are found again where they were once their disk is back', async () => {
  const { own, named, stateHome, find } = placesWith({ own: ['one'], named: ['two', 'three'] });
  expect(await find(stateHome)).toBe(named);
  renameSync(stateHome, `${stateHome} away`);
  // The noted folder is gone, so the count decides, one against none. The note itself is left as
  // it was, which is why the last call leads back to named.
  expect(await find(stateHome)).toBe(own);
  renameSync(`${stateHome} away`, stateHome);
  expect(await find(stateHome)).toBe(named);
});
