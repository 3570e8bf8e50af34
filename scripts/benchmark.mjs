// `npm run benchmark [count]`: how long the program takes from its start to its first painted content, beside the time
// that an empty Chromium window takes on the same machine; and how soon a typed letter is drawn while an agent answers.
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { root } from './lib.mjs';
import { setUp } from './setup.mjs';

await setUp();
const count = Number(process.argv[2] ?? 5);
const dataFolder = mkdtempSync(join(tmpdir(), 'vorn-benchmark-'));

/** Milliseconds from `startedAt` to the page's first painted content. */
async function firstPaint(page, startedAt) {
  const paintedAt = await page.evaluate(async () => {
    for (;;) {
      const [paint] = performance.getEntriesByName('first-contentful-paint');
      if (paint) return performance.timeOrigin + paint.startTime;
      await new Promise((resolve) => setTimeout(resolve, 10));
    }
  });
  return paintedAt - startedAt;
}

async function startEmptyWindow() {
  const startedAt = Date.now();
  const context = await chromium.launchPersistentContext(join(dataFolder, 'empty'), {
    executablePath: process.env.CHROMIUM_PATH,
    headless: !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY,
    args: ['--app=data:text/html,ready', ...(process.getuid?.() === 0 ? ['--no-sandbox'] : [])],
  });
  const page = context.pages()[0] ?? (await context.waitForEvent('page'));
  const time = await firstPaint(page, startedAt);
  await context.close();
  return time;
}

async function openProgram() {
  const door = join(dataFolder, 'test-door');
  rmSync(door, { force: true });
  const startedAt = Date.now();
  const program = spawn(process.execPath, [join(root, 'dist/main/main.js'), `--user-data-dir=${dataFolder}`], {
    // The workspace of the typing test lies in the home folder.
    env: { ...process.env, HOME: dataFolder, VORN_TEST_DOOR: door },
    stdio: 'ignore',
  });
  const ended = new Promise((resolve) => program.once('exit', resolve));
  while (!existsSync(door) || readFileSync(door, 'utf8') === '') await delay(10);
  const browser = await chromium.connectOverCDP(readFileSync(door, 'utf8'));
  const stop = async () => {
    await browser.close();
    program.kill('SIGTERM');
    await ended;
  };
  return { page: browser.contexts()[0].pages()[0], startedAt, stop };
}

async function startProgram() {
  const { page, startedAt, stop } = await openProgram();
  const time = await firstPaint(page, startedAt);
  await stop();
  return time;
}

async function createWorkspace(page) {
  const press = (name) => page.getByRole('button', { name }).click();
  await page.getByRole('checkbox').click();
  await press('Get started');
  await press('Skip');
  await press('Continue');
  await page.getByText('Local folder').click();
  await page.getByText('New folder').first().click();
  await page.getByPlaceholder('e.g. My project').fill('benchmark');
  await press('Create workspace');
}

/** Milliseconds from each key press to the end of the frame that shows it, the quickest first. */
async function typeWhileAgentAnswers() {
  const { page, stop } = await openProgram();
  try {
    await createWorkspace(page);
    const composer = page.locator('[contenteditable=true]').last();
    await composer.click();
    await page.keyboard.type('!slow');
    await page.keyboard.press('Enter');
    // The answer has begun, and the new chat's composer has taken the place of the first one.
    await delay(3000);
    await composer.click();
    await page.evaluate(() => {
      globalThis.keyTimes = [];
      const onKey = ({ timeStamp }) => {
        requestAnimationFrame(() => {
          const { port1, port2 } = new MessageChannel();
          port1.onmessage = () => globalThis.keyTimes.push(performance.now() - timeStamp);
          port2.postMessage(undefined);
        });
      };
      addEventListener('keydown', onKey, { capture: true });
    });
    await page.keyboard.type('The quick brown fox jumps over the lazy dog.', { delay: 60 });
    await delay(200);
    const times = await page.evaluate(() => globalThis.keyTimes);
    return times.sort((one, other) => one - other);
  } finally {
    await stop();
  }
}

async function median(start) {
  // The first start fills the caches of the machine.
  await start();
  const times = [];
  for (let index = 0; index < count; index++) times.push(await start());
  return times.sort((one, other) => one - other)[Math.floor(count / 2)];
}

const empty = await median(startEmptyWindow);
const own = await median(startProgram);
console.log(`An empty Chromium window paints after ${Math.round(empty)} ms.`);
console.log(`The program paints after ${Math.round(own)} ms, which is ${(own / empty).toFixed(2)} times as long.`);
const keys = await typeWhileAgentAnswers();
const [middle, slow] = [0.5, 0.95].map((share) => keys[Math.floor(keys.length * share)].toFixed(1));
console.log(`While an agent answers, a typed letter is drawn after ${middle} ms, 95 of 100 within ${slow} ms.`);
rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 });
