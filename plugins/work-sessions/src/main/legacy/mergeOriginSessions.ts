import type { WorkSession } from '../../contracts';
import type { OriginSession } from './originDatabase';

/**
 * The sessions with those of the earlier app that are new to them. It had put chats together that the agent knows one by
 * one: where sessions were made for such chats meanwhile, the earlier one takes their place, and all that is in them.
 */
export function mergeOriginSessions(current: readonly WorkSession[], origin: readonly OriginSession[]): WorkSession[] {
  const known = new Set(current.map(({ id }) => id));
  const added = origin.filter(({ id }) => !known.has(id));
  const ownerOf = new Map(added.flatMap((session) => session.chatIds.map((chatId) => [chatId, session] as const)));
  const replacementOf = ({ chatIds: [first = '', ...others] }: WorkSession) => {
    const owner = ownerOf.get(first);
    return owner && others.every((chatId) => ownerOf.get(chatId) === owner) ? owner : undefined;
  };
  const replacements = new Map(current.map((session) => [session, replacementOf(session)] as const));
  const kept = current.filter((session) => !replacements.get(session));
  const held = new Set(kept.flatMap(({ chatIds }) => chatIds));
  const made = added.flatMap((session): WorkSession[] => {
    const chatIds = session.chatIds.filter((chatId) => !held.has(chatId));
    if (session.chatIds.length > 0 && chatIds.length === 0) return [];
    const before = current.filter((one) => replacements.get(one) === session);
    const lender = before.find((one) => one.chatIds.includes(chatIds[0]!));
    return [
      {
        title: 'New session',
        titleSource: 'default',
        archived: false,
        archiveChangedAt: 0,
        workspaceId: null,
        branch: null,
        directory: null,
        updatedAt: session.createdAt,
        ...lender,
        id: session.id,
        pinned: before.some(({ pinned }) => pinned),
        createdAt: session.createdAt,
        chatIds,
        ...(before.length > 0 && { replaces: before.map(({ id }) => id) }),
      },
    ];
  });
  return [...kept, ...made];
}
