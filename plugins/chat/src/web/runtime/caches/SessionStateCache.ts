import { type AgentSessionState, createEmptySessionState } from '../state/AgentSessionState';

const MOST_KEPT = 30;
/** As many as a chat begins with when it is opened. */
const NEWEST = 50;

/** The newest messages of the chats that were shown last. Shown again, a chat has them at once, and asks for the rest. */
export class SessionStateCache {
  readonly #states = new Map<string, AgentSessionState>();

  keep({ sessionId, session, loadState, messageOrder, messagesById }: AgentSessionState): void {
    this.#states.delete(sessionId);
    // What a revert hides may be all that there is among the newest ones.
    if (loadState.type !== 'ready' || session?.revert) return;
    const newest = messageOrder.slice(-NEWEST);
    this.#states.set(sessionId, {
      ...createEmptySessionState(sessionId),
      session,
      loadState,
      olderHistory: { type: newest.length < messageOrder.length ? 'loading' : 'complete' },
      messageOrder: newest,
      messagesById: Object.fromEntries(newest.flatMap((id) => (messagesById[id] ? [[id, messagesById[id]]] : []))),
    });
    const [oldest] = this.#states.keys();
    if (this.#states.size > MOST_KEPT && oldest !== undefined) this.#states.delete(oldest);
  }

  get(sessionId: string): AgentSessionState | undefined {
    return this.#states.get(sessionId);
  }

  clear(): void {
    this.#states.clear();
  }
}
