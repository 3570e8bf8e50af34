import type { Position } from '@pierre/diffs/edit';
import type { FileDocumentController } from '../document/FileDocumentController';
import { editorOf, type ViewRef } from './attachedEditor';
import { linesOf } from './indentNewLine';
import { anchorOf, caretOf } from './selections';

/** Home leads to the first letter of a line, and from there to its beginning. By itself the editor knows only that. */
export function watchHome(
  element: HTMLElement,
  view: ViewRef,
  controller: FileDocumentController,
  signal: AbortSignal,
): void {
  const selections = () => editorOf(view)?.getViewState().selections ?? [];
  let before: readonly Position[] = [];
  const noteCarets = ({ key }: KeyboardEvent) => {
    if (key === 'Home') before = selections().map(caretOf);
  };
  const goOn = ({ key, shiftKey, ctrlKey, metaKey, altKey, defaultPrevented }: KeyboardEvent) => {
    // By now the editor has gone to the beginning. In a field of the search it has done nothing.
    if (key !== 'Home' || ctrlKey || metaKey || altKey || !defaultPrevented) return;
    const lines = linesOf(controller.getState().draft);
    editorOf(view)?.setSelections(
      selections().map((selection) => {
        const caret = caretOf(selection);
        const firstLetter = { line: caret.line, character: /^\s*/.exec(lines[caret.line] ?? '')![0].length };
        const wasThere = before.some(
          ({ line, character }) => line === caret.line && character === firstLetter.character,
        );
        const end = caret.character > 0 || wasThere ? caret : firstLetter;
        if (!shiftKey) return { start: end, end, direction: 'none' };
        return { start: anchorOf(selection), end, direction: 'forward' };
      }),
    );
  };
  element.addEventListener('keydown', noteCarets, { capture: true, signal });
  element.addEventListener('keydown', goOn, { signal });
}
