// What people feel while several agents answer, in a program with many sessions and long chats.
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

export async function call(page, domainId, method, input) {
  const message = { domainId, method, input, caller: 'vorn.chat' };
  const reply = await page.evaluate((sent) => globalThis.kernelBridge.request('kernel:domain-call', sent), message);
  if (!reply.ok) throw new Error(`${method}: ${reply.error.message}`);
  return reply.value;
}

/** Many sessions, of which the last ones have long chats whose agents answer. Their titles are `Long 1`, `Long 2`, … */
async function prepare(page) {
  await page.waitForFunction(() => 'kernelBridge' in globalThis);
  const { baseUrl, username, password } = await call(page, 'vorn.core/server', 'connect');
  const headers = { authorization: `Basic ${btoa(`${username}:${password}`)}`, 'content-type': 'application/json' };
  const url = `${baseUrl.replace(/\/\/[^:/]+/, '//127.0.0.1')}/debug/fill-session`;
  const chats = [];
  for (let index = 1; index <= SESSIONS; index++) {
    const number = index - (SESSIONS - LONG_CHATS);
    const title = number > 0 ? `Long ${number}` : `Session ${index}`;
    const { id } = await call(page, 'vorn.work-sessions/work-sessions', 'create', { title });
    if (number <= 0) continue;
    const chat = await call(page, 'vorn.work-sessions/work-sessions', 'createChat', { id, title });
    const pane = { workSessionId: id, kind: 'vorn.chat/agent', metadata: { chatId: chat.id } };
    await call(page, 'vorn.work-sessions/panes', 'open', pane);
    const body = JSON.stringify({ sessionID: chat.id, count: MESSAGES });
    const filled = await fetch(url, { method: 'POST', headers, body });
    if (!filled.ok) throw new Error(`The chat could not be filled: ${await filled.text()}`);
    chats.push(chat.id);
  }
  for (const chatId of chats) {
    const text = `!say ${JSON.stringify(ANSWER)}`;
    await call(page, 'vorn.core/chats', 'prompt', { chatId, parts: [{ type: 'text', text }] });
  }
}

/** Milliseconds from the click on a session to the frame that shows the answer of its agent. */
async function openLongChat(page, title) {
  const row = page.locator('[data-session-row]').filter({ hasText: title }).first();
  // People rest on what they press.
  await row.hover();
  await delay(200);
  const opened = page.evaluate(async (wanted) => {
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
      if (chat !== before && last?.textContent.includes('The quick brown fox')) break;
      if (performance.now() - timeStamp > 60_000) throw new Error(`${wanted} did not open within a minute.`);
    }
    await new Promise((resolve) => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = resolve;
      port2.postMessage(undefined);
    });
    return performance.now() - timeStamp;
  }, title);
  await row.click();
  return opened;
}

/** Milliseconds from each key press until the letter is on the screen. The browser tells of those over 16 only. */
async function typeIn(page) {
  await page.locator('[contenteditable=true]:visible').last().click();
  await page.evaluate(() => {
    globalThis.slowKeys = [];
    const observer = new PerformanceObserver((list) => {
      for (const { name, duration } of list.getEntries()) if (name === 'keydown') globalThis.slowKeys.push(duration);
    });
    const events = { type: 'event', durationThreshold: 16 };
    observer.observe(events);
  });
  const text = 'The quick brown fox jumps over the lazy dog.';
  await page.keyboard.type(text, { delay: 73 });
  await delay(1000);
  const slow = await page.evaluate(() => globalThis.slowKeys.filter((duration) => duration > 16));
  const quick = Array.from({ length: Math.max(0, text.length - slow.length) }, () => 16);
  return [...quick, ...slow.sort((one, other) => one - other)];
}

/** Megabytes of a process and all that it started. A page that several share counts once. */
export function memoryOf(pid) {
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
  let kilobytes = 0;
  for (const one of [...parents.keys()].filter(isOwn)) {
    try {
      kilobytes += Number(/^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${one}/smaps_rollup`, 'utf8'))?.[1] ?? 0);
    } catch {
      // It has just ended.
    }
  }
  return Math.round(kilobytes / 1024);
}

export async function measureWork(page, pid) {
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
  return { first, back, keys: await typeIn(page), memory: memoryOf(pid) };
}
