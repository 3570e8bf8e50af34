/*
 * Opens pages in a real Chromium, so that the browser itself applies the headers that
 * serveLocalFile sends. Requests of a page are paused and answered by `answerTo`, and the page's
 * title tells the outcome: a script that runs sets 'loaded', one that fails sets 'refused'. The
 * tests share one browser and one index.html, which `show` overwrites, so they must run one after
 * another.
 */
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer, type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { addressOfPageUrl, pageUrlOf } from '@vorn/addresses';
import { localFileUrlFromPath } from '@vorn/plugin-browser/contracts';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { serveLocalFile } from './localFiles';

const folder = realpathSync(mkdtempSync(join(tmpdir(), 'local-pages-')));
/** Two workspaces side by side; the first one has two folders. */
const [site, shared, other] = [join(folder, "Ann's site; (new)"), join(folder, 'shared'), join(folder, 'other')];
let browser: Browser;

beforeAll(async () => {
  // The first folder's name has a space and a semicolon, which would end a source or a directive
  // if they came into the policy unescaped. Each folder has the script, so no refusal is due to a
  // missing file.
  for (const place of [site, shared, other]) {
    mkdirSync(place);
    writeFileSync(join(place, 'script.js'), "document.title = 'loaded'");
  }
  symlinkSync('../other', join(site, 'link'));
  browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH ?? '/usr/bin/chromium' });
});
afterAll(async () => {
  await browser.close();
  rmSync(folder, { recursive: true });
});

/** On the internet there is a script whose newest version has an address of its own. */
async function answerTo(url: string): Promise<Response> {
  if (url === 'https://unpkg.com/script') return Response.redirect(`${url}@2`);
  if (url === 'https://unpkg.com/script@2') return new Response("document.title = 'loaded'");
  // A file of the first workspace is answered with both its folders, which become sources of the
  // page's policy. One in `other` is allowed as well, but with that folder alone.
  return serveLocalFile(
    new Request(addressOfPageUrl(url)),
    async (path) => [[site, shared], [other]].find((folders) => folders.some((top) => path.startsWith(top))) ?? [],
  );
}

/** Shows a page of the first workspace. */
async function show(html: string): Promise<Page> {
  writeFileSync(join(site, 'index.html'), html);
  const page = await browser.newPage();
  onTestFinished(() => page.close());
  const session = await page.context().newCDPSession(page);
  // The listener must be there before Fetch.enable, and that before the page is opened, or a
  // paused request would wait for an answer in vain.
  session.on('Fetch.requestPaused', async ({ requestId, request }) => {
    const answer = await answerTo(request.url);
    await session.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: answer.status,
      responseHeaders: Array.from(answer.headers, ([name, value]) => ({ name, value })),
      body: Buffer.from(await answer.arrayBuffer()).toString('base64'),
    });
  });
  await session.send('Fetch.enable');
  // Settles at the load event, when the scripts in the page have run or failed, so the title can
  // be read at once.
  await page.goto(pageUrlOf(localFileUrlFromPath(join(site, 'index.html'))));
  return page;
}

// The plain way up must be stopped by the page's policy, as `answerTo` would serve that file. The
// hidden way up and the link look to the browser like names below the page's own folder, so there
// the answer has to be the refusal.
test.each([
  ['its own folder', 'script.js', 'loaded'],
  ['the newest version on a site of the policy', 'https://unpkg.com/script', 'loaded'],
  ['another folder of its workspace', '../shared/script.js', 'loaded'],
  ['another workspace', '../other/script.js', 'refused'],
  ['another workspace, by a hidden way up', '..%2Fother%2Fscript.js', 'refused'],
  ['another workspace, through a link', 'link/script.js', 'refused'],
])('what the page of a file loads from %s', async (_where, address, result) => {
  const page = await show(`<script src="${address}" onerror="document.title = 'refused'"></script>`);
  expect(await page.title()).toBe(result);
});

test('a page cannot pass for one of another workspace', async () => {
  // The new address makes `script.js` mean the one in `other`, yet the policy stays the one that
  // the page came with. The backslash left in the written end tag keeps the parser from ending the
  // outer script there.
  const page = await show(`<script>
    history.replaceState(null, '', '../other/index.html');
    document.write('<script src="script.js" onerror="document.title = \\'refused\\'"><\\/script>');
  </script>`);
  expect(await page.title()).toBe('refused');
});

test('the page of a file calls nobody, nor does a frame in it', async () => {
  let calls = 0;
  const stranger = createServer((socket) => {
    calls += 1;
    socket.destroy();
  });
  await new Promise<void>((resolve) => stranger.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void stranger.close());
  const { port } = stranger.address() as AddressInfo;
  const call = async (urls: string) => {
    const connection = new RTCPeerConnection({ iceServers: [{ urls, username: 'ann', credential: 'secret' }] });
    // Without a channel the offer would have nothing to connect, and no server would be tried. The
    // wait for the end of gathering makes sure that any call has happened before the count is
    // read.
    connection.createDataChannel('words');
    await connection.setLocalDescription();
    while (connection.iceGatheringState !== 'complete') await new Promise((resolve) => setTimeout(resolve, 10));
  };
  const page = await show('<iframe srcdoc="<p>"></iframe>');
  await page.evaluate(call, `turn:127.0.0.1:${port}?transport=tcp`);
  // The browser ends a page in which a frame without an address of its own tries that.
  await page
    .frames()[1]
    ?.evaluate(call, `turn:127.0.0.1:${port}?transport=tcp`)
    .catch(() => {});
  expect(calls).toBe(0);
});
