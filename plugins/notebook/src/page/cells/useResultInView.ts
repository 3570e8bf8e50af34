import { type RefObject, useEffect } from 'react';
import { useNotebookPage } from '../useNotebookPage';
import type { NotebookEditor, Selection } from './NotebookEditor';

/** Between what is brought into view and the edge. */
const MARGIN = 24;
/** So much of a cell is enough to see that it is the next one. */
const SHOWN_OF_NEXT = 56;

/** Where somebody takes the page into their own hands. */
export const HANDS_ON = ['wheel', 'touchmove', 'pointerdown'] as const;

/**
 * Keeps the result of a cell that was just run in view while it comes, and below it the place that has the keyboard.
 * Where both don't fit, the result's first lines stay.
 */
export function useResultInView(list: RefObject<HTMLElement | null>, selection: Selection): void {
  const { editor } = useNotebookPage();
  useEffect(() => {
    const { current: view } = list;
    const ran = view && selection.ran && findCell(view, selection.ran);
    if (!view || !ran) return undefined;
    const show = () => {
      const edge = view.getBoundingClientRect();
      const missing = endOfNext(view, editor, selection) + MARGIN - edge.bottom;
      const room = (ran.querySelector('.notebook-results') ?? ran).getBoundingClientRect().top - MARGIN - edge.top;
      // Who writes in a cell further down has left the first lines behind.
      const distance = room < -1 ? missing : Math.min(missing, room);
      if (distance > 0) view.scrollTop += distance;
    };
    const sizes = new ResizeObserver(show);
    // Also the results of cells above: one that they push out of view is not even drawn, so its own size stays.
    for (const cell of view.children) sizes.observe(cell);
    const stop = () => sizes.disconnect();
    for (const type of HANDS_ON) view.addEventListener(type, stop, { passive: true });
    return () => {
      stop();
      for (const type of HANDS_ON) view.removeEventListener(type, stop);
    };
  }, [list, editor, selection]);
}

export const findCell = (list: HTMLElement, cellId: string): HTMLElement | null =>
  list.querySelector<HTMLElement>(`[data-cell="${CSS.escape(cellId)}"]`);

function endOfNext(list: HTMLElement, editor: NotebookEditor, { cellId = '', ran, isEditing }: Selection): number {
  const text = isEditing ? editor.texts.get(cellId) : undefined;
  const caret = text?.coordsAtPos(text.state.selection.main.head);
  if (caret) return caret.bottom;
  const { top, bottom } = (findCell(list, cellId) ?? list).getBoundingClientRect();
  return cellId === ran ? bottom : Math.min(bottom, top + SHOWN_OF_NEXT);
}
