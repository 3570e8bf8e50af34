/*
 * Drives CatalogReader with fake timers and a stubbed read, so that both the retry schedule and
 * the merging of requests can be observed exactly. The first test lets time pass while the list
 * stays empty; the second holds each reading open until it is released by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CatalogReader } from './CatalogReader';
import { deriveCatalog } from './deriveCatalog';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const nothing = {
  list: { all: [], connected: [], default: {} },
  config: {},
  authMethods: {},
  contributedIds: new Set<string>(),
};

test('an agent without providers is asked six times before it is believed', async () => {
  const readAt: number[] = [];
  const start = Date.now();
  const store = vi.fn();
  const reader = new CatalogReader({
    read: async () => {
      readAt.push(Date.now() - start);
      return { catalog: deriveCatalog(nothing), isEmptyList: true };
    },
    begin: () => store,
    emptyListRetryMs: 1000,
    onRetryFailed: vi.fn(),
  });
  await reader.request(false);
  // By now five readings, at 0 to 4000 ms, have come back empty. The sixth, at 5000 ms, has no
  // retry left and is stored.
  await vi.advanceTimersByTimeAsync(4999);
  expect(store).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(readAt).toEqual([0, 1000, 2000, 3000, 4000, 5000]);
  expect(store).toHaveBeenCalledOnce();
  const { aiProviders, models } = store.mock.lastCall![0];
  // Even an empty list yields the popular providers, none of them connected.
  expect(Object.values(aiProviders)).toHaveLength(6);
  expect(aiProviders).toMatchObject({ openai: { name: 'OpenAI', connected: false, source: 'api' } });
  expect(models).toEqual({});
});

test('questions during a reading are answered by one more, which may have to start the server', async () => {
  const answers: (() => void)[] = [];
  const read = vi.fn((_forced: boolean) => new Promise<null>((resolve) => void answers.push(() => resolve(null))));
  const reader = new CatalogReader({ read, begin: () => vi.fn(), emptyListRetryMs: 1000, onRetryFailed: vi.fn() });
  const settled = vi.fn();
  void reader.request(false).then(settled);
  void reader.request(true).then(settled);
  void reader.request(false).then(settled);
  answers[0]?.();
  // Advancing by nothing still lets pending promise callbacks run, so the second reading can
  // begin.
  await vi.advanceTimersByTimeAsync(0);
  expect(settled).not.toHaveBeenCalled();
  answers[1]?.();
  await vi.advanceTimersByTimeAsync(0);
  // The two later requests merge into one reading, forced because one of them was.
  expect(read.mock.calls).toEqual([[false], [true]]);
  expect(settled).toHaveBeenCalledTimes(3);
});
