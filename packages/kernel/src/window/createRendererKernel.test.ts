import { describe, expect, it } from 'vitest';
import { kernelKeybindingsObject } from '../builtin/app';
import { kernelCommandPoint } from '../builtin/commands';
import type { PluginSdk } from '../sdk/types';
import { createTestKernel, testPlugin } from '../main/testing/createTestKernel';
import { createInMemoryTransport } from '../transport/inMemoryTransport';
import { createRendererKernel, type RendererKernelOptions } from './createRendererKernel';
import { syncKeyboardToMain } from './keyboardInput';

type TestPlugin = Parameters<typeof testPlugin>[0];

async function openWindow(plugins: TestPlugin[], window?: RendererKernelOptions['window'], host = {}) {
  const transport = createInMemoryTransport();
  const { kernel: main } = createTestKernel(
    plugins.map((plugin) => ({ ...plugin, register: () => {} })),
    host,
    { transport: transport.main },
  );
  await main.start();
  const kernel = createRendererKernel({
    windowId: 'w1',
    window,
    platform: 'linux',
    registrations: plugins.map(testPlugin),
    transport: transport.connectRenderer('w1'),
  });
  await kernel.activate();
  return { main, kernel };
}

it('knows that it is a secondary window before the first plugin registers', async () => {
  const seen: boolean[] = [];
  const register = ({ context }: PluginSdk) => void seen.push(context.get('kernel/secondaryWindow'));
  const { kernel } = await openWindow([{ id: 'a.x', register }], { role: 'secondary', view: 'a.x/v' });
  expect(seen).toEqual([true]);
  expect(kernel.window).toEqual({ id: 'w1', role: 'secondary', view: 'a.x/v', params: {} });
});

it('finds what the main process provides, also when it loads while that is being activated', async () => {
  const transport = createInMemoryTransport();
  const slow = {
    id: 'a.x',
    async register({ extensions }: PluginSdk) {
      await new Promise((resolve) => setTimeout(resolve, 5));
      extensions.implement(kernelCommandPoint, 'go', () => {});
    },
    contributes: { 'kernel/command': [{ id: 'go', title: 'Go' }] },
  };
  const { kernel: main } = createTestKernel([slow], {}, { transport: transport.main });
  const started = main.start();
  const found: string[] = [];
  const register = ({ extensions }: PluginSdk) =>
    void found.push(...extensions.list(kernelCommandPoint).map(({ key }) => key));
  const kernel = createRendererKernel({
    windowId: 'main',
    platform: 'linux',
    registrations: [testPlugin({ ...slow, register })],
    transport: transport.connectRenderer('main'),
  });
  await kernel.activate();
  expect(found).toEqual(['a.x/go']);
  await started;
});

it('activates no plugin in safe mode, and none that is turned off', async () => {
  const safe = await openWindow([{ id: 'a.x' }], undefined, { safeMode: true });
  expect(safe.kernel.pluginState('a.x')).toBe('resolved');
  const plugins = { loadDisabled: () => ['a.x'], saveDisabled: () => {} };
  const { kernel } = await openWindow([{ id: 'a.x' }, { id: 'a.y' }], undefined, { plugins });
  expect(kernel.pluginStates()).toEqual({ 'a.x': 'disabled', 'a.y': 'active' });
});

describe('what the main process hears of the keyboard', () => {
  const commands = [
    { id: 'always', title: 'Always', keybinding: 'F2', repeatable: true },
    { id: 'sometimes', title: 'Sometimes', keybinding: 'F3', when: { all: ['a.keys/on'] } },
  ];
  const keys: TestPlugin = {
    id: 'a.keys',
    manifest: { contextKeys: [{ id: 'on', scope: 'window' }] },
    contributes: { 'kernel/command': commands },
    register({ extensions }) {
      for (const { id } of commands) extensions.implement(kernelCommandPoint, id, () => {});
    },
  };
  const always = { chord: 'F2', repeatable: true };
  const sometimes = { chord: 'F3', repeatable: false };

  it('follows the context, the overrides and the recording, and is told once of each change', async () => {
    const { main, kernel } = await openWindow([keys]);
    const sent: unknown[] = [];
    const send = (channel: string, payload: unknown) => void sent.push([channel, payload]);
    syncKeyboardToMain(kernel, { send, onShortcut: () => () => {} });
    const { context } = kernel.sdkFor('a.keys');
    const turns = [
      () => context.set('on', true),
      () => (context.set('on', false), context.set('on', true)),
      () => kernel.keyboard.setRecording(true),
      () => kernel.keyboard.setRecording(false),
      () =>
        main.kernelSdk.domainObjects
          .get(kernelKeybindingsObject)
          ?.methods.setOverride({ command: 'a.keys/always', chord: null }),
    ];
    for (const turn of turns) {
      await Promise.resolve(turn());
      await main.flush();
    }
    const lists = [
      { bindings: [always], recording: false },
      { bindings: [always, sometimes], recording: false },
      { bindings: [], recording: true },
      { bindings: [always, sometimes], recording: false },
      { bindings: [sometimes], recording: false },
    ];
    expect(sent).toEqual(lists.map((list) => ['kernel:keyboard-sync', list]));
  });

  it('runs nothing while a shortcut is recorded', async () => {
    const { kernel } = await openWindow([keys]);
    kernel.keyboard.setRecording(true);
    expect(await kernel.keyboard.dispatch('F2')).toBe(false);
    kernel.keyboard.setRecording(false);
    expect(await kernel.keyboard.dispatch('F2')).toBe(true);
  });
});
