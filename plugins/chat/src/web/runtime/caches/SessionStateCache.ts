import { type AgentSessionState, createEmptySessionState } from '../state/AgentSessionState';
import { toSessionMessages } from '../state/SessionMessages';

const MOST_KEPT = 30;
/** As many as a chat begins with when it is opened. */
const NEWEST = 50;

/** What follows a chat. */
interface Follower {
  sessionId: string;
  getState: () => AgentSessionState;
  isAttachedToEvents: boolean;
  /** Another one follows the chat from now on. */
  giveWay: () => void;
}

/** The newest messages of the chats that were shown last. Shown again, a chat has them at once, and asks for the rest. */
export class SessionStateCache {
  readonly #states = new Map<string, AgentSessionState>();
  /** Chats that were left while their agents worked. They are followed to the end, and what comes meanwhile counts. */
  readonly #followed = new Map<string, Follower>();

  keep(chat: Follower): void {
    this.#followed.set(chat.sessionId, chat);
    this.#catchUp();
  }

  get(sessionId: string): AgentSessionState | undefined {
    this.#catchUp();
    return this.#states.get(sessionId);
  }

  /** The same for whoever follows the chat from now on: one is enough, as each holds all of its messages. */
  take(sessionId: string): AgentSessionState | undefined {
    const state = this.get(sessionId);
    this.#followed.get(sessionId)?.giveWay();
    this.#followed.delete(sessionId);
    return state;
  }

  clear(): void {
    this.#states.clear();
    this.#followed.clear();
  }

  #catchUp(): void {
    for (const [id, chat] of this.#followed) {
      this.#keepNewest(chat.getState());
      if (!chat.isAttachedToEvents) this.#followed.delete(id);
    }
  }

  #keepNewest({ sessionId, session, loadState, messageOrder, messagesById }: AgentSessionState): void {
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
      messagesById: toSessionMessages(newest.flatMap((id) => messagesById.get(id) ?? [])),
    });
    const [oldest] = this.#states.keys();
    if (this.#states.size > MOST_KEPT && oldest !== undefined) this.#states.delete(oldest);
  }
}
