import { type RefObject, useEffect } from 'react';
import type { FileDocumentController } from '../document/FileDocumentController';
import { attachedEditor, isForText, type ViewRef } from './attachedEditor';
import { nearestPosition } from './clickedPlace';
import { anchorOf, selectionFrom } from './selections';

/** PageUp and PageDown turn a whole page, and the caret stays where it is in view. The browser ends with what is drawn. */
export function usePageKeys(
  view: ViewRef,
  scroller: RefObject<HTMLElement | null>,
  controller: FileDocumentController,
): void {
  useEffect(() => {
    const element = scroller.current;
    if (!element) return undefined;
    const turn = (event: KeyboardEvent) => {
      const { key, target, ctrlKey, metaKey, altKey, shiftKey } = event;
      const editor = attachedEditor(view);
      const instance = view.current?.getInstance();
      const selection = editor?.getViewState().selections?.at(-1);
      const isPageKey = key === 'PageUp' || key === 'PageDown';
      if (!isPageKey || ctrlKey || metaKey || altKey || !isForText(event) || !instance || !selection) return;
      event.preventDefault();
      const text = (target as Element).shadowRoot;
      const caret = text?.querySelector('[data-caret]')?.getBoundingClientRect() ?? { left: 0, top: 0, height: 0 };
      const page = (element.clientHeight - caret.height) * (key === 'PageUp' ? -1 : 1);
      // How high the broken lines above are shows only when they are drawn, and where they stand the next time.
      if (key === 'PageUp') {
        const { overscrollSize } = instance.config;
        instance.config.overscrollSize += element.clientHeight;
        instance.render(true);
        instance.render(true);
        instance.config.overscrollSize = overscrollSize;
      }
      const end = instance.getScrollTop() + page;
      instance.scrollTo({ type: 'position', position: end });
      instance.render(true);
      // On the first and the last page the caret goes the rest of the way alone.
      const clientY = caret.top + caret.height / 2 + end - instance.getScrollTop();
      const place = nearestPosition(element, { clientX: caret.left, clientY }, controller.getState().draft);
      if (place) editor?.setViewState({ selections: [selectionFrom(shiftKey ? anchorOf(selection) : place, place)] });
    };
    element.addEventListener('keydown', turn);
    return () => element.removeEventListener('keydown', turn);
  }, [view, scroller, controller]);
}
