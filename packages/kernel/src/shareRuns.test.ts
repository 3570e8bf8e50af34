/*
 * Steers `shareRuns` by hand: each run leaves its resolver in `ends` and finishes only when the
 * test calls it, which fixes the order of questions and answers.
 */
import { expect, test } from 'vitest';
import { shareRuns } from './shareRuns';

test('who asks while an answer is being found shares the next one, also after a failure', async () => {
  const ends: (() => void)[] = [];
  let runs = 0;
  const ask = shareRuns(async (folder: string) => {
    const run = ++runs;
    await new Promise<void>((resolve) => ends.push(resolve));
    if (run === 1) throw new Error('gone');
    return `${folder} ${run}`;
  });
  const first = ask('a');
  const meanwhile = [ask('a'), ask('a')];
  const other = ask('b');
  // Runs 1 and 2 are for `a` and `b`; the two in `meanwhile` wait and share run 3.
  expect(runs).toBe(2);
  ends.splice(0).forEach((end) => end());
  await expect(first).rejects.toThrow('gone');
  expect(await other).toBe('b 2');
  await expect.poll(() => runs).toBe(3);
  // That run has begun: it may have missed what has changed since.
  const late = ask('a');
  ends.splice(0).forEach((end) => end());
  expect(await Promise.all(meanwhile)).toEqual(['a 3', 'a 3']);
  await expect.poll(() => ends).toHaveLength(1);
  ends.splice(0).forEach((end) => end());
  expect(await late).toBe('a 4');
});
