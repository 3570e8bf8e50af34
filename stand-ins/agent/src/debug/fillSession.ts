import type { AgentMessage, ModelReference } from '@vorn/agent-client';
import type { EventHub } from '../events/EventHub';
import { SCRIPTED_MODEL, SCRIPTED_PROVIDER } from '../models/Providers';
import type { Sessions } from '../sessions/Sessions';

const model: ModelReference = { providerID: SCRIPTED_PROVIDER, modelID: SCRIPTED_MODEL };

/** Gives a session a long past: prompts and answers in turn, a minute apart. */
export function fillSession(sessionID: string, count: number, sessions: Sessions, events: EventHub): void {
  const start = Date.now() - count * 60_000;
  const messages = Array.from({ length: count }, (_, index): AgentMessage => {
    const id = `filling_${index}`;
    const created = start + index * 60_000;
    const text = index % 2 === 0 ? `Question ${index / 2 + 1}` : `Answer ${(index + 1) / 2}, in a few words.`;
    const part = { id: `text_${index}`, messageID: id, sessionID, type: 'text' as const, text };
    const common = { id, sessionID, agent: 'code' };
    if (index % 2 === 0) return { info: { ...common, role: 'user', time: { created }, model }, parts: [part] };
    const tokens = { input: 10, output: 10, reasoning: 0, cache: { read: 0, write: 0 } };
    const times = { time: { created, completed: created + 1000 } };
    const answer = { parentID: `filling_${index - 1}`, mode: 'code', cost: 0, tokens, finish: 'stop' };
    return { info: { ...common, ...model, ...times, ...answer, role: 'assistant' }, parts: [part] };
  });
  sessions.copyMessages(messages, sessionID);
  // Whoever shows the session reads it anew.
  events.publish(sessions.get(sessionID).directory, 'session.compacted', { sessionID });
}
