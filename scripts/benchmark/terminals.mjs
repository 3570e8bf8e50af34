// How quick terminals are in the hand: much output, and the echo of a key.
import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { call } from './work.mjs';

const LINE = 'The quick brown fox jumps over the lazy dog, and a terminal shows each word of it.\n';
const TEXT_BYTES = 50_000_000;
/** With fewer, the middle one tells more of where they met the screen's frames than of what took the time. */
const LETTERS = 100;

/** Shows the text and asks where the cursor is: a terminal answers when it has taken in all that came before. */
const SHOW_TEXT = `folder=$(dirname "$0")
stty size > "$folder/$1.size"
stty -icanon -echo
started=$(date +%s%N)
cat "$folder/text"
printf '\\033[6n'
read -r -s -d R
echo $((($(date +%s%N) - started) / 1000000)) > "$folder/$1.time"
stty sane
`;

async function resultOf(file) {
  while (!existsSync(file) || readFileSync(file, 'utf8') === '') await delay(20);
  return readFileSync(file, 'utf8').trim();
}

async function openTerminal(page, workSessionId) {
  const known = new Set(page.frames());
  const pane = { workSessionId, kind: 'vorn.terminal/terminal', placement: 'group' };
  await call(page, 'vorn.work-sessions/panes', 'open', pane);
  for (;;) {
    const frame = page.frames().find((one) => !known.has(one) && one.url().startsWith('http://terminal.'));
    if (await frame?.locator('.xterm-helper-textarea').count()) return frame;
    await delay(50);
  }
}

const enter = async (page, terminal, line) => {
  await terminal.locator('.xterm-helper-textarea').focus();
  await page.keyboard.type(`${line}\n`);
};

/** Milliseconds from each press of a letter until the screen shows it. */
export async function typeLetters(page, target, selector) {
  await target.evaluate((selected) => {
    const field = document.querySelector(selected);
    if (!field.matches(':focus-within')) field.focus();
    const isWatched = field.letterTimes !== undefined;
    field.letterTimes = [];
    if (isWatched) return;
    let pressedAt;
    const noteChange = () => {
      const from = pressedAt;
      pressedAt = undefined;
      if (from === undefined) return;
      // The next frame draws the letter, and is on the screen when the one after it begins.
      requestAnimationFrame(() => requestAnimationFrame(() => field.letterTimes.push(performance.now() - from)));
    };
    field.addEventListener('keydown', ({ timeStamp }) => (pressedAt = timeStamp), { capture: true });
    // The letters of a terminal come from its shell. Its hidden field moves along with the cursor.
    if (field.matches('.xterm-helper-textarea')) {
      new MutationObserver(noteChange).observe(field, { attributeFilter: ['style'] });
    } else if (field.matches('[data-edits-text]')) {
      // The editor of files puts each letter in by itself.
      const text = field.querySelector('diffs-container').shadowRoot;
      new MutationObserver(noteChange).observe(text, { subtree: true, childList: true, characterData: true });
    } else field.addEventListener('input', noteChange);
  }, selector);
  for (let index = 0; index < LETTERS; index++) {
    await page.keyboard.press('x');
    // The presses meet the frames of the screen at every point.
    await delay(90 + (index % 17));
  }
  return target.evaluate((selected) => document.querySelector(selected).letterTimes, selector);
}

async function timeInXterm(folder, size) {
  const [rows, columns] = size.split(' ');
  const command = ['-geometry', `${columns}x${rows}`, '-e', 'bash', join(folder, 'show.sh'), 'xterm'];
  const program = spawn('xterm', command, { stdio: 'ignore' });
  const failed = new Promise((resolve) => program.once('error', () => resolve(undefined)));
  const ended = new Promise((resolve) => program.once('exit', resolve)).then(() => undefined);
  const time = await Promise.race([failed, ended.then(() => delay(100)), resultOf(join(folder, 'xterm.time'))]);
  return time && Number(time);
}

export async function measureTerminals(page, dataFolder) {
  const folder = join(dataFolder, 'terminals');
  mkdirSync(folder);
  writeFileSync(join(folder, 'text'), LINE.repeat(Math.ceil(TEXT_BYTES / LINE.length)));
  writeFileSync(join(folder, 'show.sh'), SHOW_TEXT);

  const { id } = await call(page, 'vorn.work-sessions/work-sessions', 'create', { title: 'Terminals' });
  await page.getByText('Terminals').first().click();
  const terminal = await openTerminal(page, id);
  await enter(page, terminal, `bash ${folder}/show.sh own`);
  const output = Number(await resultOf(join(folder, 'own.time')));
  const outputInXterm = process.env.DISPLAY && (await timeInXterm(folder, await resultOf(join(folder, 'own.size'))));

  await page.evaluate(() => {
    const field = document.createElement('input');
    field.id = 'benchmark-field';
    field.style.cssText = 'position: fixed; inset: 0 auto auto 0; z-index: 1';
    document.body.append(field);
  });
  const field = await typeLetters(page, page, '#benchmark-field');
  await page.evaluate(() => document.querySelector('#benchmark-field')?.remove());
  const echo = await typeLetters(page, terminal, '.xterm-helper-textarea');
  const printBeside = async () => enter(page, await openTerminal(page, id), 'yes');
  await printBeside();
  const echoBesideOutput = await typeLetters(page, terminal, '.xterm-helper-textarea');
  for (let count = 2; count <= 9; count++) await printBeside();
  const echoBesideNine = await typeLetters(page, terminal, '.xterm-helper-textarea');
  return { output, outputInXterm, field, echo, echoBesideOutput, echoBesideNine };
}
