import { editorOf, type ViewRef } from './attachedEditor';
import { anchorOf, caretOf, selectionFrom } from './selections';

/**
 * PageUp and PageDown are the browser's, which knows only the lines that are drawn. The editor hears of the new caret before
 * the text is drawn anew, or it would take it back, and of where a selection began.
 */
export function watchPageKeys(element: HTMLElement, view: ViewRef, signal: AbortSignal): void {
  const state = () => editorOf(view)?.getViewState();
  let finish = () => {};
  const settle = () => {
    finish();
    finish = () => {};
  };
  const begin = ({ key, shiftKey }: KeyboardEvent) => {
    settle();
    const before = state()?.selections?.at(-1);
    if (!before || (key !== 'PageUp' && key !== 'PageDown')) return;
    finish = () => {
      document.dispatchEvent(new Event('selectionchange'));
      const { selections, view: place } = state() ?? {};
      const selected = selections?.at(-1);
      if (!shiftKey || !selected || !place) return;
      editorOf(view)?.setViewState({
        selections: [selectionFrom(anchorOf(before), caretOf(selected))],
        view: { ...place, scrollTop: element.scrollTop },
      });
    };
  };
  element.addEventListener('keydown', begin, { capture: true, signal });
  element.addEventListener('scroll', settle, { signal });
  // At the end of the text nothing scrolls.
  element.addEventListener('keyup', settle, { signal });
}
