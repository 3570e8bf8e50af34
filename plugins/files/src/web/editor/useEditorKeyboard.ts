import type { PaneProps } from '@vorn/plugin-work-sessions/contracts';
import { type RefObject, useEffect } from 'react';
import type { FileDocumentController } from '../document/FileDocumentController';
import { type ViewRef, whenAttached } from './attachedEditor';
import { placeBelowText, placeInText } from './clickedPlace';

interface EditorKeyboard {
  controller: FileDocumentController;
  editable: boolean;
  keyboardRef: PaneProps['keyboardRef'];
  /** Whether the person has just gone to this text. */
  hasJustCome: RefObject<boolean>;
}

/** Offers the editor as the pane's place for the keyboard, with the caret where it was. */
export function useEditorKeyboard(
  view: ViewRef,
  scroller: RefObject<HTMLElement | null>,
  { controller, editable, keyboardRef, hasJustCome }: EditorKeyboard,
): void {
  useEffect(() => {
    const element = scroller.current;
    if (!editable || !element) return undefined;
    // A click into the text gives the keyboard to this as long as the editor is not there. What is typed then is for that.
    element.setAttribute('data-beside-field', '');
    let clicked: ReturnType<typeof placeInText>;
    const noteClick = (event: MouseEvent) => {
      clicked = placeBelowText(event, controller.getState().draft) ?? placeInText(event);
    };
    element.addEventListener('mousedown', noteClick);
    // Who takes their last edit back may want it again, so the disk is followed only once they go elsewhere.
    const followDisk = () => void controller.refresh();
    element.addEventListener('focusout', followDisk);
    let holding = 0;
    const stop = whenAttached(view, (editor) => {
      element.removeEventListener('mousedown', noteClick);
      if (clicked && document.activeElement === element) editor.focus({ ...clicked, preventScroll: true });
      // Who has read on and comes back is where they read; the caret comes into view with the first letter.
      const asLeft = { preventScroll: true };
      keyboardRef({
        focus() {
          const { caret } = controller.getState();
          const place = { lineNumber: (caret?.line ?? 0) + 1, character: caret?.character ?? 0 };
          // By now somebody may have clicked into the text.
          const hasPlace = Boolean(editor.getViewState().selections?.length);
          editor.focus(hasPlace ? asLeft : { ...place, ...asLeft });
          // A view that has just come back is soon drawn anew, and forgets the keyboard when its caret is out of view.
          let frames = 30;
          const hold = () => {
            if (document.activeElement?.contains(element)) editor.focus(asLeft);
            hasJustCome.current = --frames > 0;
            if (hasJustCome.current) holding = requestAnimationFrame(hold);
          };
          cancelAnimationFrame(holding);
          hasJustCome.current = true;
          holding = requestAnimationFrame(hold);
        },
      });
    });
    return () => {
      element.removeEventListener('mousedown', noteClick);
      element.removeEventListener('focusout', followDisk);
      stop();
      cancelAnimationFrame(holding);
      hasJustCome.current = false;
      keyboardRef(null);
    };
  }, [view, scroller, controller, editable, keyboardRef, hasJustCome]);
}
