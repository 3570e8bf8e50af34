import type { SessionMessage } from './AgentSessionState';

/** The messages of a session by their ids. */
export type SessionMessages = Pick<ReadonlyMap<string, SessionMessage>, 'get' | 'values'>;

export const toSessionMessages = (messages: Iterable<SessionMessage>): Map<string, SessionMessage> =>
  new Map(Array.from(messages, (message) => [message.id, message]));

/** One message as it is now, and all as they were: a long chat is not copied with each word of an answer. */
class MessagesWithNewer implements SessionMessages {
  constructor(
    readonly known: SessionMessages,
    readonly newer: SessionMessage,
  ) {}

  get(id: string): SessionMessage | undefined {
    return id === this.newer.id ? this.newer : this.known.get(id);
  }

  values() {
    return toSessionMessages(this.known.values()).set(this.newer.id, this.newer).values();
  }
}

/** The same messages but for one, which they have already. */
export function withChangedMessage(messages: SessionMessages, message: SessionMessage): SessionMessages {
  if (!(messages instanceof MessagesWithNewer)) return new MessagesWithNewer(messages, message);
  const isSame = messages.newer.id === message.id;
  return new MessagesWithNewer(isSame ? messages.known : toSessionMessages(messages.values()), message);
}
