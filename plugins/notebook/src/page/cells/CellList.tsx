import { Button, EmptyState } from '@vorn/ui';
import {
  type KeyboardEvent,
  type MouseEvent,
  startTransition,
  useEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { focusSelectedCell } from '../earlyKeys';
import { useNotebookPage } from '../useNotebookPage';
import { useRuntimeState } from '../session/useSession';
import { Cell } from './Cell';
import { createCommandKeys } from './commandKeys';
import type { Selection } from './NotebookEditor';
import { findCell, useResultInView } from './useResultInView';
import { useScrolledPlace } from './useScrolledPlace';

/** As many as fill a large screen. The others follow while the person reads. */
const FIRST_CELLS = 16;

/** All cells of the notebook, and the keys for the chosen one. */
export function CellList() {
  const { editor } = useNotebookPage();
  const list = useRef<HTMLDivElement>(null);
  const cells = useSyncExternalStore(editor.subscribe, editor.getCells);
  const runs = useRuntimeState((state) => state.runs);
  const selection = useSyncExternalStore(editor.subscribe, editor.getSelection);
  const [commandOf] = useState(createCommandKeys);
  const [count, setCount] = useState(FIRST_CELLS);
  useEffect(() => startTransition(() => setCount(Infinity)), []);
  const topCell = useScrolledPlace(list);
  const broughtIntoView = useRef<Selection>(topCell ? selection : undefined);

  const selected = cells.findIndex(({ id }) => id === selection.cellId);
  const top = cells.findIndex(({ id }) => id === topCell);
  useEffect(() => {
    const { cellId, isEditing, byPointer } = selection;
    if (!cellId) return;
    const cell = list.current && findCell(list.current, cellId);
    // A click on a control of another place keeps the keyboard there.
    const focused = document.activeElement;
    // A page that nobody turned to must not take the keyboard.
    if (
      cell &&
      !isEditing &&
      document.hasFocus() &&
      (!focused || focused === document.body || list.current?.contains(focused))
    ) {
      cell.focus({ preventScroll: true });
    }
    // Once for each choice: what others do to the cells moves nobody's page. At first the cell may still have to come.
    if (!cell || broughtIntoView.current === selection) return;
    if (!byPointer) cell.scrollIntoView({ block: 'nearest' });
    broughtIntoView.current = selection;
  }, [selection, cells, count]);
  useResultInView(list, selection);

  const onKeyDown = (event: KeyboardEvent) => {
    const target = event.target as Element;
    if (event.defaultPrevented || target.closest('.cm-editor, button, a, summary, [role="dialog"]')) return;
    if (editor.takeKeyForGoneText()) return event.preventDefault();
    const command = commandOf(event);
    if (!command) return;
    event.preventDefault();
    command(editor);
  };

  /** Beside all cells the browser gives the keyboard to none of them. Who only clicked there writes on. */
  const onClick = ({ detail: clicks }: MouseEvent) => {
    const { activeElement: place, body } = document;
    if (place !== body && !place?.matches('[data-cell]')) return;
    // A double click there marks a word, too, but nobody meant that.
    const hasMarkedWords = clicks === 1 && !getSelection()?.isCollapsed;
    if (place !== body || hasMarkedWords) {
      editor.select({ cellId: editor.getSelection().cellId, isEditing: false, byPointer: true });
    }
    focusSelectedCell(editor);
  };

  return (
    <div ref={list} onClick={onClick} onKeyDown={onKeyDown} className="notebook-cells">
      {cells.length === 0 && (
        <EmptyState title="This notebook has no cells">
          <Button variant="outline" size="sm" onClick={() => editor.insert(0, { isEditing: true })}>
            Add a cell
          </Button>
        </EmptyState>
      )}
      {cells.slice(0, Math.max(count, selected + 1, top + FIRST_CELLS)).map((cell, index) => {
        const chosen = index === selected ? selection : undefined;
        return <Cell key={cell.id} cell={cell} number={index + 1} run={runs[cell.id]} selection={chosen} />;
      })}
    </div>
  );
}
