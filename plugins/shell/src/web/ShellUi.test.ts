/*
 * Checks two promises of the shell's interface state: dialogs stack by their latest opening and
 * needless changes stay silent, and an outdated unregister leaves a newer sidebar toggle in place.
 */
import { expect, it, vi } from 'vitest';
import { createShellUi } from './ShellUi';

it('shows the dialog that was asked for last on top, each once', () => {
  const ui = createShellUi();
  for (const [key, input] of [
    ['a', 1],
    ['b', 2],
    ['a', 3],
  ] as const)
    ui.openDialog(key, input);
  expect(ui.openDialogs()).toMatchObject([
    { key: 'b', input: 2 },
    { key: 'a', input: 3 },
  ]);
  // Subscribed only after the dialogs were opened, so just the three calls that change nothing are
  // counted.
  const listener = vi.fn();
  ui.subscribe(listener);
  ui.closeDialog('c');
  ui.closeTakeover();
  ui.setPaletteOpen(false);
  expect(listener).not.toHaveBeenCalled();
});

it('forgets how the sidebar is toggled only for the frame that said so', () => {
  const ui = createShellUi();
  const [first, second] = [vi.fn(), vi.fn()];
  const unregister = ui.registerSidebarToggle(first);
  ui.registerSidebarToggle(second);
  unregister();
  ui.toggleSidebar();
  expect([first.mock.calls.length, second.mock.calls.length]).toEqual([0, 1]);
});
