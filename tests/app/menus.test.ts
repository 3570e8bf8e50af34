/*
 * Tries the menus of one running program, which is started once and shared by the tests. The
 * sidebar command is run by mouse, by keyboard and by chord, and each run leaves the sidebar
 * changed for the next, so a test compares with the state it found. The right click is then tried
 * on sample elements put into the page.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { runProgram, type RunningProgram } from '../support/runProgram';

let program: RunningProgram;
let page: Page;
beforeAll(async () => {
  program = await runProgram({ environment: { VORN_SKIP_ONBOARDING: '1' } });
  ({ page } = program);
});
afterAll(() => program.stop());

const press = async (...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};
const menuItem = (name: string) => page.getByRole('menuitem', { name });
/** Run twice, the command would change nothing. */
const isSidebarShown = () => page.getByRole('button', { name: 'Toggle navigation' }).getAttribute('aria-pressed');

it.each([
  [
    'the mouse',
    async () => {
      await page.getByRole('button', { name: 'Application menu' }).click();
      await menuItem('View').click();
      await menuItem('Show or hide the sidebar').click();
    },
  ],
  [
    'the keyboard',
    async () => {
      await press('F10');
      await menuItem('View').waitFor();
      await press('v', 'ArrowRight', 's', 'Enter');
    },
  ],
  ['its chord', () => press('Control+Shift+S')],
])('a command of the application menu runs once by %s', async (_way, choose) => {
  const before = await isSidebarShown();
  await choose();
  await expect.poll(isSidebarShown).toBe(before === 'true' ? 'false' : 'true');
  // A second run would flip the sidebar back, so its state is read again after a pause. From
  // 'true', one run gives 'false' and two give 'true' again.
  await page.waitForTimeout(200);
  expect(await isSidebarShown()).not.toBe(before);
});

it('a right click offers what can be done there', async () => {
  const itemsOf = async (selector: string) => {
    await page.click(selector, { button: 'right' });
    // The menus expected below all have this entry, so it tells that the texts can be read.
    await menuItem('Inspect Element').waitFor();
    const items = await page.getByRole('menuitem').allInnerTexts();
    await press('Escape');
    // The next right click has to wait for this, or entries of the old menu could be read with the
    // new ones.
    await page.getByRole('menu').waitFor({ state: 'detached' });
    // Keeps the first line of an entry and drops what stands on lines below it.
    return items.map((text) => text.split('\n')[0]);
  };
  await page.evaluate(() => {
    const style = 'position: fixed; top: 100px; right: 20px; z-index: 99';
    const content = '<a href="https://example.com/">Link</a><i>Words</i><input value=""><img width="40" height="40">';
    document.body.insertAdjacentHTML('beforeend', `<div id="sample" style="${style}">${content}</div>`);
  });
  expect(await itemsOf('#sample img')).toEqual(['Inspect Element']);
  expect(await itemsOf('#sample a')).toEqual(['Open Link in Default Browser', 'Copy Link', 'Inspect Element']);
  expect(await itemsOf('#sample input')).toEqual([
    'Undo',
    'Redo',
    'Cut',
    'Copy',
    'Paste',
    'Select All',
    'Inspect Element',
  ]);
  // Selected from within the page, without a click. With words selected, Copy is expected too.
  await page.evaluate(() => getSelection()!.selectAllChildren(document.querySelector('#sample i')!));
  expect(await itemsOf('#sample i')).toEqual(['Copy', 'Inspect Element']);
});
