/*
 * Checks with fake timers how two savers of one plugin behave while saving fails and after it
 * works again.
 */
import type { PluginSdk } from '@vorn/kernel';
import { afterEach, expect, test, vi } from 'vitest';
import { saveSoon } from './saveSoon';

afterEach(() => void vi.useRealTimers());

// Both savers share one sdk, and the time of the last warning is kept per sdk, so the second
// failure stays silent.
test('who writes on a full disk is told once, and it is saved once there is room, without another change', () => {
  vi.useFakeTimers();
  const toast = vi.fn(async () => {});
  const sdk = {
    logger: { warn: () => {} },
    onDispose: () => {},
    domainObjects: { get: () => ({ methods: { toast } }) },
  } as unknown as PluginSdk;
  let isFull = true;
  const saved = vi.fn();
  const save = () => {
    if (isFull) throw new Error('The disk is full.');
    saved();
  };
  // Drafts and queued prompts have a file each.
  for (const { soon } of [saveSoon(sdk, save), saveSoon(sdk, save)]) soon();
  vi.advanceTimersByTime(60_000);
  expect(toast).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ description: expect.stringContaining('The disk is full.') }),
  );
  // Each saver still has a retry waiting, so both save without another call of soon, and neither
  // saves twice.
  isFull = false;
  vi.advanceTimersByTime(60_000);
  expect(saved).toHaveBeenCalledTimes(2);
});
