// What an open domain map takes from all else in the window, where it is drawn by the processor too.
import { setTimeout as delay } from 'node:timers/promises';

const ANSWER = { text: `${'The quick brown fox jumps over the lazy dog. '.repeat(4)}\n\n`, times: 60 };
const WORDS = 'The quick brown';

/** Milliseconds until all letters are on the screen, each after the one before. */
async function typeWords(page) {
  const composer = page.locator('[contenteditable=true]:visible').last();
  await composer.click();
  const startedAt = Date.now();
  for (const letter of WORDS) {
    await page.keyboard.press(letter === ' ' ? 'Space' : letter);
    await page.evaluate(async () => {
      await new Promise(requestAnimationFrame);
      await new Promise((resolve) => setTimeout(resolve));
    });
  }
  const time = Date.now() - startedAt;
  await composer.fill('');
  return time;
}

/** Frames a second while an agent answers. */
async function followAnswer(page) {
  await page
    .locator('[contenteditable=true]:visible')
    .last()
    .fill(`!say ${JSON.stringify(ANSWER)}`);
  await page.keyboard.press('Enter');
  // Until then somebody has just typed.
  await delay(2500);
  const frames = await page.evaluate(async () => {
    const startedAt = performance.now();
    let count = 0;
    for (; performance.now() - startedAt < 4000; count++) await new Promise(requestAnimationFrame);
    return count / 4;
  });
  await page.getByRole('button', { name: 'Stop' }).first().click();
  await delay(500);
  return frames;
}

/** The figures with the map closed and open, in turns. */
export async function measureMap(page) {
  await page.evaluate(() => localStorage.setItem('vorn.domain-map.visible', 'true'));
  await page.reload();
  const toggle = page.getByRole('button', { name: 'Domain Map' }).first();
  await toggle.waitFor();
  const figures = { closed: { typing: [], frames: [] }, open: { typing: [], frames: [] } };
  for (const state of ['closed', 'open', 'closed', 'open', 'closed', 'open']) {
    await delay(2000);
    figures[state].typing.push(await typeWords(page));
    figures[state].frames.push(await followAnswer(page));
    await toggle.click();
  }
  return figures;
}
