import { type RefObject, useEffect } from 'react';
import { editorOf, isForText, type ViewRef } from './attachedEditor';
import { placeInText } from './clickedPlace';

const PLACES = ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight', 'Home', 'End', 'PageUp', 'PageDown'];

const selects = ({ key, altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent) =>
  !altKey && (shiftKey ? PLACES.includes(key) : (ctrlKey || metaKey) && key.toLowerCase() === 'a');

/** Leaves the editor of a text that is only read those keys alone that select. All others are the browser's, as in a page. */
export function useReadOnly(view: ViewRef, scroller: RefObject<HTMLElement | null>, editable: boolean): void {
  useEffect(() => {
    const element = scroller.current;
    if (editable || !element) return undefined;
    const stop = new AbortController();
    const { signal } = stop;
    const beforeTheEditor = { capture: true, signal };
    const keep = (event: Event) => isForText(event) && event.stopPropagation();
    element.addEventListener('keydown', (event) => selects(event) || keep(event), beforeTheEditor);
    element.addEventListener('cut', keep, beforeTheEditor);
    element.addEventListener('paste', keep, beforeTheEditor);
    let clicked: ReturnType<typeof placeInText>;
    /** A click into selected words leaves the browser without a place, and the editor keeps what it has when there is none. */
    const unselect = () => {
      if (!clicked || document.getSelection()?.type !== 'None' || !element.contains(document.activeElement)) return;
      editorOf(view)?.focus({ ...clicked, preventScroll: true });
    };
    element.addEventListener('pointerdown', (event) => void (clicked = placeInText(event)), { signal });
    document.addEventListener('selectionchange', unselect, { signal });
    return () => stop.abort();
  }, [view, scroller, editable]);
}
