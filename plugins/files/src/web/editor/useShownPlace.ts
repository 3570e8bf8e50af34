import type { CodeViewHandle } from '@pierre/diffs/react';
import { PaneMemory } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useLayoutEffect, useRef } from 'react';
import type { FileDocumentController } from '../document/FileDocumentController';
import { ITEM, type ViewRef, whenAttached } from './attachedEditor';

type View = NonNullable<ReturnType<CodeViewHandle<undefined, undefined>['getInstance']>>;

/** The line that stood at the top of a pane, and what it was last asked to reveal. */
const places = new PaneMemory<{ top: ReturnType<View['getScrollAnchor']>; revealed: string | undefined }>(100, 'texts');

interface WantedPlace {
  paneId: string;
  controller: FileDocumentController;
  editable: boolean;
  textKey: string;
  revealLine: number | undefined;
  revealColumn: number | undefined;
  revealRequest: string | undefined;
}

/** Shows the line that is asked for, once. Otherwise who comes back to the pane is where they read. */
export function useShownPlace(
  view: ViewRef,
  { paneId, controller, editable, textKey, revealLine, revealColumn, revealRequest }: WantedPlace,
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
      if (editable) return whenAttached(view, comeBack);
      const frame = requestAnimationFrame(comeBack);
      return () => cancelAnimationFrame(frame);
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
    const show = () => {
      view.current?.scrollTo({ type: 'line', id: ITEM, lineNumber: revealLine, align: 'center' });
      lastRevealed.current = reveal;
    };
    if (editable) {
      return whenAttached(view, (editor) => {
        show();
        editor.focus({ lineNumber: revealLine, character: (revealColumn ?? 1) - 1, preventScroll: true });
      });
    }
    const frame = requestAnimationFrame(show);
    return () => cancelAnimationFrame(frame);
  }, [view, paneId, controller, editable, reveal, revealLine, revealColumn]);
}
