// `npm run benchmark [count]`: how soon the program shows its frame and takes words, beside the time that an empty
// Chromium window needs on the same machine; how soon a typed letter is drawn while an agent answers; and how much code
// the window loads before it shows anything.
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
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
  const profile = join(dataFolder, 'empty');
  const door = join(profile, 'DevToolsActivePort');
  rmSync(door, { force: true });
  const startedAt = Date.now();
  const program = spawn(
    process.env.CHROMIUM_PATH ?? 'chromium',
    [
      '--app=data:text/html,ready',
      `--user-data-dir=${profile}`,
      '--remote-debugging-port=0',
      '--no-first-run',
      ...(process.env.DISPLAY || process.env.WAYLAND_DISPLAY ? [] : ['--headless=new']),
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ],
    { stdio: 'ignore' },
  );
  const ended = new Promise((resolve) => program.once('exit', resolve));
  while (!existsSync(door) || !readFileSync(door, 'utf8').includes('/')) await delay(10);
  const [port, path] = readFileSync(door, 'utf8').split('\n');
  const browser = await chromium.connectOverCDP(`ws://127.0.0.1:${port}${path}`);
  const context = browser.contexts()[0];
  const time = await firstPaint(context.pages()[0] ?? (await context.waitForEvent('page')), startedAt);
  await browser.close();
  program.kill('SIGTERM');
  await ended;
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

/** Milliseconds from the start to the window's frame, and to a composer that takes words. */
async function startProgram() {
  const { page, startedAt, stop } = await openProgram();
  const frame = await firstPaint(page, startedAt);
  await page.locator('[contenteditable=true]').waitFor();
  const composer = Date.now() - startedAt;
  await stop();
  return { frame, composer };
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

async function repeat(start) {
  // The first start fills the caches of the machine.
  await start();
  const results = [];
  for (let index = 0; index < count; index++) results.push(await start());
  return results;
}

/** The code that the window loads before its first view, in megabytes. */
function startBundleSize() {
  const folder = join(root, 'dist/window');
  const files = new Set(readFileSync(join(folder, 'index.html'), 'utf8').match(/assets\/[^"]+\.js/g));
  // What is added on the way is visited, too.
  for (const file of files) {
    const imports = readFileSync(join(folder, file), 'utf8').matchAll(/\b(?:from|import)\s*["']\.\/([^"']+\.js)["']/g);
    for (const [, name] of imports) files.add(`assets/${name}`);
  }
  const bytes = [...files].reduce((sum, file) => sum + statSync(join(folder, file)).size, 0);
  return (bytes / 1e6).toFixed(2);
}

const median = (times) => Math.round(times.sort((one, other) => one - other)[Math.floor(times.length / 2)]);

const keys = await typeWhileAgentAnswers();
const empty = median(await repeat(startEmptyWindow));
const starts = await repeat(startProgram);
const frame = median(starts.map((start) => start.frame));
console.log(`An empty Chromium window paints after ${empty} ms.`);
console.log(`The program shows its frame after ${frame} ms, which is ${(frame / empty).toFixed(2)} times as long.`);
console.log(`Its composer takes words after ${median(starts.map((start) => start.composer))} ms.`);
const [middle, slow] = [0.5, 0.95].map((share) => keys[Math.floor(keys.length * share)].toFixed(1));
console.log(`While an agent answers, a typed letter is drawn after ${middle} ms, 95 of 100 within ${slow} ms.`);
console.log(`The window starts with ${startBundleSize()} MB of code.`);
rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 });
