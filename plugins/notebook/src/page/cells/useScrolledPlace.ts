import { type RefObject, useLayoutEffect, useState } from 'react';
import { useNotebookPage } from '../useNotebookPage';
import { lastPlace, rememberPlace } from './lastPlace';
import { findCell, HANDS_ON } from './useResultInView';

/**
 * Begins where the notebook was scrolled to last, and answers the cell that stands at the top there. The place holds while
 * the cells find their heights, until somebody does something; from then on the new places count.
 */
export function useScrolledPlace(list: RefObject<HTMLElement | null>): string | undefined {
  const { editor } = useNotebookPage();
  const [top] = useState(() => {
    const place = lastPlace().top;
    return editor.indexOf(place?.cellId) < 0 ? undefined : place;
  });
  useLayoutEffect(() => {
    const view = list.current;
    if (!view) return undefined;
    const remember = () => {
      const edge = view.getBoundingClientRect().top;
      const cells = view.querySelectorAll<HTMLElement>('[data-cell]');
      const first = Array.from(cells).find((cell) => cell.getBoundingClientRect().bottom > edge);
      const cellId = first?.dataset.cell;
      // A page that is not shown has no heights.
      if (!cellId || view.clientHeight === 0) return;
      rememberPlace({ top: { cellId, hidden: edge - first.getBoundingClientRect().top } });
    };
    const hold = () => {
      const cell = top && findCell(view, top.cellId);
      if (!cell) return;
      // The height is known once the cell is in view, so some of it has to be.
      const hidden = Math.min(top.hidden, cell.offsetHeight - 1);
      view.scrollBy(0, cell.getBoundingClientRect().top + hidden - view.getBoundingClientRect().top);
    };
    const sizes = new ResizeObserver(hold);
    const uses = new AbortController();
    const letGo = () => {
      if (uses.signal.aborted) return;
      uses.abort();
      sizes.disconnect();
      view.addEventListener('scrollend', remember);
    };
    for (const type of [...HANDS_ON, 'keydown']) {
      addEventListener(type, letGo, { capture: true, passive: true, signal: uses.signal });
    }
    const selection = editor.getSelection();
    const stopListening = editor.subscribe(() => editor.getSelection() !== selection && letGo());
    if (top) for (const cell of view.children) sizes.observe(cell);
    hold();
    return () => {
      uses.abort();
      sizes.disconnect();
      stopListening();
      view.removeEventListener('scrollend', remember);
    };
  }, [list, editor, top]);
  return top?.cellId;
}
