import '@vorn/ui/styles.css';
import { expect, test } from 'vitest';
import type { DataGrid } from './perspective';
import { showTable } from './tableViewerRuntime';

test('a table shows the characters of its file, and sorts numbers as numbers', async () => {
  const place = document.createElement('div');
  place.style.cssText = 'position: fixed; inset: 0';
  document.body.append(place);
  const rows = ['00742,0.00012,12345678901234567,2026-01-02', '9,1.50,2,2025-12-31', '10115,12,3,2026-02-01'];
  const text = ['zip,price,id,day', ...rows].join('\n');
  const remove = await showTable(place, { kind: 'csv', text, delimiter: ',' }, 'a.csv', false);
  const grid = place.querySelector<DataGrid>('perspective-viewer-datagrid')!.regular_table;
  const shown = () =>
    Array.from(grid.querySelectorAll('tbody tr'), ({ children }) =>
      Array.from(children, (cell) => cell.textContent).join(),
    );
  await expect.poll(shown).toEqual(rows);
  const header = Array.from(grid.querySelectorAll('thead th')).find((cell) => cell.textContent === 'price')!;
  for (const type of ['mousedown', 'mouseup', 'click']) {
    header.dispatchEvent(new MouseEvent(type, { bubbles: true, composed: true }));
  }
  await expect.poll(shown).toEqual([rows[2], rows[1], rows[0]]);
  remove();
});
