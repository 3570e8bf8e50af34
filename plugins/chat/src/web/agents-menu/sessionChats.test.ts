/*
 * Checks how sortChatsByPane divides the chats of a session, with panes and chats that each stand
 * for one exception.
 */
import { AGENT_PANE_KIND, chatRef, SUBAGENT_PANE_KIND } from '@vorn/plugin-chat/contracts';
import type { ChatRecord } from '@vorn/plugin-core/contracts';
import type { Pane } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { sortChatsByPane } from './sessionChats';

const chat = (id: string, updatedAt: number, rest: Partial<ChatRecord> = {}) =>
  ({ id, updatedAt, title: id, parentId: null, workSessionId: null, ...rest }) as ChatRecord;
const pane = (id: string, chatId: string, kind = AGENT_PANE_KIND) =>
  ({ id, kind, object: chatRef(chatId), metadata: {} }) as unknown as Pane;

test('every chat of the session can be reached, also when its pane was closed', () => {
  const chats = [
    chat('first', 1),
    chat('shown', 2),
    chat('by-owner', 3, { workSessionId: 's' }),
    chat('subagent', 4, { workSessionId: 's', parentId: 'first' }),
    chat('elsewhere', 5, { workSessionId: 'other' }),
  ];
  // Only p2 counts: the chat of p1 is not among the records, p3 repeats the chat of p2, and p4 is
  // of another kind, which leaves "first" closed.
  const panes = [pane('p1', 'gone'), pane('p2', 'shown'), pane('p3', 'shown'), pane('p4', 'first', SUBAGENT_PANE_KIND)];
  const { open, closed } = sortChatsByPane(
    { id: 's', chatIds: ['first', 'shown'] },
    panes,
    Object.fromEntries(chats.map((one) => [one.id, one])),
  );
  expect(open.map(({ chat: { id }, pane: { id: paneId } }) => [id, paneId])).toEqual([['shown', 'p2']]);
  // One belongs by its own session id, the other by the session's list. The subagent names the
  // session too, but has a parent.
  expect(closed.map(({ id }) => id)).toEqual(['by-owner', 'first']);
});
