/*
 * Tests that a slow or failing login shell does not hold up the program: after ten seconds, or on
 * an error, it goes on with the inherited PATH and one warning. Fake timers let the cases run
 * without waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Logger } from '../platform/logger';
import { syncLoginShellEnvironment } from './syncLoginShellEnvironment';

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubEnv('PATH', '/bin');
  vi.stubEnv('EDITOR', 'nano');
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

/**
 * The delay counts from the moment the sync calls the inner function, not from the building of the
 * table.
 */
const after = (milliseconds: number, PATH: string) => () =>
  new Promise<{ PATH: string }>((resolve) => setTimeout(resolve, milliseconds, { PATH }));

test.each([
  // Its own folders come first, and those of the system stay.
  ['that answers', after(9000, '/own'), '/own:/bin', []],
  [
    'that takes too long',
    after(12_000, '/usr/bin'),
    '/bin',
    ['login-shell env took over 10000 ms; continuing with inherited env'],
  ],
  [
    'that fails',
    () => Promise.reject(new Error('no')),
    '/bin',
    ['login-shell env sync failed; continuing with inherited env'],
  ],
])('with a login shell %s the program goes on', async (_how, read, path, warnings) => {
  const heard: unknown[] = [];
  const logger = { warn: (text: unknown) => heard.push(text) } as unknown as Logger;
  let isStopped = () => false;
  const synced = syncLoginShellEnvironment(logger, (signal) => {
    isStopped = () => signal.aborted;
    return read();
  });
  await vi.advanceTimersByTimeAsync(10_000);
  await synced;
  expect(isStopped()).toBe(true);
  // Lets the answer due at 12,000 ms arrive; coming after the limit, it must leave PATH at `/bin`.
  await vi.advanceTimersByTimeAsync(10_000);
  expect([process.env.PATH, process.env.EDITOR, heard]).toEqual([path, 'nano', warnings]);
});
