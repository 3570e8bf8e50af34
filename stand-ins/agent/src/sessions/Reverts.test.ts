/*
 * Checks that reverts of one session run one after another and that a failure does not block the
 * next.
 */
import { setImmediate } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { Reverts } from './Reverts';

test('of several reverts each begins when the one before has ended, also when that failed', async () => {
  const reverts = new Reverts();
  const events: string[] = [];
  const run = (name: string) =>
    reverts.run('s', async () => {
      events.push(`${name} begins`);
      // Without this pause each run would finish in one go, and overlapping could not show.
      await setImmediate();
      events.push(`${name} ends`);
      if (name === 'a') throw new Error('No room');
    });
  const results = await Promise.allSettled([run('a'), run('b'), run('c')]);
  expect(results.map(({ status }) => status)).toEqual(['rejected', 'fulfilled', 'fulfilled']);
  expect(events).toEqual(['a begins', 'a ends', 'b begins', 'b ends', 'c begins', 'c ends']);
  // Returns at once, because ended runs leave no entry behind.
  await reverts.whenOver('s');
});
