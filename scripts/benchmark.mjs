// `npm run benchmark [count]`: how soon the program shows its frame and takes words, beside the time that an empty
// Chromium window needs on the same machine; how much code the window loads before it shows anything; how quick
// terminals and files take letters; how smooth web pages are; and what people feel while four agents answer in long chats.
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { measureEditor } from './benchmark/editor.mjs';
import { measureMap } from './benchmark/map.mjs';
import { measurePages } from './benchmark/pages.mjs';
import { measureTerminals } from './benchmark/terminals.mjs';
import { measureChats, measureStreams, measureWork, memoryOf, memoryShares } from './benchmark/work.mjs';
import { loadBuilt, root, stop as fail } from './lib.mjs';
import { setUp } from './setup.mjs';

setUp();
// Node.js reads these certificates at each start, for 40 ms and more. Few machines have them set: it would tell of this one.
delete process.env.NODE_EXTRA_CA_CERTS;
const count = Number(process.argv[2] ?? 5);
const dataFolder = mkdtempSync(join(tmpdir(), 'vorn-benchmark-'));
const chromiumPath = process.env.CHROMIUM_PATH ?? 'chromium';

/** After this the first page is whole, and a picture of it on the disk. */
const PICTURE_MS = 5000;

/** So long after its start a program that nobody uses has come to rest. */
const REST_MS = 30_000;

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

/** With what the program has started its browser, apart from what makes it the program's own. */
function browserFlagsOf(pid) {
  const partsOf = (path) => readFileSync(path, 'utf8').split('\0');
  const flags = readdirSync(`/proc/${pid}/task`)
    .flatMap((task) => readFileSync(`/proc/${pid}/task/${task}/children`, 'utf8').split(' ').filter(Boolean))
    .map((child) => partsOf(`/proc/${child}/cmdline`))
    .find((parts) => parts.includes('--remote-debugging-pipe'));
  return flags?.filter((flag) => /^--(?!app=|user-data-dir=|remote-debugging-pipe)/.test(flag)) ?? [];
}

/** What a browser needs to start here at all. */
const PLAIN_FLAGS = [
  '--no-first-run',
  ...(process.env.DISPLAY || process.env.WAYLAND_DISPLAY ? [] : ['--headless=new']),
  ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
];

/** Has a browser open a door as soon as it runs: that of the program comes too late for its first moments. */
const DOOR_FLAG = '--remote-debugging-port=0';

const doorOf = (profile) => join(profile, 'DevToolsActivePort');

async function enterBrowser(profile) {
  const door = doorOf(profile);
  while (!existsSync(door) || !readFileSync(door, 'utf8').includes('/')) await delay(5);
  const [port, path] = readFileSync(door, 'utf8').split('\n');
  const browser = await chromium.connectOverCDP(`ws://127.0.0.1:${port}${path}`);
  const context = browser.contexts()[0];
  return { browser, page: context.pages()[0] ?? (await context.waitForEvent('page')) };
}

async function startEmptyWindow(flags) {
  const profile = join(dataFolder, flags === PLAIN_FLAGS ? 'empty' : 'empty-own-flags');
  rmSync(doorOf(profile), { force: true });
  const startedAt = Date.now();
  const program = spawn(
    chromiumPath,
    ['--app=data:text/html,ready', `--user-data-dir=${profile}`, DOOR_FLAG, ...flags],
    { stdio: 'ignore' },
  );
  const ended = new Promise((resolve) => program.once('exit', resolve));
  const { browser, page } = await enterBrowser(profile);
  const time = await firstPaint(page, startedAt);
  await delay(1000);
  const memory = memoryOf(program.pid);
  await browser.close();
  program.kill('SIGTERM');
  await ended;
  return { time, memory };
}

function spawnProgram(environment) {
  const program = spawn(process.execPath, [join(root, 'dist/main/main.js'), `--user-data-dir=${dataFolder}`], {
    // The workspace of the typing test lies in the home folder.
    env: { ...process.env, HOME: dataFolder, VORN_AGENT_DEBUG: '1', ...environment },
    stdio: ['ignore', 'ignore', 'pipe'],
  });
  let problem = '';
  program.stderr.on('data', (text) => (problem += text));
  const ended = new Promise((resolve) => program.once('exit', resolve));
  return { program, ended, problem: () => problem };
}

async function openProgram(environment = {}) {
  const door = join(dataFolder, 'test-door');
  rmSync(door, { force: true });
  const { program, ended, problem } = spawnProgram({ VORN_TEST_DOOR: door, ...environment });
  while (!existsSync(door) || readFileSync(door, 'utf8') === '') {
    if (program.exitCode !== null) fail(problem());
    await delay(10);
  }
  let browser;
  const enter = async () => {
    browser = await chromium.connectOverCDP(readFileSync(door, 'utf8'));
    return browser.contexts()[0].pages()[0];
  };
  const leave = () => browser.close();
  const stop = async () => {
    await leave();
    program.kill('SIGTERM');
    await ended;
  };
  return { page: await enter(), pid: program.pid, stop, enter, leave };
}

const totalOf = (shares) => Math.round(Object.values(shares).reduce((sum, megabytes) => sum + megabytes, 0));

/** The program's browser with a door. */
const browserWithDoor = join(dataFolder, 'browser-with-door');

/** When a letter that the person has typed first stands in the composer that they see. */
const whenLetterShows = (page, letter) =>
  page.evaluate(async (typed) => {
    for (;;) {
      const time = await new Promise(requestAnimationFrame);
      const picture = document.getElementById('first-frame');
      const composer = (picture ?? document.body).querySelector('[contenteditable]');
      if (composer?.textContent.includes(typed)) return performance.timeOrigin + time;
    }
  }, letter);

/** Milliseconds from the start to the window's frame, to the first letter in its composer, and to all of its interface. */
async function startProgram() {
  const profile = join(dataFolder, 'chromium');
  rmSync(doorOf(profile), { force: true });
  const startedAt = Date.now();
  const { program, ended } = spawnProgram({ CHROMIUM_PATH: browserWithDoor });
  const { browser, page } = await enterBrowser(profile);
  await page.waitForFunction(() => document.getElementById('first-frame'), undefined, { polling: 5 });
  const shown = whenLetterShows(page, 'x');
  await page.keyboard.press('x');
  const composer = (await shown) - startedAt;
  const frame = await firstPaint(page, startedAt);
  await page.waitForFunction(() => !document.getElementById('first-frame'));
  const whole = Date.now() - startedAt;
  // The next start begins with an empty composer again.
  await page.keyboard.press('Backspace');
  await delay(1000);
  await browser.close();
  program.kill('SIGTERM');
  await ended;
  return { frame, composer, whole };
}

/** Megabytes of the program that somebody has started and not used. The test tool has let go of it. */
async function measureRest() {
  const { program, ended } = spawnProgram();
  await delay(REST_MS);
  const shares = memoryShares(program.pid);
  program.kill('SIGTERM');
  await ended;
  return shares;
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

async function inProgram(measure, environment) {
  const { page, pid, stop, ...door } = await openProgram(environment);
  try {
    return await measure(page, pid, door);
  } finally {
    await stop();
  }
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

/** The middle one, or the one that a share of all does not exceed. */
const middleOf = (values, share = 0.5) =>
  Math.round(values.toSorted((one, other) => one - other)[Math.floor(values.length * share)]);

// People start a program that they have used before: it begins with a picture of its last start.
const browserFlags = await inProgram(async (page, pid) => {
  await createWorkspace(page);
  await delay(PICTURE_MS);
  // Whoever turns to another window leaves a picture of this one.
  await page.evaluate(() => dispatchEvent(new Event('blur')));
  await delay(PICTURE_MS);
  return browserFlagsOf(pid);
});
// The program learns what Debian's launcher does, and goes around it from then on. For that this has to look like one.
const launcher = `#!/bin/sh\n# The settings come from /etc/chromium.d.\nexec "${chromiumPath}" ${DOOR_FLAG} "$@"\n`;
writeFileSync(browserWithDoor, launcher, { mode: 0o755 });
const empties = [];
const emptiesOwnFlags = [];
const starts = [];
// They take turns, so that what else the machine does meets both. The first turn fills its caches.
for (let index = 0; index <= count; index++) {
  empties.push(await startEmptyWindow(PLAIN_FLAGS));
  emptiesOwnFlags.push(await startEmptyWindow(browserFlags));
  starts.push(await startProgram());
}
const valuesOf = (results, name) => results.slice(1).map((result) => result[name]);
const typical = (results) => ({
  time: middleOf(valuesOf(results, 'time')),
  memory: middleOf(valuesOf(results, 'memory')),
});
const plain = typical(empties);
const own = typical(emptiesOwnFlags);
const besideEmpty = (value, kind) =>
  `${value}, ${(value / plain[kind]).toFixed(2)} times as much (${(value / own[kind]).toFixed(2)} with its flags)`;
console.log(`An empty Chromium window paints after ${plain.time} ms and takes ${plain.memory} MB.`);
console.log(`With the program's own flags it does so after ${own.time} ms and takes ${own.memory} MB.`);
console.log(`The program shows its frame after (ms) ${besideEmpty(middleOf(valuesOf(starts, 'frame')), 'time')}.`);
console.log(
  `A letter stands in its composer after (ms) ${besideEmpty(middleOf(valuesOf(starts, 'composer')), 'time')}.`,
);
console.log(`All of its interface can be used after ${middleOf(valuesOf(starts, 'whole'))} ms.`);
const rest = await measureRest();
console.log(`At rest it takes (MB) ${besideEmpty(totalOf(rest), 'memory')}.`);
const inWords = (shares) =>
  Object.entries(shares)
    .map(([name, megabytes]) => `${name} ${Math.round(megabytes)}`)
    .join(', ');
console.log(`  Of that: ${inWords(rest)}.`);

console.log(`The window starts with ${startBundleSize()} MB of code.`);

const terminals = await inProgram((page) => measureTerminals(page, dataFolder));
const { output, outputInXterm } = terminals;
const letter = middleOf(terminals.field);
const besideLetter = (times) =>
  `${middleOf(times)} ms, ${(middleOf(times) / letter).toFixed(1)} times as long as in a text field`;
const besideXterm = outputInXterm
  ? `${(output / outputInXterm).toFixed(2)} times as long as xterm needs`
  : 'not compared, as there is no display with xterm';
console.log(`A terminal shows a text of 50 MB in ${output} ms, ${besideXterm}.`);
console.log(`  A letter is on the screen after ${besideLetter(terminals.echo)}.`);
console.log(`  Beside a terminal with endless output it is there after ${besideLetter(terminals.echoBesideOutput)}.`);
const besideQuiet = (middleOf(terminals.echoBesideNine) / middleOf(terminals.echo)).toFixed(1);
console.log(`  Beside nine that print it takes ${besideQuiet} times as long as in a quiet one (aim: 3).`);

const { small, long } = await inProgram((page) => measureEditor(page, dataFolder));
const besideSmall = (middleOf(long) / middleOf(small)).toFixed(1);
console.log(`A letter in a file shows after ${middleOf(small)} ms.`);
console.log(`  In one with a line of 400 kB it takes ${besideSmall} times as long (aim: 2).`);

const { perSecond, longestGap, letters } = await inProgram(measurePages);
console.log(
  `A long web page that scrolls shows ${Math.round(perSecond)} pictures a second, none later than ${longestGap} ms.`,
);
console.log(`  A letter in it is on the screen after ${besideLetter(letters)}.`);

const { first, back, keys, shares } = await inProgram(measureWork);
const slowKeys = keys.filter((time) => time > 16).length;
console.log('With 300 sessions, while the agents of four chats of 3,000 messages answer:');
console.log(`  A long chat opens first after ${middleOf(first)} ms; going back to one takes ${middleOf(back)} ms.`);
console.log(
  `  ${slowKeys} of ${keys.length} letters took longer than 16 ms; 95 of 100 show within ${middleOf(keys, 0.95)} ms.`,
);
console.log(`  The program takes (MB) ${besideEmpty(totalOf(shares), 'memory')}: ${inWords(shares)}.`);

const chats = await inProgram(measureChats);
const besideShort = (name) =>
  `${Math.round(chats.long[name])} ms, ${(chats.long[name] / chats.short[name]).toFixed(1)} times as long as with 300`;
console.log('A chat of 4,000 messages:');
console.log(`  It opens first after ${besideShort('opened')}.`);
console.log(`  The slowest of the letters right after that shows after ${besideShort('letter')}.`);
console.log(`  A search shows its first count after ${besideShort('found')}.`);
// The browser tells of no shorter ones.
const { longestFrame } = chats.long;
console.log(
  `  ${longestFrame > 0 ? `One frame is held for ${Math.round(longestFrame)} ms` : 'No frame is held for 50 ms'}.`,
);

const streams = await inProgram(measureStreams);
console.log(`While eight agents write for ${streams.minutes} minutes:`);
console.log(
  `  95 of 100 letters show within ${middleOf(streams.keys, 0.95)} ms; within ${middleOf(streams.quiet, 0.95)} ms before.`,
);
console.log(
  `  The window's page grows from ${streams.early} to ${streams.late} MB. Loaded anew it takes ${streams.anew} MB.`,
);

// Only developers have the map, for whom a service switches it on. The program remembers that, and does more from then on.
const { startFlagService } = await loadBuilt('flags/startFlagService.js');
const flags = await startFlagService({ file: join(root, 'stand-ins/flags/flags.json'), port: 0 });
const map = await inProgram(measureMap, { VORN_FLAG_SERVICE_URL: flags.url });
flags.close();
const besideClosed = (name) => `${middleOf(map.open[name])}, with it closed ${middleOf(map.closed[name])}`;
console.log(`Beside the open domain map 15 letters take (ms) ${besideClosed('typing')}.`);
console.log(`  While an agent answers the window shows, in frames a second, ${besideClosed('frames')}.`);
rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 });
