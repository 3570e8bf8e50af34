/*
 * These tests drive watchGitQueryInvalidation with a made-up file watcher and fake timers, and
 * look at which queries are asked again. showAnswers builds a window of observed queries, keeps
 * the listener that the code under test registers, and hands back functions to announce changes
 * and to let time pass. All queries of one window write to the same list, which askedSince empties
 * before it moves the clock. A test therefore announces a change first and counts afterwards what
 * the passing time brings.
 */
import { QueryObserver } from '@tanstack/react-query';
import type { FileChangeBatch } from '@vorn/plugin-work-sessions/contracts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createGitQueryClient, gitQueryKey } from './gitQueries';
import { watchGitQueryInvalidation } from './watchGitQueryInvalidation';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A window that shows each of these answers, and what it has asked again since. */
async function showAnswers(about: [kind: string, directory: string][]) {
  const queries = createGitQueryClient();
  const asked: string[] = [];
  // A variable that queryFn reads at each call, so that answerSlowly also holds for queries that
  // were set up before.
  let answerIn = 0;
  for (const [kind, directory] of about) {
    const observer = new QueryObserver(queries, {
      queryKey: gitQueryKey(kind, directory),
      queryFn: async () => {
        asked.push(`${kind} ${directory}`);
        await new Promise((resolve) => setTimeout(resolve, answerIn));
        return asked.length;
      },
    });
    // Without a subscriber the query would be inactive, and invalidating it would not fetch it
    // again.
    observer.subscribe(() => {});
  }
  // Lets the first answers arrive. A query still being fetched would only be noted for later
  // instead of being asked at once.
  await vi.advanceTimersByTimeAsync(1);
  let announce: (batch: FileChangeBatch) => void = () => {};
  const stop = watchGitQueryInvalidation(queries, {
    on: (_, listener) => {
      announce = listener as typeof announce;
      return () => void (announce = () => {});
    },
  });
  return {
    stop,
    change: (...paths: string[]) =>
      announce({ root: '/work', changes: paths.map((path) => ({ path, type: 'update' })) }),
    answerSlowly: (milliseconds: number) => (answerIn = milliseconds),
    askedSince: async (milliseconds: number) => {
      // Drops what was asked earlier, including the first round of answers.
      asked.length = 0;
      await vi.advanceTimersByTimeAsync(milliseconds);
      return asked.toSorted();
    },
  };
}

const kinds = ['statusSummary', 'workingTreeStats', 'branches', 'repositoryType', 'worktrees'];
/**
 * No expected list holds originUrl, so a test fails if a change reaches further than it should.
 */
const ofRepo = [...kinds, 'originUrl'].map((kind): [string, string] => [kind, '/repo']);

test.each([
  ['a file', '/repo/.github/ci.yml', ['statusSummary /repo', 'workingTreeStats /repo']],
  ['a lock of git', '/repo/.git/index.lock', []],
  ['a package', '/repo/node_modules/a/b.js', []],
  ['the checked out branch', '/repo/.git/HEAD', kinds.map((kind) => `${kind} /repo`).toSorted()],
  ['a worktree elsewhere', '/other/.git/worktrees/x/HEAD', kinds.map((kind) => `${kind} /repo`).toSorted()],
  ['a branch in a bare repository', '/bare/refs/heads/a/b', kinds.map((kind) => `${kind} /repo`).toSorted()],
])('%s changes: the answers that it may change are asked again, once', async (_, path, expected) => {
  const { change, askedSince } = await showAnswers(ofRepo);
  change(path);
  expect(await askedSince(2000)).toEqual(expected);
});

test('a change counts for the folders that hold it, not for those that begin alike', async () => {
  const { change, askedSince } = await showAnswers([
    ['statusSummary', '/work'],
    ['statusSummary', '/work/app/'],
    ['statusSummary', '/work/application'],
  ]);
  // The trailing slash of "/work/app/" is ignored in the comparison, but the query keeps its own
  // spelling in the result.
  change('/work/app/src/a.txt');
  expect(await askedSince(2000)).toEqual(['statusSummary /work', 'statusSummary /work/app/']);
});

test('changes without a pause are answered after a second', async () => {
  const { change, askedSince } = await showAnswers([['statusSummary', '/repo']]);
  const asked: number[] = [];
  for (let time = 0; time < 2000; time += 50) {
    change('/repo/a');
    asked.push((await askedSince(50)).length);
  }
  // Each change puts the flush off by 75 ms, but never past 1000 ms from the first. The change at
  // 950 waits min(75, 50) = 50 ms, so the flush comes at 1000, and a new batch begins.
  expect(asked.flatMap((count, index) => (count > 0 ? [(index + 1) * 50] : []))).toEqual([1000, 2000]);
});

test('an answer that was on its way when its files changed is asked once more', async () => {
  const { change, answerSlowly, askedSince } = await showAnswers([['statusSummary', '/repo']]);
  answerSlowly(500);
  change('/repo/a');
  expect(await askedSince(100)).toHaveLength(1);
  // The fetch begun at 75 ms runs until 575. This change is flushed at 175, in the middle of it,
  // so the second fetch has to wait for its end.
  change('/repo/b');
  expect(await askedSince(300)).toHaveLength(0);
  expect(await askedSince(5000)).toHaveLength(1);
});

test('nothing is asked for a watcher that has gone', async () => {
  const { change, stop, askedSince } = await showAnswers([['statusSummary', '/repo']]);
  change('/repo/a');
  // The change is already waiting on its 75 ms timer here, so stopping has to clear that timer,
  // too.
  void stop();
  expect(await askedSince(2000)).toEqual([]);
});
