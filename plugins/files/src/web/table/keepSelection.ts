import type { DataGrid } from './perspective';

const PLACES_IN_ROW = 1_000_000;
/** Where a cell stands in the whole table, counted as one reads. The names of groups have no column. */
export const placeOf = ({ x = -1, y = 0 }): number => y * PLACES_IN_ROW + x + 1;
export const rowOf = (place: number): number => Math.floor(place / PLACES_IN_ROW);

export type Range = [from: number, to: number];

/**
 * Rows that come into view are drawn in the cells of others, where the browser's selection would stay. So what is selected is
 * known by its places in the table, and marked anew each time.
 */
export function keepSelection(plugin: DataGrid) {
  const grid = plugin.regular_table;
  const selection = () => (plugin.shadowRoot as unknown as Document).getSelection()!;
  const isHere = () => grid.contains(selection().anchorNode);
  let view: unknown;
  let drawn: { place: number; cell: Element; text: string }[] = [];
  let start = 0;
  /** The browser may have it in another cell, as it must while its own is out of view. */
  let end: { place: number; cell: Element | undefined } = { place: 0, cell: undefined };

  const focused = () => drawn.find(({ cell }) => cell.contains(selection().focusNode));
  /** From which place to which all is selected, unless it is within one cell. */
  const range = (): Range | undefined => {
    const found = focused();
    // Led on with the keyboard, or begun anew with the right mouse button.
    if (found && found.cell !== end.cell) {
      end = found;
      if (found.cell.contains(selection().anchorNode)) start = found.place;
    }
    if (start === end.place || !isHere()) return undefined;
    return [Math.min(start, end.place), Math.max(start, end.place)];
  };
  const selectTo = (place: number) => {
    const [from, to] = [Math.min(start, place), Math.max(start, place)];
    const cells = drawn.filter((other) => from <= other.place && other.place <= to).map(({ cell }) => cell);
    const [first = drawn[0]?.cell ?? grid.querySelector('tbody')!, last = first] = [cells[0], cells.at(-1)];
    const length = cells.length && last.childNodes.length;
    if (place === to) selection().setBaseAndExtent(first, 0, last, length);
    else selection().setBaseAndExtent(last, length, first, 0);
    end = { place, cell: place === to ? last : first };
  };

  grid.addStyleListener(() => {
    const isSelected = range() !== undefined;
    const before = drawn;
    // Below these rows may stand one from before.
    const rows = `tbody tr:nth-child(-n + ${plugin.model._ids.length})`;
    const cells = Array.from(grid.querySelectorAll(`${rows} > :not(.row-number)`));
    drawn = cells.map((cell) => ({ place: placeOf(grid.getMeta(cell) ?? {}), cell, text: cell.textContent }));
    // Sorted or filtered, the table has other rows in the same places. A file that only grows has not.
    const hasOthers = view !== plugin.model._view && before.some(({ text }, index) => text !== drawn[index]?.text);
    if (isSelected && hasOthers) selection().removeAllRanges();
    else if (isSelected && !grid.matches(':active')) selectTo(end.place);
    view = plugin.model._view;
  });

  /** Also beside the cells, where the browser loses the mouse. */
  const placeAt = ({ clientX, clientY }: PointerEvent) => {
    const x = Math.max(clientX, drawn[0]?.cell.getBoundingClientRect().left ?? 0);
    const isBefore = ({ left, top }: DOMRect) => left <= x && top <= clientY;
    return (drawn.findLast(({ cell }) => isBefore(cell.getBoundingClientRect())) ?? drawn[0])?.place ?? 0;
  };
  const release = (event: PointerEvent) => {
    const place = placeAt(event);
    if (place !== start && isHere()) selectTo(place);
    else end = { place, cell: focused()?.cell };
  };
  grid.addEventListener('pointerdown', (event) => {
    // The scroll bars are the grid's own.
    if (event.button !== 0 || event.composedPath()[0] === grid) return;
    window.addEventListener('pointerup', release, { once: true });
    if (event.shiftKey) return;
    start = placeAt(event);
    // Otherwise what is selected could be dragged elsewhere.
    selection().removeAllRanges();
  });

  return {
    range,
    selectAll() {
      start = 0;
      selectTo(Infinity);
    },
  };
}
