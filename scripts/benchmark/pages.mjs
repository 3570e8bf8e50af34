// How smooth web pages are: pictures while a long text scrolls, and the way of a letter into a page.
import { createServer } from 'node:http';
import { setTimeout as delay } from 'node:timers/promises';
import { call } from './work.mjs';

const SENTENCE = 'The quick brown fox jumps over the lazy dog, and runs through the forest until the evening. ';
const PARAGRAPHS = 130;
const LETTERS = 60;
const SCROLL_MS = 5000;
/** The steps of a wheel that somebody turns fast. */
const [STEP, STEP_MS] = [60, 16];

/** Its corner changes colour with each letter. */
const PAGE = `<!doctype html><title>Long text</title>
<style>
  body { max-width: 44em; margin: 2em auto; font: 17px/1.6 serif }
  input { position: fixed; top: 0; left: 0; width: 200px; height: 40px }
  i { position: fixed; top: 40px; left: 0; width: 40px; height: 40px; background: #000 }
</style>
<input autofocus oninput="mark.style.background = value.length % 2 ? '#fff' : '#000'"><i id="mark"></i>
${Array.from({ length: PARAGRAPHS }, () => `<p>${SENTENCE.repeat(5)}</p>`).join('\n')}`;

/** Notes when the window draws a picture of the page, and whether the page's corner is light in it. */
function watchPictures() {
  const corner = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });
  globalThis.pictures = [];
  const draw = CanvasRenderingContext2D.prototype.drawImage;
  CanvasRenderingContext2D.prototype.drawImage = function (...values) {
    draw.apply(this, values);
    globalThis.pictures.push(performance.now());
    if (!globalThis.onPicture || !corner) return;
    corner.drawImage(this.canvas, 20 * devicePixelRatio, 60 * devicePixelRatio, 1, 1, 0, 0, 1, 1);
    globalThis.onPicture(corner.getImageData(0, 0, 1, 1).data[0] > 127);
  };
}

async function scroll(page, box) {
  await page.mouse.move(box.x + box.width / 2, box.y + box.height / 2);
  await page.evaluate(() => (globalThis.pictures = []));
  const startedAt = Date.now();
  for (let step = 0; Date.now() - startedAt < SCROLL_MS; step++) {
    // Down for half of the time, and up again.
    void page.mouse.wheel(0, Date.now() - startedAt < SCROLL_MS / 2 ? STEP : -STEP);
    await delay(startedAt + (step + 1) * STEP_MS - Date.now());
  }
  const times = await page.evaluate(() => globalThis.pictures);
  const gaps = times.slice(1).map((at, index) => at - times[index]);
  return { perSecond: times.length / ((times.at(-1) - times[0]) / 1000), longestGap: Math.round(Math.max(...gaps)) };
}

/** Milliseconds from each press of a letter until the screen shows it in the page. */
async function typeLetters(page, box) {
  await page.mouse.click(box.x + 100, box.y + 20);
  await delay(500);
  await page.evaluate(() => {
    globalThis.letterTimes = [];
    let pressedAt;
    let wasLight = false;
    addEventListener('keydown', ({ timeStamp }) => (pressedAt = timeStamp), { capture: true });
    globalThis.onPicture = (isLight) => {
      if (isLight === wasLight || pressedAt === undefined) return;
      wasLight = isLight;
      const from = pressedAt;
      // The next frame draws the picture, and is on the screen when the one after it begins.
      requestAnimationFrame(() => requestAnimationFrame(() => globalThis.letterTimes.push(performance.now() - from)));
    };
  });
  for (let index = 0; index < LETTERS; index++) {
    await page.keyboard.press('x');
    await delay(90 + (index % 17));
  }
  await delay(500);
  return page.evaluate(() => globalThis.letterTimes);
}

export async function measurePages(page) {
  const site = createServer((_, response) => response.setHeader('content-type', 'text/html').end(PAGE));
  await new Promise((resolve) => site.listen(0, '127.0.0.1', () => resolve(undefined)));
  const address = site.address();
  const url = `http://localhost:${typeof address === 'object' && address?.port}/`;
  try {
    await page.waitForFunction(() => 'kernelBridge' in globalThis);
    await page.evaluate(watchPictures);
    const browser = await page.context().newCDPSession(page);
    const { windowId } = await browser.send('Browser.getWindowForTarget');
    await browser.send('Browser.setWindowBounds', { windowId, bounds: { width: 1440, height: 900 } });
    const { id } = await call(page, 'vorn.work-sessions/work-sessions', 'create', { title: 'Pages' });
    await page.getByText('Pages').first().click();
    await call(page, 'vorn.work-sessions/panes', 'open', {
      workSessionId: id,
      kind: 'vorn.browser/browser',
      metadata: { url },
    });
    const view = page.getByRole('textbox', { name: 'Long text' });
    await view.waitFor();
    await delay(1000);
    const box = await view.boundingBox();
    return { ...(await scroll(page, box)), letters: await typeLetters(page, box) };
  } finally {
    site.close();
  }
}
