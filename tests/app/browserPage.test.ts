/*
 * Serves the built window from dist/window over plain HTTP and opens it in headless Chromium. The
 * test stores a list of disabled plugins, reloads so that the page starts with it, and then turns
 * the plugins on again through the page's own button.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { chromium } from 'playwright-core';
import { expect, it } from 'vitest';
import { serveStaticFile } from '../../src/main/platform/web-host/staticFiles';

it('runs in an ordinary browser too, without the plugins that are turned off there', async () => {
  const server = createServer((request, response) => {
    void serveStaticFile('dist/window', request.url ?? '/').then(async (answer) => {
      response
        .writeHead(answer.status, Object.fromEntries(answer.headers))
        .end(Buffer.from(await answer.arrayBuffer()));
    });
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH ?? '/usr/bin/chromium' });
  try {
    const page = await browser.newPage();
    await page.goto(address);
    await page.getByRole('button', { name: 'New session' }).waitFor();
    // The number 3 is no plugin name: the page has to pass over it and count 2 plugins, not 3.
    await page.evaluate(() => localStorage.setItem('kernel:disabled-plugins', '["vorn.shell","vorn.git",3]'));
    await page.reload();
    await page.getByText('2 plugins turned off: Shell, Git').waitFor();
    await page.getByRole('button', { name: 'Turn plugins on and restart' }).click();
    await page.getByRole('button', { name: 'New session' }).waitFor();
    // The button has to empty the stored list, or the next start would turn the plugins off again.
    expect(await page.evaluate(() => localStorage.getItem('kernel:disabled-plugins'))).toBe('[]');
  } finally {
    await browser.close();
    server.close();
  }
});
