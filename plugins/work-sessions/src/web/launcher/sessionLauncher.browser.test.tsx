/*
 * Drives the New Session page in a real browser, from the first click or key to the session that
 * comes of it. openSessionWindow supplies the window together with handles on its kernel, sessions
 * and stored panes. Several tests pass in a promise that stays open, or that they resolve
 * themselves, to hold the flow at one step and look at the page meanwhile. Where a starter is
 * needed, a test contributes a small one of its own.
 */
import {
  sessionsWindowObject,
  workSessionsObject,
  workSessionStarterPoint,
  type WorkSessionStarterProps,
} from '@vorn/plugin-work-sessions/contracts';
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { addPrompt } from '../../testing/openOwnPaneWindow';
import { openSessionWindow } from '../../testing/openSessionWindow';

test('two quick clicks on a kind of pane start one session with one pane', async () => {
  await page.viewport(1224, 760);
  const { view, sessions, stored } = await openSessionWindow({ sessions: {} });
  await render(view);
  const button = page.getByRole('button', { name: 'Notes' });
  await expect.element(button).toBeEnabled();
  const element = button.element() as HTMLElement;
  // Clicked through the DOM with no await in between, so nothing asynchronous from the first click
  // can finish before the second arrives.
  element.click();
  element.click();
  await expect.element(page.getByRole('tab', { name: 'Notes' })).toBeVisible();
  const { workSessions } = sessions.getState();
  expect(workSessions).toHaveLength(1);
  await vi.waitFor(() => expect(stored(workSessions[0]!.id).panes.map(({ title }) => title)).toEqual(['Notes']));
});

test('the second click on a kind of pane is nothing to what lies there then', async () => {
  // A promise that never resolves keeps the session in the making for the whole test.
  const { view } = await openSessionWindow({ sessions: {}, whenCreated: new Promise(() => {}) });
  await render(view);
  const button = page.getByRole('button', { name: 'Notes' });
  await expect.element(button).toBeEnabled();
  const onPress = vi.fn();
  // Listens on the body, so it counts the presses that get through the page. A double click
  // presses twice, and only the first may arrive.
  document.body.addEventListener('mousedown', onPress);
  onTestFinished(() => document.body.removeEventListener('mousedown', onPress));
  await userEvent.dblClick(button);
  expect(onPress).toHaveBeenCalledTimes(1);
});

test('the next session can begin while one is still being made, which then stays in the background', async () => {
  let finish = () => {};
  // Resolved by hand, so the test decides when the session is made.
  const whenCreated = new Promise<void>((resolve) => (finish = resolve));
  const { view, kernel, sessions, stored, run } = await openSessionWindow({ sessions: {}, whenCreated });
  await render(view);
  const button = page.getByRole('button', { name: 'Notes' });
  await button.click();
  // The button is disabled while its session is being made. After the command it is enabled again
  // although that session is still unfinished.
  await expect.element(button).toBeDisabled();
  await run('new-work-session');
  await expect.element(button).toBeEnabled();
  finish();
  await vi.waitFor(() => expect(sessions.getState().workSessions).toHaveLength(1));
  const [session] = sessions.getState().workSessions;
  await vi.waitFor(() => expect(stored(session!.id).panes.map(({ title }) => title)).toEqual(['Notes']));
  const sessionWindow = kernel.sdkFor('vorn.work-sessions').domainObjects.get(sessionsWindowObject)!;
  // The finished session has its pane but did not become the active one, so the person stays on
  // the new page.
  expect(sessionWindow.getState().activeWorkSessionId).toBeNull();
});

test('who wants the next session before the one just opened is seen gets a page that has sent nothing yet', async () => {
  // The copy is never restored, which holds the opened session at the point before it is seen.
  const { view, kernel, run } = await openSessionWindow({ sessions: {}, restoreCopy: () => new Promise(() => {}) });
  function Starter({ start }: WorkSessionStarterProps) {
    // Lives in the starter itself, so the label tells whether the page is a fresh one: 'Send' can
    // only come back if the starter was mounted anew.
    const [isSent, setSent] = useState(false);
    const send = async () => {
      setSent(true);
      await (await start()).open();
      await run('new-work-session');
    };
    return <button onClick={send}>{isSent ? 'Stop' : 'Send'}</button>;
  }
  kernel.sdkFor('vorn.trial').extensions.add(workSessionStarterPoint, { id: 'starter', title: 'Prompt' }, Starter);
  await render(view);
  await page.getByRole('button', { name: 'Send' }).click();
  const { domainObjects } = kernel.sdkFor('vorn.work-sessions');
  await vi.waitFor(() => expect(domainObjects.get(workSessionsObject)!.getState().workSessions).toHaveLength(1));
  await expect.element(page.getByRole('button', { name: 'Send' })).toBeVisible();
});

// The second entry of each row is the name of the method that is called on the started session,
// and it also decides the focus expected at the end.
test.each([
  ['takes no more words once it has started its session', 'open'],
  ['has the keyboard back when its session was discarded', 'discard'],
] as const)('a New Session page %s', async (_what, end) => {
  let finish = () => {};
  const whenCreated = new Promise<void>((resolve) => (finish = resolve));
  const restoreCopy = () => new Promise<boolean>(() => {});
  const { view, kernel } = await openSessionWindow({ sessions: {}, whenCreated, restoreCopy });
  const onEnd = vi.fn();
  const Starter = ({ start, keyboardRef }: WorkSessionStarterProps) => {
    // Waits for start, which is held until finish is called, and then opens or discards the
    // session.
    const send = () => start().then((session) => session[end]());
    return (
      <textarea
        ref={keyboardRef}
        aria-label="Prompt"
        onKeyDown={({ key }) => key === 'Enter' && void send().then(onEnd)}
      />
    );
  };
  kernel.sdkFor('vorn.trial').extensions.add(workSessionStarterPoint, { id: 'starter', title: 'Prompt' }, Starter);
  await render(view);
  const prompt = page.getByLabelText('Prompt');
  await expect.element(prompt).toHaveFocus();
  // Another key than the Enter of the test before.
  await userEvent.keyboard('{Shift}');
  // The page goes as soon as its session is seen.
  const field = prompt.element();
  await userEvent.keyboard('{Enter}');
  // The field gives up the keyboard as soon as the start begins, before the session exists.
  await expect.element(prompt).not.toHaveFocus();
  // Three frames give a late focus change the time to happen before the session is let go.
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  finish();
  await vi.waitFor(() => expect(onEnd).toHaveBeenCalled());
  // False in two cases: the field has left the document, as when the session opens, or it is no
  // longer inside an inert element, as when the session was discarded.
  await vi.waitFor(() => expect(field.isConnected && field.closest('[inert]') !== null).toBe(false));
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  // After a discard the same field has the focus again; after opening, it must not.
  expect(document.activeElement === field).toBe(end === 'discard');
});

test('the workspace that was chosen counts at once, also while the main process is busy', async () => {
  let answer = () => {};
  // Stands for an answer that is still on its way. The heading is expected before answer() is
  // called, so the page cannot have waited for it.
  const whenChosen = new Promise<void>((resolve) => (answer = resolve));
  const workspace = { id: 'w', name: 'Demo', folders: [], color: 'blue', createdAt: 1, updatedAt: 1 };
  const { view } = await openSessionWindow({ sessions: {}, workspace, whenChosen });
  await render(view);
  await page.getByRole('combobox', { name: 'Select workspace' }).click();
  await page.getByRole('option', { name: 'No workspace' }).click();
  await expect.element(page.getByRole('heading', { name: 'What should we work on?', exact: true })).toBeVisible();
  answer();
});

test('whoever has chosen a workspace by key writes their first words', async () => {
  const { view, kernel } = await openSessionWindow({ sessions: {} });
  addPrompt(kernel);
  await render(view);
  const prompt = page.getByLabelText('Prompt');
  await expect.element(prompt).toHaveFocus();
  const picker = page.getByRole('combobox', { name: 'Select workspace' });
  // Goes back through the page with Shift+Tab until the picker has the focus. The limit of nine
  // steps keeps the loop from running forever if the picker cannot be reached.
  for (let steps = 0; steps < 9 && document.activeElement !== picker.element(); steps++)
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByPlaceholder('Search workspaces')).toHaveFocus();
  await userEvent.keyboard('no{Enter}');
  // The focus is back on the picker, not in the prompt. The words typed next must still end up in
  // the prompt.
  await expect.element(picker).toHaveFocus();
  await userEvent.keyboard('first words');
  await expect.element(prompt).toHaveValue('first words');
});

test('a long workspace name leaves the page its place', async () => {
  await page.viewport(720, 520);
  // 'Long' 75 times makes 300 characters without a space, so there is no ordinary place to break
  // the line.
  const workspace = { id: 'w', name: 'Long'.repeat(75), folders: [], color: 'blue', createdAt: 1, updatedAt: 1 };
  const { view } = await openSessionWindow({ sessions: {}, workspace });
  await render(view);
  await expect.element(page.getByRole('heading')).toBeVisible();
  const heading = page.getByRole('heading').element();
  const scroller = heading.closest('.overflow-y-auto')!;
  // Equal widths mean that nothing sticks out sideways in the scrolling area.
  expect(scroller.scrollWidth).toBe(scroller.clientWidth);
  // The height is limited as well, so the name may not be fitted in by wrapping it over many
  // lines.
  expect(heading.getBoundingClientRect().height).toBeLessThan(100);
});
