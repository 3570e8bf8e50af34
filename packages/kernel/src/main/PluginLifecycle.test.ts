/*
 * Runs whole test kernels to check when plugins are started and stopped, and how long a shutdown
 * waits for those that hang. Hooks note their calls in arrays or mocks, and the kernel's log shows
 * what was reported. The clock is faked, so seconds pass only when a test advances them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createTestKernel } from './testing/createTestKernel';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('starts plugins once the environment is there, before the app is ready, and waits for none of them', async () => {
  const order: string[] = [];
  const start = (id: string) => ({
    id,
    register: () => void order.push(`${id} registered`),
    // The promise never settles, so a kernel that waited for one plugin's start would reach
    // neither the next plugin nor `ready`.
    start: () => (order.push(`${id} started`), new Promise<void>(() => {})),
  });
  const failing = { id: 'a.broken', start: () => Promise.reject(new Error('No.')) };
  const { kernel, log } = createTestKernel([start('a.x'), failing, start('a.y')]);
  let takeOver = () => {};
  const environmentReady = new Promise<void>((resolve) => (takeOver = resolve));
  await kernel.start({ environmentReady });
  const ready = kernel.windowShown().then(() => order.push('ready'));
  await vi.advanceTimersByTimeAsync(5000);
  // Five seconds have gone by and nothing has started, so it is the environment that is waited for
  // and not a delay. `a.broken` has no `register` and is missing from the list.
  expect(order).toEqual(['a.x registered', 'a.y registered']);
  takeOver();
  await ready;
  expect(order).toEqual(['a.x registered', 'a.y registered', 'a.x started', 'a.y started', 'ready']);
  expect(log).toEqual(['Plugin "a.broken" failed to start']);
});

it('stops and starts a plugin with its `when`', async () => {
  const hooks: string[] = [];
  const { kernel } = createTestKernel([
    {
      id: 'a.x',
      manifest: { when: { all: ['a.switch/on'] } },
      start: () => void hooks.push('start'),
      stop: () => void hooks.push('stop'),
    },
    { id: 'a.switch', manifest: { contextKeys: [{ id: 'on' }] } },
  ]);
  await kernel.start();
  // The second `true` matters: becoming active again must forget the earlier start and stop, or
  // the last `start` would be skipped.
  for (const on of [true, false, true]) {
    kernel.sdkFor('a.switch').context.set('on', on);
    await kernel.flush();
  }
  expect(hooks).toEqual(['start', 'stop', 'start']);
});

const plugins = (count: number, stop: () => Promise<void>) =>
  Array.from({ length: count }, (_, index) => ({ id: `a.p${index}`, stop: vi.fn(stop) }));

it('gives up at ten seconds, and has the processes killed that are left', async () => {
  const killChildProcesses = vi.fn();
  // Four plugins at three seconds each would need twelve, more than the ten allowed for the whole
  // shutdown.
  const hanging = plugins(4, () => new Promise(() => {}));
  const { kernel, log } = createTestKernel(hanging, { killChildProcesses });
  await kernel.start();
  const stopped = vi.fn();
  void kernel.stop().then(stopped);
  await vi.advanceTimersByTimeAsync(9999);
  expect(stopped).not.toHaveBeenCalled();
  // Plugins stop in reverse, so the first one is asked last, at 9000 ms, and has only one second
  // left of its three.
  expect(hanging[0]?.stop).toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(stopped).toHaveBeenCalled();
  expect(killChildProcesses).toHaveBeenCalledOnce();
  expect(log.at(-1)).toBe('Shutdown exceeded 10000 ms; quitting anyway.');
});

it('waits for three plugins that hang, each for three seconds', async () => {
  const { kernel, log } = createTestKernel(plugins(3, () => new Promise(() => {})));
  await kernel.start();
  const beginning = Date.now();
  const stopped = kernel.stop().then(() => Date.now() - beginning);
  await vi.advanceTimersByTimeAsync(10_000);
  // The time is taken when the stop settles, not after the ten seconds advanced: three times 3000
  // ms, just within the limit.
  expect(await stopped).toBe(9000);
  // The last activated plugin is reported first, and no line about an exceeded shutdown follows.
  expect(log).toEqual(['a.p2', 'a.p1', 'a.p0'].map((id) => `Plugin "${id}" did not stop within 3000 ms.`));
});
