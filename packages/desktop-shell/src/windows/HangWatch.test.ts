/*
 * Runs the watch with a limit of 5 ms on a page that never answers, once with a browser that
 * replies and once with a silent one.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import { HangWatch } from './HangWatch';

const never = () => new Promise<void>(() => {});

/** What is said of a page that never answers, in the time of some checks. */
async function watchPage(browser: () => Promise<void>) {
  const said = new Set<string>();
  const session = { isOpen: true, on() {}, send: never, trySend: browser } as unknown as DevToolsSession;
  const watch = new HangWatch(session, { hung: () => said.add('hung'), answering() {} }, 5);
  onTestFinished(() => watch.stop());
  watch.start();
  void watch.answers(5).then((isWell) => said.add(isWell ? 'answers' : 'silent'));
  await wait(200);
  return [...said];
}

test('a page hangs alone: while the whole browser stands still, nobody is asked in a window that it cannot open', async () => {
  // 'hung' takes two missed checks in a row, so 'silent' comes first; the set swallows repeats.
  expect(await watchPage(async () => {})).toEqual(['silent', 'hung']);
  // `answers` waits for the browser without a limit, so neither result ever comes.
  expect(await watchPage(never)).toEqual([]);
});
