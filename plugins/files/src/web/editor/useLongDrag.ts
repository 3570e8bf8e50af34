import type { Position } from '@pierre/diffs/edit';
import { type RefObject, useEffect } from 'react';
import type { FileDocumentController } from '../document/FileDocumentController';
import { attachedEditor, type ViewRef } from './attachedEditor';
import { placeBelowText, placeInText } from './clickedPlace';
import { linesOf } from './indentNewLine';
import { anchorOf, isBefore, selectionFrom } from './selections';

const toPlace = (place: ReturnType<typeof placeInText>): Position | undefined =>
  place && { line: place.lineNumber - 1, character: place.character };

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
      return toPlace(placeInText({ clientX: x, clientY: y, target: text }));
    };

    const selectTo = (pointer: PointerEvent, pressed: Position) => {
      const editor = attachedEditor(view);
      const { selections = [], ...scrolled } = editor?.getViewState() ?? {};
      const focus = pointedPlace(pointer);
      if (!editor || !focus) return;
      // With two or three clicks it began with a whole word or line. In a text that was still moving the editor may not have
      // heard of the press, and has a place from before.
      const known = selections.at(-1);
      const isHeard = known && !isBefore(pressed, known.start) && !isBefore(known.end, pressed);
      const selection = selectionFrom(isHeard ? anchorOf(known) : pressed, focus);
      editor.setViewState({ ...scrolled, selections: [...selections.slice(0, -1), selection] });
    };

    const press = (event: PointerEvent) => {
      // By their numbers the editor selects whole lines. The search has fields of its own.
      const below = placeBelowText(event, controller.getState().draft);
      const pressed = toPlace(below ?? placeInText(event));
      if (event.button !== 0 || event.altKey || !pressed) return;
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
        if (isBrowserLost) selectTo(event, pressed);
      };
      const onScroll = () => {
        isBrowserLost = true;
        if (pointer) selectTo(pointer, pressed);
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
