import type { CodeViewHandle } from '@pierre/diffs/react';
import { PaneMemory } from '@vorn/plugin-work-sessions/contracts';
import { isWritingOn } from '@vorn/ui/typing';
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import type { FileDocumentController } from '../document/FileDocumentController';
import { ITEM, type ViewRef, whenAttached } from './attachedEditor';
import { linesOf } from './indentNewLine';

type View = NonNullable<ReturnType<CodeViewHandle<undefined, undefined>['getInstance']>>;

/** The line that stood at the top of a pane, and what it was last asked to reveal. */
const places = new PaneMemory<{ top: ReturnType<View['getScrollAnchor']>; revealed: string | undefined }>(100, 'texts');

interface WantedPlace {
  paneId: string;
  controller: FileDocumentController;
  textKey: string;
  revealLine: number | undefined;
  revealColumn: number | undefined;
  revealRequest: string | undefined;
  /** Whether the person has just gone to this text. Then it is they who have asked for the line. */
  hasJustCome: RefObject<boolean>;
}

/** Shows the line that is asked for, once. Otherwise who comes back to the pane is where they read. */
export function useShownPlace(
  view: ViewRef,
  { paneId, controller, textKey, revealLine, revealColumn, revealRequest, hasJustCome }: WantedPlace,
): void {
  const reveal = JSON.stringify([textKey, revealLine, revealColumn, revealRequest]);
  const lastRevealed = useRef<string>(undefined);
  useLayoutEffect(
    () => () => {
      const instance = view.current?.getInstance();
      if (!instance) return;
      places.keep(paneId, { top: instance.getScrollAnchor(instance.getScrollTop()), revealed: lastRevealed.current });
    },
    [view, paneId],
  );

  useEffect(() => {
    const { top, revealed } = places.recall(paneId) ?? {};
    // Who comes back is where they read. The height of the lines above is known only once they are drawn.
    if (revealed === reveal) {
      lastRevealed.current = reveal;
      const comeBack = () => top && view.current?.getInstance()?.scrollToAnchor(top);
      return whenAttached(view, comeBack);
    }
    if (revealLine === undefined) {
      const isFirst = !revealed && !lastRevealed.current;
      lastRevealed.current = reveal;
      const { caret } = controller.getState();
      if (!caret || !isFirst) return undefined;
      // An unsaved text of the program's last run is shown where it was written, whichever pane has the keyboard.
      const lineNumber = caret.line + 1;
      return whenAttached(view, () => view.current?.scrollTo({ type: 'line', id: ITEM, lineNumber, align: 'center' }));
    }
    return whenAttached(view, (editor) => {
      lastRevealed.current = reveal;
      const hasKeyboard = view.current?.getInstance()?.getContainerElement()?.contains(document.activeElement);
      // The agent shows places, too: who writes goes on where they are, in this text or elsewhere. Who has asked for the
      // file gets the keyboard from the pane.
      if (!hasKeyboard || !isWritingOn() || hasJustCome.current) {
        const lines = linesOf(controller.getState().draft);
        const line = Math.min(revealLine, lines.length) - 1;
        const place = { line, character: Math.min((revealColumn ?? 1) - 1, lines[line]?.length ?? 0) };
        editor.setViewState({ ...editor.getViewState(), selections: [{ start: place, end: place, direction: 0 }] });
        if (hasKeyboard) editor.focus({ preventScroll: true });
      }
      // Last, as the editor's state also holds where it was scrolled to.
      view.current?.scrollTo({ type: 'line', id: ITEM, lineNumber: revealLine, align: 'center' });
    });
  }, [view, paneId, controller, reveal, revealLine, revealColumn, hasJustCome]);
}
