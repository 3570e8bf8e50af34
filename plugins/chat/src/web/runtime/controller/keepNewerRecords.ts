import type { AgentMessage } from '@vorn/agent-client';
import type { AgentSessionState, SessionEvent } from '../state/AgentSessionState';

/** The id of the record that an event of the stream replaced or removed as a whole. */
export function changedRecordOf(event: SessionEvent): string | undefined {
  switch (event.type) {
    case 'session.updated':
      return event.session.id;
    case 'message.updated':
      return event.info.id;
    case 'message.removed':
      return event.messageId;
    case 'part.updated':
      return event.part.id;
    case 'part.removed':
      return event.partId;
    default:
      return undefined;
  }
}

/** A page of messages is as old as its request: records that the stream has changed since then stay as they are. */
export function keepNewerRecords(
  page: readonly AgentMessage[],
  held: AgentSessionState['messagesById'],
  changed: ReadonlySet<string>,
): AgentMessage[] {
  const inPage = new Set(page.map(({ info }) => info.id));
  const kept = page.flatMap((message): AgentMessage[] => {
    const { info, parts } = message;
    const newer = held.get(info.id);
    if (!newer) return changed.has(info.id) ? [] : [message];
    const newerParts = new Map(newer.parts.filter(({ id }) => changed.has(id)).map((part) => [part.id, part]));
    const inPlace = parts.flatMap((part) => {
      if (!changed.has(part.id)) return [part];
      const replacement = newerParts.get(part.id);
      newerParts.delete(part.id);
      return replacement ? [replacement] : [];
    });
    return [{ info: changed.has(info.id) ? newer.info : info, parts: [...inPlace, ...newerParts.values()] }];
  });
  const added = [...held.values()].filter(({ id }) => changed.has(id) && !inPage.has(id));
  return [...kept, ...added.map(({ info, parts }) => ({ info, parts: [...parts] }))];
}
