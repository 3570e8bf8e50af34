import { type RefObject, useEffect } from 'react';
import type { FileDocumentController } from '../document/FileDocumentController';
import { attachedEditor, type ViewRef } from './attachedEditor';
import { nearestPosition, placeBelowText, placeInText } from './clickedPlace';
import { anchorOf, selectionFrom } from './selections';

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

    const selectTo = (pointer: PointerEvent) => {
      const editor = attachedEditor(view);
      const { selections = [], ...scrolled } = editor?.getViewState() ?? {};
      const focus = nearestPosition(element, pointer, controller.getState().draft);
      const selection = selections.at(-1);
      if (!editor || !focus || !selection) return;
      const longer = selectionFrom(anchorOf(selection), focus);
      editor.setViewState({ ...scrolled, selections: [...selections.slice(0, -1), longer] });
    };

    const press = (event: PointerEvent) => {
      // By their numbers the editor selects whole lines. The search has fields of its own.
      const below = placeBelowText(event, controller.getState().draft);
      if (event.button !== 0 || event.altKey || !(below ?? placeInText(event))) return;
      const { clientX, clientY } = event;
      let pointer: PointerEvent | undefined;
      let isBrowserLost = below !== undefined;
      const released = new AbortController();
      const { signal } = released;
      const follow = (event: PointerEvent) => {
        // A hand trembles when it clicks.
        if (!pointer && Math.hypot(event.clientX - clientX, event.clientY - clientY) < 4) return;
        pointer = event;
        isBrowserLost ||= !event.composedPath().includes(element);
        if (isBrowserLost) selectTo(event);
      };
      const onScroll = () => {
        isBrowserLost = true;
        if (pointer) selectTo(pointer);
      };
      const release = () => {
        released.abort();
        // What the browser has selected beside the text would be copied instead.
        if (pointer && isBrowserLost) attachedEditor(view)?.focus({ preventScroll: true });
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
