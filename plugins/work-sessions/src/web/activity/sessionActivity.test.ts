/*
 * Folds fixture chats into session activities and checks the result, the row state it leads to,
 * and the way back from a chat to its session. Plain records stand in for the stores, so each case
 * runs the real functions from end to end.
 */
import { describe, expect, it } from 'vitest';
import { collectSessionActivities, sessionRowState, workSessionOfChat } from './sessionActivity';
import { byId, chat, session } from '../../testing/sessionFixtures';

describe('what happens in a session', () => {
  it('counts the work and the requests of subagents', () => {
    const chats = byId([
      chat('root', { completedAt: 50 }),
      chat('child', { status: 'retry', workingSince: 20 }, { parentId: 'root' }),
      chat('grandchild', { status: 'busy', workingSince: 10, pendingPermissionIds: ['p'] }, { parentId: 'child' }),
      chat('elsewhere', { pendingQuestionIds: ['q'] }),
    ]);
    const owner = session('s', { chatIds: ['root'] });
    // Busy wins over retry, the earlier start of 10 wins over 20, and the question of a chat
    // outside the tree stays out.
    expect(collectSessionActivities([owner], chats).s).toMatchObject({
      status: 'busy',
      workingSince: 10,
      completedAt: 50,
      pendingPermissionIds: ['p'],
      pendingQuestionIds: [],
    });
    expect(workSessionOfChat([owner], chats, 'grandchild')).toBe(owner);
    expect(workSessionOfChat([owner], chats, 'elsewhere')).toBeUndefined();
  });

  it('finds chats that name their session before the session names them', () => {
    // The session lists no chats here, so only the chat's own workSessionId ties the two together.
    const chats = byId([chat('new', { status: 'busy' }, { workSessionId: 's' })]);
    expect(collectSessionActivities([session('s')], chats).s?.status).toBe('busy');
  });

  // With a visit at 5, an end at 9 is news, while an end at exactly 5 is not.
  it.each([
    { activity: { pendingPermissionIds: ['p'], pendingQuestionIds: ['q'], status: 'busy' }, state: 'approval' },
    { activity: { pendingQuestionIds: ['q'], status: 'busy' }, state: 'input' },
    { activity: { status: 'retry', completedAt: 9 }, state: 'working' },
    { activity: { completedAt: 9 }, state: 'done' },
    { activity: { completedAt: 5 }, state: undefined },
  ] as const)('shows $state', ({ activity, state }) => {
    const chats = byId([chat('c', activity as never)]);
    const activities = collectSessionActivities([session('s', { chatIds: ['c'] })], chats);
    expect(sessionRowState(activities.s, 5)).toBe(state);
  });
});
