import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, onTestFinished, test, vi } from 'vitest';
import { removeFolder } from '../testing/removeFolder';
import { GuestBrowser } from './GuestBrowser';
import { refuseSignIns } from './refuseSignIns';

function createBrowser() {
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
  return browser;
}

test("the guests' browser has no page but theirs, and begins without its own, which asks the internet", async () => {
  const browser = createBrowser();
  const { pipe, targetId } = await browser.openPage(1);
  // As the developer tools do.
  await pipe.browser.send('Target.attachToTarget', { targetId, flatten: true });
  const { targetInfos } = await pipe.browser.send('Target.getTargets');
  const pages = targetInfos.filter(({ type }) => type === 'page').map(({ url }) => url);
  expect(pages.toSorted()).toEqual(['about:blank?guest=1', 'data:text/html,']);
});

test('what was pasted in a page can be copied there again, and is copied only once', async () => {
  const { clipboard, session } = await createBrowser().openPage(1);
  await session.send('Runtime.runIfWaitingForDebugger');
  await clipboard.paste({ text: 'tea', html: '' }, () => Promise.resolve(), new Promise(() => {}));
  const expression = `document.body.textContent = 'tea'; getSelection().selectAllChildren(document.body); document.execCommand('copy')`;
  await vi.waitFor(async () => {
    const { result } = await session.send('Runtime.evaluate', { expression, userGesture: true });
    expect(result.value).toBe(true);
  });
  expect(await clipboard.take()).toMatchObject({ text: 'tea' });
  expect(await clipboard.take()).toBeUndefined();
});

test('a page that is closed leaves nothing behind while the browser goes on for others', async () => {
  setFlagsFromString('--expose-gc');
  const collect = runInNewContext('gc') as () => void;
  const browser = createBrowser();
  const onEnd = vi.fn();
  const other = await browser.openPage(1);
  const openAndClose = async () => {
    const page = await browser.openPage(1);
    void page.browserEnded.then(() => onEnd(page));
    browser.closePage(page);
    return new WeakRef(page);
  };
  const page = await openAndClose();
  // A failed comparison would keep what it compared.
  await vi.waitFor(() => {
    collect();
    expect(page.deref() === undefined).toBe(true);
  });
  await browser.close();
  await other.browserEnded;
  expect(onEnd).not.toHaveBeenCalled();
});

test('a call for which a site wants a sign-in is answered as soon as the browser refuses these', async () => {
  const site = createServer(({ url }, response) => {
    if (url === '/members') response.writeHead(401, { 'www-authenticate': 'Basic realm="members"' });
    response.end();
  });
  onTestFinished(() => void site.close());
  await once(site.listen(0, '127.0.0.1'), 'listening');
  const { pipe, session } = await createBrowser().openPage(1);
  await session.send('Runtime.runIfWaitingForDebugger');
  await session.send('Page.enable');
  const hasLoaded = new Promise<void>((resolve) => session.on('Page.loadEventFired', () => resolve()));
  await session.send('Page.navigate', { url: `http://127.0.0.1:${(site.address() as AddressInfo).port}/` });
  await hasLoaded;
  const folder = mkdtempSync(join(tmpdir(), 'sign-ins-'));
  onTestFinished(() => removeFolder(folder));
  await refuseSignIns(pipe, folder);
  const expression = `fetch('/members').then(({ status }) => status)`;
  const { result } = await session.send('Runtime.evaluate', { expression, awaitPromise: true });
  expect(result.value).toBe(401);
});

test('a cookie without a date outlives a browser that ends while nobody looks, and one that a site took away stays away', async () => {
  const browser = createBrowser();
  const begin = async () => {
    const page = await browser.openPage(1);
    const { cookies } = await page.pipe.browser.send('Storage.getCookies');
    return { page, names: cookies.map(({ name }) => name) };
  };
  const { page } = await begin();
  // A site gives such ones only to itself, and only over a safe connection.
  const cookies = ['__Host-one', 'two'].map((name) => ({
    name,
    value: '1',
    url: 'https://site.example/',
    secure: true,
  }));
  await page.pipe.browser.send('Storage.setCookies', { cookies });
  browser.closePage(page);
  await browser.close();
  const next = await begin();
  expect(next.names.toSorted()).toEqual(['__Host-one', 'two']);
  await next.page.pipe.browser.send('Storage.clearCookies');
  await browser.close();
  expect((await begin()).names).toEqual([]);
});
