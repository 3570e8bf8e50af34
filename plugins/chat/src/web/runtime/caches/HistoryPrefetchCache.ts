import type { AgentClient } from '@vorn/agent-client';
import { overrideSession } from '../backend/overrideSession';

const LIFETIME_MS = 30_000;
/** Exactly what the first load of a session asks for. */
const PAGE_SIZE = 50;

type Answers = { get?: Promise<unknown>; messages?: Promise<unknown> };
type CallName = keyof Answers;

/** Asks for a chat's history before the chat is shown, and keeps the answers for the first load. */
export class HistoryPrefetchCache {
  readonly #entries = new Map<string, { answers: Answers; expiresAt: number }>();

  prefetch(sessionID: string, client: Pick<AgentClient, 'session'>): void {
    const known = this.#entries.get(sessionID);
    if (known && known.expiresAt > Date.now()) return;
    // A server that refuses must not pass for an empty chat: then the load asks itself.
    const answers: Answers = {
      get: client.session.get({ sessionID }),
      messages: client.session.messages({ sessionID, limit: PAGE_SIZE }),
    };
    const entry = { answers, expiresAt: Date.now() + LIFETIME_MS };
    this.#entries.set(sessionID, entry);
    const drop = () => {
      if (this.#entries.get(sessionID) === entry) this.#entries.delete(sessionID);
    };
    for (const answer of Object.values(answers)) answer.catch(drop);
  }

  invalidate(sessionID: string | undefined): void {
    if (sessionID) this.#entries.delete(sessionID);
  }

  /** Each answer is given once. */
  take(sessionID: string, name: CallName): Promise<unknown> | undefined {
    const entry = this.#entries.get(sessionID);
    if (!entry) return undefined;
    if (entry.expiresAt <= Date.now()) {
      this.#entries.delete(sessionID);
      return undefined;
    }
    const answer = entry.answers[name];
    delete entry.answers[name];
    if (Object.keys(entry.answers).length === 0) this.#entries.delete(sessionID);
    return answer;
  }

  clear(): void {
    this.#entries.clear();
  }
}

const isExactly = (value: unknown, expected: Record<string, unknown>) =>
  typeof value === 'object' &&
  value !== null &&
  Object.keys(value).length === Object.keys(expected).length &&
  Object.entries(expected).every(([key, wanted]) => (value as Record<string, unknown>)[key] === wanted);

export function serveFromHistoryPrefetch<Client extends Pick<AgentClient, 'session'>>(
  client: Client,
  sessionID: string,
  cache: HistoryPrefetchCache,
): Client {
  const serve =
    (name: CallName, expected: Record<string, unknown>, call: (...args: never[]) => unknown) =>
    (...args: never[]) => {
      const early = isExactly(args[0], expected) ? cache.take(sessionID, name) : undefined;
      // A request that failed was nobody's yet: whoever needs the answer asks anew.
      return early ? early.catch(() => call(...args)) : call(...args);
    };
  return overrideSession(client, (session) => ({
    get: serve('get', { sessionID }, session.get),
    messages: serve('messages', { sessionID, limit: PAGE_SIZE }, session.messages),
  }));
}
