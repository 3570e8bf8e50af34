/*
 * Puts markup into a detached element step by step and checks at which step `whenWhole` has called
 * back, with the clock moved by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { whenWhole } from './whenWhole';

// The microtasks that carry mutation records stay real.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());

test.each([
  { steps: ['<p data-awaited="drawing"></p>', '<p>Words</p>'], seenAt: 1, passing: 5000 },
  { steps: ['<p data-awaited="drawing"></p>', '<p data-awaited></p>', '<p>Words</p>'], seenAt: 1, passing: 5000 },
  { steps: ['<p data-awaited></p>', '<b data-awaited></b>', '<p>Words</p>'], seenAt: 2, passing: 80 },
])(
  'what comes in the steps $steps, $passing ms apart, is seen from step $seenAt',
  async ({ steps, seenAt, passing }) => {
    const place = document.createElement('div');
    const run = vi.fn<() => void>();
    place.innerHTML = steps[0] ?? '';
    const stop = whenWhole(place, run);
    for (const [step, html] of steps.entries()) {
      place.innerHTML = html;
      // Changes are told before the next task.
      await Promise.resolve();
      vi.advanceTimersByTime(passing);
      // In the last row the wait starts at step 0 and has lasted 160 of 200 ms when step 2 arrives
      // whole.
      expect(run.mock.calls.length > 0).toBe(step >= seenAt);
    }
    stop();
  },
);
