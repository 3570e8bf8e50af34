import type { AgentMessage } from '@vorn/agent-client';
import { expect, it } from 'vitest';
import { LivePartsStore } from './LivePartsStore';

const identity = { sessionID: 's', messageID: 'm' };
const part = (text: string) => ({ ...identity, id: 'p', type: 'text', text });
const history = (text: string) =>
  [{ info: { id: 'm', role: 'assistant' }, parts: [part(text)] }] as unknown as AgentMessage[];

it('a fetched message shows the words that were streamed, no fewer and none twice', () => {
  const live = new LivePartsStore();
  live.apply({ type: 'message.part.updated', sessionId: 's', properties: { part: part('Hello') } });
  const delta = { ...identity, partID: 'p', field: 'text', delta: ' wor' };
  live.apply({ type: 'message.part.delta', sessionId: 's', properties: delta });
  expect(live.patchMessages('s', history('Hello'))[0]?.parts[0]).toMatchObject({ text: 'Hello wor' });
  expect(live.patchMessages('s', history('Hello world'))[0]?.parts[0]).toMatchObject({ text: 'Hello wor' });
  expect(live.patchMessages('s', history('Bye'))[0]?.parts[0]).toMatchObject({ text: 'Bye' });
});
