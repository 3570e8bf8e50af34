/*
 * Drives the session list in a real browser, inside a whole window made from fixtures. Most tests
 * start with `open`, which draws sessions named s0, s1 and so on, then use pointer, keyboard,
 * touch or a changed chat, and read the result from the page or from the store. Much of it
 * concerns where the keyboard focus goes when a row, a menu or a dialog disappears.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openSessionWindow } from '../../testing/openSessionWindow';
import { createPane, sessionPanes } from '../../testing/sessionPanes';
import { drawnRows } from '../../testing/trialPlugin';
import { byId, chat } from '../../testing/sessionFixtures';

// The window keeps the list view and the times of last visits in this storage, so one test would
// otherwise change the next.
beforeEach(() => localStorage.clear());

/**
 * Opens a window with `count` sessions that have the same panes and one chat each. The chat is
 * called "chat of s3" for s3, and that is the id by which `changeChat` reaches a row. The fixed
 * viewport matters: it decides how many rows fit.
 */
async function open(count: number, panes: Parameters<typeof sessionPanes>[0] = []) {
  await page.viewport(1224, 760);
  const ids = Array.from({ length: count }, (_, index) => `s${index}`);
  const opened = await openSessionWindow({
    sessions: Object.fromEntries(ids.map((id) => [id, sessionPanes(panes)])),
    chats: byId(ids.map((id) => chat(`chat of ${id}`, {}, { workSessionId: id }))),
    hasSidebar: true,
  });
  await render(opened.view);
  // A name given as a string also matches as part of a longer name, so more than one button can be
  // found.
  await expect.element(page.getByRole('button', { name: 's0' }).first()).toBeVisible();
  return opened;
}

test('of a thousand sessions only those in view are drawn, and what happens in a chat draws its row alone', async () => {
  // The record is shared with the trial plugin and may hold rows of an earlier window.
  drawnRows.clear();
  const { changeChat } = await open(1000);
  expect(drawnRows.size).toBeLessThan(60);
  // Each row that comes under the pointer is drawn with its menu.
  await page.getByRole('main').hover();
  // Cleared again, so that what follows records the change of the chat and not the opening.
  drawnRows.clear();
  changeChat('chat of s3', { status: 'busy', workingSince: 1 });
  await expect.element(page.getByRole('status', { name: 'Working' })).toBeVisible();
  expect([...drawnRows.keys()]).toEqual(['s3']);
});

test('rows stay where they are while the pointer moves among them', async () => {
  const { changeChat } = await open(3);
  // Reads the ids in document order, which is the order on screen.
  const rows = () =>
    Array.from(document.querySelectorAll<HTMLElement>('[data-session-row]'), (row) => row.dataset.sessionRow);
  // Only timeouts are faked, and only after the window is open: the list's delay is then in the
  // hands of the test, while the clock and intervals run on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await page.getByRole('button', { name: 's1', exact: true }).hover();
  changeChat('chat of s2', { status: 'busy', workingSince: 2 });
  await expect.element(page.getByRole('status', { name: 'Working' })).toBeVisible();
  // The busy s2 belongs at the top, but the pointer was just on a row, so nothing has moved yet.
  expect(rows()).toEqual(['s0', 's1', 's2']);
  // The pointer has not left the list. Two seconds without a movement are enough for the new order
  // to be applied.
  vi.advanceTimersByTime(2000);
  await vi.waitFor(() => expect(rows()).toEqual(['s2', 's0', 's1']));
});

test('the menu of a row is that of its session, also for a title under edit', async () => {
  const { sessions } = await open(3);
  await page.getByRole('button', { name: 's1', exact: true }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Rename' }).click();
  const field = page.getByRole('textbox', { name: 'Rename session' });
  await expect.element(field).toHaveFocus();
  await expect.element(field).toHaveValue('s1');
  // A text has a menu of its own, with "Paste". That of the session would take the next key.
  await field.click({ button: 'right' });
  await userEvent.keyboard('{Escape}');
  // Ending the edit brings the row back, and its button gets the keyboard again.
  await expect.element(page.getByRole('button', { name: 's1', exact: true })).toHaveFocus();

  // Tab goes from s1 straight to s2, past the menu button of s1. Only the right arrow leads from a
  // row to that button.
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('button', { name: 's2', exact: true })).toHaveFocus();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{ArrowRight}');
  // Asks the focused element itself, since several rows can have a button of this name.
  await vi.waitFor(() => expect(document.activeElement?.ariaLabel).toBe('Session actions'));
  await userEvent.keyboard('{Enter}');
  // The menu that was open before may still be fading.
  await page.getByRole('menu', { name: 'Session actions' }).getByRole('menuitem', { name: 'Delete' }).click();
  await page.getByRole('button', { name: 'Delete session' }).click();
  await vi.waitFor(() => expect(sessions.getState().workSessions.map(({ id }) => id)).toEqual(['s0', 's2']));
});

test('who deletes sessions by key stays in the list, and who uses the pointer writes on in the pane in front', async () => {
  const { show } = await open(5, ['notes']);
  const row = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  const text = page.getByLabelText('Text of notes');
  await show('s0');
  await expect.element(text).toHaveFocus();
  // Both menus are opened by pointer, but the second question is answered by key: Tab goes from
  // Cancel to the deleting button. The focus must go to the text in both cases, so what counts is
  // how the menu was opened.
  const answers = {
    s4: () => page.getByRole('button', { name: 'Delete session' }).click(),
    s3: () => userEvent.keyboard('{Tab}{Enter}'),
  };
  for (const [name, answer] of Object.entries(answers)) {
    await row(name).click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Delete' }).click();
    await expect.element(page.getByRole('button', { name: 'Cancel' })).toHaveFocus();
    await answer();
    await expect.element(row(name)).not.toBeInTheDocument();
    await expect.element(text).toHaveFocus();
  }

  // Expects the focus on a row. The right arrow goes to its menu button and Enter opens the menu
  // at "Pin"; the up arrow wraps round from there to "Delete", the last entry. Each wait for focus
  // matters, because the next key goes to whatever has it.
  const deleteByKey = async () => {
    await userEvent.keyboard('{ArrowRight}{Enter}');
    await expect.element(page.getByRole('menuitem', { name: 'Pin' })).toHaveFocus();
    await userEvent.keyboard('{ArrowUp}');
    await expect.element(page.getByRole('menuitem', { name: 'Delete' })).toHaveFocus();
    await userEvent.keyboard('{Enter}');
    await expect.element(page.getByRole('button', { name: 'Cancel' })).toHaveFocus();
    await userEvent.keyboard('{Tab}{Enter}');
  };
  // Now s0, s1 and s2 are left. Tab goes from s0 to s1, whose deletion moves the focus to s2. Then
  // s0 goes and the focus is on s2 again; when s2 goes too, no row is left and "New session" takes
  // the keyboard.
  row(/^s0/).element().focus();
  await userEvent.keyboard('{Tab}');
  await deleteByKey();
  await expect.element(row('s2')).toHaveFocus();
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(row(/^s0/)).toHaveFocus();
  // The open one: the New Session page takes its place.
  await deleteByKey();
  await expect.element(page.getByRole('region', { name: 'Sessions' })).not.toHaveTextContent('s0');
  await expect.element(row('s2')).toHaveFocus();
  await deleteByKey();
  await expect.element(row('New session')).toHaveFocus();
});

test('a finger that rests on a session opens the menu of that one', async () => {
  await open(2, []);
  const row = (name: RegExp) => page.getByRole('button', { name });
  // The menu is first opened for s0 and closed, so that a target left over from then would show:
  // "Archive" would take s0 instead of s1.
  await row(/^s0/).click({ button: 'right' });
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  const target = row(/^s1/).element();
  const touch = new Touch({ identifier: 0, target, clientX: 40, clientY: 40 });
  // No `touchend` follows, so the finger counts as resting. The click below waits until the menu
  // has come.
  target.dispatchEvent(new TouchEvent('touchstart', { touches: [touch], bubbles: true, cancelable: true }));
  await page.getByRole('menuitem', { name: 'Archive' }).click();
  await expect.element(row(/^s1/)).not.toBeInTheDocument();
  await expect.element(row(/^s0/)).toBeVisible();
});

test('who has opened the menu of a session by key, or a question from there, and leaves it is still in the list', async () => {
  const { show } = await open(2, ['notes']);
  const row = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  await show('s0');
  await expect.element(page.getByLabelText('Text of notes')).toHaveFocus();
  row('s1').element().focus();
  // The first round leaves from the menu itself, the second from the question that "Delete" opens.
  for (const isAsked of [false, true]) {
    // Each round begins on s1, goes up to s0 and opens the menu there with the context menu key.
    await userEvent.keyboard('{ArrowUp}{ContextMenu}');
    await expect.element(page.getByRole('menuitem', { name: 'Pin' })).toHaveFocus();
    await userEvent.keyboard('{ArrowUp}');
    await expect.element(page.getByRole('menuitem', { name: 'Delete' })).toHaveFocus();
    if (isAsked) {
      await userEvent.keyboard('{Enter}');
      await expect.element(page.getByRole('button', { name: 'Cancel' })).toHaveFocus();
    }
    await userEvent.keyboard('{Escape}');
    await expect.element(row(/^s0/)).toHaveFocus();
    // Enter opens s0, whose text field would take the keyboard if the focus were not kept in the
    // list. The down arrow proves that it was, and puts the focus on s1 for the next round.
    await userEvent.keyboard('{Enter}{ArrowDown}');
    await expect.element(row('s1')).toHaveFocus();
  }
});

test('who archives a session by key goes on at the next row, also where the archive is open', async () => {
  const { sessions } = await open(4);
  // With the archive unfolded and s3 in it, an archived row stays on the page and merely changes
  // its place.
  await sessions.methods.setArchived({ id: 's3', archived: true });
  await page.getByRole('button', { name: 'Archived' }).click();
  await expect.element(page.getByRole('button', { name: 's3', exact: true })).toBeVisible();
  page.getByRole('button', { name: /^s0/ }).element().focus();
  // From s0, Tab goes to s1, and the next two keys open its menu.
  await userEvent.keyboard('{Tab}{ArrowRight}{Enter}');
  await expect.element(page.getByRole('menuitem', { name: 'Pin' })).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(page.getByRole('menuitem', { name: 'Archive' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // The focus goes to s2, the neighbour at the old place, and does not follow s1 into the archive.
  await expect.element(page.getByRole('button', { name: 's2', exact: true })).toHaveFocus();
});

test('a row keeps the keyboard when it is scrolled out of sight, and can get it back from a dialog or another window', async () => {
  await open(100);
  const row = page.getByRole('button', { name: 's1', exact: true });
  const list = document.querySelector('[data-slot="virtual-list"]')!;
  row.element().focus();
  // Far more than the list can scroll; the browser stops at the end.
  list.scrollTo(0, 10_000);
  await expect.element(page.getByRole('button', { name: 's99' })).toBeVisible();
  // By now s1 is far out of view and would not be drawn but for the focus it holds.
  await expect.element(row).toHaveFocus();
  row.element().blur();
  // Scrolling makes the list choose its rows anew, and the disappearance of s99 shows that it has.
  // That s1 is still there means it is kept after losing the focus, so the focus can come back to
  // it.
  list.scrollTo(0, 1000);
  await expect.element(page.getByRole('button', { name: 's99' })).not.toBeInTheDocument();
  await expect.element(row).toBeInTheDocument();
});

test('a session that was opened from elsewhere stands in view, and the list stays where somebody scrolls it', async () => {
  const { show, changeChat } = await open(100);
  await show('s90');
  const row = page.getByRole('button', { name: 's90', exact: true });
  // A ratio of 1 asks for the whole row, not just an edge of it.
  await expect.element(row).toBeInViewport({ ratio: 1 });
  document.querySelector('[data-slot="virtual-list"]')!.scrollTo(0, 0);
  // The change makes the list draw again. If it then jumped back to the open s90, the status of s2
  // near the top would be out of view.
  changeChat('chat of s2', { status: 'busy', workingSince: 1 });
  await expect.element(page.getByRole('status', { name: 'Working' })).toBeInViewport();
});

test('when somebody last looked at a session is forgotten with it', async () => {
  const { sessions } = await open(2);
  const visited = () => localStorage.getItem('vorn.workbench.last-visited:v1');
  await page.getByRole('button', { name: 's1', exact: true }).click();
  // The visit must be stored before the session is removed, or the last check would pass without
  // proving anything.
  await vi.waitFor(() => expect(visited()).toContain('"s1"'));
  await sessions.methods.remove({ id: 's1' });
  await vi.waitFor(() => expect(visited()).not.toContain('"s1"'));
});

// The metadata goes to a draft pane that both sessions have. With a shared document, s0 still
// shows what s1 shows, so nothing is lost; the negative lookahead demands that the word "unsaved"
// is absent.
test.each([
  ['what goes unsaved with it', {}, /1 tab has unsaved changes.*2 items in Saved will be lost.*The notes will end\./],
  ['nothing of what another session still shows', { document: 'd' }, /^(?!.*unsaved).*The notes will end\./],
])('who deletes a session is told %s', async (_, metadata, description) => {
  const { saved } = await open(2, ['notes', createPane('draft', { metadata })]);
  // The index serves as the anchor and differs for each entry. One item goes to s0 and two to s1,
  // so "2 items" shows that those of the other session are not counted.
  for (const [anchor, workSessionId] of ['s0', 's1', 's1'].entries()) {
    const place = { source: 'vorn.trial/source', workSessionId, ref: { type: 'chat', id: 'c' }, anchor: `${anchor}` };
    await saved.methods.add({ ...place, title: 'Chat', text: 'Words' });
  }
  await page.getByRole('button', { name: 's1', exact: true }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveAccessibleDescription(description);
});

test('who deletes a session with its worktree reads that it stays when another session has come to work in it', async () => {
  const sessions = { s0: sessionPanes([]), s1: sessionPanes([]) };
  // Opened without the helper, which has no parameter for `restoreCopy`.
  const { view, toasts } = await openSessionWindow({ sessions, hasSidebar: true, restoreCopy: async () => false });
  await render(view);
  await page.getByRole('button', { name: 's1', exact: true }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  // What the main process answers then says nothing of the worktree.
  await page.getByRole('button', { name: 'Delete both' }).click();
  await vi.waitFor(() => expect(toasts).toEqual(['Could not remove worktree: Another session works in it.']));
});

test('in a narrow list the badge of a session takes the place of its time', async () => {
  // Stored before the window opens, so that the list starts with it. "workspace" is not among the
  // extras, which keeps badge and time on one line.
  localStorage.setItem('vorn-ui.session-list-view:v1', '{"show":["updated","pr"]}');
  await open(2);
  // `innerText` leaves out what styles hide, which is the point here; `textContent` would still
  // contain the hidden time.
  const shown = () => Array.from(document.querySelectorAll<HTMLElement>('[data-session-id]'), (row) => row.innerText);
  // The time is taken from the page, as relative text has no fixed value. It is the last line of
  // s1.
  const [time] = shown()[1]!.split('\n').slice(-1);
  expect(shown().map((text) => text.split('\n'))).toEqual([
    ['s0', '#418', time],
    ['s1', time],
  ]);
  // Below the 14rem, or 224 pixels at the usual font size, at which a badge displaces the time. s1
  // has no badge and keeps its time.
  document.querySelector('aside')!.style.width = '208px';
  await vi.waitFor(() =>
    expect(shown().map((text) => text.split('\n'))).toEqual([
      ['s0', '#418'],
      ['s1', time],
    ]),
  );
});

test('the details of a session make way for its menu', async () => {
  await open(2);
  await page.getByRole('button', { name: 's1', exact: true }).hover();
  // The row draws its own age in a plain span, so this role finds the card alone.
  const details = page.getByRole('time');
  await expect.element(details).toBeVisible();
  // Rows that were not reached have no such button, and s1 is the lowest row, so the last one is
  // its own.
  await page.getByRole('button', { name: 'Session actions' }).last().click();
  await expect.element(page.getByRole('menuitem', { name: 'Delete' })).toBeVisible();
  await expect.element(details).not.toBeInTheDocument();
});

test('several sessions are deleted at once, and Escape takes a selection back', async () => {
  const { sessions } = await open(4);
  const row = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}`) });
  // Ctrl selects s0 and makes it the anchor; Shift then takes everything up to s2, which makes
  // three.
  await row('s0').click({ modifiers: ['Control'] });
  await row('s2').click({ modifiers: ['Shift'] });
  await expect.element(page.getByText('3 selected')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('3 selected')).not.toBeInTheDocument();

  await row('s1').click({ modifiers: ['Control'] });
  // Extends the selection from the focused s1 to s2.
  await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}');
  // The right click falls on a selected row, so the menu is that of the selection and not that of
  // s1.
  await row('s1').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Delete 2 sessions…' }).click();
  // Without the ellipsis this is the button of the dialog, no longer the menu entry.
  await page.getByRole('button', { name: 'Delete 2 sessions' }).click();
  await vi.waitFor(() => expect(sessions.getState().workSessions.map(({ id }) => id)).toEqual(['s0', 's3']));
});
