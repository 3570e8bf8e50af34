/*
 * Feeds stream events to a store and compares the text it puts into a fetched history with what
 * was heard so far. The first test starts from a whole part, the others from a delta in the middle
 * of one.
 */
import type { AgentMessage } from '@vorn/agent-client';
import { expect, it } from 'vitest';
import { LivePartsStore } from './LivePartsStore';

const identity = { sessionID: 's', messageID: 'm' };
const part = (text: string) => ({ ...identity, id: 'p', type: 'text', text });
const history = (text: string) =>
  [{ info: { id: 'm', role: 'assistant' }, parts: [part(text)] }] as unknown as AgentMessage[];

const delta = (text: string, offset?: number) => ({
  type: 'message.part.delta',
  sessionId: 's',
  properties: { ...identity, partID: 'p', field: 'text', delta: text, offset },
});

it('a fetched message shows the words that were streamed, no fewer and none twice', () => {
  const live = new LivePartsStore();
  live.apply({ type: 'message.part.updated', sessionId: 's', properties: { part: part('Hello') } });
  live.apply(delta(' wor'));
  expect(live.patchMessages('s', history('Hello'))[0]?.parts[0]).toMatchObject({ text: 'Hello wor' });
  // The list is ahead by "ld", which the stream has yet to bring, so it is cut back to the heard
  // text.
  expect(live.patchMessages('s', history('Hello world'))[0]?.parts[0]).toMatchObject({ text: 'Hello wor' });
  expect(live.patchMessages('s', history('Bye'))[0]?.parts[0]).toMatchObject({ text: 'Bye' });
});

it.each([
  ['ahead of the stream', 'run on and on and on'],
  ['behind the stream', 'run on'],
  ['older than what was heard first', 'run'],
])('joins what was heard of a part to a text that is %s', (_what, fetched) => {
  const live = new LivePartsStore();
  // Offset 3 leaves room for "run", which only the fetched text can supply.
  live.apply(delta(' on', 3));
  live.apply(delta(' and on', 6));
  expect(live.patchMessages('s', history(fetched))[0]?.parts[0]).toMatchObject({ text: 'run on and on' });
  // "run on and on" has 13 characters, so this delta follows directly.
  live.apply(delta(' and on', 13));
  expect(live.patchMessages('s', history(fetched))[0]?.parts[0]).toMatchObject({ text: 'run on and on and on' });
});
