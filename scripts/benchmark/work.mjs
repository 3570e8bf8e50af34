// What people feel while several agents answer, in a program with many sessions, and in long chats.
import { readdirSync, readFileSync } from 'node:fs';
import { setTimeout as delay } from 'node:timers/promises';

const SESSIONS = 300;
const LONG_CHATS = 4;
const MESSAGES = 3000;
/** Longer than the measurements take at the agent's usual pace. */
const ANSWER = {
  text:
    'The quick brown fox jumps over the lazy dog, and runs through the `forest` until the **evening**. '.repeat(4) +
    '\n\n',
  times: 250,
};

/** Steps of an agent that writes for longer than anybody measures: words, code and lists. */
const STREAMS = 8;
const STREAM_MINUTES = 4;
const STEP = {
  text:
    'The quick brown fox jumps over the lazy dog.\n\n' +
    '```ts\nexport const value = (input: number) => input * 7 + compute("7", { deep: true });\n```\n\n' +
    '- one of **many**\n- with `code`\n\n',
  times: 20,
};
const STEPS = 60;

export async function call(page, domainId, method, input) {
  const message = { domainId, method, input, caller: 'vorn.chat' };
  const reply = await page.evaluate((sent) => globalThis.kernelBridge.request('kernel:domain-call', sent), message);
  if (!reply.ok) throw new Error(`${method}: ${reply.error.message}`);
  return reply.value;
}

/** A session with a chat in its only pane. */
async function createChat(page, title) {
  const { id } = await call(page, 'vorn.work-sessions/work-sessions', 'create', { title });
  const chat = await call(page, 'vorn.work-sessions/work-sessions', 'createChat', { id, title });
  const pane = { workSessionId: id, kind: 'vorn.chat/agent', metadata: { chatId: chat.id } };
  await call(page, 'vorn.work-sessions/panes', 'open', pane);
  return chat.id;
}

/** Gives a chat a long past. */
async function fillChat(page, sessionID, count) {
  const { baseUrl, username, password } = await call(page, 'vorn.core/server', 'connect');
  const headers = { authorization: `Basic ${btoa(`${username}:${password}`)}`, 'content-type': 'application/json' };
  const url = `${baseUrl.replace(/\/\/[^:/]+/, '//127.0.0.1')}/debug/fill-session`;
  const filled = await fetch(url, { method: 'POST', headers, body: JSON.stringify({ sessionID, count }) });
  if (!filled.ok) throw new Error(`The chat could not be filled: ${await filled.text()}`);
}

const promptChat = (page, chatId, text) =>
  call(page, 'vorn.core/chats', 'prompt', { chatId, parts: [{ type: 'text', text }] });

/** Many sessions, of which the last ones have long chats whose agents answer. Their titles are `Long 1`, `Long 2`, … */
async function prepare(page) {
  await page.waitForFunction(() => 'kernelBridge' in globalThis);
  for (let index = 1; index <= SESSIONS - LONG_CHATS; index++) {
    await call(page, 'vorn.work-sessions/work-sessions', 'create', { title: `Session ${index}` });
  }
  const chats = [];
  for (let number = 1; number <= LONG_CHATS; number++) chats.push(await createChat(page, `Long ${number}`));
  for (const chatId of chats) await fillChat(page, chatId, MESSAGES);
  for (const chatId of chats) await promptChat(page, chatId, `!say ${JSON.stringify(ANSWER)}`);
}

/** Milliseconds from the click on a session to the frame that shows the end of its chat. */
async function openLongChat(page, title, end = 'The quick brown fox') {
  const row = page.locator('[data-session-row]').filter({ hasText: title }).first();
  // People rest on what they press.
  await row.hover();
  await delay(200);
  const opened = page.evaluate(
    async ([wanted, words]) => {
      const shownChat = () =>
        [...document.querySelectorAll('[data-vorn-agent-session]')].find((pane) => pane.checkVisibility());
      const before = shownChat();
      const { timeStamp } = await new Promise((resolve) =>
        document.addEventListener('click', resolve, { capture: true, once: true }),
      );
      for (;;) {
        await new Promise(requestAnimationFrame);
        const chat = shownChat();
        const last = [...(chat?.querySelectorAll('[data-message-id]') ?? [])].at(-1);
        if (chat !== before && last?.textContent.includes(words)) break;
        if (performance.now() - timeStamp > 60_000) throw new Error(`${wanted} did not open within a minute.`);
      }
      await new Promise((resolve) => {
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = resolve;
        port2.postMessage(undefined);
      });
      return performance.now() - timeStamp;
    },
    [title, end],
  );
  await row.click();
  return opened;
}

/** Milliseconds from each key press until the letter is on the screen. The browser tells of those over 16 only. */
async function typeIn(page, text = 'The quick brown fox jumps over the lazy dog.') {
  await page.locator('[contenteditable=true]:visible').last().click();
  await page.evaluate(() => {
    globalThis.slowKeys = [];
    const observer = new PerformanceObserver((list) => {
      for (const { name, duration } of list.getEntries()) if (name === 'keydown') globalThis.slowKeys.push(duration);
    });
    const events = { type: 'event', durationThreshold: 16 };
    observer.observe(events);
  });
  await page.keyboard.type(text, { delay: 73 });
  await delay(1000);
  const slow = await page.evaluate(() => globalThis.slowKeys.filter((duration) => duration > 16));
  const quick = Array.from({ length: Math.max(0, text.length - slow.length) }, () => 16);
  return [...quick, ...slow.sort((one, other) => one - other)];
}

/** A process and all that it started, each with what it was started with and its megabytes. A page that several share counts once. */
function processesOf(pid) {
  const parents = new Map();
  for (const name of readdirSync('/proc').filter((entry) => /^\d+$/.test(entry))) {
    try {
      const [, parent] = readFileSync(`/proc/${name}/stat`, 'utf8').split(') ')[1].split(' ');
      parents.set(Number(name), Number(parent));
    } catch {
      // It has just ended.
    }
  }
  const isOwn = (one) => one === pid || (parents.has(one) && isOwn(parents.get(one)));
  return [...parents.keys()].filter(isOwn).flatMap((one) => {
    try {
      const kilobytes = /^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${one}/smaps_rollup`, 'utf8'))?.[1] ?? 0;
      return { pid: one, command: readFileSync(`/proc/${one}/cmdline`, 'utf8'), memory: Number(kilobytes) / 1024 };
    } catch {
      // It has just ended.
      return [];
    }
  });
}

export const memoryOf = (pid) => Math.round(processesOf(pid).reduce((sum, { memory }) => sum + memory, 0));

/** What the program's processes are for, by what stands in their command lines. */
const KINDS = [
  { kind: 'pages', pattern: /--type=renderer/ },
  { kind: "Chromium's own", pattern: /--type=|--remote-debugging-pipe/ },
  { kind: 'agent', pattern: /\/bin\/vorn/ },
  { kind: 'notebook runtime', pattern: /runtimed/ },
];

/** Megabytes of each kind of process, the main process first. */
export function memoryShares(pid) {
  const shares = { 'main process': 0 };
  for (const process of processesOf(pid)) {
    const { kind } = KINDS.find(({ pattern }) => pattern.test(process.command)) ?? { kind: 'others' };
    const name = process.pid === pid ? 'main process' : kind;
    shares[name] = (shares[name] ?? 0) + process.memory;
  }
  return shares;
}

/** Megabytes of the window's page: of all pages it takes the most. */
const pageMemoryOf = (pid) =>
  Math.round(
    Math.max(...processesOf(pid).flatMap(({ command, memory }) => (command.includes('--type=renderer') ? memory : []))),
  );

/** What each kind of process usually takes: while agents write, a page's waste grows until it is collected. */
async function usualShares(pid) {
  const readings = [];
  while (readings.length < 7) {
    await delay(10_000);
    readings.push(memoryShares(pid));
  }
  const middleOf = (kind) => readings.map((shares) => shares[kind]).sort((one, other) => one - other)[3];
  return Object.fromEntries(Object.keys(readings[0]).map((kind) => [kind, middleOf(kind)]));
}

/** @param door Lets go of the page: a test tool keeps all that a page loads, in the page's own memory. */
export async function measureWork(page, pid, door) {
  await prepare(page);
  const titles = Array.from({ length: LONG_CHATS }, (_, index) => `Long ${index + 1}`);
  const first = [];
  for (const title of titles) {
    first.push(await openLongChat(page, title));
    await delay(1000);
  }
  const back = [];
  for (const title of [...titles, ...titles]) {
    back.push(await openLongChat(page, title));
    await delay(500);
  }
  const keys = await typeIn(page);
  await door.leave();
  return { first, back, keys, shares: await usualShares(pid) };
}

/** What a chat with so many messages takes to open, to take letters and to be searched, in milliseconds. */
async function measureChat(page, count) {
  const title = `Chat of ${count}`;
  await fillChat(page, await createChat(page, title), count);
  await delay(3000);
  await page.evaluate(() => {
    globalThis.longFrames = [];
    new PerformanceObserver((list) =>
      globalThis.longFrames.push(...list.getEntries().map(({ duration }) => duration)),
    ).observe({ type: 'long-animation-frame' });
  });
  const opened = await openLongChat(page, title, 'That was answer');
  const letters = await typeIn(page, 'at once');
  await page.keyboard.press('Control+f');
  const counted = page.evaluate(async () => {
    const startedAt = performance.now();
    for (;;) {
      await new Promise(requestAnimationFrame);
      const count = document.querySelector('[data-qa-id="chat-find-count"]')?.textContent ?? '';
      if (/\/[1-9]/.test(count)) return performance.now() - startedAt;
      if (performance.now() - startedAt > 60_000) throw new Error('Nothing was found within a minute.');
    }
  });
  await page.keyboard.insertText('queue');
  const found = await counted;
  await delay(5000);
  await page.keyboard.press('Escape');
  const longestFrame = await page.evaluate(() => Math.max(0, ...globalThis.longFrames));
  return { opened, letter: letters.at(-1), found, longestFrame };
}

export async function measureChats(page) {
  await page.waitForFunction(() => 'kernelBridge' in globalThis);
  // The first chat of a window also loads what draws it.
  await measureChat(page, 30);
  return { short: await measureChat(page, 300), long: await measureChat(page, 4000) };
}

/**
 * What eight agents cost who write for minutes: how long letters take, and how the page's memory grows.
 *
 * @param door Lets go of the page and takes it again.
 */
export async function measureStreams(page, pid, door) {
  await page.waitForFunction(() => 'kernelBridge' in globalThis);
  const titles = Array.from({ length: STREAMS }, (_, index) => `Stream ${index + 1}`);
  const chats = [];
  for (const title of titles) chats.push(await createChat(page, title));
  const showAll = async (shown) => {
    for (const title of titles) {
      await shown.locator('[data-session-row]').filter({ hasText: title }).first().click();
      await delay(1500);
    }
  };
  await showAll(page);
  const quiet = await typeIn(page);
  const steps = Array.from({ length: STEPS }, () => `!say ${JSON.stringify(STEP)}\n!play read {"filePath":"a.ts"}`);
  for (const chatId of chats) await promptChat(page, chatId, steps.join('\n\n'));
  await showAll(page);
  await door.leave();
  await delay(10_000);
  const early = pageMemoryOf(pid);
  await delay(STREAM_MINUTES * 60_000);
  const late = pageMemoryOf(pid);
  const again = await door.enter();
  const keys = await typeIn(again);
  await again.reload();
  await showAll(again);
  await door.leave();
  await delay(10_000);
  return { quiet, keys, early, late, anew: pageMemoryOf(pid), minutes: STREAM_MINUTES };
}
