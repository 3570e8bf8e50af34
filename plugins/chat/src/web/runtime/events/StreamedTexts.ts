import type { AgentEvent } from './agentEvents';

const deltaOf = (event: AgentEvent | undefined): string =>
  typeof event?.properties.delta === 'string' ? event.properties.delta : '';

/** The text that a piece belongs to. */
const textKeyOf = ({ properties }: AgentEvent): string =>
  JSON.stringify([properties.sessionID, properties.messageID, properties.partID, properties.field]);

/** Streamed text that waits for its delivery: one piece for each text, however many agents write. */
export class StreamedTexts {
  #pieces = new Map<string, AgentEvent>();

  /** Answers false for what is no text. */
  add(event: AgentEvent): boolean {
    if (event.type !== 'message.part.delta') return false;
    const key = textKeyOf(event);
    const earlier = this.#pieces.get(key);
    const delta = deltaOf(earlier) + deltaOf(event);
    // It begins where the first of them does.
    this.#pieces.set(key, { ...event, properties: { ...(earlier ?? event).properties, delta } });
    return true;
  }

  take(): AgentEvent[] {
    const pieces = [...this.#pieces.values()];
    this.#pieces.clear();
    return pieces;
  }
}
