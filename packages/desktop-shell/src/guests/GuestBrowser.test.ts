import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { removeFolder } from '../testing/removeFolder';
import { GuestBrowser } from './GuestBrowser';

test("the guests' browser has no page but theirs, and begins without its own, which asks the internet", async () => {
  const profile = mkdtempSync(join(tmpdir(), 'guest-browser-'));
  const browser = new GuestBrowser({
    program: process.env.CHROMIUM_PATH ?? 'chromium',
    profile,
    flags: [],
    userAgent: () => Promise.resolve('Test'),
    prepare: () => Promise.resolve(),
    isReceiving: () => false,
  });
  onTestFinished(async () => {
    await browser.close();
    await removeFolder(profile);
  });
  const { pipe, targetId } = await browser.openPage(1);
  // As the developer tools do.
  await pipe.browser.send('Target.attachToTarget', { targetId, flatten: true });
  const { targetInfos } = await pipe.browser.send('Target.getTargets');
  const pages = targetInfos.filter(({ type }) => type === 'page').map(({ url }) => url);
  expect(pages.toSorted()).toEqual(['about:blank?guest=1', 'data:text/html,']);
});
