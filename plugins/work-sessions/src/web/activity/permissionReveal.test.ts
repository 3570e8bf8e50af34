/*
 * Checks when a pending permission request becomes visible: at once, after the delay, or not at
 * all if it settles first. Fake timers stand for the delay, and they are advanced with the async
 * call so that promise callbacks run in between.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createPermissionReveal } from './permissionReveal';
import { byId, chat } from '../../testing/sessionFixtures';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const waiting = byId([chat('c', { pendingPermissionIds: ['p'] })]);
const settled = byId([chat('c')]);

it.each([
  { name: 'that nobody answers for the person, at once', answer: () => false, afterMs: 0 },
  { name: 'that a plugin leaves to the person, when it says so', answer: () => Promise.resolve(false), afterMs: 0 },
  { name: 'whose check fails, at once', answer: () => Promise.reject(new Error('gone')), afterMs: 0 },
  { name: 'that a plugin should have answered, after a while', answer: () => Promise.resolve(true), afterMs: 300 },
])('shows a request $name', async ({ answer, afterMs }) => {
  const reveal = createPermissionReveal({ revealAfterMs: 300, answeredForPerson: answer });
  reveal.sync(waiting);
  // For 300 this stops at 299, where nothing may show yet, and the next millisecond fires the
  // timer. For 0 it doesn't move the clock.
  await vi.advanceTimersByTimeAsync(Math.max(0, afterMs - 1));
  if (afterMs > 0) expect([...reveal.shown]).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect([...reveal.shown]).toEqual(['p']);
});

it('never shows a request that was answered in the meantime', async () => {
  const reveal = createPermissionReveal({ revealAfterMs: 300, answeredForPerson: () => true });
  // Collects every notification, so even a request shown briefly and hidden again would fail the
  // test.
  const seen: string[][] = [];
  reveal.subscribe(() => seen.push([...reveal.shown]));
  reveal.sync(waiting);
  await vi.advanceTimersByTimeAsync(100);
  // The request goes at 100 of 300 ms, which must cancel its timer.
  reveal.sync(settled);
  await vi.advanceTimersByTimeAsync(1000);
  expect(seen).toEqual([]);
});
