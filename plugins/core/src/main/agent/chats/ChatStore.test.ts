/*
 * Checks how the chat store weighs events against readings of the server that took a while. The
 * first three tests note the epoch, apply events and then hand in a reading as of that epoch, so
 * the result shows which side wins for which chat. The last one follows a subagent's question up
 * to its root chat. The clock is a constant, which makes completion times exact.
 */
import { expect, test } from 'vitest';
import type { ChatInfo } from './chatInfo';
import { ChatStore, missingRoots } from './ChatStore';

const info = (id: string, parentId: string | null = null): ChatInfo => ({
  id,
  parentId,
  title: '',
  directory: null,
  metadata: null,
  createdAt: 1,
  updatedAt: 1,
});
const event = (type: string, properties: Record<string, unknown>) => ({ type, properties });
const created = (id: string, parentID?: string) =>
  event('session.created', { info: { id, parentID, time: { created: 1 } } });

test('the list of all chats removes what is gone, but not what events told of meanwhile', () => {
  const store = new ChatStore(() => 1);
  store.addInfos([info('kept'), info('gone'), info('subagent', 'gone'), info('its subagent', 'subagent')]);
  const { epoch } = store;
  store.apply(created('new'));
  store.apply(event('session.deleted', { sessionID: 'kept' }));
  store.apply(event('session.deleted', { sessionID: 'never heard of' }));
  // 'gone' is unlisted and takes its subagents at both depths along. 'new' is unlisted too but was
  // created after the epoch, so it stays. 'kept' and 'never heard of' are listed, yet their
  // deletion is the newer word, even for a chat that the store never held.
  store.replaceRoots([info('kept'), info('never heard of'), info('other')], epoch);
  expect([...store.chats.keys()]).toEqual(['new', 'other']);
});

test('a reading that took a while neither brings back answered requests nor a finished turn', () => {
  const store = new ChatStore(() => 5);
  store.apply(created('a'));
  store.apply(event('session.status', { sessionID: 'a', status: { type: 'busy' } }));
  for (const id of ['answered', 'open']) store.apply(event('permission.asked', { sessionID: 'a', id }));
  const snapshot = {
    statuses: { byChat: { a: { type: 'busy' } }, complete: true },
    permissions: { requests: ['answered', 'open', 'unheard'].map((id) => ({ id, sessionID: 'a' })), complete: true },
    directories: {},
  };
  const { epoch } = store;
  store.apply(event('permission.replied', { sessionID: 'a', requestID: 'answered' }));
  store.apply(event('session.idle', { sessionID: 'a' }));
  // 'answered' was resolved after the epoch and stays away, 'open' is still pending, and 'unheard'
  // is new to the store and therefore added. The busy status is older than the idle event and is
  // ignored.
  store.hydrateActivity(snapshot, epoch);
  const ended = { status: 'idle', completedAt: 5, pendingPermissionIds: ['open', 'unheard'], pendingQuestionIds: [] };
  expect(store.chats.get('a')?.activity).toEqual(ended);

  // A reading without events in between is the whole truth.
  store.hydrateActivity({ ...snapshot, permissions: { requests: [], complete: true } }, store.epoch);
  expect(store.chats.get('a')?.activity).toMatchObject({ status: 'busy', pendingPermissionIds: [] });
  // Without a permissions part the pending ones stay as they are. A complete status list that
  // omits a working chat means that its turn is over.
  store.hydrateActivity({ statuses: { byChat: {}, complete: true }, directories: {} }, store.epoch);
  expect(store.chats.get('a')?.activity).toEqual({ status: 'idle', pendingPermissionIds: [], pendingQuestionIds: [] });
});

test('a turn whose end was missed has ended, however much other chats do meanwhile', () => {
  const store = new ChatStore(() => 5);
  for (const sessionID of ['missed', 'gone']) {
    store.apply(created(sessionID));
    store.apply(event('session.status', { sessionID, status: { type: 'busy' } }));
  }
  const { epoch } = store;
  store.apply(event('session.deleted', { sessionID: 'gone' }));
  store.apply(event('session.status', { sessionID: 'other', status: { type: 'busy' } }));
  // The list omits both 'missed' and 'other', but 'other' changed after the epoch and stays busy.
  // Staleness is judged for each chat, not by the store's epoch as a whole, or 'missed' would stay
  // busy as well.
  store.hydrateActivity({ statuses: { byChat: { gone: { type: 'busy' } }, complete: true }, directories: {} }, epoch);
  expect([...store.chats].map(([id, { activity }]) => [id, activity.status])).toEqual([
    ['missed', 'idle'],
    ['other', 'busy'],
  ]);
});

test('a subagent that asks leads to the chat that it works for', () => {
  const store = new ChatStore(() => 1);
  // The event creates an entry without info, so the subagent itself is the furthest known ancestor
  // until its parent is learned.
  store.apply(event('question.asked', { sessionID: 'subagent', id: 'question' }));
  expect(missingRoots(store.chats)).toEqual(['subagent']);
  store.addInfos([info('subagent', 'root')]);
  expect(missingRoots(store.chats)).toEqual(['root']);
  store.addInfos([info('root')]);
  expect(missingRoots(store.chats)).toEqual([]);
});
