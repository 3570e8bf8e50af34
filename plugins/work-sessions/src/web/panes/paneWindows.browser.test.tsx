/*
 * Checks in a real browser how a pane moves into a window of its own and back, and which field
 * gets what is typed on the way. Most tests begin with open(), act by commands, clicks or the
 * window methods, and then read the stored panes, the state of the windows or the text in a field.
 * Windows are named w1, w2 in the order they open. The view of a second window is rendered into
 * the same page as the main one, so both share one document and its keyboard events.
 */
import { kernelWindowsObject } from '@vorn/kernel';
import { dropGroupOnGroup, type Layout, PANE_WINDOW_VIEW } from '@vorn/plugin-work-sessions/contracts';
import { whenPassed } from '@vorn/ui';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openSessionWindow } from '../../testing/openSessionWindow';
import { createPane, sessionPanes } from '../../testing/sessionPanes';
import { askForKeys } from '../keyboard/keysBetweenWindows';

/**
 * A test that passes whenOpened decides itself when the new window is there, or that it fails, and
 * can type in between.
 */
async function open(whenOpened?: Promise<void>) {
  await page.viewport(1224, 760);
  const sessions = { s: sessionPanes(['a', 'b']), other: sessionPanes(['x']) };
  const opened = await openSessionWindow({ sessions, ...(whenOpened && { whenOpened }) });
  await render(opened.view);
  await opened.show('s');
  // Waits for the body of b, so that no test begins before the session is shown.
  await expect.element(page.getByTestId('body-b')).toBeVisible();
  return opened;
}

test('a pane moves into a window of its own and back', async () => {
  const { run, stored, openedWindows, windows } = await open();
  await page.getByRole('button', { name: 'Pop out b' }).click();
  await expect.element(page.getByText('This view is open in a separate window.')).toBeVisible();
  // The key joins session and pane: s and b give s/b.
  expect(openedWindows).toEqual([
    { view: PANE_WINDOW_VIEW, key: 's/b', title: 'b', params: { workSessionId: 's', paneId: 'b' } },
  ]);
  // Going to a and back to b finds no text field of b here, so its tab panel has to take the
  // keyboard.
  await run('pane-1');
  await run('pane-2');
  await expect.element(page.getByRole('tabpanel', { name: 'b' })).toHaveFocus();
  await page.getByRole('button', { name: 'Bring to front' }).click();
  await vi.waitFor(() => expect(windows.state.windows.w1?.focused).toBe(true));
  await page.getByRole('button', { name: 'Dock', exact: true }).click();
  await expect.element(page.getByTestId('body-b')).toBeVisible();
  await vi.waitFor(() => expect(stored('s').activePaneId).toBe('b'));
});

test('a column whose pane has a window of its own shows no other one once somebody works beside it', async () => {
  await page.viewport(1224, 760);
  // Drops the second group into that of a, so the column has another tab that it could wrongly
  // show once b is elsewhere.
  const layout = (given: Layout) => dropGroupOnGroup(given, given.groups[1]!.id, 'a', 'inside');
  const opened = await openSessionWindow({ sessions: { s: sessionPanes(['a', 'b', 'c'], { layout }) } });
  await render(opened.view);
  await opened.show('s');
  await opened.run('pane-2');
  await opened.run('move-pane-to-new-window', { paneId: 'b' });
  await expect.element(page.getByText('This view is open in a separate window.')).toBeVisible();
  await page.getByRole('tab', { name: 'c' }).click();
  await vi.waitFor(() => expect(opened.stored('s').activePaneId).toBe('c'));
  // The same text was there before the click. Seen again after c became active, it shows that the
  // column did not turn to its other tab.
  await expect.element(page.getByText('This view is open in a separate window.')).toBeVisible();
});

test('what is typed while a pane gets a window of its own is in that window, ahead of what is typed there, and Enter runs it', async () => {
  // A promise runs its executor at once, so openWindow is the real resolve before open() goes on.
  let openWindow = () => {};
  const { run, secondaryView } = await open(new Promise((resolve) => (openWindow = resolve)));
  await page.getByRole('button', { name: 'Pop out b' }).click();
  await userEvent.keyboard('one ');
  openWindow();
  await expect.element(page.getByText('This view is open in a separate window.')).toBeVisible();
  await userEvent.keyboard('two ');
  askForKeys('b');
  await run('move-pane-to-new-window', { paneId: 'b' });
  await whenPassed();
  const params = { workSessionId: 's', paneId: 'b' };
  const sent: unknown[] = [];
  // Reads the field at the moment Enter arrives, which a look at the final text could not prove:
  // all the words must be in before it. Enter typed with no field focused has another target and
  // is not counted.
  const onKeyDown = ({ key, target }: KeyboardEvent) =>
    key === 'Enter' && target instanceof HTMLInputElement && sent.push(target.value);
  window.addEventListener('keydown', onKeyDown);
  onTestFinished(() => window.removeEventListener('keydown', onKeyDown));
  // Without a focused field the last words have nowhere to land in the main view, and must wait
  // for the window rendered next.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  await userEvent.keyboard('three{Enter}');
  await render(await secondaryView('w1', { view: PANE_WINDOW_VIEW, params }));
  // The three lots were typed before the window opened, after it opened and just before its view
  // rendered. A single entry also shows that Enter came once.
  await expect.poll(() => sent).toEqual(['one two three']);
});

test('what is typed for a window that cannot open is in the pane', async () => {
  // The executor swaps in the real reject, so the window fails only after the words were typed.
  let fail: (reason: Error) => void = () => {};
  await open(new Promise((_resolve, reject) => (fail = reject)));
  await page.getByRole('button', { name: 'Pop out b' }).click();
  await userEvent.keyboard('words');
  fail(new Error('no window'));
  await expect.element(page.getByLabelText('Text of b')).toHaveValue('words');
});

test('whoever closes the window of a pane writes on in the pane, wherever they wrote in the main window', async () => {
  const { kernel, run, windows } = await open();
  await run('move-pane-to-new-window', { paneId: 'b' });
  await page.getByLabelText('Text of a').click();
  await userEvent.keyboard('one');
  const { methods } = kernel.kernelSdk.domainObjects.get(kernelWindowsObject)!;
  await methods.focus({ windowId: 'w1' });
  // Not awaited, because the next words have to be typed while the window is still closing.
  const closing = methods.close({ windowId: 'w1' });
  await vi.waitFor(() => expect(windows.state.windows.main?.focused).toBe(true));
  await userEvent.keyboard('three');
  await closing;
  // What that window has heard comes late, and first.
  new BroadcastChannel('vorn.work-sessions/keys').postMessage(Array.from('two ').map((key) => ({ key })));
  // The keys of "two " are posted after "three" was typed, yet belong before it. The field of a
  // keeps "one", though it was the last one written in here.
  await expect.element(page.getByLabelText('Text of b')).toHaveValue('two three');
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('one');
});

test('what is typed while the second of two windows closes is for its pane alone', async () => {
  const { kernel, run } = await open();
  const { methods } = kernel.kernelSdk.domainObjects.get(kernelWindowsObject)!;
  // One after the other, so that w1 belongs to a and w2 to b.
  for (const paneId of ['a', 'b']) await run('move-pane-to-new-window', { paneId });
  for (const windowId of ['w1', 'w2']) {
    await methods.focus({ windowId });
    await methods.close({ windowId });
  }
  new BroadcastChannel('vorn.work-sessions/keys').postMessage(Array.from('words').map((key) => ({ key })));
  await expect.element(page.getByLabelText('Text of b')).toHaveValue('words');
  // The field of a must hold the "!" alone. Had the five keys been kept for a as well, they would
  // show up here.
  await run('pane-1');
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  await userEvent.keyboard('!');
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('!');
});

test('the window of a pane hides with its session', async () => {
  const { run, show, windows } = await open();
  await run('move-pane-to-new-window', { paneId: 'b' });
  // Seen as not hidden first, so that the later change to hidden is a real one.
  await vi.waitFor(() => expect(windows.state.windows.w1?.hidden).toBe(false));
  await show('other');
  await vi.waitFor(() => expect(windows.state.windows.w1?.hidden).toBe(true));
  await show('s');
  await vi.waitFor(() => expect(windows.state.windows.w1?.hidden).toBe(false));
});

test('whoever comes back to a session whose active pane has a window of its own writes to the agent beside it', async () => {
  const agent = createPane('b', { kind: 'vorn.trial/agent' });
  // Beside a, which gets the window, stand the agent b and the plain pane c. The words must go to
  // b because of its kind.
  const sessions = { s: sessionPanes(['a', agent, 'c']), other: sessionPanes(['x']) };
  const { run, show, view } = await openSessionWindow({ sessions });
  await render(view);
  await show('s');
  await run('move-pane-to-new-window', { paneId: 'a' });
  await expect.element(page.getByText('This view is open in a separate window.')).toBeVisible();
  await show('other');
  // The keyboard has to be in the other session first, or the way back would start from nowhere.
  await expect.element(page.getByLabelText('Text of x')).toHaveFocus();
  // Not awaited: the typing begins while the session is still on its way.
  void show('s');
  await userEvent.keyboard('words');
  await expect.element(page.getByLabelText('Text of b')).toHaveValue('words');
});

test('after a crash the main window is back in the session whose pane still has a window', async () => {
  await page.viewport(1224, 760);
  const { view, windows } = await openSessionWindow({ sessions: { s: sessionPanes(['a', 'b']) } });
  await render(view);
  const params = { workSessionId: 's', paneId: 'b' };
  const window = { role: 'secondary' as const, view: PANE_WINDOW_VIEW, params, focused: false, hidden: false };
  // Puts the window straight into the state, as if left over from before, and calls no show(). The
  // session must come up by itself.
  windows.update(({ windows: open }) => ({ windows: { ...open, w1: window } }));
  await expect.element(page.getByRole('tab', { name: 'b' })).toBeVisible();
  expect(windows.state.windows.w1?.hidden).toBe(false);
});

test('the other window shows the pane until it is closed, and goes once nobody writes there', async () => {
  const { secondaryView, panes, run, windows } = await open();
  await run('move-pane-to-new-window', { paneId: 'b' });
  const screen = await render(
    await secondaryView('w1', { view: PANE_WINDOW_VIEW, params: { workSessionId: 's', paneId: 'b' } }),
  );
  await screen.getByLabelText('Text of b').click();
  await userEvent.keyboard('words');
  // The clock stands still from here, so a slow machine cannot make the last keystroke look old.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  onTestFinished(() => clock.mockRestore());
  await panes.methods.close({ workSessionId: 's', paneId: 'b' });
  await expect.element(screen.getByText('This pane was closed')).toBeVisible();
  await userEvent.keyboard(' and more{Enter}');
  // The keys came after the pane was closed, and no time has passed since, so the window must
  // still be there.
  expect(windows.state.windows.w1).toBeDefined();
  // Adds five seconds to the frozen time, so the test need not wait for the pause after which the
  // window goes.
  clock.mockReturnValue(performance.now() + 5000);
  await vi.waitFor(() => expect(windows.state.windows.w1).toBeUndefined());
});
