import type { AgentEvent, AgentEventSource } from '../events/agentEvents';

const isDelta = ({ type }: AgentEvent) => type === 'message.part.delta';

/** Two pieces of one text, one right after the other, are one piece. */
function joinDeltas(one: AgentEvent | undefined, next: AgentEvent): AgentEvent | undefined {
  if (!one || !isDelta(one) || !isDelta(next)) return undefined;
  const [before, after] = [one.properties, next.properties];
  const isSame = (['sessionID', 'messageID', 'partID', 'field'] as const).every((key) => before[key] === after[key]);
  if (!isSame || typeof before.delta !== 'string' || typeof after.delta !== 'string') return undefined;
  return { ...next, properties: { ...after, delta: before.delta + after.delta } };
}

/** While text streams, one delivery for each frame is as much as anybody can see. */
const FRAME_MS = 16;

/** Hands the window's events to all who listen, streamed text in pieces as large as a frame brings. */
export class ChatEventHub implements AgentEventSource {
  readonly #listeners = new Set<(event: AgentEvent) => void>();
  #waiting: AgentEvent[] = [];
  #timer?: ReturnType<typeof setTimeout>;

  subscribe(listener: (event: AgentEvent) => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  push(event: AgentEvent): void {
    const joined = joinDeltas(this.#waiting.at(-1), event);
    if (joined) this.#waiting[this.#waiting.length - 1] = joined;
    else this.#waiting.push(event);
    // Only text can wait. Everything else goes at once, after the text that came before it.
    if (isDelta(event)) this.#timer ??= setTimeout(() => this.#deliver(), FRAME_MS);
    else this.#deliver();
  }

  dispose(): void {
    clearTimeout(this.#timer);
    this.#waiting = [];
    this.#listeners.clear();
  }

  #deliver(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const events = this.#waiting;
    this.#waiting = [];
    for (const event of events) {
      for (const listener of this.#listeners) {
        try {
          listener(event);
        } catch (error) {
          console.error('[vorn.chat] A listener of chat events failed', error);
        }
      }
    }
  }
}
