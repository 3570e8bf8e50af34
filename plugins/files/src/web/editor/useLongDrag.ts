import { type RefObject, useEffect } from 'react';
import type { FileDocumentController } from '../document/FileDocumentController';
import { attachedEditor, type ViewRef } from './attachedEditor';
import { placeInText } from './clickedPlace';
import { linesOf } from './indentNewLine';

/**
 * Selects on while the text moves under the pressed mouse, or the mouse is beside it. The browser knows only the lines that
 * are drawn, and loses the one where the selection began.
 */
export function useLongDrag(
  view: ViewRef,
  scroller: RefObject<HTMLElement | null>,
  controller: FileDocumentController,
): void {
  useEffect(() => {
    const element = scroller.current;
    if (!element) return undefined;

    /** The place in the text that is nearest to the pointer. */
    const pointedPlace = ({ clientX, clientY }: PointerEvent) => {
      const text = element.querySelector('diffs-container');
      const lines = text?.shadowRoot?.querySelector('[data-content]')?.getBoundingClientRect();
      const numbers = text?.shadowRoot?.querySelector('[data-gutter]')?.getBoundingClientRect();
      if (!text || !lines || !numbers) return undefined;
      const { left, top } = element.getBoundingClientRect();
      const x = Math.min(Math.max(clientX, numbers.right + 1), left + element.clientWidth - 1);
      const y = Math.min(Math.max(clientY, top + 1, lines.top + 1), top + element.clientHeight - 1);
      if (y >= lines.bottom) {
        const all = linesOf(controller.getState().draft);
        return { line: all.length - 1, character: all.at(-1)!.length };
      }
      const place = placeInText({ clientX: x, clientY: y, target: text });
      return place && { line: place.lineNumber - 1, character: place.character };
    };

    const selectTo = (pointer: PointerEvent) => {
      const editor = attachedEditor(view);
      const { selections = [], ...scrolled } = editor?.getViewState() ?? {};
      const selection = selections.at(-1);
      const focus = pointedPlace(pointer);
      if (!editor || !selection || !focus) return;
      const anchor = selection.direction === -1 ? selection.end : selection.start;
      const isBefore = focus.line < anchor.line || (focus.line === anchor.line && focus.character < anchor.character);
      const [start, end] = isBefore ? [focus, anchor] : [anchor, focus];
      editor.setViewState({
        ...scrolled,
        selections: [...selections.slice(0, -1), { start, end, direction: isBefore ? -1 : 1 }],
      });
    };

    const press = (event: PointerEvent) => {
      // By their numbers the editor selects whole lines.
      const isGutter = event.composedPath().some((e) => e instanceof Element && e.matches('[data-gutter]'));
      if (event.button !== 0 || event.altKey || isGutter) return;
      let pointer: PointerEvent | undefined;
      let isBrowserLost = false;
      const released = new AbortController();
      const { signal } = released;
      const follow = (event: PointerEvent) => {
        pointer = event;
        isBrowserLost ||= !event.composedPath().includes(element);
        if (isBrowserLost) selectTo(event);
      };
      const onScroll = () => {
        if (!pointer) return;
        isBrowserLost = true;
        selectTo(pointer);
      };
      const release = () => {
        released.abort();
        // What the browser has selected beside the text would be copied instead.
        if (isBrowserLost) attachedEditor(view)?.focus({ preventScroll: true });
      };
      window.addEventListener('pointermove', follow, { signal });
      element.addEventListener('scroll', onScroll, { signal });
      window.addEventListener('pointerup', release, { signal });
      window.addEventListener('pointercancel', () => released.abort(), { signal });
    };
    element.addEventListener('pointerdown', press);
    return () => element.removeEventListener('pointerdown', press);
  }, [view, scroller, controller]);
}
