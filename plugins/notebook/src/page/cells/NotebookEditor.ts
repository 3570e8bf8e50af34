import type { EditorView } from '@codemirror/view';
import type { SharedCell, YNotebook } from '@jupyter/ydoc';
import { FROM_OTHERS } from '@vorn/notebook-client/protocol';
import { UndoManager } from 'yjs';

export type NotebookCell = YNotebook['cells'][number];
export type CellType = 'code' | 'markdown';

export interface Selection {
  cellId: string | undefined;
  /** The keyboard is in the cell's text; else keys are commands for the cell. */
  isEditing: boolean;
  /** Where the keyboard goes in a text that it just came to. */
  cursor?: 'start' | 'end';
  /** The cell was clicked: nothing may move under the pointer. */
  byPointer?: true;
  /** The cell that was run on the way here: its result comes into view, too. */
  ran?: string;
}

/** So long after the last key somebody has seen that their text is gone. */
const PAUSE_MS = 1000;

/** What can be done with the cells, and which one has the keyboard. */
export class NotebookEditor {
  readonly notebook: YNotebook;
  /** The editors of the cells that have one, by the cell's id. */
  readonly texts = new Map<string, EditorView>();
  readonly #histories = new WeakMap<NotebookCell, UndoManager>();
  readonly #run: (cellIds: string[]) => void;
  readonly #isRunning: (cellId: string) => boolean;
  #selection: Selection;
  #cells: readonly NotebookCell[] = [];
  /** A cell that is gone no longer knows its own. */
  #ids: readonly string[] = [];
  /** The cells that were deleted here or lost their results or pictures, the last one first to come back. */
  readonly #lost: { id: string; index: number; cell: SharedCell.Cell }[] = [];
  readonly #listeners = new Set<() => void>();
  /** When a key was last pressed for a text that somebody else had deleted. */
  #goneTextUsedAt = -Infinity;

  constructor(
    notebook: YNotebook,
    run: (cellIds: string[]) => void,
    isRunning: (cellId: string) => boolean,
    chosenBefore?: string,
    wasEditing = false,
  ) {
    this.notebook = notebook;
    this.#run = run;
    this.#isRunning = isRunning;
    this.#takeCells();
    notebook.changed.connect((_, change) => {
      if (!change.cellsChange) return;
      const index = this.#ids.indexOf(this.#selection.cellId ?? '');
      this.#takeCells();
      // Somebody else may have deleted the chosen cell.
      if (index >= 0 && this.indexOf(this.#selection.cellId) < 0) {
        if (this.#selection.isEditing) this.#goneTextUsedAt = performance.now();
        this.#selectAt(index);
      }
      this.#notify();
    });
    const before = notebook.cells.find(({ id }) => id === chosenBefore);
    const chosen = before ?? notebook.cells[0];
    // An empty cell is there to be written in. Who was writing writes on, and finds the page where it was.
    this.#selection =
      before && wasEditing
        ? { cellId: before.id, isEditing: true, cursor: 'end', byPointer: true }
        : { cellId: chosen?.id, isEditing: chosen?.source === '' };
  }

  /**
   * Each text takes back its own changes: those of another one could be out of sight. It outlives the cell's editor, and
   * begins before that: what the agent or a file has replaced comes back, too.
   */
  historyOf(cell: NotebookCell): UndoManager {
    const known = this.#histories.get(cell);
    if (known) return known;
    const history = new UndoManager(cell.ysource, { trackedOrigins: new Set([null, FROM_OTHERS]) });
    this.#histories.set(cell, history);
    let wasFromOthers = false;
    cell.ysource.observe(({ delta }, { origin }) => {
      const isFromOthers = origin === FROM_OTHERS;
      const hasNewLine = delta.some(({ insert }) => typeof insert === 'string' && insert.includes('\n'));
      // However fast somebody writes, a step ends at a new line, and where somebody else goes on.
      if (hasNewLine || isFromOthers !== wasFromOthers) history.stopCapturing();
      wasFromOthers = isFromOthers;
    });
    return history;
  }

  #takeCells(): void {
    this.#cells = [...this.notebook.cells];
    this.#ids = this.#cells.map(({ id }) => id);
    for (const cell of this.#cells) this.historyOf(cell);
  }

  /** Another list after each change of the cells. */
  readonly getCells = (): readonly NotebookCell[] => this.#cells;

  readonly getSelection = (): Selection => this.#selection;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  #notify(): void {
    for (const listener of this.#listeners) listener();
  }

  readonly select = (selection: Selection): void => {
    const { cellId, isEditing } = this.#selection;
    if (cellId === selection.cellId && isEditing === selection.isEditing && !selection.ran) return;
    this.#selection = selection;
    this.#notify();
  };

  /** Whether a key that is pressed now was meant for a text that is gone: as a command it could delete other cells. */
  takeKeyForGoneText(): boolean {
    const now = performance.now();
    const isForIt = now - this.#goneTextUsedAt < PAUSE_MS;
    if (isForIt) this.#goneTextUsedAt = now;
    return isForIt;
  }

  indexOf(cellId: string | undefined): number {
    return this.notebook.cells.findIndex(({ id }) => id === cellId);
  }

  /** The place of the chosen cell. Somebody else may have deleted it. */
  get #index(): number {
    return Math.max(0, this.indexOf(this.#selection.cellId));
  }

  #selectAt(index: number, options: Omit<Selection, 'cellId'> = { isEditing: false }): void {
    const cell = this.notebook.cells[Math.min(Math.max(0, index), this.notebook.cells.length - 1)];
    this.select({ cellId: cell?.id, ...options });
  }

  /** Answers whether there is a cell in this direction. */
  move(step: -1 | 1, isEditing = false): boolean {
    const next = this.#index + step;
    if (!this.notebook.cells[next]) return false;
    this.#selectAt(next, isEditing ? { isEditing, cursor: step > 0 ? 'start' : 'end' } : { isEditing });
    return true;
  }

  insert(offset: 0 | 1, { isEditing = false, type = 'code' as CellType } = {}): void {
    const index = this.notebook.cells.length === 0 ? 0 : this.#index + offset;
    const { id: cellId } = this.notebook.insertCell(index, { cell_type: type });
    this.select({ cellId, isEditing });
  }

  runSelected(then: 'stay' | 'advance' | 'insert'): void {
    const cell = this.notebook.cells[this.#index];
    if (!cell) return;
    if (cell.cell_type === 'code' && cell.source.trim() !== '') this.#run([cell.id]);
    const isLast = this.#index === this.notebook.cells.length - 1;
    if (then === 'stay') this.select({ cellId: cell.id, isEditing: false });
    else if (then === 'insert' || isLast) this.insert(1, { isEditing: true });
    else this.move(1);
    this.select({ ...this.#selection, ran: cell.id });
  }

  runAll(): void {
    const cells = this.notebook.cells.filter((cell) => cell.cell_type === 'code' && cell.source.trim() !== '');
    if (cells.length > 0) this.#run(cells.map(({ id }) => id));
  }

  delete(): void {
    const index = this.indexOf(this.#selection.cellId);
    const cell = this.notebook.cells[index];
    if (!cell) return;
    this.#lost.push({ id: cell.id, index, cell: cell.toJSON() as SharedCell.Cell });
    // Whoever deletes it knows that the next keys are commands.
    this.#selection = { cellId: cell.id, isEditing: false };
    this.notebook.transact(() => {
      this.notebook.deleteCell(index);
      // The list itself only follows when all is done.
      if (this.notebook.cells.length === 1) this.notebook.addCell({ cell_type: 'code' });
    });
    this.#selectAt(index);
  }

  /** Brings back the cell that was lost last. One that is still there, as another type, keeps its text of now. */
  restore(): void {
    const lost = this.#lost.pop();
    if (!lost) return;
    const { id: cellId, index, cell } = lost;
    const place = this.indexOf(cellId);
    if (place === -1) this.notebook.insertCell(Math.min(index, this.notebook.cells.length), cell);
    else this.#replace(place, { ...cell, source: this.notebook.cells[place]!.source });
    this.select({ cellId, isEditing: false });
  }

  shift(step: -1 | 1): void {
    const from = this.#index;
    const to = from + step;
    const { cellId } = this.#selection;
    const neighbour = this.notebook.cells[to];
    if (!neighbour) return;
    // The one that moves becomes a new object. It has no history, and lacks what its code puts out in this moment.
    if (this.#isRunning(neighbour.id)) this.notebook.moveCell(from, to);
    else this.notebook.moveCell(to, from);
    this.select({ cellId, isEditing: false });
  }

  changeType(type: CellType): void {
    const index = this.#index;
    const cell = this.notebook.cells[index];
    if (!cell || cell.cell_type === type) return;
    const { id, source, metadata } = cell;
    const before = cell.toJSON() as SharedCell.Cell;
    const { outputs, attachments } = before as { outputs?: unknown[]; attachments?: object };
    if (outputs?.length || attachments) this.#lost.push({ id, index, cell: before });
    this.#replace(index, { cell_type: type, id, source, metadata });
  }

  #replace(index: number, cell: SharedCell.Cell): void {
    this.notebook.transact(() => {
      this.notebook.deleteCell(index);
      this.notebook.insertCell(index, cell);
    });
  }
}
