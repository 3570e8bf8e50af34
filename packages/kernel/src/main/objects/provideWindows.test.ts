/*
 * Drives the windows object through a test kernel and checks what its methods return, what they
 * ask of the window host and what the state says afterwards. Mocks play the host; unless a test
 * replaces it, open reports the new window to the kernel before it resolves to the id. The main
 * window is reported by hand after the start.
 */
import { expect, it, vi } from 'vitest';
import { kernelWindowsObject } from '../../builtin/windows';
import type { WindowHost } from '../MainKernelHost';
import { createTestKernel } from '../testing/createTestKernel';

const board = {
  id: 'a.board',
  manifest: { permissions: { host: ['windows' as const] } },
  contributes: { 'kernel/window-view': [{ id: 'board', title: 'Board', width: 900 }] },
};

async function startWithWindows(host: Partial<WindowHost> = {}) {
  const windows = { focus: vi.fn(), close: vi.fn(), setHidden: vi.fn(), focusMain: vi.fn(), ...host };
  const open = vi.fn(async () => {
    // The current call is already counted, so the first window is "w1".
    const id = `w${open.mock.calls.length}`;
    kernel.windowEvents.opened(id, { role: 'secondary', view: 'a.board/board' });
    return id;
  });
  // This plugin has the same permission but contributes no view, so its refusal below comes from
  // whose view it is, not from a missing right.
  const other = { ...board, id: 'a.other', contributes: undefined };
  // What a test passes in is spread last, so its own open replaces the default one.
  const { kernel } = createTestKernel([board, other], { windows: { open, ...windows } });
  await kernel.start();
  kernel.windowEvents.opened('main', { role: 'main' });
  const handleOf = (pluginId: string) => {
    const handle = kernel.sdkFor(pluginId).domainObjects.get(kernelWindowsObject);
    if (!handle) throw new Error('No windows.');
    return handle;
  };
  return { kernel, open, windows, handleOf, ...handleOf('a.board') };
}

it('opens one window for a view and a key, and brings it back when it is hidden', async () => {
  const { open, windows, methods, lookup } = await startWithWindows();
  const request = { view: 'a.board/board', key: 'k', params: { id: 'a b/c' } };
  // The second request comes while the first is still opening its window, so it has to join that
  // one instead of asking the host again.
  const both = await Promise.all([methods.open(request), methods.open(request)]);
  expect(both).toEqual([
    { windowId: 'w1', opened: true },
    { windowId: 'w1', opened: false },
  ]);
  // The host is called once. Title and width come from the contribution, and the key isn't passed
  // on.
  expect(open.mock.calls).toEqual([[{ view: 'a.board/board', title: 'Board', params: { id: 'a b/c' }, width: 900 }]]);
  await methods.setHidden({ windowId: 'w1', hidden: true });
  expect(lookup('w1')).toMatchObject({ hidden: true, key: 'k', params: { id: 'a b/c' } });
  // Asking for a hidden window by the same view and key shows and focuses it, and opened is false
  // because no new one was made.
  expect(await methods.open(request)).toEqual({ windowId: 'w1', opened: false });
  expect(lookup('w1')).toMatchObject({ hidden: false });
  expect(windows.setHidden).toHaveBeenLastCalledWith('w1', false);
  expect(windows.focus).toHaveBeenCalledWith('w1');
});

it('tries again after a window could not be opened', async () => {
  const open = vi.fn(async () => 'w1').mockRejectedValueOnce(new Error('No.'));
  const { methods } = await startWithWindows({ open });
  const request = { view: 'a.board/board', key: 'k' };
  await expect(methods.open(request)).rejects.toThrow();
  // The failed attempt must not be remembered for the key, or this request would get its error
  // again.
  expect(await methods.open(request)).toEqual({ windowId: 'w1', opened: true });
});

it('refuses what cannot be', async () => {
  const { handleOf, methods } = await startWithWindows();
  const foreign = handleOf('a.other').methods.open({ view: 'a.board/board' });
  await expect(foreign).rejects.toThrow('Plugins can only open their own window views.');
  await expect(methods.open({ view: 'a.board/none' })).rejects.toThrow('No window view "a.board/none".');
  const hide = (windowId: string) => methods.setHidden({ windowId, hidden: true });
  await expect(hide('main')).rejects.toThrow("The main window can't be hidden.");
  await expect(hide('w9')).rejects.toThrow('No such window.');
});

it('forgets what a closed window implemented before it tells of the close', async () => {
  const { kernel, on, getState } = await startWithWindows();
  kernel.extensions.setRemoteImplementations('window:main', { 'kernel/command': ['a.board/x'] });
  const origins: unknown[] = [];
  // The origins are read within the listener because the order matters: read after the close, they
  // would be empty even if the event had come first.
  on('closed', () => void origins.push(kernel.extensions.implementationOrigins('kernel/command', 'a.board/x')));
  kernel.windowEvents.closed('main');
  // The outer list shows that one event came, the empty inner one that no implementation was left
  // by then.
  expect(origins).toEqual([[]]);
  expect(getState().windows).toEqual({});
});
