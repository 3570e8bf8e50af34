/*
 * Follows a prompt from the composer to the agent through kills, late starts, session changes,
 * held answers and branch checkouts, and checks that no word is lost or shown twice. Tests type
 * into the real page and read the outcome there or in files below one data folder. runProgram
 * keeps a folder that it was given, which lets a second start find what the first one left. Where
 * timing matters, a test holds the agent back by a fault, a gate file or a slow hook, and lets it
 * go only after the prompt is sent.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { once } from 'node:events';
import { afterEach, expect, it } from 'vitest';
import { removeFolder } from '@vorn/desktop-shell/testing';
import type { ServerConnection } from '@vorn/plugin-core/contracts';
import type { Page } from 'playwright-core';
import { callMain, type RunningProgram, runProgram } from '../support/runProgram';

/**
 * One path serves the tests in turn. It is removed after each, so a test that writes there before
 * its program starts has to create the folders again.
 */
const dataFolder = mkdtempSync(join(tmpdir(), 'vorn-words-'));
afterEach(() => removeFolder(dataFolder));

/**
 * The given environment is spread last, so a test can override the skipped onboarding.
 */
const start = (environment: NodeJS.ProcessEnv = {}) =>
  runProgram({ dataFolder, environment: { VORN_SKIP_ONBOARDING: '1', ...environment } });
const composer = ({ page }: RunningProgram) => page.getByRole('textbox', { name: 'Message input' });

async function write(program: RunningProgram, text: string): Promise<void> {
  await composer(program).click();
  await program.page.keyboard.type(text);
}

/** Asks for something that the agent does only with VORN_AGENT_DEBUG. */
async function tellAgent(page: Page, request: string, body?: object): Promise<void> {
  const reply = await callMain(page, 'vorn.core/server', 'connect', undefined, 'vorn.chat');
  const { baseUrl, username, password } = (reply as { value: ServerConnection }).value;
  // Only the port is taken from the connection's address. Without a body, JSON.stringify gives
  // undefined, which becomes null, so the request goes out empty.
  const { ok } = await fetch(`http://127.0.0.1:${new URL(baseUrl).port}/debug/${request}`, {
    method: 'POST',
    headers: { Authorization: `Basic ${btoa(`${username}:${password}`)}`, 'Content-Type': 'application/json' },
    body: JSON.stringify(body) ?? null,
  });
  expect(ok).toBe(true);
}

/** The agent answers none of these until other ones are named, or none. */
const hold = (page: Page, ...endpoints: string[]) =>
  tellAgent(page, 'faults', { faults: endpoints.map((endpoint) => ({ endpoint, held: true })) });

async function kill({ process, browser }: RunningProgram): Promise<void> {
  // Listening begins before the signal, or the exit could pass unheard and the wait would never
  // end.
  const ended = once(process, 'exit');
  process.kill('SIGKILL');
  await ended;
  await browser.close();
}

it('has every word again that was typed or queued when it was killed, and the agent that was chosen for them', async () => {
  const first = await start();
  // This prompt keeps the agent busy, so the next one is queued instead of sent.
  await write(first, '!slow');
  await first.page.keyboard.press('Enter');
  const stop = first.page.getByRole('button', { name: 'Stop generating' });
  await stop.waitFor();
  await write(first, 'queued');
  await first.page.keyboard.press('Enter');
  await first.page.getByText('1 queued').waitFor();
  await first.page.keyboard.press('Shift+Tab');
  await first.page.getByRole('button', { name: 'Select agent' }).getByText('Plan').waitFor();
  await write(first, 'half a thought');
  await expect.poll(() => composer(first).innerText()).toBe('half a thought');
  // The kill leaves the program no time to save, so the draft has to be on disk before it.
  await expect.poll(() => readFileSync(join(dataFolder, 'plugins/vorn.chat/drafts.json'), 'utf8')).toContain('thought');
  await kill(first);

  const second = await start();
  try {
    await second.page.getByText('!slow').first().click();
    await expect.poll(() => composer(second).innerText()).toBe('half a thought');
    // The queue comes back paused: its prompt is kept, not sent by the start.
    await second.page.getByText('1 queued · Paused').waitFor();
    const agent = second.page.getByRole('button', { name: 'Select agent' });
    await expect.poll(() => agent.innerText()).toBe('Plan');
  } finally {
    await second.stop();
  }
});

it('sends what was written while the agent was still starting', async () => {
  // The first run only leaves a session behind that the second can open while its agent is not
  // there yet.
  const first = await start();
  await write(first, 'Hello');
  await first.page.keyboard.press('Enter');
  await first.page.getByText('You said: Hello').waitFor();
  await first.stop();

  const [agent, gate] = [join(dataFolder, 'late-agent'), join(dataFolder, 'gate')];
  const program = resolve('dist/resources/vorn/linux-x64-baseline/bin/vorn');
  const script = `#!/bin/sh\nwhile [ ! -e '${gate}' ]; do sleep 0.1; done\nexec '${program}' "$@"\n`;
  writeFileSync(agent, script, { mode: 0o755 });
  const second = await start({ VORN_CODE_CLI_PATH: agent });
  try {
    await second.page.getByText('Hello').first().click();
    // Until then the New Session page stands there, with a composer of its own.
    await second.page.getByRole('tab', { name: 'Hello' }).waitFor();
    await write(second, 'Early words');
    await second.page.keyboard.press('Enter');
    // The gate opens only after Enter, so the prompt was surely sent before the agent could run.
    writeFileSync(gate, '');
    await second.page.getByText('You said: Early words').waitFor();
  } finally {
    await second.stop();
  }
});

it('takes words at once in a session that was reached by key, by mouse or from the palette', async () => {
  const program = await start();
  const { page } = program;
  try {
    for (const prompt of ['!say one', '!say two']) {
      await page.getByRole('button', { name: 'New session' }).click();
      await write(program, prompt);
      await page.keyboard.press('Enter');
      await page.getByRole('tab', { name: prompt }).waitFor();
    }
    await composer(program).click();
    await page.keyboard.press('Control+Tab');
    await page.getByRole('tab', { name: '!say one' }).waitFor();
    // Typing reaches the composer only while it is the focused element, so this tells whether
    // words can be typed without a click.
    const hasKeyboard = () => composer(program).evaluate((element) => element === document.activeElement);
    await expect.poll(hasKeyboard).toBe(true);
    await page.getByRole('button', { name: '!say two' }).click();
    await page.getByRole('tab', { name: '!say two' }).waitFor();
    await expect.poll(hasKeyboard).toBe(true);
    await page.getByRole('button', { name: 'New session' }).click();
    await expect.poll(hasKeyboard).toBe(true);
    // A draft goes on where it was left.
    await page.keyboard.type('half');
    await page.getByRole('button', { name: '!say two' }).click();
    await page.getByRole('tab', { name: '!say two' }).waitFor();
    await page.getByRole('button', { name: 'New session' }).click();
    await expect.poll(() => composer(program).innerText()).toBe('half');
    await expect.poll(hasKeyboard).toBe(true);
    // The caret has to be at the end of the draft: "half" and " done" give "half done", while a
    // caret at the start would give " donehalf".
    await page.keyboard.type(' done');
    await expect.poll(() => composer(program).innerText()).toBe('half done');
    // Who is quick types on before the program can have answered the chord.
    const keys = await page.context().newCDPSession(page);
    // Sends the bare key event without Playwright's own bookkeeping, so the chord has to carry its
    // modifier itself: 2 is Control. The letters carry none and are typed as text.
    const press = (key: string, event: object) =>
      keys.send('Input.dispatchKeyEvent', { type: 'keyDown', key, ...event });
    await page.keyboard.down('Control');
    // The events go out in this order, but none waits for the answer to the one before.
    const pressed = [
      press('Tab', { code: 'Tab', modifiers: 2 }),
      ...'next'.split('').map((text) => press(text, { text })),
    ];
    await Promise.all(pressed);
    await page.keyboard.up('Control');
    await page.getByRole('tab', { name: /!say/ }).waitFor();
    // The draft left behind was "half done". Exactly "next" here means that no letter fell into it
    // and none was lost on the way.
    await expect.poll(() => composer(program).innerText()).toBe('next');
    await page.keyboard.press('Control+Shift+P');
    await page.getByRole('option', { name: /^Next session/ }).click();
    await page.getByRole('tab', { name: /!say/ }).waitFor();
    await expect.poll(hasKeyboard).toBe(true);
  } finally {
    await program.stop();
  }
});

it('shows the first prompt in its chat before anything has come from the agent', async () => {
  const program = await start({ VORN_AGENT_DEBUG: '1' });
  const { page } = program;
  try {
    // The hold comes before the cut, so a stream that is opened again afterwards is already held.
    await hold(page, 'session.messages', 'global.event');
    await tellAgent(page, 'cut-streams');
    await write(program, 'First');
    await page.keyboard.press('Enter');
    const pane = page.locator('[data-qa-id="vorn-agent-pane"]');
    await pane.getByText('First', { exact: true }).waitFor();
    await hold(page);
    await pane.getByText('You said: First').waitFor();
    // The agent's own copy of the prompt has arrived by now and must take the place of the one
    // shown early, not join it. The exact match leaves out "You said: First".
    expect(await pane.getByText('First', { exact: true }).count()).toBe(1);
    const { workSessions } = JSON.parse(
      readFileSync(join(dataFolder, 'plugins/vorn.work-sessions/work-sessions.json'), 'utf8'),
    );
    // One session with one chat gives [1]. A second chat would give [2], a second session another
    // entry.
    expect(workSessions.map(({ chatIds }: { chatIds: string[] }) => chatIds.length)).toEqual([1]);
  } finally {
    await program.stop();
  }
});

it('shows a prompt that waited while the agent takes its time to accept it', async () => {
  const settings = join(dataFolder, '.config/vorn');
  mkdirSync(settings, { recursive: true });
  // Lets the agent run the shell command below without asking first.
  writeFileSync(join(settings, 'vorn.jsonc'), '{"permission":{"bash":"allow"}}');
  const program = await start({ VORN_AGENT_DEBUG: '1' });
  const { page } = program;
  try {
    // runProgram makes the data folder the program's home, so the command ends once the test
    // writes "go" there. Until then the agent is busy and the next prompt has to queue.
    await write(program, '!tool bash {"command":"until [ -e $HOME/go ]; do sleep 0.1; done"}');
    await page.keyboard.press('Enter');
    await page.getByRole('button', { name: 'Stop generating' }).waitFor();
    await write(program, 'Waiting words');
    await page.keyboard.press('Enter');
    await page.getByText('1 queued').waitFor();

    // Held before the command may end, or the agent could accept the queued prompt at once and
    // nothing would be left to observe.
    await hold(page, 'session.promptAsync');
    writeFileSync(join(dataFolder, 'go'), '');
    await page.getByText('1 queued').waitFor({ state: 'detached' });
    const shown = page.locator('[data-qa-id="vorn-agent-pane"]').getByText('Waiting words', { exact: true });
    await expect.poll(() => shown.count()).toBe(1);
    await hold(page);
    await page.getByText('You said: Waiting words').waitFor();
    // Still one after the agent has answered: its copy did not come on top of the one shown while
    // waiting.
    expect(await shown.count()).toBe(1);
  } finally {
    await program.stop();
  }
});

it('sends a first prompt only once its branch is checked out, and keeps it in the composer when it cannot be', async () => {
  const [folder, seen] = [join(dataFolder, 'project'), join(dataFolder, 'seen')];
  mkdirSync(folder, { recursive: true });
  // Name and mail address are passed with each call, as a commit fails where git knows neither.
  const git = (...args: string[]) =>
    execFileSync('git', ['-c', 'user.name=a', '-c', 'user.email=a@example.com', ...args], { cwd: folder });
  git('init', '--quiet', '--initial-branch=main');
  const commit = (text: string) => {
    writeFileSync(join(folder, 'notes'), text);
    git('add', '.');
    git('commit', '--quiet', '--message', text);
  };
  commit('of main');
  git('checkout', '--quiet', '-b', 'other');
  commit('of other');
  git('checkout', '--quiet', 'main');
  const slowly = '#!/bin/sh\nsleep 3\necho complete > .git/checked-out\n';
  // The hook is put in place after the checkouts above, so they are not slowed and leave no
  // marker. Git runs it once the files are switched, so "complete" appears three seconds after
  // "notes" has changed.
  writeFileSync(join(folder, '.git/hooks/post-checkout'), slowly, { mode: 0o755 });
  const settings = join(dataFolder, '.config/vorn');
  mkdirSync(settings, { recursive: true });
  writeFileSync(join(settings, 'vorn.jsonc'), '{"permission":{"bash":"allow"}}');

  const program = await start();
  const { page } = program;
  const sendOn = async (from: string, to: string) => {
    // The agent itself records what it finds in the folder, which shows the state at the time when
    // the prompt ran.
    await write(program, `!tool bash {"command":"cat notes .git/checked-out > '${seen}'"}`);
    await page.getByRole('button', { name: `Branch ${from}` }).click();
    await page.getByRole('option', { name: to }).click();
    await composer(program).press('Enter');
  };
  try {
    const workspace = { name: 'Project', folders: [{ path: folder, isPrimary: true }] };
    const created = await callMain(page, 'vorn.work-sessions/workspaces', 'create', workspace);
    const { id } = (created as { value: { id: string } }).value;
    await callMain(page, 'vorn.work-sessions/workspaces', 'setActive', { id });
    await sendOn('main', 'other');
    await page.getByText('Checking out the branch…').waitFor();
    // "notes" has no line end, so "of other" and the hook's "complete" stand on one line. A prompt
    // sent too early would lack "complete".
    await expect.poll(() => existsSync(seen) && readFileSync(seen, 'utf8')).toBe('of othercomplete\n');

    // The two branches differ in this file, so git refuses a checkout that would overwrite the
    // change.
    writeFileSync(join(folder, 'notes'), 'not committed');
    await page.getByRole('button', { name: 'New session' }).click();
    await sendOn('other', 'main');
    await page.getByText('Send the prompt again to work on the one that is.').waitFor();
    await expect.poll(() => composer(program).innerText()).toContain('cat notes');
    // Whoever sends it nevertheless means the branch that is there.
    await composer(program).click();
    await page.keyboard.press('Enter');
    // The branch stayed "other": the uncommitted text is read, followed by the marker of the first
    // checkout.
    await expect.poll(() => readFileSync(seen, 'utf8')).toBe('not committedcomplete\n');
  } finally {
    await program.stop();
  }
});
