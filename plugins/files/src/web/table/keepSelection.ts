import type { DataGrid } from './perspective';

const PLACES_IN_ROW = 1_000_000;
/** Where a cell stands in the whole table, counted as one reads. The names of groups have no column. */
export const placeOf = ({ x = -1, y = 0 }): number => y * PLACES_IN_ROW + x + 1;
export const rowOf = (place: number): number => Math.floor(place / PLACES_IN_ROW);

export type Range = [from: number, to: number];

/** An end of the selection. While its own cell is out of view, the browser has it in another one. */
interface End {
  place: number;
  cell?: Element;
}
const UNKNOWN: End = { place: 0 };

/**
 * Rows that come into view are drawn in the cells of others, where the browser's selection would stay. So its ends go with
 * their own rows, and wait at the edge while those are out of view.
 */
export function keepSelection(plugin: DataGrid) {
  const grid = plugin.regular_table;
  const selection = () => (plugin.shadowRoot as unknown as Document).getSelection()!;
  let drawn: Required<End>[] = [];
  let [anchor, focus] = [UNKNOWN, UNKNOWN];

  const follow = (end: End, node: Node | null) => {
    const found = drawn.find(({ cell }) => cell.contains(node));
    return found && found.cell !== end.cell ? found : end;
  };
  const isHere = () => {
    const { anchorNode, focusNode } = selection();
    [anchor, focus] = [follow(anchor, anchorNode), follow(focus, focusNode)];
    return grid.contains(anchorNode);
  };
  const isInView = () =>
    anchor.place === focus.place ||
    [anchor, focus].every((end) => drawn.some(({ cell, place }) => cell === end.cell && place === end.place));
  const range = (): Range => [Math.min(anchor.place, focus.place), Math.max(anchor.place, focus.place)];

  const select = (...ends: [anchor: End, focus: End]) => {
    [anchor, focus] = ends;
    const [from, to] = range();
    const marked = drawn.filter(({ place }) => from <= place && place <= to);
    const edge = drawn[0]?.cell ?? grid.querySelector('tbody')!;
    const [first, last] = [marked[0]?.cell ?? edge, marked.at(-1)?.cell ?? edge];
    const [start, end] = [[first, 0] as const, [last, marked.length && last.childNodes.length] as const];
    const [base, extent] = anchor.place === from ? [start, end] : [end, start];
    selection().setBaseAndExtent(base[0], base[1], extent[0], extent[1]);
    [anchor, focus] = [
      { ...anchor, cell: base[0] },
      { ...focus, cell: extent[0] },
    ];
  };

  let order = '';
  grid.addStyleListener(() => {
    const wasHere = isHere();
    const cells = Array.from(grid.querySelectorAll('tbody :is(td, th):not(.row-number)'));
    drawn = cells.map((cell) => ({ cell, place: placeOf(grid.getMeta(cell) ?? {}) }));
    const lastOrder = order;
    order = JSON.stringify(plugin.model._config);
    // Sorted or filtered, the table has other rows in the same places.
    if (wasHere && order !== lastOrder) selection().removeAllRanges();
    else if (wasHere && !isInView()) select(anchor, focus);
  });

  let mouse: PointerEvent;
  const cellAtMouse = () => {
    const x = Math.max(mouse.clientX, drawn[0]?.cell.getBoundingClientRect().left ?? 0);
    const isBefore = ({ left, top }: DOMRect) => left <= x && top <= mouse.clientY;
    return drawn.findLast(({ cell }) => isBefore(cell.getBoundingClientRect())) ?? drawn[0];
  };
  /** The browser loses the mouse beside the table, and where the table moves below it. */
  const followMouse = () => {
    const end = cellAtMouse();
    if (isHere() && end && !(isInView() && end.cell.contains(selection().focusNode))) select(anchor, end);
    if (grid.matches(':active')) requestAnimationFrame(followMouse);
  };
  window.addEventListener('pointermove', (event) => void (mouse = event));
  grid.addEventListener('pointerdown', (event) => {
    if (event.button !== 0 || !(event.target as Element).closest('tbody')) return;
    mouse = event;
    focus = UNKNOWN;
    if (!event.shiftKey) {
      anchor = UNKNOWN;
      // Otherwise what is drawn of it could be dragged elsewhere.
      selection().removeAllRanges();
    }
    requestAnimationFrame(followMouse);
  });

  return {
    selectAll: () => select({ place: 0 }, { place: Infinity }),
    /** From which place to which all is selected, unless the browser can copy that by itself. */
    range() {
      if (!isHere()) return undefined;
      const hasAllColumns = grid.scrollWidth <= grid.clientWidth || !String(selection()).trim().includes('\n');
      return isInView() && hasAllColumns ? undefined : range();
    },
  };
}
