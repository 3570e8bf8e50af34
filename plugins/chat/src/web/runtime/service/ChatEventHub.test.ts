import { expect, it } from 'vitest';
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
  for (const word of ['one ', 'two ', 'three']) for (const session of ['a', 'b']) hub.push(piece(session, word));
  hub.push({ type: 'session.idle', properties: { sessionID: 'a' } });
  expect(heard).toEqual([
    ['message.part.delta', 'a', 'one two three'],
    ['message.part.delta', 'b', 'one two three'],
    ['session.idle', 'a', undefined],
  ]);
  hub.dispose();
});
