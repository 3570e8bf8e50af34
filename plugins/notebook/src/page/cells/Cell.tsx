/*
 * Draws one notebook cell: its mark, its source or rendered text, the corner with time and
 * buttons, and the outputs of code. A text cell shows as Markdown until it is edited; other
 * sources get a real editor near the screen and a plain or colored `pre` farther away. Clicks and
 * buttons change nothing here directly but call the shared notebook editor, whose new selection
 * comes back as a prop from the list. The state of a run arrives the same way, while source, count
 * and outputs are read from the cell through hooks.
 */
import type { YCodeCell } from '@jupyter/ydoc';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
  formatElapsed,
  mergeClasses,
  skipSecondClick,
  Spinner,
  TipButton,
  useTickingNow,
} from '@vorn/ui';
import { MarkdownView } from '@vorn/ui/markdown';
import type { CellRun } from '@vorn/notebook-client/protocol';
import { ArrowDown, ArrowUp, CircleDashed, Ellipsis, Play, Trash2 } from 'lucide-react';
import { memo, type ReactNode, useMemo, useRef, useState } from 'react';
import { goOnInCell } from '../earlyKeys';
import { useNotebookPage } from '../useNotebookPage';
import { CellOutputs } from '../outputs/CellOutputs';
import { attachedPictures } from './attachedPictures';
import { CellTextEditor } from './CellTextEditor';
import { colorCode } from './codeColors';
import type { NotebookCell, Selection } from './NotebookEditor';
import { useCellOutputs, useCellValue, useIsNear } from '../useCell';
import { usePicturesBeside } from './usePicturesBeside';

/** An editor costs 8 ms, so only cells near the screen have one. */
const EDITOR_DISTANCE = 400;

/**
 * `number` is the place counted from one and shifts when cells above come or go, so it serves for
 * labels only; `cell.id` is what identifies the cell. `run` is undefined as long as the runtime
 * lists no run for that id.
 */
interface CellProps {
  cell: NotebookCell;
  number: number;
  run: CellRun | undefined;
  /** Only of the chosen cell. */
  selection: Selection | undefined;
}

/**
 * `memo` pays off because the list passes `selection` to the chosen cell alone. When the choice
 * moves from cell 3 to cell 4, the other cells get the same props as before and are skipped.
 */
export const Cell = memo(function Cell({ cell, number, run, selection }: CellProps) {
  const isSelected = selection !== undefined;
  const { editor } = useNotebookPage();
  const element = useRef<HTMLElement>(null);
  // The chosen cell needs its editor even when it is far away, as the keyboard can only go into an
  // editor that exists. The hook has to stay on the left: behind `isSelected ||` it would be
  // skipped on some renders.
  const isNear = useIsNear(element, EDITOR_DISTANCE) || isSelected;
  const isMarkdown = cell.cell_type === 'markdown';
  // Leaves a cell that is already chosen alone. Otherwise a press inside a text being edited would
  // set `isEditing` to false, which the editor takes as a real change. The placeholder's
  // `pointerdown` relies on this too: it comes before `mousedown` and has already chosen the cell
  // for editing. `byPointer` keeps the list from scrolling under the pointer.
  const select = () => {
    if (editor.getSelection().cellId !== cell.id) editor.select({ cellId: cell.id, isEditing: false, byPointer: true });
  };
  return (
    <section
      ref={element}
      data-cell={cell.id}
      aria-label={`${isMarkdown ? 'Text' : 'Code'} cell ${number}`}
      aria-current={isSelected}
      tabIndex={isSelected ? 0 : -1}
      // `pointerdown` would also come for the second click of a double one on a menu's entry.
      onMouseDown={select}
      className="notebook-cell group/cell outline-none"
    >
      <span className="notebook-count">
        {cell.cell_type === 'code' && <CellMark cell={cell as YCodeCell} status={run?.status} />}
      </span>
      {isMarkdown && !selection?.isEditing ? (
        <RenderedText cell={cell} isSelected={isSelected} />
      ) : (
        <div className={mergeClasses('notebook-source on-tint', isSelected && 'is-selected')}>
          {isNear ? (
            <CellTextEditor cell={cell} selection={selection} label={`Cell ${number}`} />
          ) : (
            // Who clicks before the editor is there means the text all the same: letters would else be commands.
            <div onPointerDown={() => editor.select({ cellId: cell.id, isEditing: true, byPointer: true })}>
              <ColoredCode cell={cell} />
            </div>
          )}
          <CellCorner isSelected={isSelected} run={run} isCode={cell.cell_type === 'code'} />
        </div>
      )}
      {cell.cell_type === 'code' && (
        <>
          <RunEnd status={run?.status}>
            <RunResult cell={cell as YCodeCell} number={number} />
          </RunEnd>
          <CellOutputs cell={cell as YCodeCell} isRunning={run?.status === 'running'} />
        </>
      )}
    </section>
  );
});

function CellMark({ cell, status }: { cell: YCodeCell; status: CellRun['status'] | undefined }) {
  // Read before the status checks because it is a hook, though the count shows only when the cell
  // neither runs nor waits.
  const count = useCellValue(cell, (current) => (current as YCodeCell).execution_count);
  if (status === 'running') return <Spinner aria-label="Running" className="size-3 text-info" />;
  if (status === 'waiting') return <CircleDashed aria-label="Waiting" className="size-3" />;
  // Null means there is no count, and the resulting `false` draws nothing. A count of 3 gives
  // `[3]`.
  return count !== null && `[${count}]`;
}

/** By then the keyboard is in the next cell: who does not see the result hears that it is there. */
function RunEnd({ status, children }: { status: CellRun['status'] | undefined; children: ReactNode }) {
  const isAtWork = status === 'waiting' || status === 'running';
  // Remembers whether this cell was seen at work. One that is already done when it first appears
  // stays silent, so opening a notebook doesn't read out old results.
  const [hasRun, setHasRun] = useState(isAtWork);
  // Sets state during rendering, which React allows for a component's own state; the check for
  // `!hasRun` keeps it from looping. The live region itself stays mounted and empties while the
  // cell works, so a second run with the same result is new content again.
  if (isAtWork && !hasRun) setHasRun(true);
  return (
    <span aria-live="polite" className="sr-only">
      {hasRun && status === 'done' && children}
    </span>
  );
}

function RunResult({ cell, number }: { cell: YCodeCell; number: number }) {
  // The first error among the outputs decides. An output of that type carries a name and a
  // message, as in "Cell 2 failed: NameError: name 'x' is not defined".
  const failure = useCellOutputs(cell).find((output) => output.output_type === 'error');
  if (!failure) return `Cell ${number} has run`;
  const { ename, evalue } = failure as { ename?: string; evalue?: string };
  return `Cell ${number} failed: ${ename}: ${evalue}`;
}

function ColoredCode({ cell }: { cell: NotebookCell }) {
  const source = useCellValue(cell, ({ source: text }) => text);
  // Coloring is repeated only when the text or the cell changes. Cells that aren't code show their
  // source as it is.
  const colored = useMemo(() => (cell.cell_type === 'code' ? colorCode(source) : source), [cell, source]);
  return <pre className="cell-text">{colored}</pre>;
}

function RenderedText({ cell, isSelected }: { cell: NotebookCell; isSelected: boolean }) {
  const { editor } = useNotebookPage();
  const source = useCellValue(cell, ({ source: text }) => text);
  // Attachments are spread last, so a picture attached to the cell wins over one of the same name
  // from beside the notebook.
  const pictures = { ...usePicturesBeside(source), ...attachedPictures(cell.toJSON().attachments) };
  return (
    <div
      className={mergeClasses('notebook-text chat-text', isSelected && 'is-selected')}
      onDoubleClick={() => editor.select({ cellId: cell.id, isEditing: true })}
    >
      {source.trim() === '' ? (
        <p className="text-muted-foreground">Empty text</p>
      ) : (
        <MarkdownView text={source} pictures={pictures} className="leading-[1.5]" />
      )}
      <CellCorner isSelected={isSelected} isCode={false} />
    </div>
  );
}

/** What stands at the end of the first line: how long the cell took, or what can be done with it. */
function CellCorner({ isSelected, isCode, run }: { isSelected: boolean; isCode: boolean; run?: CellRun | undefined }) {
  const { editor } = useNotebookPage();
  // Time and buttons share the corner. A finished run shows its time until the cell is chosen and
  // then gives way to the buttons; "Waiting" and the running time stay beside them.
  const time = run && !(isSelected && run.status === 'done') && <RunTime run={run} />;
  if (!time && !isSelected) return null;
  const deleteCell = () => {
    // The next cell comes to its place, with its own bin.
    skipSecondClick(window);
    editor.delete();
  };
  // These act on whatever cell the editor has chosen, not on one passed in, which fits because
  // they are drawn only when `isSelected` is true. Both the row of buttons and the menu for narrow
  // panes come from this list, so an entry added here appears in both.
  const actions = [
    { name: 'Move cell up', icon: <ArrowUp />, run: () => editor.shift(-1) },
    { name: 'Move cell down', icon: <ArrowDown />, run: () => editor.shift(1) },
    { name: 'Delete cell', icon: <Trash2 />, run: deleteCell },
  ];
  return (
    <span className="notebook-corner" onClick={goOnInCell(editor)}>
      {time && (
        <span
          className={mergeClasses(
            'px-1.5 text-xs leading-snug text-muted-foreground tabular-nums',
            isSelected && '@max-[24rem]/cells:hidden',
          )}
        >
          {time}
        </span>
      )}
      {isSelected && (
        <span className="flex">
          {isCode && (
            <CellButton name="Run cell" onClick={() => editor.runSelected('stay')}>
              <Play />
            </CellButton>
          )}
          <span className="flex @max-[24rem]/cells:hidden">
            {actions.map(({ name, icon, run: act }) => (
              <CellButton key={name} name={name} onClick={act}>
                {icon}
              </CellButton>
            ))}
          </span>
          {/* In a narrow pane all buttons would cover the first line. */}
          <span className="@min-[24rem]/cells:hidden">
            <DropdownMenu>
              <DropdownMenuTrigger render={<TipButton aria-label="More for this cell" />}>
                <Ellipsis />
              </DropdownMenuTrigger>
              <DropdownMenuContent align="end">
                {actions.map(({ name, icon, run: act }) => (
                  <DropdownMenuItem key={name} onClick={act}>
                    {icon} {name}
                  </DropdownMenuItem>
                ))}
              </DropdownMenuContent>
            </DropdownMenu>
          </span>
        </span>
      )}
    </span>
  );
}

/**
 * `name` is the accessible label, and the browser test finds the bin by "Delete cell".
 */
const CellButton = ({ name, onClick, children }: { name: string; onClick: () => void; children: ReactNode }) => (
  <TipButton aria-label={name} onClick={onClick}>
    {children}
  </TipButton>
);

/**
 * A run that has ended without a known duration shows nothing.
 */
const RunTime = ({ run }: { run: CellRun }) => {
  if (run.status === 'waiting') return 'Waiting';
  if (run.status === 'running') return <RunningTime since={run.startedAt} />;
  return run.duration === undefined ? null : formatDuration(run.duration);
};

/**
 * A component of its own, so that the clock is used only by cells that are running. Without a
 * start time, `now` stands in for it and the count stays at zero.
 */
const RunningTime = ({ since }: { since: number | undefined }) => {
  const now = useTickingNow(1000);
  return `Running for ${formatElapsed(now - (since ?? now))}`;
};

/**
 * 42.4 gives "42ms", 1240 gives "1.2s", and from 10,000 on `formatElapsed` takes over. Rounding
 * comes after the choice of unit, so 99.6 reads "100ms" and 9960 reads "10.0s".
 */
function formatDuration(milliseconds: number): string {
  if (milliseconds < 100) return `${Math.round(milliseconds)}ms`;
  return milliseconds < 10_000 ? `${(milliseconds / 1000).toFixed(1)}s` : formatElapsed(milliseconds);
}
