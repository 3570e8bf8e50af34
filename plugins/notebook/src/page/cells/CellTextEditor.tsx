import {
  autocompletion,
  type CloseBracketConfig,
  closeBrackets,
  closeBracketsKeymap,
  closeCompletion,
  completionStatus,
} from '@codemirror/autocomplete';
import { defaultKeymap, indentLess, indentMore, insertNewlineAndIndent } from '@codemirror/commands';
import { python } from '@codemirror/lang-python';
import { bracketMatching, indentOnInput, indentUnit, syntaxHighlighting } from '@codemirror/language';
import { EditorState, Prec } from '@codemirror/state';
import { EditorView, keymap, type KeyBinding, tooltips } from '@codemirror/view';
import { withPlainLineEnds } from '@vorn/notebook-client/protocol';
import { useEffect, useLayoutEffect, useRef } from 'react';
import { yCollab, yUndoManagerKeymap } from 'y-codemirror.next';
import { codeHighlighter } from './codeColors';
import { runCommand } from './commandKeys';
import { completeFromPython, offerKeys, startCompletionAfterWord } from './completions';
import type { NotebookCell, NotebookEditor, Selection } from './NotebookEditor';
import { useNotebookPage } from '../useNotebookPage';

interface CellTextEditorProps {
  cell: NotebookCell;
  selection: Selection | undefined;
  label: string;
}

/** Keys of the cell come before those of its text. */
const cellKeys = (editor: NotebookEditor): KeyBinding[] => [
  {
    any(_view, event) {
      const run = runCommand(event);
      run?.(editor);
      return run !== undefined;
    },
  },
  {
    key: 'Escape',
    run(view) {
      const wasShowing = completionStatus(view.state) === 'active';
      closeCompletion(view);
      if (!wasShowing) editor.select({ ...editor.getSelection(), isEditing: false });
      return true;
    },
  },
  // At the edge of a text the arrows lead on to the next cell.
  {
    key: 'ArrowUp',
    run: ({ state }) => {
      const { empty, head } = state.selection.main;
      return empty && state.doc.lineAt(head).number === 1 && editor.move(-1, true);
    },
  },
  {
    key: 'ArrowDown',
    run: ({ state }) => {
      const { empty, head } = state.selection.main;
      return empty && state.doc.lineAt(head).number === state.doc.lines && editor.move(1, true);
    },
  },
];

const [pythonBrackets] = EditorState.create({ extensions: python() }).languageDataAt<CloseBracketConfig>(
  'closeBrackets',
  0,
);
// Without `"""`: if that closed by itself, the next quotation mark within its text would count as the end.
const closedBrackets = { ...pythonBrackets, brackets: ['(', '[', '{', "'", '"'] };

/** Where the cell's buttons begin, while somebody writes in their line. */
function cornerMargin({ dom, state }: EditorView) {
  const { head } = state.selection.main;
  const corner = dom.closest('.notebook-source')?.querySelector('.notebook-corner');
  return corner && state.doc.lineAt(head).number === 1
    ? { elt: corner, right: corner.getBoundingClientRect().left }
    : null;
}

export function CellTextEditor({ cell, selection, label }: CellTextEditorProps) {
  const { editor, client } = useNotebookPage();
  const place = useRef<HTMLDivElement>(null);
  const view = useRef<EditorView>(undefined);
  const isCode = cell.cell_type === 'code';

  useLayoutEffect(() => {
    const created = new EditorView({
      parent: place.current!,
      state: EditorState.create({
        doc: cell.source,
        selection: { anchor: selection?.cursor === 'end' ? cell.source.length : 0 },
        extensions: [
          // Else a `\r\n` would be one character here and two in the shared text, and words would land beside their place.
          EditorState.lineSeparator.of('\n'),
          EditorView.clipboardInputFilter.of(withPlainLineEnds),
          // What is offered takes the keys first, but only once it shows.
          Prec.highest(keymap.of(isCode ? offerKeys : [])),
          Prec.high(keymap.of(cellKeys(editor))),
          yCollab(cell.ysource, null, { undoManager: editor.historyOf(cell) }),
          keymap.of([
            ...closeBracketsKeymap,
            ...yUndoManagerKeymap,
            ...(isCode
              ? [{ key: 'Tab', run: startCompletionAfterWord }]
              : [{ key: 'Enter', run: insertNewlineAndIndent }]),
            { key: 'Tab', run: indentMore, shift: indentLess },
            ...defaultKeymap,
          ]),
          // Else a long first line would end below the buttons.
          EditorView.coveredMargins.of(cornerMargin),
          // The edge of its cell comes into view with a line, and the beginning with the first words of one.
          EditorView.cursorScrollMargin.of({ x: 80, y: 20 }),
          indentUnit.of('    '),
          EditorState.tabSize.of(4),
          // The Tab key leads past the words, in which it would indent. Enter leads into them.
          EditorView.contentAttributes.of({ 'aria-label': label, tabindex: '-1' }),
          EditorView.domEventHandlers({
            focus: () => editor.select({ cellId: cell.id, isEditing: true, byPointer: true }),
            // For the menu that opens now: the browser knows nothing of the cell's history.
            contextmenu(_event, { contentDOM }) {
              const { undoStack, redoStack } = editor.historyOf(cell);
              contentDOM.dataset['editHistory'] = `${undoStack.length && 'undo'} ${redoStack.length && 'redo'}`;
            },
          }),
          ...(isCode
            ? [
                // The first that are named count, and `python()` names its own.
                EditorState.languageData.of(() => [{ closeBrackets: closedBrackets }]),
                python(),
                syntaxHighlighting(codeHighlighter),
                indentOnInput(),
                bracketMatching(),
                closeBrackets(),
                // A cell draws nothing beyond its edges.
                tooltips({ parent: document.body }),
                autocompletion({ override: [completeFromPython(client)], icons: false, defaultKeymap: false }),
              ]
            : [EditorView.lineWrapping]),
        ],
      }),
    });
    view.current = created;
    editor.texts.set(cell.id, created);
    return () => {
      if (editor.texts.get(cell.id) === created) editor.texts.delete(cell.id);
      created.destroy();
    };
    // The label tells the cell's place, which changes with other cells.
    // oxlint-disable-next-line react-hooks/exhaustive-deps
  }, [cell, editor, client, isCode]);

  useEffect(() => {
    const { current } = view;
    // Who has left a cell reads its lines from the beginning.
    if (!selection && current) current.scrollDOM.scrollLeft = 0;
    if (!selection?.isEditing || !current) return;
    const { cursor } = selection;
    if (!current.hasFocus && document.hasFocus()) {
      if (cursor) current.dispatch({ selection: { anchor: cursor === 'start' ? 0 : current.state.doc.length } });
      current.focus();
    }
    if (!selection.byPointer) current.dispatch({ effects: EditorView.scrollIntoView(current.state.selection.main) });
  }, [selection, cell]);

  return <div ref={place} className="cell-text" />;
}
