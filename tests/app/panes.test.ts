/*
 * Drives one running program through its panes: changes, saving on close, opening, searching and
 * deleting in the file tree, and a subagent's question. The tests share one page, one work session
 * and one git folder made before the first of them. They build on each other and have to run in
 * the order written: the files pane opened at the start serves until the deletion, and notes.txt
 * has to exist until then. Sessions and panes are made through callMain, while what a user would
 * do goes through the page.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { removeFolder } from '@vorn/desktop-shell/testing';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { callMain, type RunningProgram, runProgram } from '../support/runProgram';

/**
 * The temporary folder may be reached through a symbolic link, so its real path is the one used
 * for the workspace, for git and for the checks on disk.
 */
const folder = realpathSync(mkdtempSync(join(tmpdir(), 'vorn-panes-')));
const file = join(folder, 'notes.txt');
let program: RunningProgram;
let page: Page;
let workSessionId: string;

const create = async (kind: string, input: object) => {
  const created = await callMain(page, `vorn.work-sessions/${kind}`, 'create', input);
  // The cast checks nothing at run time. An answer without a value throws here and ends the
  // set-up, before a test can run without a session.
  return (created as { value: { id: string } }).value.id;
};
const openPane = (kind: string) => callMain(page, 'vorn.work-sessions/panes', 'open', { workSessionId, kind });

/** One session in a repository whose only file is new. */
beforeAll(async () => {
  execFileSync('git', ['init', '--quiet', folder]);
  writeFileSync(file, 'first words');
  program = await runProgram({ environment: { VORN_SKIP_ONBOARDING: '1' } });
  ({ page } = program);
  const workspaceId = await create('workspaces', { name: 'Project', folders: [{ path: folder, isPrimary: true }] });
  workSessionId = await create('work-sessions', { workspaceId, title: 'Work' });
  await openPane('vorn.files/files');
  // Exact, because longer labels can contain this word, too.
  await page.getByText('Work', { exact: true }).click();
});
afterAll(async () => {
  // The program goes first, since it still has the folder open as its workspace.
  await program.stop();
  await removeFolder(folder);
});

const fileInTree = () => page.locator('[data-qa-id="files-explorer"]').getByRole('treeitem', { name: 'notes.txt' });

it('Changes shows the one file that has changed', async () => {
  await openPane('vorn.git/changes');
  await page.locator('[data-qa-id="git-changes-pane"]').getByText('first words').waitFor();
});

it('who closes a tab and chooses to save has the words in the file', async () => {
  await fileInTree().click();
  await page.locator('[data-qa-id="file-pane"]').getByText('first words').click();
  // The click decides where in the line the cursor stands, so the check below looks for the typed
  // word and not for a whole text.
  await page.keyboard.type('more');
  await page.getByRole('button', { name: 'Close notes.txt' }).click();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  // While the question stands there, the tab behind it has no role.
  await page.getByRole('tab', { name: 'notes.txt', includeHidden: true }).waitFor({ state: 'detached' });
  expect(readFileSync(file, 'utf8')).toContain('more');
});

it('who clicks a file twice in the tree writes in it', async () => {
  const editor = page.locator('[data-qa-id="file-pane"]').getByRole('textbox');
  const hasKeyboard = () => editor.evaluate((field) => field.matches(':focus'));
  await fileInTree().click();
  // The keyboard has to be in the editor before the second press, or that press would prove
  // nothing about keeping it there.
  await expect.poll(hasKeyboard).toBe(true);
  // The second click of a double one may come that late.
  await page.mouse.down({ clickCount: 2 });
  // A click count of 2 makes this a double click for the page, however long ago the first was. The
  // mouse has not moved, so it still hits the tree.
  await page.mouse.up({ clickCount: 2 });
  await expect.poll(hasKeyboard).toBe(true);
  await page.getByRole('button', { name: 'Close notes.txt' }).click();
});

it('whoever comes back to a search in the tree goes on with it', async () => {
  const search = page.getByLabel('Search workspace files');
  await search.fill('not');
  await openPane('vorn.git/changes');
  // The tab of the tree bears the name of the workspace's folder.
  await page.getByRole('tab', { name: basename(folder) }).click();
  await expect.poll(() => search.evaluate((field) => field === document.activeElement)).toBe(true);
  // "not" and "es" give "notes" if the cursor still stands at the end. Had the field selected its
  // text on coming back, "es" would replace it.
  await page.keyboard.type('es');
  expect(await search.inputValue()).toBe('notes');
  // The next test needs the tree without a filter, as it waits for a.txt there.
  await search.fill('');
});

it('who clicks twice on a file that was found in the tree opens that one alone', async () => {
  const other = join(folder, 'a.txt');
  writeFileSync(other, 'other words');
  const search = page.getByLabel('Search workspace files');
  const explorer = page.locator('[data-qa-id="files-explorer"]');
  await explorer.getByRole('treeitem', { name: 'a.txt' }).waitFor();
  await search.fill('notes');
  await explorer.getByRole('treeitem', { name: 'a.txt' }).waitFor({ state: 'detached' });
  await fileInTree().click();
  // Opening the found file brings the full list back. a.txt sorts before notes.txt, so it can now
  // lie under the mouse that has not moved, and the second press would hit it.
  await explorer.getByRole('treeitem', { name: 'a.txt' }).waitFor();
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  await page.getByRole('button', { name: 'Close notes.txt' }).click();
  expect(await page.getByRole('tab', { name: 'a.txt' }).count()).toBe(0);
  rmSync(other);
});

it('a file that is deleted in the tree is gone', async () => {
  await fileInTree().click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await page.getByRole('button', { name: 'Move to Trash' }).click();
  await fileInTree().waitFor({ state: 'detached' });
  // The tree could drop the item by itself; the disk tells whether the file went.
  expect(existsSync(file)).toBe(false);
});

it('the pane of a subagent shows what it asks', async () => {
  await openPane('vorn.chat/agent');
  await page.getByRole('textbox', { name: 'Message input' }).click();
  // The prompt of the task is a command itself, so the question comes from the subagent and not
  // from the chat that started it.
  await page.keyboard.insertText('!task {"description":"Look","prompt":"!ask Really?"}');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Open subagent: Look' }).click();
  await page.getByRole('region', { name: 'Look', exact: true }).getByRole('group', { name: 'Really?' }).waitFor();
});
