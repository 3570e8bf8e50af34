import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import { HangWatch } from './HangWatch';

const never = () => new Promise<void>(() => {});

/** How often a page that never answers is told of as hung, in the time of some checks. */
async function hangsWhile(browser: () => Promise<void>): Promise<number> {
  let told = 0;
  const session = { isOpen: true, on() {}, send: never, trySend: browser } as unknown as DevToolsSession;
  const watch = new HangWatch(session, { hung: () => told++, answering() {} }, 5);
  onTestFinished(() => watch.stop());
  watch.start();
  await wait(200);
  return told;
}

test('a page hangs alone: while the whole browser stands still, nobody is asked in a window that it cannot open', async () => {
  expect(await hangsWhile(async () => {})).toBeGreaterThan(0);
  expect(await hangsWhile(never)).toBe(0);
});
