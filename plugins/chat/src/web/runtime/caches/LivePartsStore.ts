/*
 * Collects the text of parts from stream events and lays it over message lists that are fetched
 * while an agent writes. patchMessagesWithLiveParts wraps the session's messages call, so that
 * reading the data of an answer runs patchMessages with what the store holds at that moment. An
 * entry starts with a full update or with a delta that has an offset, grows with further deltas,
 * and leaves on removal, at idle, after a reconnect or when its lifetime is over. No timer runs:
 * apply and patchMessages clear out expired entries before they do anything else.
 */
import { isRecord } from '@vorn/kernel';
import type { AgentClient, AgentMessage, AgentPart } from '@vorn/agent-client';
import { overrideSession } from '../backend/overrideSession';
import { type AgentEvent, STREAM_RECONNECTED } from '../events/agentEvents';
import { isTextLikePart } from '../state/reduceSessionEvent';

/**
 * A list asked for before a part ended may arrive afterwards, so the finished part stays this
 * long.
 */
const ENDED_LIFETIME_MS = 10_000;

interface LivePart {
  sessionId: string;
  messageId: string;
  /** All text that the stream has delivered. */
  text: string;
  /** Where that begins, when the window has listened only since the middle of the part. */
  offset?: number;
  /**
   * Set once the part has an end. The whole part is kept, as it takes the place of an unfinished
   * copy.
   */
  ended?: { part: AgentPart; expiresAt: number };
}

const hasEnded = (part: AgentPart) => isTextLikePart(part) && part.time?.end !== undefined;

/**
 * The text of parts that are still being written. A list fetched meanwhile shows just this text: less would take words
 * away, and to more than this the stream would add words that are there already.
 */
export class LivePartsStore {
  readonly #parts = new Map<string, LivePart>();

  apply({ type, properties, sessionId }: AgentEvent): void {
    this.#dropExpired();
    const { part, partID, messageID, field, delta, offset } = properties;
    switch (type) {
      case 'message.part.updated':
        if (isRecord(part) && typeof part.id === 'string') this.#update(part as unknown as AgentPart);
        return;
      case 'message.part.delta': {
        if (field !== 'text' || typeof partID !== 'string' || typeof delta !== 'string') return;
        const live = this.#parts.get(partID);
        if (live && !live.ended) live.text += delta;
        // An unknown part begins here only with an offset: without one, nothing tells how much
        // text goes before the delta.
        if (live || !sessionId || typeof messageID !== 'string' || typeof offset !== 'number') return;
        this.#parts.set(partID, { sessionId, messageId: messageID, text: delta, offset });
        return;
      }
      case 'message.part.removed':
        this.#parts.delete(String(partID));
        return;
      case 'message.removed':
        this.#dropWhere((live) => live.messageId === messageID);
        return;
      case 'session.idle':
        // Finished parts stay for lists that are still on their way.
        if (sessionId) this.#dropWhere((live) => live.sessionId === sessionId && !live.ended);
        return;
      case 'session.deleted':
        if (sessionId) this.#dropWhere((live) => live.sessionId === sessionId);
        return;
      case STREAM_RECONNECTED:
        // Words may have been missed in between.
        this.#dropWhere((live) => !live.ended);
    }
  }

  patchMessages<Messages>(sessionId: string, messages: Messages): Messages {
    this.#dropExpired();
    if (!Array.isArray(messages) || ![...this.#parts.values()].some((live) => live.sessionId === sessionId)) {
      return messages;
    }
    return messages.map((message: AgentMessage) => {
      if (!Array.isArray(message.parts)) return message;
      const parts = message.parts.map((part) => this.#patchPart(sessionId, part));
      return parts.some((part, index) => part !== message.parts[index]) ? { ...message, parts } : message;
    }) as Messages;
  }

  clear(): void {
    this.#parts.clear();
  }

  #update(part: AgentPart): void {
    const { id, sessionID, messageID } = part;
    if (!isTextLikePart(part) || typeof sessionID !== 'string' || typeof messageID !== 'string') {
      this.#parts.delete(id);
      return;
    }
    this.#parts.set(id, {
      sessionId: sessionID,
      messageId: messageID,
      text: part.text ?? '',
      ...(hasEnded(part) && { ended: { part, expiresAt: Date.now() + ENDED_LIFETIME_MS } }),
    });
  }

  #patchPart(sessionId: string, fetched: AgentPart): AgentPart {
    const live = this.#parts.get(fetched.id);
    if (!live || live.sessionId !== sessionId) return fetched;
    if (hasEnded(fetched)) {
      // The list has the finished part, so the unfinished entry has no more use.
      if (!live.ended) this.#parts.delete(fetched.id);
      return fetched;
    }
    if (!isTextLikePart(fetched)) return fetched;
    const { text } = fetched;
    if (live.offset) {
      // A list that ends before the offset would leave a gap, so nothing is joined yet. With
      // offset 3, "run on" gives "run", and the heard " on and on" follows it.
      if (live.offset > text.length) return fetched;
      live.text = text.slice(0, live.offset) + live.text;
      live.offset = 0;
    }
    // A text that the final one does not begin with is no older copy of it, so it stands.
    if (live.ended) return live.text.startsWith(text) ? live.ended.part : fetched;
    const isSameText = live.text.startsWith(text) || text.startsWith(live.text);
    // An equal text gives back the same object, by which patchMessages sees that the message needs
    // no copy.
    return isSameText && text !== live.text ? { ...fetched, text: live.text } : fetched;
  }

  #dropWhere(isGone: (live: LivePart) => boolean): void {
    for (const [id, live] of this.#parts) if (isGone(live)) this.#parts.delete(id);
  }

  #dropExpired(): void {
    const now = Date.now();
    this.#dropWhere(({ ended }) => ended !== undefined && ended.expiresAt <= now);
  }
}

export function patchMessagesWithLiveParts<Client extends Pick<AgentClient, 'session'>>(
  client: Client,
  store: LivePartsStore,
): Client {
  return overrideSession(client, (session) => ({
    messages: async (...args: Parameters<typeof session.messages>) => {
      const answer = await session.messages(...args);
      const sessionID = args[0]?.sessionID ?? '';
      let patched: typeof answer.data;
      return {
        ...answer,
        // Patched when it is used: the stream goes on while the one who asked waits for other answers.
        get data() {
          // The first list made is kept, so later reads give the same one.
          return (patched ??= store.patchMessages(sessionID, answer.data));
        },
      };
    },
  }));
}
