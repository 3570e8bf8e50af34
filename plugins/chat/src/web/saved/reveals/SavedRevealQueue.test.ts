/*
 * Checks how a request to the reveal queue is answered when it is replaced, taken, kept waiting or
 * left alone, with fake timers in place of real waits.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SavedRevealQueue } from './SavedRevealQueue';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a newer wish ends the older one, also when its chat is looking for it already', async () => {
  const reveals = new SavedRevealQueue();
  const first = reveals.request('a', 'latest');
  const taken = reveals.take('a')!;
  const second = reveals.request('b', 'latest');
  expect([await first, taken.isOpen()]).toEqual(['unavailable', false]);
  // The request for 'a' is closed by now, so this late answer is ignored and the one for 'b' stays
  // current.
  taken.resolve('exact');
  expect(reveals.take('a')).toBeUndefined();
  reveals.take('b')!.resolve('message');
  expect(await second).toBe('message');
});

test('a chat that nobody shows is given up after ten seconds, and one that still loads is not', async () => {
  const reveals = new SavedRevealQueue();
  const outcomes: string[] = [];
  void reveals.request('closed', 'latest').then((outcome) => outcomes.push(outcome));
  await vi.advanceTimersByTimeAsync(10_000);
  expect(outcomes).toEqual(['unavailable']);
  void reveals.request('loading', 'latest').then((outcome) => outcomes.push(outcome));
  reveals.keepWaiting('loading');
  // Thirty seconds are past the ten for opening, but within the sixty that keepWaiting allows.
  await vi.advanceTimersByTimeAsync(30_000);
  reveals.take('loading')?.resolve('exact');
  // Lets the promise callback run before the outcomes are compared.
  await vi.advanceTimersByTimeAsync(0);
  expect(outcomes).toEqual(['unavailable', 'exact']);
});
