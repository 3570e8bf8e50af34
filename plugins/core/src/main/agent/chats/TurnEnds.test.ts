/*
 * Runs two program starts over one storage and checks which completion times the second store
 * begins with.
 */
import { memoryStorage } from '@vorn/kernel/testing';
import { expect, test } from 'vitest';
import { ChatStore } from './ChatStore';
import { TurnEnds } from './TurnEnds';

test('what ended unseen, or was cut off with the program, is news after the next start', () => {
  const storage = memoryStorage();
  const ends = new TurnEnds(storage);
  // The first clock stands at 10, so only the turn that ended keeps 10. The busy chat and the one
  // with an open question were saved as working, and get the 20 of the next start.
  const store = new ChatStore(() => 10, ends.ofLastRun(10));
  const status = (sessionID: string, type: string) =>
    store.apply({ type: 'session.status', properties: { sessionID, status: { type } } });
  for (const id of ['done', 'cut off']) status(id, 'busy');
  status('done', 'idle');
  store.apply({ type: 'question.asked', properties: { sessionID: 'asking', id: 'q' } });
  ends.keep(store.chats);

  const next = new ChatStore(() => 20, new TurnEnds(storage).ofLastRun(20));
  const completed = [...next.chats].map(([id, { activity }]) => [id, activity.status, activity.completedAt]);
  expect(completed).toEqual([
    ['done', 'idle', 10],
    ['cut off', 'idle', 20],
    ['asking', 'idle', 20],
  ]);
});
