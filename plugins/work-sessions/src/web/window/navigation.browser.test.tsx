/*
 * Exercises the main window's state in a real browser: focus, open session, covering view,
 * detached views and panes. Each test builds a window with `open` or `openSessionWindow`, acts
 * through methods, commands or clicks, and then reads the state, the context keys or the stored
 * layout. Calling `open` again within a test stands for a restart, because both windows share the
 * browser's storage.
 */
import { parseStoredLayout, sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { viewedWorkSessionId } from '../activity/activityTracking';
import { visibleSessionOrder } from '../list/visibleSessionOrder';
import { openSessionWindow } from '../../testing/openSessionWindow';
import { chat } from '../../testing/sessionFixtures';
import { sessionPanes } from '../../testing/sessionPanes';
import { readStoredFocus } from './windowFocus';

// The focus outlives a window in `localStorage`, so one left by an earlier test would decide how
// the next window begins.
beforeEach(() => localStorage.clear());

const BOARD = 'vorn.trial/board';

/**
 * Session `a` has a workspace, `b` explicitly has none, and `c` starts without panes; the tests
 * rely on these differences.
 */
async function open() {
  await page.viewport(1224, 760);
  const opened = await openSessionWindow({
    sessions: { a: sessionPanes(['of a']), b: sessionPanes(['of b']), c: sessionPanes([]) },
    workspaceOf: { a: 'ws-a', b: null },
  });
  await render(opened.view);
  const sdk = opened.kernel.sdkFor('vorn.work-sessions');
  const sessionWindow = sdk.domainObjects.get(sessionsWindowObject)!;
  // Lists the keys that are on, in the fixed order of this array, so a test can compare the whole
  // set at once. The provider sets them by their bare names; here they are read with the plugin id
  // in front.
  const contextKeys = () =>
    ['workSessionActive', 'workSessionsViewShown', 'paneTargetActive', 'workspaceActive'].filter((key) =>
      sdk.context.get(`vorn.work-sessions/${key}`),
    );
  return { ...opened, sdk, sessionWindow, contextKeys };
}

// With no focus, opening `a` changes nothing. The focus `ws-b` leaves `a` out, so opening it moves
// the focus to `ws-a`; `b` has no workspace and moves it to `unscoped`.
test('the focus follows a session that it leaves out, and is there again after a restart', async () => {
  const { sessionWindow, show, contextKeys } = await open();
  await show('a');
  expect(sessionWindow.getState().focus).toBeNull();
  await sessionWindow.methods.setFocus({ focus: 'ws-b' });
  await show('a');
  expect(sessionWindow.getState().focus).toBe('ws-a');
  expect(contextKeys()).toEqual(['workSessionActive', 'paneTargetActive', 'workspaceActive']);
  await show('b');
  expect(sessionWindow.getState().focus).toBe('unscoped');
  // The focus is stored with each commit, but the open session only after ten seconds without a
  // change, so this second window gets the first and not the second.
  expect((await open()).sessionWindow.getState()).toMatchObject({ focus: 'unscoped', activeWorkSessionId: null });
});

// The window's own key wins over the other two, even when it holds `null` or text that cannot be
// parsed; both give no focus instead of an error.
test.each([
  [{ 'vorn.workbench.navigator:main': '{"focus":"ws-1"}' }, 'ws-1'],
  [{ 'vorn-ui.session-list-view:v1': '{"focus":"unscoped"}' }, 'unscoped'],
  [{ 'vorn-ui.session-list-view:v1': '{"focus":""}' }, null],
  [{ 'vorn.work-sessions.window:main': 'null', 'vorn.workbench.navigator:main': '{"focus":"ws-1"}' }, null],
  [{ 'vorn.work-sessions.window:main': '{broken' }, null],
])('from %j the window begins with the focus %s', (stored, focus) => {
  for (const [key, text] of Object.entries(stored)) localStorage.setItem(key, text);
  expect(readStoredFocus('main')).toBe(focus);
});

// Showing a view leaves `activeWorkSessionId` alone, which is why clearing the view is enough to
// bring the session back.
test('a view covers the open session, which is there again afterwards', async () => {
  const { sdk, sessionWindow, show, contextKeys } = await open();
  await show('a');
  await sessionWindow.methods.showView({ view: BOARD });
  await expect.element(page.getByText('A board of all')).toBeVisible();
  expect(contextKeys()).toEqual(['workSessionsViewShown']);
  expect(viewedWorkSessionId(sdk)).toBeUndefined();
  await sessionWindow.methods.showView({ view: null });
  await expect.element(page.getByTestId('body-of a')).toBeVisible();
  // Nobody contributes this view, so the keys and the viewed session are as if no view were set.
  // `workspaceActive` is missing because the focus is still null.
  await sessionWindow.methods.showView({ view: 'vorn.gone/view' });
  expect(contextKeys()).toEqual(['workSessionActive', 'paneTargetActive']);
  expect(viewedWorkSessionId(sdk)).toBe('a');
});

test('a window whose page has crashed comes back to what it showed, unless that makes it crash at once', async () => {
  // Only these two are faked, so other timing in the page goes on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { sessionWindow, show } = await open();
  await show('b');
  await sessionWindow.methods.showView({ view: BOARD });
  await expect.element(page.getByText('A board of all')).toBeVisible();
  // Exactly the time after which `useReturnAfterReload` writes down what is shown. The visible
  // board before it makes sure that the state to be kept has been rendered.
  vi.advanceTimersByTime(10_000);
  // This window takes the record and removes it. The next one opens before another ten seconds
  // have passed, finds no record and begins empty, which is what ends a loop of crashes.
  expect((await open()).sessionWindow.getState()).toMatchObject({ activeWorkSessionId: 'b', view: BOARD });
  expect((await open()).sessionWindow.getState()).toMatchObject({ activeWorkSessionId: null, view: null });
});

test('a view moves into a window of its own, from which it opens sessions here, and back', async () => {
  const { sessionWindow, openedWindows, windows, secondaryView } = await open();
  await sessionWindow.methods.showView({ view: BOARD });
  await page.getByRole('button', { name: 'Pop out' }).click();
  // `detachedViews` is derived from the windows object and follows its changes, hence the waiting.
  await vi.waitFor(() => expect(sessionWindow.getState()).toMatchObject({ view: null, detachedViews: [BOARD] }));
  expect(openedWindows).toMatchObject([{ key: BOARD, title: 'Board', width: 900, params: { view: BOARD } }]);
  // Asking for a view that is detached raises its window, and the main window keeps `view` at
  // null.
  await sessionWindow.methods.showView({ view: BOARD });
  await vi.waitFor(() => expect(windows.state.windows.w1?.focused).toBe(true));
  expect(sessionWindow.getState().view).toBeNull();

  // The page of the second window is rendered into the same document, so both can be driven from
  // one test.
  const other = await render(await secondaryView('w1', openedWindows[0]!));
  await sessionWindow.methods.setFocus({ focus: 'unscoped' });
  // The browser tells the other windows of what one has stored, but not the page itself.
  window.dispatchEvent(new StorageEvent('storage', { key: 'vorn.work-sessions.window:main' }));
  // The text proves that the new focus and `detached` reached the props. The click then opens `a`
  // by way of the command, as the view is not docked.
  await other.getByText('A board of unscoped, detached').click();
  await vi.waitFor(() => expect(sessionWindow.getState().activeWorkSessionId).toBe('a'));
  await other.getByRole('button', { name: 'Dock' }).click();
  await vi.waitFor(() => expect(sessionWindow.getState()).toMatchObject({ view: BOARD, detachedViews: [] }));
});

// The chat belongs to `a` but has no pane there at first. Passing by leaves the one pane alone,
// opening adds the chat as the second, and the notes tab placed over it is the third. Opening
// again must reveal the existing chat pane, so the count stays at 3.
test('who opens a session that waits for them comes to the chat that asks, also when its pane was closed or is covered', async () => {
  const asking = chat('asking', { pendingQuestionIds: ['q'] }, { workSessionId: 'a' });
  const { show, run, stored, panes } = await openSessionWindow({
    sessions: { a: sessionPanes(['notes']) },
    chats: { asking },
  });
  visibleSessionOrder.set(['a']);
  await run('next-work-session');
  expect(stored('a').panes, 'who passes it').toHaveLength(1);
  await show('a');
  const shown = () => stored('a').panes.find(({ id }) => id === stored('a').activePaneId)?.object?.id;
  await vi.waitFor(() => expect(shown()).toBe('asking'));
  const groupId = stored('a').activePaneId!;
  await panes.methods.open({ workSessionId: 'a', kind: 'vorn.trial/notes', placement: 'tab', groupId });
  expect(shown()).not.toBe('asking');
  await show('a');
  await vi.waitFor(() => expect(shown()).toBe('asking'));
  expect(stored('a').panes).toHaveLength(3);
});

// Nothing closes the session explicitly. The window notices that the lookup fails and takes the
// workspace from the session as it last knew it.
test('deleting the open session shows the New Session page, which goes on in its workspace', async () => {
  const { sessionWindow, sessions, show, activeWorkspaceId } = await open();
  await show('a');
  await sessions.methods.remove({ id: 'a' });
  await vi.waitFor(() => expect(sessionWindow.getState().activeWorkSessionId).toBeNull());
  await expect.element(page.getByText('What should we work on?')).toBeVisible();
  expect(activeWorkspaceId()).toBe('ws-a');
});

// Two agent panes exist beside `of a`, which is active. Opening the kind without `another` goes to
// `last`, the later of the two, and adds no fourth pane.
test('opening a kind of pane reveals the last one of that kind', async () => {
  const { sessionWindow, panes, stored, show } = await open();
  await show('a');
  // Leaves `placement` out altogether when none is given, instead of passing it as undefined.
  const openPane = (placement?: 'tab' | 'group') =>
    sessionWindow.methods.openPane({ kind: 'vorn.trial/agent', ...(placement && { placement }) });
  await openPane('group');
  await panes.methods.open({ workSessionId: 'a', kind: 'vorn.trial/agent', paneId: 'last' });
  await panes.methods.activate({ workSessionId: 'a', paneId: 'of a' });
  await openPane();
  await vi.waitFor(() => expect(stored('a').activePaneId).toBe('last'));
  expect(stored('a').panes).toHaveLength(3);
});

// The first agent pane makes a second group and the other two join it, giving `[1, 3]`.
test('further panes of a kind with a group of its own join the last one there', async () => {
  const { sessionWindow, panes, stored, show } = await open();
  await show('a');
  for (let count = 0; count < 3; count++) {
    await sessionWindow.methods.openPane({ kind: 'vorn.trial/agent', placement: 'group', another: true });
    // Going back to the first group each time shows that the next pane joins its own kind and not
    // whatever is active.
    await panes.methods.activate({ workSessionId: 'a', paneId: 'of a' });
  }
  const groups = () => parseStoredLayout(stored('a').layout)?.groups.map(({ tabs }) => tabs.length);
  await vi.waitFor(() => expect(groups()).toEqual([1, 3]));
});

test('the commands go through the sessions as the list shows them', async () => {
  const { run, show, sessionWindow } = await open();
  const active = () => sessionWindow.getState().activeWorkSessionId;
  // A narrow window shows no list.
  await show('a');
  await run('next-work-session');
  expect(active()).not.toBe('a');

  // With `a` outside the order `b`, `c`, next starts at `b`, and previous wraps from there to `c`.
  // There is no eighth session, so that command changes nothing, while the first is `b`.
  visibleSessionOrder.set(['b', 'c']);
  // The open one is not in the list.
  await show('a');
  await run('next-work-session');
  expect(active()).toBe('b');
  await run('previous-work-session');
  expect(active()).toBe('c');
  await run('work-session-8');
  expect(active()).toBe('c');
  await run('work-session-1');
  expect(active()).toBe('b');
});

// The focus `ws-b` does not match `ws-a`, so no workspace is chosen the first time. Opening `a`
// again moves the focus to `ws-a`, and then leaving it does choose that workspace.
test('a new session begins in the workspace of the open one, unless the list is focused elsewhere', async () => {
  const { run, show, sessionWindow, activeWorkspaceId } = await open();
  await show('a');
  await sessionWindow.methods.setFocus({ focus: 'ws-b' });
  await run('new-work-session');
  expect([sessionWindow.getState().activeWorkSessionId, activeWorkspaceId()]).toEqual([null, null]);
  await show('a');
  await run('new-work-session');
  expect(activeWorkspaceId()).toBe('ws-a');
});

test('without a sidebar the search opens too, begins empty, and gives the keyboard back', async () => {
  const { run } = await open();
  await render(<input aria-label="Prompt" />);
  const prompt = page.getByLabelText('Prompt');
  await prompt.click();
  const search = page.getByPlaceholder('Search sessions and workspaces');
  // The second round would find `first` in the field if the words were kept, and shows that the
  // keyboard returns to the prompt more than once.
  for (const words of ['first', 'second']) {
    void run('search-work-sessions');
    await expect.element(search).toHaveFocus();
    await expect.element(search).toHaveValue('');
    await userEvent.keyboard(`${words}{Escape}`);
    await expect.element(prompt).toHaveFocus();
  }
});
