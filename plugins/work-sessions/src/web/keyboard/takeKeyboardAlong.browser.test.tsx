/*
 * Checks that the keyboard goes along when the person closes a pane, changes to another pane or
 * session, or asks for a new one. Each test starts such a change and types before it is complete,
 * often while a promise holds back the main process, the restoring of a session or the choice that
 * a new one needs. Changes under test are mostly started without awaiting them, since some could
 * not end before the promise is settled further down. The value of the field at the end has to
 * hold the typed words, and where two fields are compared, the other one must not have them.
 */
import {
  paneKindPoint,
  type PaneProps,
  workSessionStarterPoint,
  type WorkSessionStarterProps,
} from '@vorn/plugin-work-sessions/contracts';
import { type KeyboardEvent, useEffect, useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { addPrompt, openByMenu, openOwnPaneWindow, OWN_KIND } from '../../testing/openOwnPaneWindow';
import { openSessionWindow } from '../../testing/openSessionWindow';
import { sessionPanes } from '../../testing/sessionPanes';

test('whoever closes a pane writes in the next one, also while the main process is busy', async () => {
  await page.viewport(1224, 760);
  const { view, show, run, traffic } = await openSessionWindow({ sessions: { s: sessionPanes(['a', 'b']) } });
  await render(view);
  await show('s');
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  let answer = () => {};
  traffic.busyUntil = new Promise((resolve) => (answer = resolve));
  void run('close-pane');
  // The request has to be on its way before anything is typed, and its answer still outstanding.
  // Otherwise the letters might belong to the pane that closes.
  await vi.waitFor(() => expect(traffic.calls.map(({ method }) => method)).toContain('close'));
  await userEvent.keyboard('next');
  answer();
  await expect.element(page.getByLabelText('Text of b')).toHaveValue('next');
});

test('whoever clicks a pane away writes in the next one, however long it takes to learn whether it may close', async () => {
  let allow = () => {};
  // Until the pane is asked whether it may close, allow does nothing. Being asked puts the
  // function there that says yes.
  const canClose = () => new Promise<boolean>((resolve) => (allow = () => resolve(true)));
  await openOwnPaneWindow(({ keyboardRef }) => <input ref={keyboardRef} aria-label="Own" />, {}, { canClose });
  await openByMenu();
  await expect.element(page.getByLabelText('Own')).toHaveFocus();
  await page.getByRole('button', { name: 'Close Pane' }).click();
  // For whatever reads this clock, the click is now at least a second old, so the promise of the
  // keyboard must not hang on a fresh press.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000);
  onTestFinished(() => clock.mockRestore());
  await userEvent.keyboard('next');
  // The answer is still open during these frames, which leaves time to give up waiting too early.
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  allow();
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('next');
});

test('whoever opens another session writes there from the first letter on', async () => {
  const { view, show } = await openSessionWindow({ sessions: { s: sessionPanes(['a']), t: sessionPanes(['b']) } });
  await render(view);
  await show('s');
  const [text, other] = [page.getByLabelText('Text of a'), page.getByLabelText('Text of b')];
  await expect.element(text).toHaveFocus();
  await userEvent.keyboard('one');
  // Not awaited, so that "two" is typed while the change is under way.
  void show('t');
  await userEvent.keyboard('two');
  await expect.element(other).toHaveValue('two');
  void show('s');
  await userEvent.keyboard(' and three');
  // The text from before the change is still there, and what was typed on the way back follows it,
  // blank included.
  await expect.element(text).toHaveValue('one and three');
  await expect.element(other).toHaveValue('two');
});

test('whoever leaves a pane that takes each key at once writes in the next one, also while the main process is busy', async () => {
  const taken: string[] = [];
  const take = (event: KeyboardEvent) => {
    // Keeps the letters out of the textarea, as a page with its own keys would. What reaches this
    // pane shows in the list alone.
    event.preventDefault();
    taken.push(event.key);
  };
  const { run, traffic } = await openOwnPaneWindow(({ keyboardRef }) => (
    <textarea ref={keyboardRef} aria-label="Web page" onKeyDown={take} />
  ));
  await openByMenu();
  await expect.element(page.getByLabelText('Web page')).toHaveFocus();
  let answer = () => {};
  traffic.busyUntil = new Promise((resolve) => (answer = resolve));
  void run('pane-1');
  await userEvent.keyboard('words');
  answer();
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('words');
  // The pane that is left may still stand there while the main process is busy. It must not act on
  // keys that are meant for the next one.
  expect(taken).toEqual([]);
});

test('whoever opens a session and at once goes on to another pane of it writes there', async () => {
  await page.viewport(1224, 760);
  const sessions = { s: sessionPanes(['a']), t: sessionPanes(['b', 'c']) };
  const { view, show, run, traffic } = await openSessionWindow({ sessions });
  await render(view);
  await show('s');
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  let answer = () => {};
  traffic.busyUntil = new Promise((resolve) => (answer = resolve));
  void show('t');
  // Asked for before the main process has answered anything about the session, so the later wish
  // has to win over the session's first pane.
  void run('pane-2');
  // The first pane is already in view and could take the words. They are typed only now to show
  // that it does not.
  await expect.element(page.getByLabelText('Text of b')).toBeVisible();
  await userEvent.keyboard('words');
  answer();
  await expect.element(page.getByLabelText('Text of c')).toHaveValue('words');
});

test('whoever finds a session that takes a while to show writes there, not in the one that they leave', async () => {
  let finish = (_restored: boolean) => {};
  const making = new Promise<boolean>((resolve) => (finish = resolve));
  const { view, show, run } = await openSessionWindow({
    sessions: { one: sessionPanes(['a']), two: sessionPanes(['b']) },
    // For "one" this is false at once. For "two" it is a promise that stays open until finish is
    // called.
    restoreCopy: async (id) => id === 'two' && making,
  });
  await render(view);
  await show('one');
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  await run('search-work-sessions');
  await expect.element(page.getByRole('combobox')).toHaveFocus();
  await userEvent.keyboard('two{Enter}');
  // While the search dialog stands, the letters could still end up in its field. They are typed
  // once it has gone, with the session not yet restored.
  await vi.waitFor(() => expect(document.querySelector('[role="dialog"]')).toBeNull());
  await userEvent.keyboard('words');
  finish(true);
  await expect.element(page.getByLabelText('Text of b')).toHaveValue('words');
});

test('whoever asks for a new session writes its first words at once', async () => {
  let choose = () => {};
  const whenChosen = new Promise<void>((resolve) => (choose = resolve));
  const { view, show, run, kernel } = await openSessionWindow({
    sessions: { s: sessionPanes(['a']) },
    workspaceOf: { s: 'w' },
    whenChosen,
  });
  addPrompt(kernel);
  await render(view);
  await show('s');
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  void run('new-work-session');
  await userEvent.keyboard('first words');
  await expect.element(page.getByLabelText('Prompt')).toHaveValue('first words');
  // Called only after the words have arrived, which shows that they did not wait for the choice.
  choose();

  // A click on something that is no field. The next letter still has to be added to the prompt.
  await page.getByRole('heading').click();
  await userEvent.keyboard('!');
  await expect.element(page.getByLabelText('Prompt')).toHaveValue('first words!');
});

test('whoever opens a session, and goes back to the New Session page before it is drawn, writes there', async () => {
  const panes = sessionPanes(['a']);
  const { view, show, run, kernel } = await openSessionWindow({
    sessions: { s: { ...panes, panes: panes.panes.map((pane) => ({ ...pane, kind: OWN_KIND })) } },
  });
  // The mark is never taken away, so this pane stays one that is still being drawn, and the
  // session is left in that state.
  const component = () => <p data-awaited="drawing">Slow</p>;
  kernel
    .sdkFor('vorn.trial')
    .extensions.add(paneKindPoint, { id: 'own', title: 'Own' }, { component, icon: () => null });
  addPrompt(kernel);
  await render(view);
  const prompt = page.getByLabelText('Prompt');
  await expect.element(prompt).toHaveFocus();
  void show('s');
  await expect.element(page.getByText('Slow')).toBeInTheDocument();
  void run('new-work-session');
  await userEvent.keyboard('first words');
  await expect.element(prompt).toHaveValue('first words');
  await page.getByRole('heading').click();
  await userEvent.keyboard('!');
  // The abandoned session must not get the keyboard later either: the letter after the click joins
  // the prompt.
  await expect.element(prompt).toHaveValue('first words!');
});

test('what is typed for a session that was opened when a prompt had just got the keyboard is there after another click', async () => {
  let finish = (_restored: boolean) => {};
  const making = new Promise<boolean>((resolve) => (finish = resolve));
  const { view, show, run, kernel } = await openSessionWindow({
    sessions: { s: sessionPanes(['a']) },
    restoreCopy: async () => making,
  });
  addPrompt(kernel);
  await render(view);
  await run('new-work-session');
  await expect.element(page.getByLabelText('Prompt')).toHaveFocus();
  void show('s');
  await userEvent.keyboard('words');
  // A press made by a script moves no focus. It is a newer deed of the person, and the words typed
  // before it must still arrive.
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  finish(true);
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('words');
});

test('a session that comes over the New Session page has the keyboard, also right after the prompt had it', async () => {
  const panes = sessionPanes(['a']);
  const { view, show, kernel } = await openSessionWindow({
    sessions: { s: { ...panes, panes: panes.panes.map((pane) => ({ ...pane, kind: OWN_KIND })) } },
  });
  const starter = ({ keyboardRef }: WorkSessionStarterProps) => (
    <textarea ref={keyboardRef} aria-label="Prompt" onFocus={() => void show('s')} />
  );
  const { extensions } = kernel.sdkFor('vorn.trial');
  extensions.add(workSessionStarterPoint, { id: 'starter', title: 'Prompt' }, starter);
  const Slow = ({ keyboardRef }: PaneProps) => {
    const [isDrawn, setDrawn] = useState(false);
    // The third argument goes to the callback, so after 300 ms this is setDrawn(true). Without
    // void the effect would return the timer's number, where React expects a function for cleaning
    // up or nothing.
    useEffect(() => void setTimeout(setDrawn, 300, true), []);
    // The field is in the page from the start, and undefined removes the mark once it is drawn. So
    // the keyboard is awaited through the whole delay.
    return <input ref={keyboardRef} aria-label="Slow" data-awaited={isDrawn ? undefined : 'drawing'} />;
  };
  extensions.add(paneKindPoint, { id: 'own', title: 'Own' }, { component: Slow, icon: () => null });
  await render(view);
  await expect.element(page.getByLabelText('Slow')).toHaveFocus();
});
