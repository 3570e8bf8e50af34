/*
 * Works through one notebook in the running program, from its first cells to its closing. The
 * setup makes a project, a workspace and a session, opens the notebook and runs three cells, and
 * the tests then build on each other's state in the order written. They share the data folder and
 * `program`, which the last two replace with a new start over the same folder, so the notebook has
 * to come back from the disk.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, realpathSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { removeFolder } from '@vorn/desktop-shell/testing';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { callMain, type RunningProgram, runProgram } from '../support/runProgram';

const dataFolder = realpathSync(mkdtempSync(join(tmpdir(), 'nb-')));
const project = join(dataFolder, 'project');
let program: RunningProgram;

const startSignedOut = () => runProgram({ dataFolder, environment: { VORN_SKIP_ONBOARDING: '1' } });

/** The program with somebody signed in. */
function start() {
  const accountFolder = join(dataFolder, 'plugins/vorn.core/agent/vorn');
  mkdirSync(accountFolder, { recursive: true });
  writeFileSync(join(accountFolder, 'account.json'), '{"signedIn":true,"organizationID":null}');
  return startSignedOut();
}

/**
 * The cells sit in a frame, which locators of the page itself do not reach. A locator looks anew
 * at each use, so `nth(4)` may name a cell that is yet to come.
 */
const cellsOf = (page: Page) => page.frameLocator('[data-qa-id="notebook-frame"]').locator('[data-cell]');

/**
 * Joins the raw contents of the files in the folder. Read as latin1, each byte becomes one
 * character, so plain words can be found even among binary data.
 */
function storedNotebooks(): string {
  const folder = join(dataFolder, '.local/share/runt/documents');
  return readdirSync(folder)
    .map((name) => readFileSync(join(folder, name), 'latin1'))
    .join();
}

/** A session with a notebook that fills more than its pane, and was never saved. */
beforeAll(async () => {
  mkdirSync(join(project, '.git'), { recursive: true });
  program = await start();
  const { page } = program;
  const folders = [{ path: project, isPrimary: true }];
  const workspace = await callMain(page, 'vorn.work-sessions/workspaces', 'create', { name: 'Project', folders });
  const { id: workspaceId } = (workspace as { value: { id: string } }).value;
  await callMain(page, 'vorn.work-sessions/work-sessions', 'create', { workspaceId, title: 'Numbers' });
  await page.getByText('Numbers', { exact: true }).click();
  // The command is there once the account is known.
  await page.getByText('Sam Sample').waitFor();
  await page.keyboard.press('Control+Shift+J');
  await page.getByRole('tab', { name: 'Notebook' }).waitFor();
  await page.keyboard.type('1 + 1');
  await page.keyboard.press('Shift+Enter');
  const cells = cellsOf(page);
  // `[^]*` also crosses line breaks, and the text has to end with the result on a line of its own:
  // `1 + 1` gives 2.
  await vi.waitFor(async () => expect(await cells.first().innerText()).toMatch(/\[1\][^]*\n2$/));
  // The next cell has something to wait for.
  await page.keyboard.type('import time; time.sleep(1)');
  await page.keyboard.press('Enter');
  await page.keyboard.type('for i in range(60): display(i)');
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('for i in range(12): print("row", i)');
  await page.keyboard.press('Shift+Enter');
  // `range(12)` ends at 11, so this row means that the last of the queued cells has printed
  // everything.
  await vi.waitFor(async () => expect(await cells.nth(2).innerText()).toContain('row 11'));
});
afterAll(async () => {
  await program.stop();
  await removeFolder(dataFolder);
});

test('a cell runs without a click, and a result has no access to the page', async () => {
  const { page } = program;
  const cells = cellsOf(page);
  // Counts the pieces between line breaks: seven lines with a break after the last also give
  // eight.
  expect(readFileSync(join(project, 'environment.yml'), 'utf8').split('\n')).toHaveLength(8);

  // Both came into view: what a cell at the foot put out, and the next one.
  const isInView = (element: Element) => {
    // A part counts as in view when it lies wholly between the top of the list and the foot of the
    // window.
    const { top, bottom } = element.getBoundingClientRect();
    return top >= element.closest('.notebook-cells')!.getBoundingClientRect().top && bottom <= innerHeight;
  };
  const result = cells.nth(2).locator('.notebook-results');
  await expect
    .poll(() => Promise.all([result, cells.nth(3)].map((part) => part.evaluate(isInView))))
    .toEqual([true, true]);

  await page.keyboard.type('from IPython.display import HTML');
  await page.keyboard.press('Enter');
  // The rule is 5000 pixels wide, to overflow the result, and the script tries to remove the body
  // of the document around it. Were that to work, the steps below would find no cells.
  await page.keyboard.type('HTML("<hr width=5000><b>drawn</b><script>parent.document.body.remove()</script>")');
  await page.keyboard.press('Shift+Enter');
  const drawn = cells.nth(3).frameLocator('iframe').getByText('drawn');
  await drawn.waitFor();
  // Asks what is topmost one pixel inside the lower left corner, where anything lying over the
  // words would be found instead.
  const isUncovered = (element: Element) => {
    const { left, bottom } = element.getBoundingClientRect();
    return document.elementFromPoint(left + 1, bottom - 1) === element;
  };
  await expect.poll(() => drawn.evaluate(isUncovered)).toBe(true);
  // The keys after a click are for the cell, not for the button.
  await cells.nth(4).getByRole('button', { name: 'Run cell' }).click();
  await page.keyboard.press('Enter');
  // A new line after a long one begins where all lines do.
  const hiddenStart = () =>
    cells
      .nth(4)
      .locator('.cm-scroller')
      .evaluate(({ scrollLeft }) => scrollLeft);
  // These are 302 characters, `# ` and 60 times five, to make the editor scroll sideways. The `#`
  // makes them a Python comment.
  await page.keyboard.insertText(`# ${'long '.repeat(60)}`);
  await expect.poll(hiddenStart).toBeGreaterThan(0);
  await page.keyboard.press('Enter');
  await expect.poll(hiddenStart).toBe(0);
  await page.keyboard.type('words');
  await expect.poll(() => cells.nth(4).innerText()).toContain('words');

  // The Tab key indents among the words, and leads on once they are left.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Tab');
  const hasKeyboard = (button: Element) => button === document.activeElement;
  await expect.poll(() => cells.nth(4).getByRole('button', { name: 'Run cell' }).evaluate(hasKeyboard)).toBe(true);
});

test('a notebook begins anew in another window, where the person was', async () => {
  const { page } = program;
  const cells = cellsOf(page);
  const placeIn = (window: Page) =>
    cellsOf(window)
      .nth(2)
      .evaluate((cell) => Math.round(cell.getBoundingClientRect().top));
  // The list has to be long enough to move: without a scroll no `scrollend` comes, and the promise
  // stays open. The place is measured once the list is at rest.
  await cells.nth(2).evaluate((cell) => {
    const list = cell.closest('.notebook-cells')!;
    list.scrollTop -= 300;
    return new Promise((resolve) => list.addEventListener('scrollend', resolve, { once: true }));
  });
  const place = await placeIn(page);
  // Set up before the click, so that a window that opens at once is not missed.
  const opened = page.context().waitForEvent('page');
  await page.getByRole('button', { name: 'Pop out Notebook' }).click();
  const window = await opened;
  await expect.poll(() => placeIn(window)).toBe(place);
  await window.getByRole('button', { name: 'Dock' }).click();
  await expect.poll(() => placeIn(page)).toBe(place);
});

test('a crash loses no word', async () => {
  await cellsOf(program.page).last().locator('.cm-content').click();
  await program.page.keyboard.type('kept');
  // What was typed is on the disk a moment later.
  await vi.waitFor(() => expect(storedNotebooks()).toContain('kept'));
  program.process.kill('SIGKILL');
  await program.stop();
  program = await start();
  await program.page.getByText('Numbers', { exact: true }).click();
  const kept = cellsOf(program.page).last();
  // Far from the view it is not laid out, and has no words to read.
  await expect.poll(() => kept.scrollIntoViewIfNeeded().then(() => kept.innerText())).toContain('kept');
  await program.page.getByRole('img', { name: 'Unsaved changes' }).waitFor();
});

test('who has signed out is asked about the words as well', async () => {
  await callMain(program.page, 'vorn.core/account', 'signOut', undefined);
  await program.page.getByText('Sign in to Vorn').waitFor();
  await program.stop();
  // `start` would write the account file again and so sign the person in.
  program = await startSignedOut();
  await program.page.getByText('Numbers', { exact: true }).click();
  await program.page.getByText('Sign in to Vorn').waitFor();
  await program.page.getByRole('img', { name: 'Unsaved changes' }).waitFor();
  // The notebook still holds the unsaved words of the test before, so closing it has to bring up
  // the question.
  await program.page.getByRole('button', { name: 'Close Notebook' }).click();
  await program.page.getByRole('button', { name: 'Discard' }).click();
  await program.page.getByRole('tab', { name: 'Notebook' }).waitFor({ state: 'detached' });
});
