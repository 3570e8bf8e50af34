import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import { collectWasteAtRest } from './collectWasteAtRest';

vi.mock('node:timers/promises', () => ({
  setTimeout: (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds)),
}));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('holds a page only while nobody uses it, and only when there is much to collect', async () => {
  const page = { uses: 0, size: 40e6, collections: 0 };
  const answers = {
    'Runtime.evaluate': () => ({ result: { value: page.uses } }),
    'Runtime.getHeapUsage': () => ({ totalSize: page.size }),
    'HeapProfiler.collectGarbage': () => void (page.collections++, (page.size -= 10e6)),
  };
  const send = async (method: keyof typeof answers) => answers[method]();
  void collectWasteAtRest({ send } as unknown as DevToolsSession, new AbortController().signal);
  const rest = () => vi.advanceTimersByTimeAsync(60_000);

  await rest();
  expect(page.collections).toBe(1);
  page.size += 10e6;
  await rest();
  expect(page.collections).toBe(1);

  page.size += 30e6;
  for (let key = 0; key < 20; key++) {
    page.uses++;
    await vi.advanceTimersByTimeAsync(5000);
  }
  expect(page.collections).toBe(1);
  await rest();
  expect(page.collections).toBe(2);
});
