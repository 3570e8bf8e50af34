/*
 * Branches a chat: the new session takes over the settings of the old one and the messages whose
 * id sorts before the given one, which itself stays out.
 */
import { notFound } from '../http/errors';
import type { SessionRecord, Sessions } from './Sessions';

/** A new session with everything that was said before a message. */
export function forkSession(session: SessionRecord, messageID: string, sessions: Sessions): SessionRecord {
  const messages = sessions.messages(session.id);
  // Stands before `create`, so that an unknown message leaves no empty session behind.
  if (!messages.get(messageID)) throw notFound('Message', messageID);
  const { directory, metadata, agent, model, callers } = session;
  const fork = sessions.create({ directory, metadata, agent, model, callers, title: forkTitle(session.title) });
  sessions.copyMessages(
    messages.all().filter(({ info }) => info.id < messageID),
    fork.id,
  );
  return fork;
}

/** "Plan" → "Plan (fork #1)" → "Plan (fork #2)" */
export function forkTitle(title: string): string {
  // "Plan (fork #9)" gives "Plan" and "9", and so "Plan (fork #10)".
  const [, base, count] = /^(.+) \(fork #(\d+)\)$/s.exec(title) ?? [];
  return base ? `${base} (fork #${Number(count) + 1})` : `${title} (fork #1)`;
}
