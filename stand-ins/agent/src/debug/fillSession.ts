/*
 * Makes up a conversation of the wanted length, hands it to the sessions in one call and then
 * publishes an event for the session's directory. The texts come from the turn number, so only the
 * times differ between two runs.
 */
import type { AgentMessage, AgentPart, ModelReference } from '@vorn/agent-client';
import type { EventHub } from '../events/EventHub';
import { SCRIPTED_MODEL, SCRIPTED_PROVIDER } from '../models/Providers';
import type { Sessions } from '../sessions/Sessions';
import { pastAnswer, pastPrompt } from './longPast';

const model: ModelReference = { providerID: SCRIPTED_PROVIDER, modelID: SCRIPTED_MODEL };

type NewPart = ReturnType<typeof pastAnswer>[number];

/** Gives a session a long past: prompts and answers in turn, a minute apart. */
export function fillSession(sessionID: string, count: number, sessions: Sessions, events: EventHub): void {
  // With a count of 3 the messages are created 3, 2 and 1 minutes ago, so none lies in the future.
  const start = Date.now() - count * 60_000;
  const messages = Array.from({ length: count }, (_, index): AgentMessage => {
    const id = `filling_${index}`;
    const created = start + index * 60_000;
    // A prompt and its answer share a turn: indexes 0 and 1 give 1, indexes 2 and 3 give 2.
    const turn = Math.floor(index / 2) + 1;
    const partsOf = (parts: readonly NewPart[]) =>
      parts.map((part, place) => ({ ...part, id: `part_${place}`, messageID: id, sessionID }) as AgentPart);
    const common = { id, sessionID, agent: 'code' };
    // Even indexes are prompts, so an odd count ends with a question that has no answer.
    if (index % 2 === 0) {
      const prompt = partsOf([{ type: 'text', text: pastPrompt(turn) }]);
      return { info: { ...common, role: 'user', time: { created }, model }, parts: prompt };
    }
    const tokens = { input: 10, output: 10, reasoning: 0, cache: { read: 0, write: 0 } };
    const times = { time: { created, completed: created + 40_000 } };
    const answer = { parentID: `filling_${index - 1}`, mode: 'code', cost: 0, tokens, finish: 'stop' };
    return {
      info: { ...common, ...model, ...times, ...answer, role: 'assistant' },
      parts: partsOf(pastAnswer(turn, created)),
    };
  });
  sessions.copyMessages(messages, sessionID);
  // Whoever shows the session reads it anew.
  events.publish(sessions.get(sessionID).directory, 'session.compacted', { sessionID });
}
