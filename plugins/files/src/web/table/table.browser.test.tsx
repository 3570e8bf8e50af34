/*
 * Opens CSV texts as tables in a real browser and compares the texts of the cells with those of
 * the file. A helper puts one view into the page and hands back functions that read its rows,
 * click its headings, rearrange it or give it the next state of the file; most tests go through
 * it, and the last one renders the React component instead. Drawing is asynchronous, so what is
 * shown is mostly polled, and a plain `expect` stands where a step must already be complete.
 * Copies are read from a spy in place of the clipboard. Most tests end by closing their view,
 * whose viewer later ones may be given again.
 */
import '@vorn/ui/styles.css';
import { createInMemoryTransport } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createRendererKernel } from '@vorn/kernel/window';
import { PaneMemory } from '@vorn/plugin-work-sessions/contracts';
import { Activity } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { FileViewProps } from '../pane/viewers';
import { mouse } from '../testing/mouse';
import type { DataGrid, ViewerElement } from './perspective';
import { TableFileView } from './TableFileView';
import { type TableOrder, TableView } from './tableViewerRuntime';

/**
 * Opens a table and answers once its first state is shown. `left` is the order that an earlier
 * view left behind, and `onOrder` hears of each order that this one keeps. The order lives in a
 * variable here, so a later `change` recalls what the table was last given to keep.
 */
async function show(text: string, left?: TableOrder, onOrder?: (order: TableOrder) => void) {
  const place = document.createElement('div');
  place.style.cssText = 'position: fixed; inset: 0';
  document.body.append(place);
  const view = TableView.open();
  let order = left;
  const keep = (next: TableOrder) => {
    order = next;
    onOrder?.(next);
  };
  // Shows the next state of the file in the same view. `onTheWay` runs in a timeout that starts
  // when the order is recalled: the view then already holds the old order, and whatever the
  // callback does comes too late for that answer.
  const change = (next: string, onTheWay?: () => void) => {
    const recall = () => {
      setTimeout(() => onTheWay?.());
      return order;
    };
    return view.show(place, { kind: 'csv', text: next, delimiter: ',' }, 'a.csv', false, { recall, keep });
  };
  await change(text);
  // The grid can be looked up without a check because the first state has been awaited. It is
  // looked up once, so `shown` and `headings` rely on the view keeping this element when the file
  // changes.
  const grid = place.querySelector<DataGrid>('perspective-viewer-datagrid')!.regular_table;
  const remove = () => view.close();
  // One text for each row, its cells joined by bars. The zero-width space is taken out, which
  // leaves an empty text for the heading above the row numbers: the headings `id,title` read
  // `|id|title`.
  const rowsOf = (part: string) =>
    Array.from(grid.querySelectorAll(`${part} tr`), ({ children }) =>
      Array.from(children, (cell) => cell.textContent.replaceAll('\u200B', '')).join('|'),
    );
  // The last heading of that text is taken: an empty one is also found above the row numbers,
  // which stand first. A first click sorts downwards, as the tests below expect.
  const sortBy = (heading: string) => {
    const header = Array.from(grid.querySelectorAll('thead th')).findLast(
      (cell) => cell.textContent.replaceAll('\u200B', '') === heading,
    )!;
    // All three events are sent, as a real click would cause them, and they are composed so that
    // listeners outside a shadow root hear them too.
    for (const type of ['mousedown', 'mouseup', 'click']) {
      header.dispatchEvent(new MouseEvent(type, { bubbles: true, composed: true }));
    }
  };
  const arrange = (config: object) => place.querySelector<ViewerElement>('perspective-viewer')!.restore(config);
  return {
    place,
    shown: () => rowsOf('tbody'),
    headings: () => rowsOf('thead'),
    sortBy,
    arrange,
    change,
    remove,
  };
}

test('a table shows the characters of its file behind the number of each row, and sorts numbers as numbers', async () => {
  // Each value would change if it were written back from a number: 00742 would lose its zeros,
  // 1.50 its last one, and 12345678901234567 is beyond what JavaScript holds exactly and would end
  // in 8.
  const rows = ['00742|0.00012|12345678901234567|2026-01-02', '9|1.50|2|2025-12-31', '10115|12|3|2026-02-01'];
  const { shown, sortBy, remove } = await show(['zip|price|id|day', ...rows].join('\n').replaceAll('|', ','));
  // The number belongs to the row of the file and moves with it when sorted, so the third row
  // still begins with 3 once it stands on top.
  const [first, second, third] = rows.map((row, index) => `${index + 1}|${row}`);
  await expect.poll(shown).toEqual([first, second, third]);
  sortBy('price');
  await expect.poll(shown).toEqual([third, second, first]);
  remove();
});

test('what is selected in a table can be copied, without the numbers of its rows', async () => {
  const { place, remove } = await show('fruit,price\napple,1.50\npear,2.25');
  const grid = place.querySelector<DataGrid>('perspective-viewer-datagrid')!.regular_table;
  // The grid draws its rows anew at times.
  const selectAll = () => {
    // This is the browser's own selection, without the grid's copy handler. The pattern below is
    // anchored at both ends, so a row number before `apple` would not match.
    getSelection()?.selectAllChildren(grid.querySelector('tbody')!);
    return String(getSelection()).trim();
  };
  await expect.poll(selectAll).toMatch(/^apple\s1.50\s+pear\s2.25$/);
  remove();
});

test('nothing offers to export other values than the table shows, or to write in it', async () => {
  const { place, shown, remove } = await show('zip\n01067');
  await expect.poll(shown).toEqual(['1|01067']);
  const viewer = place.querySelector<ViewerElement>('perspective-viewer')!;
  await viewer.toggleConfig();
  // An element that is missing gives undefined, which equals neither true nor false. So the ids
  // must exist, and `false` means there but hidden. That `reset` is visible shows that the column
  // with these buttons has opened.
  const isOffered = (id: string) => viewer.shadowRoot!.getElementById(id)?.checkVisibility();
  await expect
    .poll(() => ['reset', 'export', 'copy', 'plugin-settings'].map(isOffered))
    .toEqual([true, false, false, false]);
  await userEvent.click(viewer.shadowRoot!.getElementById('plugin_tabbar_tab')!);
  await expect.poll(() => ['scroll_lock-label', 'edit_mode-label'].map(isOffered)).toEqual([true, false]);
  remove();
});

test('Ctrl+A and Ctrl+C copy all rows and columns as they are sorted, also those out of view', async () => {
  const clipboard = vi.spyOn(navigator.clipboard, 'write').mockResolvedValue();
  const headings = ['2021', 'note', 'note', ...Array.from({ length: 60 }, (_, column) => `column ${column}`)];
  // Cells read as row times 100 plus a number from 10 to 72, after two zeros: row 299 begins with
  // 0029910. As numbers they fall evenly from the last row to the first, while as texts 00910
  // would come before 0029910. The zeros must still be there in the copy.
  const rows = Array.from({ length: 300 }, (_, row) => headings.map((_heading, column) => `00${row}${column + 10}`));
  const text = [headings, ...rows].map((cells) => cells.join(',')).join('\n');
  const { place, shown, sortBy, remove } = await show(text);
  sortBy('2021');
  await expect.poll(() => shown()[0]).toMatch(/^300\|0029910/);
  place.querySelector<DataGrid>('perspective-viewer-datagrid')!.regular_table.focus();
  // The grid needs the focus for this, as it is the one that listens for the keys and for `copy`.
  // Selecting all runs from place 0 to Infinity, and that open end is what puts the headings on
  // top.
  await userEvent.keyboard('{Control>}ac{/Control}');
  const copied = [headings, ...rows.toReversed()].map((cells) => cells.join('\t')).join('\n');
  await expect.poll(() => clipboard.mock.lastCall).toBeDefined();
  const [[item]] = clipboard.mock.lastCall!;
  // The item is written with a promise of its text, before the rows have been fetched. `getType`
  // waits for that promise, so a call of the spy alone does not yet mean that the text is there.
  expect(await (await item!.getType('text/plain')).text()).toBe(copied);
  remove();
});

test('Ctrl+A and Ctrl+C copy all groups of a table, also those out of view', async () => {
  const clipboard = vi.spyOn(navigator.clipboard, 'write').mockResolvedValue();
  // Numbers from 100 to 399 have three digits each, so the order of the groups as texts is also
  // that of the file. Each town has one row, and its sum is the 1.5 of that row.
  const towns = Array.from({ length: 300 }, (_, town) => `town ${town + 100}`);
  const { place, shown, arrange, remove } = await show(
    `town,price\n${towns.map((town) => `"${town}",1.5\n`).join('')}`,
  );
  await arrange({ group_by: ['town'], columns: ['price'] });
  // The row at index 0 is the total, so the first group stands at index 1. Copying before the
  // groups are drawn would still take the rows of the file.
  await expect.poll(() => shown()[1]).toMatch(/town 100/);
  // The spy may still hold calls from earlier tests. Without this the poll below could end at
  // once, with the text of another table.
  clipboard.mockClear();
  place.querySelector<DataGrid>('perspective-viewer-datagrid')!.regular_table.focus();
  await userEvent.keyboard('{Control>}ac{/Control}');
  await expect.poll(() => clipboard.mock.lastCall).toBeDefined();
  const [[item]] = clipboard.mock.lastCall!;
  // The first two lines are the headings as the engine's CSV names them and the total: 300 times
  // 1.5 is 450, behind an empty name.
  const copied = ['town (Group by 1)\tprice', '\t450', ...towns.map((town) => `${town}\t1.5`)];
  expect(await (await item!.getType('text/plain')).text()).toBe(copied.join('\n'));
  remove();
});

test('times of a file hold for no zone: they are grouped, copied and filtered as they stand there', async () => {
  const clipboard = vi.spyOn(navigator.clipboard, 'write').mockResolvedValue();
  // The first time lies before 1970, where the engine's number is negative. 23:30 and the midnight
  // after it would fall on other days if they were moved by the zone of the machine.
  const rows = ['1965-03-01 00:00:00,1', '2026-01-31 23:30:00,2', '2026-02-01 00:00:00,4', '2026-07-01 12:00:00,8'];
  const { place, shown, headings, arrange, remove } = await show(`time,sum\n${rows.join('\n')}`);
  await arrange({ group_by: ['time'], columns: ['sum', 'time'], aggregates: { time: 'max' } });
  // With the time as group and again as its own maximum, `1965-03-01 00:00:00,1` becomes
  // `1965-03-01 00:00:00|1|1965-03-01 00:00:00`. The total has 1 + 2 + 4 + 8 = 15 and the latest
  // of the times.
  const groups = rows.map((row) => row.replace(/(.*),(.*)/, '$1|$2|$1'));
  const grouped = () => shown().map((row) => row.replace(/^\|/, ''));
  await expect.poll(grouped).toEqual(['TOTAL|15|2026-07-01 12:00:00', ...groups]);
  clipboard.mockClear();
  place.querySelector<DataGrid>('perspective-viewer-datagrid')!.regular_table.focus();
  await userEvent.keyboard('{Control>}ac{/Control}');
  await expect.poll(() => clipboard.mock.lastCall).toBeDefined();
  const [[item]] = clipboard.mock.lastCall!;
  const copied = await (await item!.getType('text/plain')).text();
  // The headings and the total are left out here. The rest must read as on the screen, also
  // without the `.000` that `withoutMilliseconds` removes from the engine's times.
  expect(copied.split('\n').slice(2)).toEqual(groups.map((row) => row.replaceAll('|', '\t')));

  // Divided by time, the table has the times in the first line of its headings and `sum` below
  // each.
  await arrange({ group_by: [], split_by: ['time'], columns: ['sum'] });
  await expect.poll(() => headings()[0]).toBe(rows.map((row) => row.split(',')[0]).join('|'));

  // This column is not in the file, so there is no text to take over. `showValues` writes the
  // engine's time with `fullText`, which goes by UTC: 23:30 in the bucket of its hour is 23:00:00,
  // whatever the zone of the browser.
  await arrange({ split_by: [], expressions: { hour: `bucket("time", 'h')` }, columns: ['hour'] });
  await expect.poll(() => shown()[1]).toBe('2026-01-31 23:00:00');

  // Any first value would do: the filter is there so that the viewer offers a field for a time,
  // which is filled in below.
  await arrange({ split_by: [], columns: ['time'], filter: [['time', '>=', 1]] });
  const viewer = place.querySelector<ViewerElement>('perspective-viewer')!;
  await viewer.toggleConfig();
  const field = () =>
    viewer.shadowRoot!.querySelector<HTMLInputElement>('.datetime-filter input, input.datetime-filter')!;
  await expect.poll(field).toBeTruthy();
  // Midnight itself has to stay and 23:30 the evening before has to go. Read as local time one
  // hour east of UTC, the limit would be 23:00 and let that row in; to the west it would shut out
  // midnight.
  await userEvent.fill(field(), '2026-02-01T00:00');
  await expect
    .poll(() => shown().filter((row) => /\d/.test(row)))
    .toEqual(rows.slice(2).map((row) => row.split(',')[0]));
  remove();
});

test('what is selected down past the edge of a table, and on from there with Shift, is copied whole', async () => {
  const clipboard = vi.spyOn(navigator.clipboard, 'write').mockResolvedValue();
  const row = (number: number) => Array.from({ length: 40 }, (_, column) => `r${number}c${column + 10}`);
  // The first of the 301 lines becomes the headings, so r1 to r300 are the rows and the number in
  // a cell is also that of its row.
  const { place, shown, remove } = await show(
    Array.from({ length: 301 }, (_, number) => row(number).join(',')).join('\n'),
  );
  // The grid now ends 100 pixels above the edge of the window, so a mouse 50 pixels above that
  // edge is below the table, where no cell receives its events.
  place.style.bottom = '100px';
  const grid = place.querySelector<DataGrid>('perspective-viewer-datagrid')!.regular_table;
  const cellOf = (text: string) =>
    Array.from(grid.querySelectorAll('td')).find(({ textContent }) => textContent === text)!;
  const copied = async () => {
    clipboard.mockClear();
    await userEvent.keyboard('{Control>}c{/Control}');
    await expect.poll(() => clipboard.mock.lastCall).toBeDefined();
    const [[item]] = clipboard.mock.lastCall!;
    return (await (await item!.getType('text/plain')).text()).split('\n');
  };
  await expect.poll(() => cellOf('r2c11')).toBeDefined();
  const { left, top } = cellOf('r2c11').getBoundingClientRect();
  await mouse('mousePressed', left + 20, top + 10);
  // The button stays down while the table scrolls by 60 rows of 28 pixels. The cell in which the
  // selection began then shows another row, so the start must be known by its place.
  await mouse('mouseMoved', left + 20, innerHeight - 50);
  grid.scrollTop = 28 * 60;
  await expect.poll(() => shown()[0]).toMatch(/^6\d/);
  await mouse('mouseReleased', left + 20, innerHeight - 50);
  const lines = await copied();
  // Whole rows from r2 to r205, for both halves of the test. The first and last lines of a copy
  // may be cut off within the row, so they are left out of the first comparison.
  const rows = Array.from({ length: 204 }, (_, index) => row(index + 2).join('\t'));
  expect(lines.length).toBeGreaterThan(50);
  expect(lines.slice(1, -1)).toEqual(rows.slice(1, lines.length - 1));

  grid.scrollTop = 28 * 200;
  await expect.poll(() => cellOf('r205c12')).toBeDefined();
  // Shift keeps the start at r2c11, which has long been out of view, and moves the end alone.
  await userEvent.click(cellOf('r205c12'), { modifiers: ['Shift'] });
  grid.scrollTop = 28 * 195;
  await expect.poll(() => shown()[0]).toMatch(/^19[56]/);
  // After scrolling, r205 is drawn in other cells than those clicked. The browser's selection must
  // have been set anew to end there.
  await expect.poll(() => String(getSelection()).trim()).toMatch(/r205c10\s+r205c11\s+r205c12$/);
  // The first line lacks one cell, as it starts at c11, and the last has the three from c10 to
  // c12. Between them r3 to r204 come whole, though most were not drawn when copied.
  expect(await copied()).toEqual([row(2).slice(1).join('\t'), ...rows.slice(1, -1), row(205).slice(0, 3).join('\t')]);
  remove();
});

test.each([
  ['is sorted', undefined],
  ['gets a row above them in its file', 'size,town\n4,York\n1,Bath\n3,Ely\n2,Ayr'],
])('no other rows than were selected are copied once the table %s', async (_how, next) => {
  const { place, shown, sortBy, change, remove } = await show('size,town\n1,Bath\n3,Ely\n2,Ayr');
  await expect.poll(shown).toEqual(['1|1|Bath', '2|3|Ely', '3|2|Ayr']);
  const cells = place.querySelector<DataGrid>('perspective-viewer-datagrid')!.regular_table.querySelectorAll('td');
  const cellOf = (text: string) => Array.from(cells).find(({ textContent }) => textContent === text)!;
  await userEvent.click(cellOf('Bath'));
  await userEvent.click(cellOf('Ely'), { modifiers: ['Shift'] });
  await expect.poll(() => String(getSelection())).toContain('Ely');
  // Both ways the view is another and its first cell no longer says 1: sorted it says 3, with York
  // above it 4. That tells the style listener that the same places now hold other rows, and it
  // drops the selection.
  if (next) await change(next);
  else sortBy('size');
  await expect.poll(() => String(getSelection())).toBe('');
  remove();
});

test('rows stay selected while their file grows', async () => {
  const { place, shown, change, remove } = await show('town\nBath\nEly\nAyr');
  await expect.poll(shown).toEqual(['1|Bath', '2|Ely', '3|Ayr']);
  const cells = place.querySelector<DataGrid>('perspective-viewer-datagrid')!.regular_table.querySelectorAll('td');
  const cellOf = (text: string) => Array.from(cells).find(({ textContent }) => textContent === text)!;
  await userEvent.click(cellOf('Bath'));
  await userEvent.click(cellOf('Ely'), { modifiers: ['Shift'] });
  // The view is a new one here too, but every cell drawn before has the same text in the same
  // place. York only adds to them, so the selection is kept.
  await change('town\nBath\nEly\nAyr\nYork');
  await expect.poll(shown).toContain('4|York');
  expect(String(getSelection())).toMatch(/^Bath\s+Ely$/);
  remove();
});

test('who has clicked elsewhere in the table with the right button copies no rows that are no longer marked', async () => {
  const clipboard = vi.spyOn(navigator.clipboard, 'write').mockResolvedValue();
  // The last line expects no call at all, so calls left from earlier tests must go first.
  clipboard.mockClear();
  const { place, shown, remove } = await show('town\nBath\nEly\nAyr');
  await expect.poll(shown).toEqual(['1|Bath', '2|Ely', '3|Ayr']);
  const cells = place.querySelector<DataGrid>('perspective-viewer-datagrid')!.regular_table.querySelectorAll('td');
  const cellOf = (text: string) => Array.from(cells).find(({ textContent }) => textContent === text)!;
  await userEvent.click(cellOf('Bath'));
  await userEvent.click(cellOf('Ely'), { modifiers: ['Shift'] });
  // The grid's own `pointerdown` leaves other buttons alone, so its start and end still name Bath
  // and Ely. It is `range` that finds the browser's selection in another cell, takes Ayr as both
  // ends and so answers that nothing is selected.
  await userEvent.click(cellOf('Ayr'), { button: 'right' });
  await userEvent.keyboard('{Control>}c{/Control}');
  // No poll is needed: the copy handler calls `write` before it returns, so a call would already
  // be there.
  expect(clipboard).not.toHaveBeenCalled();
  remove();
});

test('a cell that says NULL among numbers shows just that', async () => {
  const { place, remove } = await show('price\n1\nNULL\n2');
  const grid = place.querySelector<DataGrid>('perspective-viewer-datagrid')!.regular_table;
  const cell = () => Array.from(grid.querySelectorAll('td')).find(({ textContent }) => textContent === 'NULL');
  // The engine has no value for this cell, while its text comes from the file. The pseudo-element
  // is looked at because what a style adds there does not appear in `textContent`.
  await expect.poll(() => cell() && getComputedStyle(cell()!, '::after').content).toBe('none');
  remove();
});

test('a table whose numbers have a decimal comma is divided by its semicolons', async () => {
  // The headings and the first line have one semicolon each, so that divides them. The commas then
  // count as decimal points: 1e+05 is 100000, before 20.11 and 7.5, whereas as texts 7,5 would
  // come first. The quoted semicolon stays in its cell.
  const { shown, sortBy, remove } = await show('region;price\nNord;7,5\n"Ost; West";20,11\nSee;1e+05');
  await expect.poll(shown).toEqual(['1|Nord|7,5', '2|Ost; West|20,11', '3|See|1e+05']);
  sortBy('price');
  await expect.poll(shown).toEqual(['3|See|1e+05', '2|Ost; West|20,11', '1|Nord|7,5']);
  remove();
});

test.each([
  ['amounts with a decimal comma', ['-1.234,50', '7,00', '99,50', '1.000,00']],
  ['amounts with commas between the thousands', ['0.125', '980', '1,234.50', '12,000.00']],
  ['amounts with commas between hundreds of thousands', ['500.00', '20,000.00', '1,00,000.00']],
  ['days', ['31.12.2025', '1.2.2026', '15.2.2026 09:30', '03.03.2026']],
  ['days whose order one of them tells', ['31/12/2025', '01/02/2026']],
  ['numbers that may have a decimal point or a thousand', ['1.234', '5.5', '12.125']],
  ['versions', ['1.10.0', '1.2.0']],
  ['versions that look like days', ['4.7.3056', '4.8.2053']],
  ['addresses', ['192.168.100.200', '20.150.100.100']],
  ['pairs', ['1,10', '1,5', '1,50']],
])('%s are sorted as such, and named so in groups', async (_what, column) => {
  // The quotation marks keep a comma within the value from dividing it. The last line has no value
  // at all, which must not stop the others from being read as amounts or days.
  const lines = column.map((cell) => `"${cell}",x`);
  const { shown, sortBy, arrange, remove } = await show(['value,note', ...lines, ',x'].join('\n'));
  // The value is the last cell but one, both in rows and in groups, where the note is summed up
  // behind it. An empty one becomes an empty list, which `flatMap` drops.
  const values = () => shown().flatMap((row) => row.split('|').at(-2) || []);
  await expect.poll(values).toEqual(column);
  sortBy('value');
  await expect.poll(values).toEqual(column.toReversed());
  await arrange({ sort: [], group_by: ['value'], columns: ['note'] });
  // The engine may hold 1234.50 or a date, but the groups must be called as the file writes them.
  await expect.poll(values).toEqual(['TOTAL', ...column]);
  remove();
});

// Read in the usual way, a quotation mark at the start of a cell would swallow what follows.
// `cellsAsTheyAre` then reads the text without regard to them, if that gives even rows and more
// cells. Where all headings are quoted, one mark is taken off each end: `"the film "Up""` becomes
// `the film "Up"`.
test.each([
  [
    'quotes none',
    'id;title\n01;"Linné" and his pupils\n02;Mosses\n03;"Weeds"\n04;"Tr',
    '"Linné" and his pupils|Mosses|"Weeds"|"Tr',
  ],
  ['quotes none, with commas', 'id,title\n01,"Linné" and his pupils\n02,Mosses', '"Linné" and his pupils|Mosses'],
  ['quotes all', '"id","title"\n"01","the "best" moss"\n"02","Weeds"', 'the "best" moss|Weeds'],
  ['quotes all, also at an end', '"id","title"\n"01","the film "Up""\n"02","Weeds"', 'the film "Up"|Weeds'],
])('a table that %s has all its rows, also where a text has quotation marks of its own', async (_how, text, titles) => {
  const { shown, remove } = await show(text);
  // The ids keep their zeros, and a row swallowed by the one before it would be missing from the
  // list.
  await expect.poll(shown).toEqual(titles.split('|').map((title, row) => `${row + 1}|0${row + 1}|${title}`));
  remove();
});

// The sign that divides is the first candidate that splits the headings and the first line into
// equally many cells. In `names (a;b),year` both signs give two, and the comma sorts first. In
// `0,5 l;1,0 l` commas between digits wait behind the semicolon. `sum` has neither sign, so the
// `2,5` below it decides for semicolons and stays one cell. The short last line is filled up with
// empty cells.
test.each([
  ['has commas in its headings', 'day;sum, net, EUR;text\n1;2,5;a', ['|day|sum, net, EUR|text', '1|1|2,5|a']],
  [
    'has decimal commas in its headings',
    'drink;0,5 l;1,0 l\nCola;1,20;2,10',
    ['|drink|0,5 l|1,0 l', '1|Cola|1,20|2,10'],
  ],
  ['has a semicolon in a heading', 'id,tags (three; at most)\n1,a;b', ['|id|tags (three; at most)', '1|1|a;b']],
  ['has as many semicolons there as commas', 'id,R&amp;D\n1,2', ['|id|R&amp;D', '1|1|2']],
  ['begins with a list in each line', 'names (a;b),year\nLee;Fox,2020', ['|names (a;b)|year', '1|Lee;Fox|2020']],
  ['has inches in a heading', 'size 5";price\n1;2', ['|size 5"|price', '1|1|2']],
  ['has semicolons in its texts', 'id,"Which; all"\n1,"a;b"', ['|id|Which; all', '1|1|a;b']],
  ['has one column of numbers with a decimal comma', 'sum\n2,5', ['|sum', '1|2,5']],
  [
    'ends with a line of fewer cells',
    'town,sum,note\nBath,3,x\nTotal,3',
    ['|town|sum|note', '1|Bath|3|x', '2|Total|3|'],
  ],
])('a table that %s shows whole', async (_what, text, rows) => {
  const { shown, headings, remove } = await show(text);
  await expect.poll(() => [...headings(), ...shown()]).toEqual(rows);
  remove();
});

// Such headings would go wrong as keys of a plain object: whole numbers move to the front,
// `__proto__` is no ordinary key, and equal names overwrite each other. `__ID__` is also the key
// under which the engine answers with the row ids, and the bar divides the parts of its column
// paths.
test.each([
  ['are whole numbers', 'country,2021,2022,note', '2022'],
  ['are names of its own', 'constructor,toString,__proto__,__ID__', 'toString'],
  ['are alike or empty', 'a,a,,', ''],
  ['hold the sign that divides groups', 'a|b,c,d|e,f', 'a|b'],
])('a table whose headings %s shows them in their order, and sorts by them', async (_what, line, sorted) => {
  const { shown, headings, sortBy, remove } = await show(`${line}\n1,2,3,4\n5,6,7,8`);
  await expect.poll(headings).toEqual([`|${line.replaceAll(',', '|')}`]);
  await expect.poll(shown).toEqual(['1|1|2|3|4', '2|5|6|7|8']);
  // Every value in the second row is greater than the one above it, so sorting downwards by any of
  // the columns puts it first.
  sortBy(sorted);
  await expect.poll(shown).toEqual(['2|5|6|7|8', '1|1|2|3|4']);
  remove();
});

// With or without a line break at the end, and with two headings alike. The names are written with
// `%j` so that the line break is visible in the title.
test.each(['name,2021,town\n', 'name,2021,town', 'name,2021,name'])(
  '%j, without rows, shows its headings',
  async (text) => {
    const { headings, remove } = await show(text);
    await expect.poll(headings).toEqual([`|${text.trim().replaceAll(',', '|')}`]);
    remove();
  },
);

test('a table is sorted as its last view was, unless the file has lost that column', async () => {
  let order: TableOrder | undefined;
  const before = await show('2021,town\n1,Bath\n2,Ayr', undefined, (next) => (order = next));
  await expect.poll(before.shown).toEqual(['1|1|Bath', '2|2|Ayr']);
  before.sortBy('2021');
  await expect.poll(before.shown).toEqual(['2|2|Ayr', '1|1|Bath']);
  before.remove();
  // A new view gets the order of the closed one. The file has gained Ely, which takes its place by
  // size instead of being added at the end.
  const after = await show('2021,town\n1,Bath\n3,Ely\n2,Ayr', order);
  await expect.poll(after.shown).toEqual(['2|3|Ely', '3|2|Ayr', '1|1|Bath']);
  after.remove();
  // The order still names 2021, which this file lacks. The rows then come as in the file, and the
  // table must not fail to load.
  const without = await show('town\nBath\nAyr', order);
  await expect.poll(without.shown).toEqual(['1|Bath', '2|Ayr']);
  without.remove();
});

test('a table stays sorted by a column that the person has made, for as long as that can be worked out', async () => {
  let order: TableOrder | undefined;
  const before = await show('2021,town\n1,Bath\n3,Ely\n2,Ayr', undefined, (next) => (order = next));
  // The zero-width space is the name of the column with the row numbers. The other one counts down
  // from 10, so sorted upwards Ely with 3 has 7 and comes first.
  const expressions = { '\u200B': 'integer(index() + 1)', 'New Column 1': 'integer(10 - "2021")' };
  await before.arrange({ expressions, columns: ['town', 'New Column 1'], sort: [['New Column 1', 'asc']] });
  await expect.poll(before.shown).toEqual(['Ely|7', 'Ayr|8', 'Bath|9']);
  // The order is reported some time after the rows are drawn. Closing the view before that would
  // leave nothing to hand to the next one.
  await expect.poll(() => order).toBeDefined();
  before.remove();
  const after = await show('2021,town\n1,Bath\n4,Ely', order);
  // The earlier view showed two columns, but the next has all those of the file again, with the
  // made one behind them.
  await expect.poll(after.headings).toEqual(['|2021|town|New Column 1']);
  await expect.poll(after.shown).toEqual(['2|4|Ely|6', '1|1|Bath|9']);
  // Without 2021 the expression cannot be worked out, so both the column and the sorting by it
  // have to go.
  await after.change('town\nBath\nAyr');
  await expect.poll(after.shown).toEqual(['1|Bath', '2|Ayr']);
  after.remove();
});

test('a click on a heading holds, also while the next state of the file is on its way', async () => {
  const text = 'size,town\n1,Bath\n3,Ely\n2,Ayr';
  const { shown, sortBy, change, remove } = await show(text);
  await expect.poll(shown).toEqual(['1|1|Bath', '2|3|Ely', '3|2|Ayr']);
  sortBy('size');
  // Nothing is awaited between the click and the next state, so the order must already count when
  // the file is shown again.
  await change(text);
  expect(shown()).toEqual(['2|3|Ely', '3|2|Ayr', '1|1|Bath']);
  // This click comes after the order has been recalled for the state being loaded. The change
  // after it must find the sorting by town: Ely, Bath, Ayr.
  await change(text, () => sortBy('town'));
  await change(text);
  expect(shown()).toEqual(['2|3|Ely', '1|1|Bath', '3|2|Ayr']);
  remove();
});

test('what else the person has opened of a table neither holds back its next state nor comes with the next table', async () => {
  // Several rounds, because what one table leaves behind could appear in the next, which may be
  // shown in the same viewer.
  for (const town of ['Bath', 'Ely', 'Ayr', 'Wells']) {
    const { place, shown, change, remove } = await show(`town\n${town}`);
    await expect.poll(shown).toEqual([`1|${town}`]);
    const viewer = place.querySelector<ViewerElement>('perspective-viewer')!;
    // A second panel with the same settings, and a view of the table that nothing here deletes.
    // Both still refer to the table when its next state arrives.
    const openMore = async () => {
      await viewer.addPanel(await viewer.save());
      await (await viewer.getTable()).view();
    };
    await openMore();
    await change('town\nYork');
    await change('town\nHull');
    await expect.poll(shown).toEqual(['1|Hull']);
    expect(place.querySelectorAll('perspective-viewer-datagrid')).toHaveLength(1);
    // Opened once more just before closing, so that the next round starts after a viewer that was
    // left with two panels.
    await openMore();
    remove();
  }
});

test('a file that changes stays as it was arranged, in its viewer, and those of closed tables are used again: none is ever let go of', async () => {
  const rows = (first: number) => Array.from({ length: 200 }, (_, row) => `${first + row},town ${row}`).join('\n');
  let order: TableOrder | undefined;
  const { shown, sortBy, change, remove, place } = await show(
    `size,town\n${rows(0)}`,
    undefined,
    (next) => (order = next),
  );
  const viewer = place.querySelector('perspective-viewer')!;
  const grid = place.querySelector<DataGrid>('perspective-viewer-datagrid')!.regular_table;
  await expect.poll(() => shown()[0]).toBe('1|0|town 0');
  sortBy('size');
  await expect.poll(() => shown()[0]).toBe('200|199|town 199');
  // A hundred rows down in falling order is the row numbered 100, whose size is 99.
  grid.scrollTop = 28 * 100;
  await expect.poll(() => shown()[0]).toBe('100|99|town 99');
  const left = order;

  await change(`size,town\n${rows(1000)}`);
  // Read at once, without a poll: when the change has settled, both the sorting and the scrolled
  // position must be back. The new sizes start at 1000, so the same row now has 1099.
  expect(shown()[0]).toBe('100|1099|town 99');
  await change(`town\nBath\nAyr`);
  expect(shown()).toEqual(['1|Bath', '2|Ayr']);
  // Half a file is no wish of the person.
  expect(order).toBe(left);
  expect(place.querySelector('perspective-viewer')).toBe(viewer);
  remove();
  await expect.poll(() => place.childElementCount).toBe(0);

  const viewers = new Set();
  for (let time = 0; time < 5; time++) {
    const next = await show('size,town\n2,Ely\n1,Ayr');
    await expect.poll(next.shown).toEqual(['1|2|Ely', '2|1|Ayr']);
    viewers.add(next.place.firstChild);
    next.remove();
  }
  // A set counts each element once, so fewer than five means that at least one viewer served two
  // tables.
  expect(viewers.size).toBeLessThan(5);
});

test('a table takes the keyboard, and one that is covered while it loads is still known by where it was scrolled to', async () => {
  const kernel = createRendererKernel({
    windowId: 'w',
    platform: 'linux',
    transport: createInMemoryTransport().connectRenderer('w'),
    registrations: [],
  });
  // This hides the global `document` within the test, so elements are looked up through
  // `container`.
  const document = { draft: `town\n${Array.from({ length: 500 }, (_, row) => `town ${row}`).join('\n')}` };
  const keyboardRef = vi.fn();
  const pane = (mode: 'visible' | 'hidden') => (
    <KernelProvider kernel={kernel}>
      <Activity mode={mode}>
        <div style={{ position: 'fixed', inset: 0, display: 'flex' }}>
          <TableFileView
            {...({
              paneId: 'p',
              relativePath: 'a.csv',
              document,
              keyboardRef: keyboardRef as unknown,
            } as FileViewProps)}
          />
        </div>
      </Activity>
    </KernelProvider>
  );
  const { container, rerender } = await render(pane('visible'));
  // Not busy means loaded. The section can be replaced by another, as below for a table that is
  // still on its way.
  const grid = (section = '[aria-busy=false]') =>
    container.querySelector<DataGrid>(`${section} perspective-viewer-datagrid`)?.regular_table;
  await expect.poll(() => grid()?.scrollHeight).toBeGreaterThan(5000);
  expect(keyboardRef).toHaveBeenLastCalledWith(grid());
  // Rows are 28 pixels high, so 2800 brings `town 100` to the top.
  grid()!.scrollTop = 2800;
  await expect.poll(() => grid()?.textContent).toContain('town 100');
  await rerender(pane('hidden'));
  await rerender(pane('visible'));
  // Shown again, the table loads anew and is invisible for a short while. The poll runs every
  // millisecond so as not to miss that state.
  await expect.poll(() => grid('.invisible')?.isConnected, { interval: 1 }).toBe(true);
  await rerender(pane('hidden'));
  // While it loaded, the new grid had not yet been scrolled. Covered in that moment, it must not
  // overwrite the place remembered before. The key is the pane's id and the path, and another
  // instance with the same name can recall it.
  expect(new PaneMemory(100, 'tables').recall('p a.csv')).toEqual({ top: 2800, left: 0 });
});
