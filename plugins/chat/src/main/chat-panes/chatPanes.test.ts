/*
 * Checks what chat panes show for their chats: status, title, and whether a pane is opened at all.
 * Most tests use one session `s` with one agent pane `p` for chat `c`, replace the chat records,
 * let the queued pane writes finish, and read the pane back. Replies to permission requests are
 * set to fail in that setup. The sight rule is tested directly, without starting anything.
 */
import type { PermissionRequest } from '@vorn/plugin-core/contracts';
import { type Pane, PANE_WINDOW_VIEW, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AGENT_PANE_KIND, autoApproveObject, chatRef } from '../../contracts';
import { chatRecord, startChatMain, workSession } from '../testing/startChatMain';
import { isInSight } from './paneStatus';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const agentPane = (chatId: string): Pane => ({
  id: 'p',
  kind: AGENT_PANE_KIND,
  title: 'Agent',
  object: chatRef(chatId),
  metadata: {},
  ordinal: 1,
});

async function start(chats: ReturnType<typeof chatRecord>[], requests: PermissionRequest[] = []) {
  const started = await startChatMain({
    chats,
    sessions: [workSession('s', ['c'])],
    panes: { s: [agentPane('c')] },
    chatMethods: { permissionRequests: () => requests, replyPermission: () => Promise.reject(new Error('gone')) },
  });
  // Pane writes are queued behind promises, so a status read straight after a change would still
  // be the old one.
  const settle = () => vi.advanceTimersByTimeAsync(0);
  await settle();
  return {
    ...started,
    settle,
    // Given records replace the chats first; without any it just settles and reads. Undefined
    // means that the pane carries no mark.
    status: async (...records: ReturnType<typeof chatRecord>[]) => {
      if (records.length > 0) started.setChats(...records);
      await settle();
      return started.panes.state.byWorkSession.s?.panes[0]?.status;
    },
    activate: (activePaneId: string | null) =>
      started.panes.update(({ byWorkSession }) => ({
        byWorkSession: { s: { ...byWorkSession.s!, activePaneId } },
      })),
  };
}

test('a chat that finishes out of sight leaves its pane unread until the pane is shown', async () => {
  const { status, activate } = await start([chatRecord('c', { status: 'busy' })]);
  expect(await status()).toBe('busy');
  // The pane still says busy when the chat turns idle, and that pair is what makes it unread.
  expect(await status(chatRecord('c'))).toBe('unread');
  activate('p');
  expect(await status()).toBeUndefined();
});

test('a chat beside the pane that was opened last is in sight, also before anybody has moved the panes', async () => {
  const { status, activate } = await start([chatRecord('c', { status: 'busy' })]);
  // `plan` is not among the session's panes. It stands for another pane being active while the
  // layout says nothing about `p`.
  activate('plan');
  expect(await status(chatRecord('c'))).toBeUndefined();
});

test('a chat whose own window is hidden with its session is out of sight', () => {
  const session = { activePaneId: 'plan', layout: null };
  const windowOf = (hidden: boolean) => ({
    role: 'secondary' as const,
    view: PANE_WINDOW_VIEW,
    params: { workSessionId: 's', paneId: 'p' },
    focused: false,
    hidden,
  });
  // A shown window puts the pane in sight and a hidden one takes it out. With no window of its
  // own, the pane counts as in sight because another pane is active and no layout places it.
  const seen = [false, true].map((hidden) => isInSight('s', session, 'p', { windows: { w: windowOf(hidden) } }));
  expect([...seen, isInSight('s', session, 'p')]).toEqual([true, false, true]);
});

test('a question two subagents down asks for attention, and leaves no mark when it is over', async () => {
  const family = (pendingQuestionIds: string[]) => [
    chatRecord('c'),
    chatRecord('helper', {}, 'c'),
    chatRecord('scout', { pendingQuestionIds }, 'helper'),
  ];
  const { status } = await start(family(['q']));
  expect(await status()).toBe('attention');
  // The pane goes from attention to nothing. Only one that was busy or already unread can end up
  // unread.
  expect(await status(...family([]))).toBeUndefined();
});

test('a request that will be answered by itself asks for attention only when that fails', async () => {
  const request = { id: 'r', chatId: 'c', permission: 'bash', patterns: [], metadata: {} };
  const { status, chats, get } = await start([chatRecord('c', { status: 'busy' })], [request]);
  await get(autoApproveObject).methods.setMode({ mode: 'auto' });
  // No event has been emitted yet, so auto-approve has not seen the request. It is kept from
  // counting because the policy says that it will be answered.
  expect(await status(chatRecord('c', { status: 'busy', pendingPermissionIds: ['r'] }))).toBe('busy');
  chats.emit('permission-requested', { chatId: 'c', permissionId: 'r' });
  // The event starts the answer, the reply is refused and the hold is released. The clock has not
  // moved, so it is the failure that reveals the request, not the reveal timer.
  expect(await status()).toBe('attention');
});

test('a pane is titled like its chat, also when that is renamed', async () => {
  const { setChats, settle, panes } = await start([chatRecord('c')]);
  const titleAfter = async (title: string) => {
    setChats({ ...chatRecord('c'), title });
    await settle();
    return panes.state.byWorkSession.s?.panes[0]?.title;
  };
  // An empty chat title leaves the pane the title it already has.
  expect(await titleAfter('')).toBe('Agent');
  expect(await titleAfter('Settings schema')).toBe('Settings schema');
  expect(await titleAfter('Cache the schema')).toBe('Cache the schema');
});

test('each of many chats that are renamed at once changes its pane once', async () => {
  // The writes run one after another with a `setImmediate` turn after each, so thirty of them are
  // left to real time.
  vi.useRealTimers();
  const ids = Array.from({ length: 30 }, (_, index) => `c${index}`);
  const { get, setChats } = await startChatMain({
    chats: ids.map((id) => chatRecord(id)),
    sessions: ids.map((id) => workSession(id, [id])),
    panes: Object.fromEntries(ids.map((id) => [id, [agentPane(id)]])),
  });
  const panes = get(panesObject);
  let changes = 0;
  panes.subscribe(() => {
    changes++;
  });
  setChats(...ids.map((id) => ({ ...chatRecord(id), title: `Chat ${id}` })));
  const titles = () => Object.values(panes.getState().byWorkSession).map((session) => session.panes[0]?.title);
  await vi.waitFor(() => expect(titles()).toEqual(ids.map((id) => `Chat ${id}`)));
  // Each write changes the panes, which recomputes every badge while other writes still wait. A
  // count above 30 would mean that waiting changes were queued again.
  expect(changes).toBe(30);
});

test('a session with a chat gets its pane once: not after the person closed it', async () => {
  // `closed` has an entry without panes, which marks it as already shown, and `empty` has no chat,
  // so neither gets a pane. `later` arrives through the event instead of the initial list.
  const { panes, sessions } = await startChatMain({
    sessions: [workSession('new', ['c']), workSession('closed', ['d']), workSession('empty')],
    panes: { closed: [] },
  });
  await vi.advanceTimersByTimeAsync(0);
  sessions.emit('created', { workSession: workSession('later', ['e']) });
  await vi.advanceTimersByTimeAsync(0);
  const titles = Object.entries(panes.state.byWorkSession).map(([id, session]) => [
    id,
    ...session.panes.map((pane) => `${pane.id} ${pane.title} ${pane.object?.id}`),
  ]);
  expect(titles).toEqual([['closed'], ['new', 'agent:new Session new c'], ['later', 'agent:later Session later e']]);
});
