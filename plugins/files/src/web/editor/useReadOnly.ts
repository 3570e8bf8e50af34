import { type RefObject, useEffect } from 'react';

const PLACES = ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight', 'Home', 'End', 'PageUp', 'PageDown'];

const selects = ({ key, altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent) =>
  !altKey && (shiftKey ? PLACES.includes(key) : (ctrlKey || metaKey) && key.toLowerCase() === 'a');

/** Leaves the editor of a text that is only read those keys alone that select. All others are the browser's, as in a page. */
export function useReadOnly(scroller: RefObject<HTMLElement | null>, editable: boolean): void {
  useEffect(() => {
    const element = scroller.current;
    if (editable || !element) return undefined;
    const stop = new AbortController();
    const beforeTheEditor = { capture: true, signal: stop.signal };
    const keep = (event: Event) => event.stopPropagation();
    element.addEventListener('keydown', (event) => selects(event) || keep(event), beforeTheEditor);
    element.addEventListener('cut', keep, beforeTheEditor);
    element.addEventListener('paste', keep, beforeTheEditor);
    return () => stop.abort();
  }, [scroller, editable]);
}
