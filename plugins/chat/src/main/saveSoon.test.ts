import type { PluginSdk } from '@vorn/kernel';
import { afterEach, expect, test, vi } from 'vitest';
import { saveSoon } from './saveSoon';

afterEach(() => void vi.useRealTimers());

test('what could not be saved on a full disk is saved once there is room, without another change', () => {
  vi.useFakeTimers();
  const warn = vi.fn();
  const sdk = { logger: { warn }, onDispose: () => {} } as unknown as PluginSdk;
  let isFull = true;
  const saved = vi.fn();
  const { soon } = saveSoon(sdk, () => {
    if (isFull) throw new Error('The disk is full.');
    saved();
  });
  soon();
  vi.advanceTimersByTime(60_000);
  expect(warn).toHaveBeenCalledTimes(1);
  isFull = false;
  vi.advanceTimersByTime(60_000);
  expect(saved).toHaveBeenCalledTimes(1);
});
