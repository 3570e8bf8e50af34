/*
 * Sends a row of events through reduceSessionEvent, keeps the state after each, and reads all the
 * texts only at the end. Reading late shows that building a newer state did not alter the messages
 * of an older one. In each state messageOrder and values() must also list the same messages in the
 * same order.
 */
import { expect, test } from 'vitest';
import { createEmptySessionState, type SessionEvent } from './AgentSessionState';
import { reduceSessionEvent } from './reduceSessionEvent';

test('two answers that are written by turns have all their words, and an earlier state keeps its own', () => {
  const page = ['a', 'b', 'c'].map((id, created) => ({
    info: { id, role: 'assistant', time: { created } },
    parts: [{ id: `${id}1`, type: 'text', text: id }],
  }));
  const write = (messageId: string, delta: string): SessionEvent => ({
    type: 'part.delta',
    field: 'text',
    partId: `${messageId}1`,
    messageId,
    delta,
  });
  // Going from a to c and back to a makes withChangedMessage copy the messages into a new map
  // twice; the second delta for a needs no copy.
  const events = [
    { type: 'history.loaded', session: null, messages: page, olderHistory: { type: 'complete' } },
    write('a', ' one'),
    write('a', ' two'),
    write('c', ' three'),
    write('a', ' four'),
    { type: 'message.removed', messageId: 'b' },
  ] as SessionEvent[];
  const states = [createEmptySessionState('session')];
  for (const event of events) states.push(reduceSessionEvent(states.at(-1) as never, event));
  const texts = states.map(({ messagesById, messageOrder }) => {
    const listed = [...messagesById.values()];
    expect(messageOrder.map((id) => messagesById.get(id))).toEqual(listed);
    return listed.map(({ parts }) => (parts[0] as { text: string }).text).join(', ');
  });
  expect(texts).toEqual([
    '',
    'a, b, c',
    'a one, b, c',
    'a one two, b, c',
    'a one two, b, c three',
    'a one two four, b, c three',
    'a one two four, c three',
  ]);
});
