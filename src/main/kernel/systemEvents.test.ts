/*
 * Checks what reaches the kernel when the machine sleeps and when the focus moves. Timers and
 * clock are fake, and a recorder in the kernel's place keeps the updates in order.
 */
import { FakeShell } from '@vorn/desktop-shell/testing';
import type { SystemState } from '@vorn/kernel';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { followFocus, forwardSystemEvents } from './systemEvents';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function recordChanges() {
  const changes: Partial<SystemState>[] = [];
  return { changes, kernel: { systemEvents: { update: (change: Partial<SystemState>) => void changes.push(change) } } };
}

test('a sleep of the machine is told as soon as it wakes', async () => {
  const { changes, kernel } = recordChanges();
  const stop = forwardSystemEvents(kernel, new FakeShell());
  await vi.advanceTimersByTimeAsync(20_000);
  expect(changes).toEqual([]);
  // The clock jumps an hour and no timer fires. The next check, due 2000 ms later, finds a gap of
  // 3 602 000 ms, above the 12 000 ms it tolerates.
  vi.setSystemTime(Date.now() + 3_600_000);
  await vi.advanceTimersByTimeAsync(2000);
  expect(changes).toMatchObject([{ suspended: true }, { suspended: false }]);
  stop();
});

test('the program keeps the focus while it moves between its windows', async () => {
  const { changes, kernel } = recordChanges();
  const shell = new FakeShell();
  const open = () => shell.openWindow({ title: '', width: 1, height: 1 });
  const [first, second] = [await open(), await open()];
  for (const window of [first, second]) followFocus(window, kernel, shell);
  await first.show();
  // Drops what showing the first window recorded, so that the list holds only the move.
  changes.length = 0;
  await second.show();
  await vi.advanceTimersByTimeAsync(1000);
  expect(changes).toEqual([{ appFocused: true }]);
  second.isFocused = false;
  second.emit('blur');
  // The blur handler looks for a focused window after 100 ms, so the wait must be longer.
  await vi.advanceTimersByTimeAsync(1000);
  expect(changes.at(-1)).toEqual({ appFocused: false });
});
