/*
 * Tests JobQueue by itself, with small made-up jobs and a clock that moves only through wait.
 * createQueue writes the emitted events down as lines of text, so their order and outcome can be
 * compared as plain lists. The tests cover the order of changes, cancelling, and how long reads
 * are kept.
 */
import { silentLogger } from '@vorn/kernel';
import { expect, test } from 'vitest';
import { condaError } from '../condaError';
import { JobQueue } from './JobQueue';

function createQueue() {
  const events: string[] = [];
  let now = 0;
  const queue = new JobQueue({
    // A failure reads conda-1 failed SOLVE_FAILED No way., while other events have just the id and
    // the status.
    emit: ({ jobId, status, ...rest }) =>
      void events.push([jobId, status, ...('error' in rest ? [rest.error.code, rest.error.message] : [])].join(' ')),
    logger: silentLogger,
    now: () => now,
  });
  return { queue, events, wait: (ms: number) => (now += ms) };
}

/** Work that goes on until it is cancelled. */
const endlessWork = (signal: AbortSignal) =>
  new Promise<never>((_, reject) => signal.addEventListener('abort', () => reject(new Error('broken off'))));

test('changes run one after another, and a failure stops none', async () => {
  const { queue, events } = createQueue();
  const first = queue.enqueue('packages.install', async () => {
    throw condaError('SOLVE_FAILED', 'No way.');
  });
  const second = queue.enqueue('envs.delete', async () => 'gone');
  await expect(first.result).rejects.toThrow('SOLVE_FAILED: No way.');
  expect(await second.result).toBe('gone');
  expect(events).toEqual([
    'conda-1 queued',
    'conda-2 queued',
    'conda-1 running',
    'conda-1 failed SOLVE_FAILED No way.',
    'conda-2 running',
    'conda-2 succeeded',
  ]);
});

test('a job that waits is cancelled at once and never runs; one that runs says nothing more', async () => {
  const { queue, events } = createQueue();
  const first = queue.enqueue('packages.install', endlessWork);
  let hasRun = false;
  const second = queue.enqueue('packages.install', async () => (hasRun = true));
  // Lets the first job begin, so that one job runs and the other waits when they are cancelled.
  await Promise.resolve();
  expect([queue.cancel(second.jobId), queue.cancel(second.jobId)]).toEqual([true, false]);
  await expect(second.result).rejects.toThrow('JOB_CANCELLED');
  expect(queue.cancel(first.jobId)).toBe(true);
  await expect(first.result).rejects.toThrow('JOB_CANCELLED');
  // When this third job has ended, the turn of the second has passed, so hasRun is checked late
  // enough.
  await queue.enqueue('channels.add', async () => 'next').result;
  expect(hasRun).toBe(false);
  expect(events.slice(2)).toEqual([
    'conda-1 running',
    'conda-2 cancelled',
    'conda-1 cancelled',
    'conda-3 queued',
    'conda-3 running',
    'conda-3 succeeded',
  ]);
});

test('what was read holds for a while, until a change has ended', async () => {
  const { queue, wait } = createQueue();
  let reads = 0;
  const read = () => queue.read('envs.list', null, async () => ++reads);
  // Two reads at once share one run. The value still holds after 4999 ms and is read anew at 5000.
  expect(await Promise.all([read(), read()])).toEqual([1, 1]);
  wait(4999);
  expect(await read()).toBe(1);
  wait(1);
  expect(await read()).toBe(2);
  await queue.enqueue('envs.create', async () => {}).result;
  expect(await read()).toBe(3);
  // Half of it may be in place.
  await queue.enqueue('envs.create', () => Promise.reject(new Error('x'))).result.catch(() => {});
  expect(await read()).toBe(4);
});

test('a read that began before a change is not kept', async () => {
  const { queue } = createQueue();
  let finish: ((value: string) => void) | undefined;
  const reading = queue.read('envs.list', null, () => new Promise<string>((resolve) => (finish = resolve)));
  // The change ends while the first read is still open. That caller gets old, but it must not
  // replace new in the cache, which the last read shows by not getting newest.
  await queue.enqueue('envs.create', async () => {}).result;
  const newer = queue.read('envs.list', null, async () => 'new');
  finish?.('old');
  expect(await Promise.all([reading, newer])).toEqual(['old', 'new']);
  expect(await queue.read('envs.list', null, async () => 'newest')).toBe('new');
});
