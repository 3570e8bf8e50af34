/*
 * Runs the overlays in a real browser page, each test in a shell window of its own from
 * openShellWindow. Commands, keys and notifications go in through the kernel or the helpers, and
 * the tests then look at what the page shows. They cover the palette, the list of shortcuts,
 * toasts and notices. Two tests stop the clock to measure how long a toast stays.
 */
import { kernelCommandPoint, type PluginSdk } from '@vorn/kernel';
import { dispatchUnlessModal } from '@vorn/kernel/window';
import { shortcutsPanelPoint } from '@vorn/plugin-shell/contracts';
import { toast } from '@vorn/ui';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openShellWindow } from '../../testing/openShellWindow';

beforeEach(async () => {
  // Storage, route and window size belong to the page and outlast a test, so each one starts from
  // the same values.
  localStorage.clear();
  location.hash = '#/';
  await page.viewport(1200, 800);
});

/**
 * A locator looks its element up at each use, so one constant serves all tests, also after the
 * palette has closed.
 */
const palette = page.getByPlaceholder('Type a command…');

/**
 * The titles count through while the categories repeat after 20: with 120 commands, “Group 19”
 * holds 19, 39 and so on up to 119.
 */
const commands = (count: number) =>
  Array.from({ length: count }, (_, index) => ({
    id: `command-${index}`,
    title: `Do thing ${index}`,
    category: `Group ${index % 20}`,
  }));

test('the palette finds one command of thousands and runs it after it has closed', async () => {
  // Returns the dialog that is still open at the moment the command runs. The null expected below
  // thus proves that the palette had closed before, not merely soon after.
  const run = vi.fn(() => document.querySelector('[role=dialog]:not([data-closed])'));
  const { view, kernel } = await openShellWindow({
    contributes: { 'kernel/command': commands(2000) },
    web({ extensions }: PluginSdk) {
      for (const { id } of commands(2000)) extensions.implement(kernelCommandPoint, id, run);
    },
  });
  await render(view);
  await kernel.commands.execute('vorn.shell/command-palette');
  await expect.element(page.getByRole('option', { name: 'Show keyboard shortcuts' })).toHaveTextContent('Ctrl+/');
  // The palette starts with 25 rows and adds 25 at a time, so only a small part of over 2000
  // commands may be in the page.
  expect(page.getByRole('option').elements().length).toBeLessThan(100);
  await expect.element(palette).toHaveFocus();
  // Each typed word must begin a word of the command, and among the numbers 0 to 1999 only 1999
  // itself begins with “1999”.
  await userEvent.keyboard('thing 1999');
  await expect.element(page.getByRole('option').first()).toHaveTextContent('Do thing 1999');
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(run).toHaveBeenCalledOnce());
  expect(run).toHaveReturnedWith(null);
  await expect.element(palette).not.toBeInTheDocument();
});

test('the keys that open the palette close it, and all others rest meanwhile', async () => {
  const { view, kernel } = await openShellWindow();
  await render(view);
  const press = (chord: string) => dispatchUnlessModal(kernel, chord);
  press('Ctrl+Shift+KeyP');
  await expect.element(palette).toBeVisible();
  // These keys would open the list of shortcuts if the palette did not hold them back. The next
  // chord gets through, because it belongs to the command that the palette names as the one
  // closing it.
  press('Ctrl+Slash');
  press('Ctrl+Shift+KeyP');
  await expect.element(palette).not.toBeInTheDocument();
  // Looks for any dialog, so a list of shortcuts opened by the chord in between would fail here.
  expect(page.getByRole('dialog').elements()).toEqual([]);
});

test('the whole list can be reached with the arrow keys', async () => {
  const { view, kernel } = await openShellWindow({
    contributes: { 'kernel/command': commands(120) },
    web({ extensions }: PluginSdk) {
      for (const { id } of commands(120)) extensions.implement(kernelCommandPoint, id, () => {});
    },
  });
  await render(view);
  await kernel.commands.execute('vorn.shell/command-palette');
  await expect.element(page.getByRole('option').first()).toBeVisible();
  await expect.element(palette).toHaveFocus();
  // All within one task, so that no scrolling comes between.
  for (let press = 0; press < 124; press++) {
    // Sent directly to the input, since real key presses would leave time for scroll events, and
    // those add rows too. This way only the key handler can make the list grow.
    palette.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true }));
    // React draws before the next key.
    await Promise.resolve();
  }
  // The last command of the last contributed group. Without growth at the end, the selection could
  // not get past the first 25 rows.
  await expect.element(page.getByRole('option', { selected: true })).toHaveTextContent('Do thing 119');
});

test('a command that cannot run now is in the list of shortcuts, not in the palette', async () => {
  const { view, kernel } = await openShellWindow({
    contextKeys: [{ id: 'on', scope: 'window' }],
    contributes: {
      'kernel/command': [{ id: 'later', title: 'Do it later', keybinding: 'Mod+J', when: { all: ['vorn.guest/on'] } }],
    },
    web: ({ extensions }) => void extensions.implement(kernelCommandPoint, 'later', () => {}),
  });
  await render(view);
  await kernel.commands.execute('vorn.shell/command-palette');
  await expect.element(page.getByRole('option').first()).toBeVisible();
  await expect.element(palette).toHaveFocus();
  await userEvent.keyboard('later');
  // Nothing sets the context key in this test, so the command's condition does not hold and the
  // palette leaves it out.
  await expect.element(page.getByText('No matching commands.')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await kernel.commands.execute('vorn.shell/show-shortcuts');
  const search = page.getByRole('textbox', { name: 'Search shortcuts' });
  await expect.element(search).toHaveFocus();
  await expect.element(page.getByText('Do it later')).toBeVisible();
  // Spaces and capitals make no difference to the filter, and the counter shows that one row of
  // the whole list is left.
  await search.fill(' LATER ');
  await expect.element(page.getByText(/^1 of \d+$/)).toBeVisible();
  await search.fill('xyz');
  await expect.element(page.getByText('No shortcuts match “xyz”.')).toBeVisible();
});

test('the list of shortcuts leads to the page where panels of plugins let people choose keys', async () => {
  const { view, kernel } = await openShellWindow({
    contributes: { 'vorn.shell/shortcuts-panel': [{ id: 'digits', title: 'Digits', commands: [] }] },
    web({ extensions }) {
      extensions.implement(shortcutsPanelPoint, 'digits', { component: () => <h3>Choose the digits</h3> });
    },
  });
  await render(view);
  await kernel.commands.execute('vorn.shell/show-shortcuts');
  await page.getByRole('button', { name: 'Open settings' }).click();
  // This heading comes from the contributed component, so it proves that the settings page draws
  // panels of plugins and not just its own content.
  await expect.element(page.getByRole('heading', { name: 'Choose the digits' })).toBeVisible();
  await expect.element(page.getByText('Show all commands')).toBeVisible();
});

test('a toast shows in the window that it names, and its button runs a command', async () => {
  const run = vi.fn();
  const { view, notifications } = await openShellWindow({
    contributes: { 'kernel/command': [{ id: 'undo', title: 'Undo' }] },
    web: ({ extensions }) => void extensions.implement(kernelCommandPoint, 'undo', run),
  });
  await render(view);
  // Names another window, so ToastHost must drop it. It goes first: by the time the button of the
  // second toast has worked, this one would have appeared as well.
  await notifications.toast({ title: 'Elsewhere', windowId: 'w1' });
  await notifications.toast({ title: 'Deleted', action: { label: 'Undo', command: 'vorn.guest/undo', input: 7 } });
  await page.getByRole('button', { name: 'Undo' }).click();
  // The input given with the action has to arrive as the argument of the command.
  await vi.waitFor(() => expect(run).toHaveBeenCalledWith(7));
  await expect.element(page.getByText('Elsewhere')).not.toBeInTheDocument();
});

test('a problem waits for whoever is in another program, and goes some time after they are back', async () => {
  const { view, notifications, focusWindow } = await openShellWindow();
  await render(view);
  // Only these are replaced, so the test can move a toast's time forward while promises and
  // animation frames go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  try {
    // The window does not have the focus yet, so this error gets no time limit.
    await notifications.toast({ title: 'Could not sign in', level: 'error' });
    const problem = page.getByText('Could not sign in');
    await expect.element(problem).toBeInTheDocument();
    // A minute is well beyond the usual time, which the steps below place between 8 and 16
    // seconds.
    await vi.advanceTimersByTimeAsync(60_000);
    expect(problem.elements()).toHaveLength(1);

    // From here the usual time runs in full: the toast is still there after 8 seconds and gone
    // after 16.
    focusWindow('main');
    await vi.advanceTimersByTimeAsync(8000);
    expect(problem.elements()).toHaveLength(1);
    await vi.advanceTimersByTimeAsync(8000);
    expect(problem.elements()).toHaveLength(0);
  } finally {
    // Also after a failed expectation, or the tests that follow would run on a clock that stands
    // still.
    vi.useRealTimers();
  }
});

test('a problem that a page tells of by itself can be read, too', async () => {
  const { view } = await openShellWindow();
  await render(view);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  try {
    // Called directly and not through a notification, so the handler in ToastHost takes no part
    // and the time limit has to come from the toast itself.
    toast.error('Could not start the chat');
    const problem = page.getByText('Could not start the chat');
    await expect.element(problem).toBeInTheDocument();
    await vi.advanceTimersByTimeAsync(8000);
    expect(problem.elements()).toHaveLength(1);
    await vi.advanceTimersByTimeAsync(8000);
    expect(problem.elements()).toHaveLength(0);
  } finally {
    vi.useRealTimers();
  }
});

test('a notice stays until its action has run, also when that fails', async () => {
  const { view, notifications, lines } = await openShellWindow();
  await render(view);
  await notifications.post({ title: 'Second', id: 'b' });
  // The command of this action does not exist, so running it is bound to fail.
  await notifications.post({
    title: 'Broken',
    id: 'a',
    level: 'error',
    detail: 'A long story',
    action: { label: 'Mend', command: 'vorn.guest/none' },
  });
  await page.getByRole('button', { name: 'Details' }).click();
  await expect.element(page.getByText('A long story')).toBeVisible();
  await page.getByRole('button', { name: 'Mend' }).click();
  await expect.element(page.getByText('Broken')).not.toBeInTheDocument();
  // The notice goes although its command failed; the failure is left as a line in the log.
  await vi.waitFor(() => expect(lines).toContain('Command "vorn.guest/none" failed'));
  // The other notice is still there, since an action removes only its own.
  await page.getByRole('button', { name: 'Dismiss Second' }).click();
  await expect.element(page.getByText('Second')).not.toBeInTheDocument();
});
