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
    const delta = deltaOf(this.#pieces.get(key)) + deltaOf(event);
    this.#pieces.set(key, { ...event, properties: { ...event.properties, delta } });
    return true;
  }

  take(): AgentEvent[] {
    const pieces = [...this.#pieces.values()];
    this.#pieces.clear();
    return pieces;
  }
}
