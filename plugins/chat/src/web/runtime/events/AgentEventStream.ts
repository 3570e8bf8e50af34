import { Listeners } from '@vorn/kernel';
import { type AgentEvent, type AgentEventSource, normalizeAgentEvent, STREAM_RECONNECTED } from './agentEvents';

type SubscribeToEvents = (options: { signal: AbortSignal }) => Promise<{ stream: AsyncIterable<unknown> }>;

const RECONNECT_DELAY_MS = 1000;
const MAX_RECONNECT_DELAY_MS = 30_000;

/**
 * The window's one subscription to what happens on the agent server. It is open while somebody listens, comes back after
 * every drop, and then says so.
 */
export class AgentEventStream implements AgentEventSource {
  readonly #subscribeToEvents: SubscribeToEvents;
  readonly #listeners = new Listeners<[event: AgentEvent]>();
  #abortController?: AbortController;
  #connectionPromise?: Promise<void>;
  #nextReconnectDelayMs = RECONNECT_DELAY_MS;
  #hadConnection = false;
  #stopped = false;

  constructor(subscribeToEvents: SubscribeToEvents) {
    this.#subscribeToEvents = subscribeToEvents;
  }

  subscribe(listener: (event: AgentEvent) => void): () => void {
    const leave = this.#listeners.add(listener);
    this.#connect();
    return () => {
      leave();
      if (this.#listeners.size === 0) this.#abortController?.abort();
    };
  }

  dispose(): void {
    this.#stopped = true;
    this.#abortController?.abort();
  }

  get #isWanted(): boolean {
    return !this.#stopped && this.#listeners.size > 0;
  }

  #connect(): void {
    if (this.#connectionPromise || !this.#isWanted) return;
    const connection = this.#keepConnected().finally(() => {
      if (this.#connectionPromise !== connection) return;
      this.#connectionPromise = undefined;
      // Somebody may have come while the loop was ending.
      this.#connect();
    });
    this.#connectionPromise = connection;
  }

  async #keepConnected(): Promise<void> {
    while (this.#isWanted) {
      const attempt = new AbortController();
      this.#abortController = attempt;
      const isOver = () => attempt.signal.aborted || this.#stopped;
      const hadItems = await this.#read(attempt.signal, isOver);
      if (this.#abortController === attempt) this.#abortController = undefined;
      if (isOver() || !this.#isWanted) return;
      // A stream that ends before it said anything comes from a server that is not there.
      const wait = hadItems ? RECONNECT_DELAY_MS : this.#nextReconnectDelayMs;
      if (!hadItems) this.#nextReconnectDelayMs = Math.min(this.#nextReconnectDelayMs * 2, MAX_RECONNECT_DELAY_MS);
      await new Promise((resolve) => setTimeout(resolve, wait));
    }
  }

  /** Reads one stream to its end. Answers whether it delivered anything. */
  async #read(signal: AbortSignal, isOver: () => boolean): Promise<boolean> {
    let hadItems = false;
    try {
      const { stream } = await this.#subscribeToEvents({ signal });
      for await (const item of stream) {
        if (isOver()) return hadItems;
        if (!hadItems) {
          hadItems = true;
          this.#nextReconnectDelayMs = RECONNECT_DELAY_MS;
          if (this.#hadConnection) this.#listeners.notify({ type: STREAM_RECONNECTED, properties: {} });
          this.#hadConnection = true;
        }
        const event = normalizeAgentEvent(item);
        if (event) this.#listeners.notify(event);
      }
    } catch (error) {
      if (!isOver()) console.warn('[vorn.chat] The event stream disconnected', error);
    }
    return hadItems;
  }
}
