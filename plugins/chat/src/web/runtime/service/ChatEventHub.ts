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

/** Streamed text comes this often at most: it still flows, and the window has time for the person. */
const SHORTEST_WAIT_MS = 60;
const LONGEST_WAIT_MS = 250;
/** Of the window's time, what streamed text may take. */
const LARGEST_SHARE = 0.25;

/** Hands the window's events to all who listen, streamed text in pieces as large as a frame brings. */
export class ChatEventHub implements AgentEventSource {
  readonly #listeners = new Set<(event: AgentEvent) => void>();
  #waiting: AgentEvent[] = [];
  #timer?: ReturnType<typeof setTimeout>;
  #wait = SHORTEST_WAIT_MS;

  subscribe(listener: (event: AgentEvent) => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  push(event: AgentEvent): void {
    const joined = joinDeltas(this.#waiting.at(-1), event);
    if (joined) this.#waiting[this.#waiting.length - 1] = joined;
    else this.#waiting.push(event);
    // Only text can wait. Everything else goes at once, after the text that came before it.
    if (isDelta(event)) this.#timer ??= setTimeout(() => this.#deliver(), this.#wait);
    else this.#deliver();
  }

  dispose(): void {
    clearTimeout(this.#timer);
    this.#waiting = [];
    this.#listeners.clear();
  }

  /** A long chat takes longer to show what is new. Then it is shown less often. */
  #measure(): void {
    const began = performance.now();
    setTimeout(() => {
      const wait = (performance.now() - began) / LARGEST_SHARE;
      this.#wait = Math.min(Math.max(wait, SHORTEST_WAIT_MS), LONGEST_WAIT_MS);
    });
  }

  #deliver(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const events = this.#waiting;
    this.#waiting = [];
    this.#measure();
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
