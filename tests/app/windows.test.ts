/*
 * Starts one built program for the whole run and asks it over its page's kernel bridge to open,
 * focus and close windows, then reads the outcome from the browser's pages. The tests share that
 * program, so their order counts: processes are counted while only the main window has been asked
 * for, and numbering is expected to begin at w1 after that. The last table checks which callers
 * the main process refuses, and with which words.
 */
import type { KernelBridge } from '@vorn/kernel';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { callMain, runProgram, type RunningProgram } from '../support/runProgram';

let program: RunningProgram;
beforeAll(async () => {
  program = await runProgram();
});
afterAll(() => program.stop());

const identityOf = (page: Page) =>
  page.evaluate(() => (globalThis as unknown as { kernelBridge: KernelBridge }).kernelBridge.window);

it('has a process ready for the next window once somebody may open one', async () => {
  await program.page.keyboard.press('Control');
  const session = await program.browser.newBrowserCDPSession();
  const processes = async () => {
    const { processInfo } = await session.send('SystemInfo.getProcessInfo');
    return processInfo.filter(({ type }) => type === 'renderer').length;
  };
  await vi.waitFor(async () => expect(await processes()).toBe(2));
});

it('gives each further window a number of its own, and the parameters that it was opened with', async () => {
  const view = 'vorn.work-sessions/pane';
  // A refused call yields false here, so it fails the comparison with the expected window instead
  // of throwing.
  const open = (params: Record<string, string>) =>
    callMain(program.page, 'kernel/windows', 'open', { view, params }).then((reply) => reply.ok && reply.value);
  const opened = (windowId: string) => ({ windowId, opened: true });
  const params = { text: 'a b/c?d=ü&100%' };
  expect(await open(params)).toEqual(opened('w1'));
  expect(await open({})).toEqual(opened('w2'));
  expect(await open({})).toEqual(opened('w3'));

  const pages = () => program.browser.contexts().flatMap((context) => context.pages());
  // They are found in the order in which they were ready.
  const windows = async () =>
    (await Promise.all(pages().map(identityOf))).toSorted((one, other) => one.id.localeCompare(other.id));
  // Polled, since a page may be there later than the reply to the call that opened it.
  await vi.waitFor(async () => expect((await windows()).map(({ id }) => id)).toEqual(['main', 'w1', 'w2', 'w3']));
  // Sorted by id, "main" comes before "w1", so index 1 is the first window opened.
  expect((await windows())[1]).toEqual({ id: 'w1', role: 'secondary', view, params });

  await callMain(program.page, 'kernel/windows', 'close', { windowId: 'w2' });
  await vi.waitFor(async () => expect((await windows()).map(({ id }) => id)).toEqual(['main', 'w1', 'w3']));
  // The number of a closed window is not given out again: w2 is free by now, yet the next one is
  // w4.
  expect(await open({})).toEqual(opened('w4'));
});

it('takes it well when windows are closed before their pages are there', async () => {
  const [context] = program.browser.contexts();
  // Windows that the test before left open count as well, so the end is compared with this number
  // and not with 1.
  const before = context!.pages().length;
  const closeAtOnce = (page: Page) => void page.close();
  context!.on('page', closeAtOnce);
  for (let count = 0; count < 5; count++) {
    await callMain(program.page, 'kernel/windows', 'open', { view: 'vorn.work-sessions/pane', params: {} });
  }
  await vi.waitFor(() => expect(context!.pages()).toHaveLength(before));
  context!.off('page', closeAtOnce);
  expect(program.output()).not.toContain('The window has closed.');
});

it.each([
  ['kernel/windows', 'focusMain', 'kernel', undefined],
  ['kernel/dialogs', 'save', 'kernel', '"kernel" needs the "dialogs" permission to use "kernel/dialogs".'],
  ['kernel/app', 'quit', 'vorn.core', `A window can't call "kernel/app" as "vorn.core".`],
  ['kernel/trash', 'moveToTrash', 'vorn.shell', '"kernel/trash" can only be called from the main process.'],
])('a window that calls %s.%s as %s hears: %s', async (object, method, caller, refusal) => {
  const reply = await callMain(program.page, object, method, undefined, caller);
  // A row without a refusal expects plain success. toEqual passes over properties that are
  // undefined, so a reply with an undefined value matches, too.
  expect(reply).toEqual(refusal ? { ok: false, error: { code: 'PERMISSION_DENIED', message: refusal } } : { ok: true });
});
