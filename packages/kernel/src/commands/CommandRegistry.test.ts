/*
 * Tests where a command runs when the main process and several windows each have a CommandRegistry
 * over joined kernels. `openKernels` starts the main process and hands back `openCommands`, which
 * opens a window with or without an implementation of its own. A test opens its windows first,
 * executes through one registry, and flushes the main kernel before it reads from `ran` which
 * window did the work.
 */
import { expect, test, vi } from 'vitest';
import type { KernelCore } from '../core/types';
import { kernelCommandPoint } from '../builtin/commands';
import { createJoinedKernels, type TestPlugin } from '../testing/joinedKernels';
import type { KernelTransport } from '../transport/types';
import { CommandRegistry } from './CommandRegistry';

/**
 * The main process implements 'in-main' and 'unsafe', windows opened with `implementsIt` implement
 * 'in-window', and 'nowhere' has no implementation. 'unsafe' is available only while
 * `kernel/safeMode` does not hold.
 */
const commands = ['in-main', 'in-window', 'nowhere', 'unsafe'].map((id) => ({
  id,
  title: id,
  ...(id === 'unsafe' && { when: { none: ['kernel/safeMode'] } }),
}));
const plugin: TestPlugin = {
  manifest: { id: 'vorn.a', contributes: { extensions: { 'kernel/command': commands } } },
  main(sdk) {
    // Returns its argument so that a test can tell undefined from null after the trip between
    // processes.
    sdk.extensions.implement(kernelCommandPoint, 'in-main', (args) => ['main', args]);
    sdk.extensions.implement(kernelCommandPoint, 'unsafe', () => 'done');
  },
};

async function openKernels(focused?: string) {
  const { main, openWindow, transport } = createJoinedKernels([plugin]);
  await main.activate();
  const ran = vi.fn();
  const registryOf = (kernel: KernelCore, end: KernelTransport) =>
    new CommandRegistry({
      process: kernel.process,
      extensions: kernel.extensions,
      transport: end,
      focusedWindow: () => focused,
    });
  const inMain = registryOf(main, transport.main);
  const openCommands = async (windowId: string, implementsIt: boolean) => {
    let registry: CommandRegistry | undefined;
    const requests: unknown[] = [];
    // The registry needs the kernel, which exists only once `openWindow` has resolved, but the
    // transport end is handed out during that call. It is kept here so that both use the same
    // recording end.
    const ends: KernelTransport[] = [];
    const kernel = await openWindow(windowId, (end) => {
      const request: typeof end.request = (channel, payload) => {
        requests.push(payload);
        return end.request(channel, payload);
      };
      ends.push({ ...end, request });
      return { ...end, request };
    });
    registry = registryOf(kernel, ends[0]!);
    if (implementsIt) {
      kernel.sdkFor('vorn.a').extensions.implement(kernelCommandPoint, 'in-window', (args) => ran(windowId, args));
    }
    // Settles what the new implementation set going, so that a test does not execute commands
    // before it is in place.
    await kernel.flush();
    return { registry, requests, kernel };
  };
  return { main, inMain, openCommands, ran };
}

test('a window has the main process run what it does not implement, with the argument as it was given', async () => {
  const { openCommands } = await openKernels();
  const { registry, requests } = await openCommands('main', false);
  expect(await registry.execute('vorn.a/in-main')).toEqual(['main', undefined]);
  expect(await registry.execute('vorn.a/in-main', null)).toEqual(['main', null]);
  // The first request was made before either command ran, so it is skipped. An omitted argument
  // must not turn into null on the way.
  expect(requests.slice(1)).toEqual([{ key: 'vorn.a/in-main' }, { key: 'vorn.a/in-main', args: null }]);
  await expect(registry.execute('vorn.a/nowhere')).rejects.toThrow('No available command "vorn.a/nowhere".');
  // 'in-window' and 'nowhere' are in the manifest too, but no open process implements them, so
  // they are not listed.
  expect(registry.declared().map(({ id }) => id)).toEqual(['in-main', 'unsafe']);
});

// The focused window is chosen only if it implements the command. w3 does not, so with w3 focused,
// as with no focus, the command goes to w1, the first one opened.
test.each([
  [undefined, 'w1'],
  ['w2', 'w2'],
  ['w3', 'w1'],
])('with %s focused, a command of windows runs in %s', async (focused, expected) => {
  const { openCommands, ran, main } = await openKernels(focused);
  await openCommands('w1', true);
  await openCommands('w2', true);
  const { registry } = await openCommands('w3', false);
  expect(await registry.execute('vorn.a/in-window', 7)).toBeUndefined();
  await main.flush();
  expect(ran.mock.calls).toEqual([[expected, 7]]);
});

test('a command whose condition does not hold is not available from anywhere', async () => {
  const { main, inMain, openCommands } = await openKernels();
  const { registry } = await openCommands('main', false);
  expect(await registry.execute('vorn.a/unsafe')).toBe('done');
  // Set as 'safeMode' through the kernel's own SDK, the key is the `kernel/safeMode` that the
  // command's condition names. The handler stays registered, so the refusal comes from the
  // condition alone.
  main.kernelSdk.context.set('safeMode', true);
  await main.flush();
  for (const commandsOfProcess of [registry, inMain]) {
    await expect(commandsOfProcess.execute('vorn.a/unsafe')).rejects.toThrow('No available command');
  }
});

test('the main process has a window execute a command as its own', async () => {
  const { main, inMain, openCommands, ran } = await openKernels();
  const { registry } = await openCommands('w1', true);
  await openCommands('w2', true);
  // Both windows implement the command, so a single call from w2 shows that the given id decides.
  // Nothing is awaited here, hence the flush before `ran` is read.
  inMain.executeInWindow('w2', 'vorn.a/in-window', 'x');
  await main.flush();
  expect(ran.mock.calls).toEqual([['w2', 'x']]);
  // The refusal is thrown at once and not as a rejected promise, so the call is wrapped in a
  // function.
  expect(() => registry.executeInWindow('w2', 'vorn.a/in-window')).toThrow('Only main executes commands in a window.');
});
