/*
 * Types into the message composer of one running program and checks that no text is lost or
 * misplaced while tabs, groups and sessions change. The tests share the program and its page, and
 * a new session before each one separates their drafts. Many keys are sent without waiting for the
 * interface, because the moments in between are what is tested.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { type RunningProgram, runProgram } from '../support/runProgram';

let program: RunningProgram;
let page: Page;
let composer: Locator;
beforeAll(async () => {
  program = await runProgram({ environment: { VORN_SKIP_ONBOARDING: '1' } });
  ({ page } = program);
  composer = page.getByRole('textbox', { name: 'Message input' });
});
afterAll(() => program.stop());

/** Each test writes in sessions of its own. */
beforeEach(() => page.getByRole('button', { name: 'New session' }).click());

async function write(text: string): Promise<void> {
  await composer.click();
  await page.keyboard.type(text);
}

it('keeps the last word of a long draft whose tab is closed at once', async () => {
  const kept = () => readFileSync(join(program.dataFolder, 'plugins/vorn.chat/drafts.json'), 'utf8');
  await write('!say one');
  await page.keyboard.press('Enter');
  await page.getByRole('tab', { name: '!say one' }).waitFor();
  await composer.click();
  // This inserts 110,000 characters at once. Waiting until they are in the file makes "last" a
  // change that comes after a save, just before the tab closes.
  await page.keyboard.insertText('many words '.repeat(10_000));
  await expect.poll(kept).toContain('many words');
  await page.keyboard.insertText('last');
  await page.keyboard.press('Control+Shift+W');
  // The draft has to lie under a key that begins with "closed:" and end in " last", whose space
  // comes from the repeated text.
  await expect.poll(kept).toMatch(/"closed:[^"]*": ?"[^"]* last"/);
});

it('has every letter that is typed while a chat opens beside others', async () => {
  await write('!say one');
  await page.keyboard.press('Enter');
  await page.getByRole('tab', { name: '!say one' }).waitFor();
  for (let count = 1; count < 5; count++) {
    await page.getByRole('button', { name: 'Add tab group' }).click();
    await page.getByRole('menuitem', { name: 'Agent' }).click();
    await page.keyboard.type('0123456789');
    // A field that lost even one digit does not match the filter, so after the third pass exactly
    // three fields must hold the whole row.
    const written = page.getByRole('textbox', { name: 'Message input' }).filter({ hasText: '0123456789' });
    await expect.poll(() => written.count()).toBe(count);
  }
});

it('has everything in the new session that is typed and sent right after its first prompt, and the agent chosen for it', async () => {
  const agent = page.getByRole('button', { name: 'Select agent' });
  await write('First');
  await page.keyboard.press('Shift+Tab');
  await agent.getByText('Plan').waitFor();
  await page.keyboard.press('Enter');
  // Nothing is awaited after Enter, so these keys arrive while the new session is still opening.
  // "second" is sent as a message of its own, and "third" has to stay unsent in the composer.
  await page.keyboard.type('second', { delay: 20 });
  await page.keyboard.press('Enter');
  await page.keyboard.type('third', { delay: 20 });
  await page.getByText('You said: second').waitFor();
  await expect.poll(() => composer.innerText()).toBe('third');
  await expect.poll(() => agent.innerText()).toBe('Plan');
  // The next session is another matter.
  await page.getByRole('button', { name: 'New session' }).click();
  await expect.poll(() => agent.innerText()).toBe('Code');
});

it('takes words in the tab that a key has brought to the front', async () => {
  // Compares the active tab with the pane that holds the focused element. Without an active tab
  // the answer is false, so two undefined values do not count as a match.
  const hasKeyboard = () =>
    page.evaluate(() => {
      const shown = document.querySelector<HTMLElement>('[data-pane-tab][data-active]')?.dataset.paneTab;
      const field = document.activeElement?.closest<HTMLElement>('[data-pane-slot]');
      return shown !== undefined && field?.dataset.paneSlot === shown;
    });
  await write('!say one');
  await page.keyboard.press('Enter');
  const first = page.getByRole('tab', { name: '!say one' });
  await first.waitFor();
  await page.keyboard.press('Control+Shift+T');
  await page.getByPlaceholder('Open a new tab…').waitFor();
  await page.keyboard.press('Enter');
  const second = page.getByRole('tab', { name: 'Agent 2' });
  await second.waitFor();
  for (const [key, tab] of [
    ['Control+PageUp', first],
    ['Control+2', second],
    ['Control+Shift+W', first],
  ] as const) {
    // The second tab is in front at the start. Each key is pressed only once the front pane has
    // the keyboard, and the tab beside it in the list must be selected afterwards.
    await expect.poll(hasKeyboard).toBe(true);
    await page.keyboard.press(key);
    await tab.and(page.locator('[aria-selected=true]')).waitFor();
  }
  // The loop checks the keyboard only before each key, so the state after the last one is checked
  // here.
  await expect.poll(hasKeyboard).toBe(true);
});

it('takes words that are dragged into a message, where they are dropped', async () => {
  await write('Hello');
  await page.keyboard.press('Enter');
  const reply = page.getByText('You said: Hello');
  await reply.waitFor();
  await write('!');
  // The line above the reply goes with the end of the turn, and the words move up under the mouse.
  await page.getByText('Working for').waitFor({ state: 'detached' });
  await reply.selectText();
  // The drop point lies at the left edge of the composer, before the "!", so the result reads "You
  // said: Hello!".
  const [sourcePosition, targetPosition] = [
    { x: 20, y: 10 },
    { x: 2, y: 20 },
  ];
  await reply.dragTo(composer, { sourcePosition, targetPosition });
  await expect.poll(() => composer.innerText()).toContain('You said: Hello!');
});
