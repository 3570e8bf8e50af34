/*
 * Checks, with fake windows, that restoring a minimized window gives the focus back to the window
 * that had it, unless `focus` asked for the restored one meanwhile.
 */
import { FakeShell } from '@vorn/desktop-shell/testing';
import { expect, it } from 'vitest';
import { KernelWindows } from './KernelWindows';

it('a window that comes back leaves the keyboard where it is, unless somebody asks for it', async () => {
  const shell = new FakeShell();
  const options = { title: '', width: 9, height: 9 };
  const [main, own] = [await shell.openWindow(options), await shell.openWindow(options)];
  // As the browser does.
  own.setState = async (state) => {
    own.state = state;
    if (state === 'normal') await own.show();
  };
  // These two options are all that `setHidden` and `focus` read; `as never` lets the rest be left
  // out.
  const windows = new KernelWindows({ shell, transport: { windowOf: () => own } } as never);
  const comeBack = async (thenFocus: boolean) => {
    await main.show();
    windows.setHidden('w1', true);
    windows.setHidden('w1', false);
    if (thenFocus) windows.focus('w1');
    // `setHidden` returns nothing to await, so a turn of the event loop lets its promises settle
    // first.
    await new Promise(setImmediate);
    return shell.focusedWindow;
  };
  expect(await comeBack(false)).toBe(main);
  expect(own.state).toBe('normal');
  expect(await comeBack(true)).toBe(own);
});
