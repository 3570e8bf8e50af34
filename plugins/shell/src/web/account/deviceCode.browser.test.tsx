/*
 * Runs the sign-in card in a real browser against a clock that the test moves by hand. The first
 * test covers a code without a start time, whose countdown begins when it is shown; the second one
 * covers a code with waitingSince, whose countdown goes on while no card is mounted.
 */
import '@vorn/ui/styles.css';
import type { DeviceSignInState } from '@vorn/plugin-core/contracts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DeviceSignInCard } from './DeviceSignInCard';

// Date is faked along with the interval because the countdown computes from the clock at each
// tick. setTimeout is not in the list and stays real.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] }));
afterEach(() => void vi.useRealTimers());

const ignore = () => {};
const card = (deviceAuth: DeviceSignInState) => (
  <DeviceSignInCard {...{ deviceAuth }} onCancel={ignore} onRetry={ignore} onOpenBrowser={ignore} onCopy={ignore} />
);
const waiting = { status: 'waiting', code: 'ABCD-1234', expiresIn: 900 } as const;

test('a code that is asked for again has its whole time left at once', async () => {
  const { rerender } = await render(card(waiting));
  const timer = page.getByRole('timer');
  await expect.element(timer).toHaveTextContent('15:00');
  // 900 - 475 leaves 425 seconds, which is 7:05. The next step goes far past the end and has to
  // stop at 0:00.
  vi.advanceTimersByTime(475_000);
  await expect.element(timer).toHaveTextContent('7:05');
  vi.advanceTimersByTime(1_000_000);
  await expect.element(timer).toHaveTextContent('0:00');

  await rerender(card({ status: 'error', error: 'The code has expired.' }));
  await rerender(card({ status: 'initiating' }));
  await rerender(card(waiting));
  // Read directly and without waiting, so a stale 0:00 that lasts until the next tick would fail
  // the test.
  expect(timer.element().textContent).toBe('15:00');
});

test('a code that is shown again later has only the rest of its time left', async () => {
  const waitingSince = Date.now();
  const { unmount } = await render(card({ ...waiting, waitingSince }));
  await unmount();
  vi.advanceTimersByTime(475_000);
  await render(card({ ...waiting, waitingSince }));
  const timer = page.getByRole('timer');
  expect(timer.element().textContent).toBe('7:05');
  vi.advanceTimersByTime(5000);
  await expect.element(timer).toHaveTextContent('7:00');
});
