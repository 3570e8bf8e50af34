// `npm run benchmark [count]`: how long the program takes from its start to its first painted content, beside the time
// that an empty Chromium window takes on the same machine.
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

async function startProgram() {
  const door = join(dataFolder, 'test-door');
  rmSync(door, { force: true });
  const startedAt = Date.now();
  const program = spawn(process.execPath, [join(root, 'dist/main/main.js'), `--user-data-dir=${dataFolder}`], {
    env: { ...process.env, VORN_TEST_DOOR: door },
    stdio: 'ignore',
  });
  const ended = new Promise((resolve) => program.once('exit', resolve));
  while (!existsSync(door) || readFileSync(door, 'utf8') === '') await delay(10);
  const browser = await chromium.connectOverCDP(readFileSync(door, 'utf8'));
  const time = await firstPaint(browser.contexts()[0].pages()[0], startedAt);
  await browser.close();
  program.kill('SIGTERM');
  await ended;
  return time;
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
rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 });
