/*
 * Opens panes in a session window through the controls a person has for it, and checks where they
 * land and what is said when that fails. Each test opens a fresh window with one session, then
 * works through commands, the picker, the header's menus or the carousel button. Results are read
 * from the document, mostly as a list of columns, and polled, because a pane appears some time
 * after it was asked for.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openSessionWindow } from '../../testing/openSessionWindow';
import { sessionPanes } from '../../testing/sessionPanes';

async function open(panes: string[] = ['a', 'b']) {
  await page.viewport(1224, 760);
  const opened = await openSessionWindow({ sessions: { s: sessionPanes(panes) } });
  await render(opened.view);
  await opened.show('s');
  return opened;
}

/**
 * One string per column, in document order, with the texts of its tabs joined by a plus. A tab
 * added to the first group gives 'a+Agent', while a group of its own gives a separate entry.
 */
const columns = () =>
  Array.from(document.querySelectorAll('[data-column-id]'), (column) =>
    Array.from(column.querySelectorAll('[data-pane-tab]'), (tab) => tab.textContent).join('+'),
  );

test('a new group to the right stands beside the active one', async () => {
  const { run } = await open();
  await run('new-group-right');
  const picker = page.getByRole('dialog', { name: 'New group' });
  await expect.element(picker).toHaveAccessibleDescription('Choose what to open in the new group');
  const options = Array.from(picker.element().querySelectorAll('[role="option"]'), (option) => option.textContent);
  // The text content of an option runs its nested texts together without a space, hence the last
  // entry.
  expect(options).toEqual(['Notes', 'Agent', 'Player', 'LaterWait for it.']);
  // Enter on this kind opens nothing, so the picker has to stay for another choice.
  await userEvent.keyboard('later{Enter}');
  await expect.element(picker).toBeVisible();
  await userEvent.clear(page.getByPlaceholder('Open a new tab…'));
  await userEvent.keyboard('nothing of the kind');
  await expect.element(page.getByText('No matching tab type.')).toBeVisible();
  await userEvent.clear(page.getByPlaceholder('Open a new tab…'));
  await userEvent.keyboard('agent{Enter}');
  await vi.waitFor(() => expect(columns()).toEqual(['a', 'Agent', 'b']));
  await expect.element(picker).not.toBeInTheDocument();
  // What is typed next goes into the new pane.
  await expect.element(page.getByLabelText('Text of Agent')).toHaveFocus();
});

test('a kind that is no tab of a group is offered in the header only', async () => {
  await open();
  await page.getByRole('button', { name: 'Add tab', exact: true }).first().click();
  await expect.element(page.getByRole('menuitem', { name: 'Agent' })).toBeVisible();
  // Asked without waiting, which is sound only because the menu already shows its Agent item.
  expect(page.getByRole('menuitem', { name: 'Player' }).elements()).toEqual([]);
  await page.getByRole('menuitem', { name: 'Agent' }).click();
  await vi.waitFor(() => expect(columns()).toEqual(['a+Agent', 'b']));
  await page.getByRole('button', { name: 'Add tab group' }).click();
  await page.getByRole('menuitem', { name: 'Player' }).click();
  await vi.waitFor(() => expect(columns()).toEqual(['a+Agent', 'Player', 'b']));
});

test('the carousel keeps columns at their own width, and is there only with panes', async () => {
  const { stored, run } = await open(['a']);
  await page.getByRole('button', { name: 'Carousel' }).click();
  // The window is 1224 pixels wide and holds this one column, so 360 shows that it is not
  // stretched to fill it.
  await vi.waitFor(() => expect(document.querySelector('[data-column-id]')?.clientWidth).toBe(360));
  expect(stored('s').arrangement).toBe('carousel');
  await run('close-pane');
  await expect.element(page.getByText('Nothing open in this session')).toBeVisible();
  expect(page.getByRole('button', { name: 'Carousel' }).elements()).toEqual([]);
});

test('a pane that cannot be opened is named', async () => {
  const { traffic, toasts } = await open();
  // Set only once the window stands with its panes, so the refusal meets the click below.
  traffic.refuse = 'open';
  await page.getByRole('button', { name: 'Agent' }).click();
  await vi.waitFor(() => expect(toasts).toEqual([expect.stringMatching(/^Could not open Agent: /)]));
});
