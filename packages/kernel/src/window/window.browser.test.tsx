import '@vorn/ui/styles.css';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { kernelCommandPoint } from '../builtin/commands';
import { kernelPluginsObject } from '../builtin/plugins';
import { kernelRootPoint } from '../builtin/windows';
import type { BundledPlugin } from '../manifest/registrations';
import type { PluginEntry, PluginSdk } from '../sdk/types';
import { bootRenderer } from './bootRenderer';
import { mountRenderer } from './mountRenderer';

const plugin = (id: string, extensions: Record<string, Record<string, unknown>[]> = {}): BundledPlugin => ({
  manifest: { manifestVersion: 1, id, displayName: id, version: '1.0.0', web: './web', contributes: { extensions } },
});

beforeEach(() => localStorage.clear());
afterEach(() => void vi.restoreAllMocks());

/** Boots a window as in an ordinary browser, with the main kernel in the page. */
async function bootWith(bundled: BundledPlugin[], webEntries: Record<string, PluginEntry> = {}) {
  const { kernel, App } = await bootRenderer({ bundled, webEntries });
  await render(<App />);
  return kernel;
}

test('a page without a main process starts by itself, less what is turned off in its storage', async () => {
  localStorage.setItem('kernel:disabled-plugins', '["vorn.git",3]');
  const kernel = await bootWith([plugin('vorn.git'), plugin('vorn.files')]);
  const plugins = kernel.kernelSdk.domainObjects.get(kernelPluginsObject)?.getState();
  expect(plugins).toMatchObject({
    disabled: ['vorn.git'],
    plugins: { 'vorn.git': { state: 'disabled' }, 'vorn.files': { state: 'active' } },
  });
  await expect.element(page.getByText('Vorn Zudovuz is running')).toBeVisible();
  await expect.element(page.getByText('Kernel browser on Linux')).toBeVisible();
  await expect.element(page.getByText('1 plugin turned off: vorn.git')).toBeVisible();
  const labels = page
    .getByRole('button')
    .elements()
    .map((button) => button.textContent);
  expect(labels).toEqual(['Turn plugins on and restart', 'Restart', 'Quit']);
});

test('a root view that crashes makes room for the next one', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const Broken = () => {
    throw new Error('No.');
  };
  const roots = [{ id: 'broken', priority: 1 }, { id: 'sound' }];
  await bootWith([plugin('a.root', { 'kernel/root': roots })], {
    'a.root': {
      register({ extensions }: PluginSdk) {
        extensions.implement(kernelRootPoint, 'broken', Broken);
        extensions.implement(kernelRootPoint, 'sound', () => <h1>The interface</h1>);
      },
    },
  });
  await expect.element(page.getByRole('heading', { name: 'The interface' })).toBeVisible();
});

test('a window whose only view has crashed offers to reload', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const Broken = () => {
    throw new Error('No.');
  };
  await bootWith([plugin('a.root', { 'kernel/root': [{ id: 'frame' }] })], {
    'a.root': { register: ({ extensions }) => void extensions.implement(kernelRootPoint, 'frame', Broken) },
  });
  await expect.element(page.getByText('This window stopped working')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Reload' })).toBeVisible();
});

test.each([
  ['once its root view stands', () => <h1>The interface</h1>, 'The interface', [['kernel:root-shown', null]]],
  [
    'not for what stands in for a broken one',
    () => {
      throw new Error('No.');
    },
    'This window stopped working',
    [],
  ],
])('tells the main process that the program shows, %s', async (_when, Root, text, messages) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const bundled = [plugin('a.root', { 'kernel/root': [{ id: 'frame' }] })];
  const webEntries = {
    'a.root': { register: ({ extensions }: PluginSdk) => void extensions.implement(kernelRootPoint, 'frame', Root) },
  };
  const { App } = await bootRenderer({ bundled, webEntries });
  const send = vi.fn();
  vi.stubGlobal('kernelBridge', { send });
  await render(<App />);
  await expect.element(page.getByText(text)).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve, 50));
  await vi.waitFor(() => expect(send.mock.calls).toEqual(messages));
  vi.unstubAllGlobals();
});

test('a chord runs its command once while it is held, and not under a dialog', async () => {
  const run = vi.fn();
  const command = { id: 'go', title: 'Go', keybinding: 'Mod+K' };
  await bootWith([plugin('a.keys', { 'kernel/command': [command] })], {
    'a.keys': { register: ({ extensions }) => void extensions.implement(kernelCommandPoint, 'go', run) },
  });
  const leftToBrowser: string[] = [];
  document.body.addEventListener('keydown', ({ code, defaultPrevented }) => {
    if (!defaultPrevented) leftToBrowser.push(code);
  });
  await userEvent.keyboard('{Control>}{k>3/}{/Control}');
  expect(run).toHaveBeenCalledOnce();
  expect(leftToBrowser).toEqual(['ControlLeft']);

  const dialog = document.createElement('div');
  dialog.dataset.slot = 'dialog-content';
  dialog.dataset.open = '';
  document.body.append(dialog);
  await userEvent.keyboard('{Control>}k{/Control}');
  dialog.remove();
  expect(run).toHaveBeenCalledOnce();
});

test('a place that edits text keeps Ctrl+/ while it has the keyboard', async () => {
  const run = vi.fn();
  const command = { id: 'go', title: 'Go', keybinding: 'Mod+/' };
  const kernel = await bootWith([plugin('a.keys', { 'kernel/command': [command] })], {
    'a.keys': { register: ({ extensions }) => void extensions.implement(kernelCommandPoint, 'go', run) },
  });
  await render(
    <div data-edits-text>
      <textarea aria-label="Text" />
    </div>,
  );
  const text = page.getByLabelText('Text');
  await text.click();
  await vi.waitFor(() => expect(kernel.keyboard.bindings()).toEqual([]));
  await userEvent.keyboard('{Control>}/{/Control}');
  expect(run).not.toHaveBeenCalled();
  (text.element() as HTMLElement).blur();
  await vi.waitFor(() => expect(kernel.keyboard.bindings()).toHaveLength(1));
  await userEvent.keyboard('{Control>}/{/Control}');
  expect(run).toHaveBeenCalledOnce();
});

test('a window that cannot start says why and offers to reload', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const reload = vi.fn();
  const onBootError = vi.fn();
  const boot = () => bootRenderer({ bundled: [], webEntries: { 'a.stray': { register: () => {} } } });
  const screen = await render(null);
  await mountRenderer({ render: (view) => void screen.rerender(view) }, { boot, onBootError, reload });
  await expect.element(page.getByText("Vorn Zudovuz couldn't start this window")).toBeVisible();
  await expect.element(page.getByText('Plugin entry "a.stray" has no bundled manifest.')).toBeVisible();
  await page.getByRole('button', { name: 'Reload' }).click();
  expect(reload).toHaveBeenCalledOnce();
  expect(onBootError).toHaveBeenCalledOnce();
});
