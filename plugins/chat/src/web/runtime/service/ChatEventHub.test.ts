/*
 * Checks when the hub hands on streamed text: at once before an event that cannot wait, or after a
 * delay that depends on typing. Text pieces go in through `push`, and a subscriber notes what
 * comes out and in which order.
 */
import { expect, it, vi } from 'vitest';
import type { AgentEvent } from '../events/agentEvents';
import { ChatEventHub } from './ChatEventHub';

const piece = (sessionID: string, delta: string): AgentEvent => ({
  type: 'message.part.delta',
  properties: { sessionID, messageID: 'm', partID: 'p', field: 'text', delta },
});

it('brings what several agents write as one piece each, before whatever comes next', () => {
  const hub = new ChatEventHub();
  const heard: unknown[] = [];
  hub.subscribe(({ type, properties }) => heard.push([type, properties.sessionID, properties.delta]));
  // The sessions take turns, a, b, a, b, so six pieces must be joined by session and not by
  // neighbourhood. No timer gets to run: the idle event below forces them out.
  for (const word of ['one ', 'two ', 'three']) for (const session of ['a', 'b']) hub.push(piece(session, word));
  hub.push({ type: 'session.idle', properties: { sessionID: 'a' } });
  expect(heard).toEqual([
    ['message.part.delta', 'a', 'one two three'],
    ['message.part.delta', 'b', 'one two three'],
    ['session.idle', 'a', undefined],
  ]);
  hub.dispose();
});

it('text waits for the next letter of who types, but not for long', () => {
  vi.useFakeTimers();
  let letterShown = () => {};
  // Keeps the hub's listener so that the test can play the next letter. The hub registers it when
  // its first wait is over, not when text arrives.
  const onLetterShown = (listener: () => void) => {
    letterShown = listener;
    return () => {};
  };
  const hub = new ChatEventHub({ isTyping: () => true, onLetterShown });
  const heard: unknown[] = [];
  hub.subscribe(({ properties }) => heard.push(properties.delta));
  hub.push(piece('a', 'one'));
  // While someone types the first wait is 120 ms. At 200 ms it has passed, and the hub is waiting
  // for a letter.
  vi.advanceTimersByTime(200);
  expect(heard).toEqual([]);
  letterShown();
  expect(heard).toEqual(['one']);
  hub.push(piece('a', 'two'));
  // No letter comes this time: 120 ms and then the longest wait of 250 ms make 370, well within
  // 500.
  vi.advanceTimersByTime(500);
  expect(heard).toEqual(['one', 'two']);
  hub.dispose();
  vi.useRealTimers();
});
