/*
 * Checks in a real browser what needs rendered elements: the clear dialog's way from a request to
 * an emptied store, and the width measured from columns that are laid out.
 */
import { expect, onTestFinished, test } from 'vitest';
import '@vorn/ui/styles.css';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { column, createTestStore } from '../testing/createTestStore';
import { boardPreferredWidth } from './boardPreferredWidth';
import { createClearBoardDialogs, createClearRequest } from './ClearBoardDialog';

test('a board in a window of its own is cleared once the user has agreed', async () => {
  const store = createTestStore({ columns: [column('a', 'x', 'y'), column('b', 'z')] });
  const request = createClearRequest();
  // Event name and data are pushed as two entries, hence the flat array expected at the end.
  const log: unknown[] = [];
  const { DetachedClearBoardDialog } = createClearBoardDialogs(
    { store, track: (event, data) => void log.push(event, data) },
    request,
  );
  await render(<DetachedClearBoardDialog />);
  const dialog = page.getByRole('alertdialog', { name: 'Clear the board?' });
  await expect.element(dialog).not.toBeInTheDocument();
  // Setting the request opens the dialog. The columns hold x, y and z, so the text counts 2 + 1 =
  // 3 sessions.
  request.set(true);
  await expect
    .element(dialog)
    .toHaveTextContent('This takes all 3 sessions off the board. Your columns and the sessions themselves are kept.');
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(store.snapshot().columns[1]?.sessionIds).toEqual(['z']);

  // Cancelling closed the dialog and kept the cards; a second request is needed for the other
  // answer.
  request.set(true);
  await dialog.getByRole('button', { name: 'Clear board' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // Clearing empties the columns but keeps both of them, in their order.
  expect(store.snapshot()).toEqual({ columns: [column('a'), column('b')] });
  expect(log).toEqual(['board-cleared', { cards: 3 }]);
});

test('a window of its own becomes as wide as all columns, also while they are scrolled', () => {
  // No columns are in the document yet, so there is nothing to measure.
  expect(boardPreferredWidth()).toBeUndefined();
  // The box is 300px wide and its content wider, so it scrolls. The button is positioned
  // absolutely and adds no width.
  const board = document.createElement('div');
  board.innerHTML = `<div data-board-columns style="display: flex; gap: 8px; padding: 0 12.5px; width: 300px; overflow: auto">
    ${'<div data-board-column style="flex: none; width: 200px; height: 10px"></div>'.repeat(3)}
    <button style="position: absolute">Add column</button>
  </div>`;
  document.body.append(board);
  onTestFinished(() => board.remove());
  // 25 of padding, 600 of columns and 16 of gaps make 641.
  const width = Math.ceil(12.5 + 200 * 3 + 8 * 2 + 12.5);
  expect(boardPreferredWidth()).toBe(width);
  // Scrolling shifts the columns 150px to the left, which must not change the result.
  board.firstElementChild?.scrollTo({ left: 150 });
  expect(boardPreferredWidth()).toBe(width);
});
