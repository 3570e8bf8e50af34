/*
 * Checks in a real browser that typing, clicking and deleting in the cell list reach the shared
 * notebook as meant. Each test builds its own notebook, waits for the text editors to appear, acts
 * through real pointer and key events, and then compares the cells' sources.
 */
import { YNotebook } from '@jupyter/ydoc';
import { TooltipProvider } from '@vorn/ui';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../page.css';
import { type NotebookPageParts, NotebookPageProvider } from '../useNotebookPage';
import { CellList } from './CellList';
import { NotebookEditor } from './NotebookEditor';

async function showCells(...sources: string[]) {
  const notebook = new YNotebook();
  for (const source of sources) notebook.addCell({ cell_type: 'code', source });
  // Running does nothing here and no cell counts as running.
  const editor = new NotebookEditor(
    notebook,
    () => {},
    () => false,
  );
  // Just enough of a client for the list: no runs, and a subscription that never fires but still
  // returns its unsubscribe function. The provider gets only this and the editor.
  const client = { state: { runs: {} }, onStateChange: () => () => {} };
  const { container } = await render(
    <NotebookPageProvider value={{ client, editor } as unknown as NotebookPageParts}>
      <TooltipProvider>
        <div style={{ display: 'flex', height: 400 }}>
          <CellList />
        </div>
      </TooltipProvider>
    </NotebookPageProvider>,
  );
  const texts = () => notebook.cells.map((cell) => cell.getSource());
  return {
    texts,
    list: container.querySelector('.notebook-cells')!,
    // A function, since editors redraw their lines and an earlier result would go stale.
    lines: () => container.querySelectorAll('.cm-line'),
  };
}

test('words land where they are written, also in a text that still has the line ends of Windows', async () => {
  const { texts, lines } = await showCells('one\r\ntwo\r\nthree');
  await expect.poll(() => lines().length).toBe(3);
  await userEvent.click(lines()[1]!);
  await userEvent.keyboard('{End}!');
  // The `\r` stays in the line as a character of its own, which `\s` matches, and the mark lands
  // behind it.
  expect(lines()[1]!.textContent).toMatch(/^two\s!$/);
  expect(texts()).toEqual([Array.from(lines(), (line) => line.textContent).join('\n')]);
});

test('a click below the cells leaves the keys with the text or the cell that had them', async () => {
  // The list is 400 pixels high, so 380 lies below these short cells.
  const { texts, list, lines } = await showCells('one', 'two');
  await expect.poll(() => lines().length).toBe(2);
  const clickBelow = () => userEvent.click(list, { position: { x: 100, y: 380 } });
  await userEvent.click(lines()[0]!);
  await userEvent.keyboard('{End}');
  await clickBelow();
  await userEvent.keyboard(' middle');
  await userEvent.dblClick(list, { position: { x: 100, y: 380 } });
  await userEvent.keyboard(' odd{Escape}');
  await clickBelow();
  // Escape has left the first text, so the arrow chooses the second cell and Enter puts the cursor
  // at the start of "two"; hence "2two".
  await userEvent.keyboard('{ArrowDown}{Enter}2');
  expect(texts()).toEqual(['one middle odd', '2two']);
});

test('a double click on the bin of a cell leaves the next one, which comes to its place', async () => {
  const { texts, lines } = await showCells('one', 'two', 'three');
  await expect.poll(() => lines().length).toBe(3);
  await userEvent.click(lines()[0]!);
  // The second click falls on the bin of "two", which has moved up, and must not count.
  await userEvent.dblClick(page.getByRole('button', { name: 'Delete cell' }));
  expect(texts()).toEqual(['two', 'three']);
});

test('a text between three quotation marks stays as it is typed, with others in it', async () => {
  const { texts, lines } = await showCells('');
  await expect.poll(() => lines().length).toBe(1);
  await userEvent.click(lines()[0]!);
  // Brackets and single quotation marks close by themselves, so typing the closing one must not
  // double it.
  await userEvent.keyboard(`a = """{Enter}select "id" where b = 'c'{Enter}""" + f'''d''' + "e"`);
  expect(texts()).toEqual([`a = """\nselect "id" where b = 'c'\n""" + f'''d''' + "e"`]);
});
