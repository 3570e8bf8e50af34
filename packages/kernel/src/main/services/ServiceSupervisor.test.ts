/*
 * Checks how services are started, retried, awaited and stopped, by way of a whole test kernel and
 * not the supervisor alone. `startServices` builds and starts that kernel; the tests then steer it
 * through `kernel.services` and look at records, statuses or the log. Time is faked, so retries
 * and timeouts come due only when a test moves the clock. Moving it by 0 ms just lets pending
 * promises go on.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { kernelServicePoint, kernelServicesObject, type Service } from '../../builtin/services';
import { KernelError } from '../../errors';
import type { PluginSdk } from '../../sdk/types';
import { createTestKernel } from '../testing/createTestKernel';

// `Date.now` is faked along with the timers, which makes the measured attempt times exact.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Stands for a start or a stop that hangs.
 */
const never = () => new Promise<void>(() => {});

interface Given {
  service: Service;
  metadata?: Record<string, unknown>;
}

/** A kernel whose plugins contribute one service each, by plugin id; `statuses` tells what each went through. */
async function startServices(services: Record<string, Given>, host = {}) {
  // The given metadata comes last and so replaces the defaults, which make a daemon that starts on
  // activation.
  const plugins = Object.entries(services).map(([id, { service, metadata }]) => ({
    id,
    contributes: {
      'kernel/service': [{ id: 'service', title: id, kind: 'daemon', startOn: 'activation', ...metadata }],
    },
    register: (sdk: PluginSdk) => void sdk.extensions.implement(kernelServicePoint, 'service', service),
  }));
  const { kernel, log } = createTestKernel(plugins, host);
  const statuses: string[] = [];
  const object = kernel.kernelSdk.domainObjects.get(kernelServicesObject);
  // Subscribed before the kernel starts, or the first statuses would be missed. The key
  // `a.x/service` is noted as `a.x`.
  object?.on('status-changed', ({ key, status }) => void statuses.push(`${key.split('/')[0]} ${status}`));
  await kernel.start();
  const recordOf = (id: string) => object?.lookup(`${id}/service`);
  return { kernel, log, statuses, recordOf };
}

describe('a daemon that always fails', () => {
  const attemptTimes = async (restart?: object) => {
    const times: number[] = [];
    const beginning = Date.now();
    const service = {
      start() {
        times.push(Date.now() - beginning);
        throw new KernelError('INTERNAL', 'No port.', { detail: 'EADDRINUSE' });
      },
    };
    const { recordOf } = await startServices({ 'a.x': { service, metadata: { restart } } });
    // Far beyond the last retry: a fifth attempt, due 8000 ms after the fourth, would show.
    await vi.advanceTimersByTimeAsync(500_000);
    return { times, record: recordOf('a.x') };
  };

  it('is tried four times, ever later, and then given up', async () => {
    const { times, record } = await attemptTimes();
    // The delay doubles from 1000 ms: 1000, 2000 and 4000 add up to attempts at 1000, 3000 and
    // 7000.
    expect(times).toEqual([0, 1000, 3000, 7000]);
    expect(record).toMatchObject({ status: 'failed', restarts: 3, error: 'No port.', detail: 'EADDRINUSE' });
  });

  // With the limit of 1500 the delays are 1000, 1500 and 1500, hence 1000, 2500 and 4000.
  it.each([
    ['waits no longer than the longest delay', { maxDelayMs: 1500 }, [0, 1000, 2500, 4000]],
    ['is tried once without retries', { maxRetries: 0 }, [0]],
    ['is tried once when its policy says so', { policy: 'never' }, [0]],
  ])('%s', async (_, restart, expected) => {
    expect((await attemptTimes(restart)).times).toEqual(expected);
  });
});

it('restarts a ready daemon with all its retries', async () => {
  let fail = (_error: unknown) => {};
  const service: Service = { start: (context) => void (fail = context.fail), stop: async () => {} };
  const { kernel, statuses, recordOf } = await startServices({ 'a.x': { service } });
  // `fail` counts only once the service is ready, so the start has to end first.
  await vi.advanceTimersByTimeAsync(0);
  fail(new Error('Broke.'));
  await vi.advanceTimersByTimeAsync(1000);
  expect(recordOf('a.x')).toMatchObject({ status: 'ready', restarts: 1 });
  // Emptied in place, because the listener goes on pushing to this same array.
  statuses.length = 0;
  await kernel.services.restart('a.x/service');
  expect(statuses).toEqual(['a.x stopping', 'a.x stopped', 'a.x starting', 'a.x ready']);
  expect(recordOf('a.x')).toMatchObject({ restarts: 0 });
});

it('drops what an attempt says after it was stopped', async () => {
  let finish = () => {};
  let progress = (_text: string) => {};
  const service: Service = {
    start: (context) => {
      progress = context.progress;
      return new Promise((resolve) => (finish = resolve));
    },
  };
  const { kernel, recordOf } = await startServices({ 'a.x': { service } });
  progress('Half.');
  expect(recordOf('a.x')).toMatchObject({ status: 'starting', progress: 'Half.' });
  // The service has no `stop`, so it is stopped at once, and its attempt is no longer the current
  // one.
  await kernel.services.stopPlugin('a.x');
  finish();
  progress('Done.');
  await vi.advanceTimersByTimeAsync(0);
  // Neither the late end nor the late progress counts; stopping keeps the last note.
  expect(recordOf('a.x')).toMatchObject({ status: 'stopped', progress: 'Half.' });
});

it('starts a service on first use, and lets callers wait through the phases', async () => {
  const start = vi.fn(async () => {});
  const { kernel } = await startServices({
    'a.first': { service: { start }, metadata: { startOn: 'first-use', kind: 'task' } },
    'a.window': { service: { start: never }, metadata: { startOn: 'window-shown' } },
  });
  await vi.advanceTimersByTimeAsync(0);
  expect(start).not.toHaveBeenCalled();
  await kernel.services.ensureStarted('a.first/service');
  // The task is completed by now, and a completed service is not started again by being asked for.
  await kernel.services.ensureStarted('a.first/service');
  expect(start).toHaveBeenCalledOnce();
  // An unknown key settles at once instead of waiting.
  await kernel.services.ensureStarted('a.unknown/service');

  const settled = vi.fn();
  void kernel.services.ensureStarted('a.window/service').then(settled);
  await vi.advanceTimersByTimeAsync(0);
  // Not awaited, as it settles only when the starts under way have ended, and this one never does.
  void kernel.windowShown();
  await vi.advanceTimersByTimeAsync(60_000);
  // The new phase ended the first wait; the caller now waits for the attempt itself.
  expect(settled).not.toHaveBeenCalled();
});

it('tells callers that a service could not be started', async () => {
  const start = async () => Promise.reject(new Error('No.'));
  // Without retries the first failure is final, so the status is already `failed` when the attempt
  // ends.
  const metadata = { startOn: 'first-use', restart: { policy: 'never' } };
  const { kernel } = await startServices({ 'a.x': { service: { start }, metadata } });
  await expect(kernel.services.ensureStarted('a.x/service')).rejects.toThrow('Service "a.x/service" failed to start.');
});

it('stops services one after another, those of the last plugin first, and gives up those that hang', async () => {
  const stopped: string[] = [];
  // Notes the id when the stop is called, not when it ends, so `stopped` shows when each one's
  // turn came.
  const stops = (id: string, stop = async () => {}): Given => ({
    service: { start: async () => {}, stop: () => (stopped.push(id), stop()) },
    metadata: { stopTimeoutMs: 2000 },
  });
  const { kernel, log, recordOf } = await startServices({
    'a.x': stops('x'),
    'a.y': stops('y', never),
    'a.z': stops('z'),
  });
  await vi.advanceTimersByTimeAsync(0);
  const all = kernel.services.stopAll();
  await vi.advanceTimersByTimeAsync(1999);
  // One millisecond before its limit `y` is still waited for, so `x` has not been asked yet.
  expect(stopped).toEqual(['z', 'y']);
  await vi.advanceTimersByTimeAsync(1);
  await all;
  expect(stopped).toEqual(['z', 'y', 'x']);
  expect(log).toEqual(['Service "a.y/service" did not stop within 2000 ms.']);
  expect(recordOf('a.y')).toMatchObject({ status: 'stopped' });
});
