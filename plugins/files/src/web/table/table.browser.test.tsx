import '@vorn/ui/styles.css';
import { expect, test } from 'vitest';
import type { DataGrid } from './perspective';
import { showTable } from './tableViewerRuntime';

async function show(text: string) {
  const place = document.createElement('div');
  place.style.cssText = 'position: fixed; inset: 0';
  document.body.append(place);
  const remove = await showTable(place, { kind: 'csv', text, delimiter: ',' }, 'a.csv', false);
  const grid = place.querySelector<DataGrid>('perspective-viewer-datagrid')!.regular_table;
  const shown = () =>
    Array.from(grid.querySelectorAll('tbody tr'), ({ children }) =>
      Array.from(children, (cell) => cell.textContent).join('|'),
    );
  const sortByPrice = () => {
    const header = Array.from(grid.querySelectorAll('thead th')).find((cell) => cell.textContent === 'price')!;
    for (const type of ['mousedown', 'mouseup', 'click']) {
      header.dispatchEvent(new MouseEvent(type, { bubbles: true, composed: true }));
    }
  };
  return { shown, sortByPrice, remove };
}

test('a table shows the characters of its file behind the number of each row, and sorts numbers as numbers', async () => {
  const rows = ['00742|0.00012|12345678901234567|2026-01-02', '9|1.50|2|2025-12-31', '10115|12|3|2026-02-01'];
  const { shown, sortByPrice, remove } = await show(['zip|price|id|day', ...rows].join('\n').replaceAll('|', ','));
  const [first, second, third] = rows.map((row, index) => `${index + 1}|${row}`);
  await expect.poll(shown).toEqual([first, second, third]);
  sortByPrice();
  await expect.poll(shown).toEqual([third, second, first]);
  remove();
});

test('a table whose numbers have a decimal comma is divided by its semicolons', async () => {
  const { shown, sortByPrice, remove } = await show('region;price\nNord;7,5\n"Ost; West";20,11');
  await expect.poll(shown).toEqual(['1|Nord|7,5', '2|Ost; West|20,11']);
  sortByPrice();
  await expect.poll(shown).toEqual(['2|Ost; West|20,11', '1|Nord|7,5']);
  remove();
});
