import type { YCodeCell, YNotebook } from '@jupyter/ydoc';
import type { KernelMessage } from './jupyterMessages';

type Output = ReturnType<YCodeCell['getOutputs']>[number];
type Bundle = Record<string, unknown>;

/** Results are joined for so long: a loop that prints would else send thousands of changes a second. */
const JOIN_MS = 50;
/** In characters. Nobody reads more text, but one plot may be larger. */
const LIMITS = { text: 5_000_000, results: 30_000_000 };
/** What each result counts for at least: tens of thousands make the page slow, however small they are. */
const SMALLEST_RESULT = 1_000;
const cutNote = (limit: number) => `The output is longer than ${limit / 1_000_000} MB. The rest is not shown.\n`;

const RESULTS = new Set<unknown>(['display_data', 'execute_result']);

/** A result that code may change later, under this name. Its cell may have been moved by then, and is another object. */
export interface Display {
  name: string;
  cellId: string;
  index: number;
}

/** Puts the results of a running cell into the notebook. */
export class CellOutput {
  #steps: ((cell: YCodeCell) => void)[] = [];
  #timer?: NodeJS.Timeout;
  #sizes = { text: 0, results: 0 };
  #text?: { name: string; text: string };
  /** Of the text that the cell wrote last: progress bars write it again and again. */
  #end = NO_TEXT;
  /** Old results go together with the first new one, so that nothing jumps. */
  #clearNext = true;

  readonly #notebook: YNotebook;
  readonly #cellId: string;
  readonly #displays: Display[];

  constructor(
    notebook: YNotebook,
    cellId: string,
    /** Those of all cells. */
    displays: Display[],
  ) {
    this.#notebook = notebook;
    this.#cellId = cellId;
    this.#displays = displays;
  }

  /** Whether further messages of this type change nothing. */
  leavesOut(type: unknown): boolean {
    if (this.#clearNext) return false;
    return type === 'stream' ? this.#isFull('text') : RESULTS.has(type) && this.#isFull('results');
  }

  #isFull(kind: keyof typeof LIMITS): boolean {
    return this.#sizes[kind] > LIMITS[kind];
  }

  take({ header, content }: KernelMessage) {
    switch (header.msg_type) {
      case 'stream':
        this.#addText(String(content.name), String(content.text));
        break;
      case 'clear_output':
        this.#clearNext = true;
        if (!content.wait) this.#clear();
        break;
      case 'display_data':
      case 'execute_result':
      case 'error':
        this.#addOutput(header.msg_type, content);
        break;
      case 'update_display_data':
        this.#changeDisplay(content);
    }
  }

  /** Writes what is left. A cell without any result loses its old ones. */
  finish(executionCount: number | undefined) {
    this.#clear();
    this.#add((cell) => cell.setExecutionCount(executionCount ?? null));
    this.#write();
  }

  #clear() {
    if (!this.#clearNext) return;
    this.#clearNext = false;
    this.#takeText();
    this.#sizes = { text: 0, results: 0 };
    this.#add((cell) => {
      if (cell.youtputs.length > 0) cell.clearOutputs();
      const others = this.#displays.filter(({ cellId }) => cellId !== this.#cellId);
      this.#displays.splice(0, Infinity, ...others);
    });
  }

  #addText(name: string, text: string) {
    this.#clear();
    if (this.#isFull('text')) return;
    // Most of it may be written over by now.
    if (this.#sizes.text + text.length > LIMITS.text) this.#write();
    const kept = text.slice(0, LIMITS.text - this.#sizes.text);
    this.#sizes.text += text.length;
    if (this.#text?.name !== name) this.#takeText();
    this.#text ??= { name, text: '' };
    this.#text.text += kept;
    if (this.#isFull('text')) this.#cut('text');
    this.#writeSoon();
  }

  #cut(kind: keyof typeof LIMITS) {
    this.#takeText();
    this.#sizes[kind] = Infinity;
    this.#text = { name: 'stderr', text: cutNote(LIMITS[kind]) };
    this.#takeText();
  }

  #addOutput(type: string, { transient, ...content }: Record<string, unknown>) {
    this.#clear();
    // Why the cell ended is said in any case.
    if (type !== 'error') {
      if (this.#isFull('results')) return;
      this.#sizes.results += Math.max(JSON.stringify(content).length, SMALLEST_RESULT);
      if (this.#isFull('results')) return this.#cut('results');
    }
    const { display_id: name } = (transient ?? {}) as { display_id?: string };
    const output = { output_type: type, ...content } as Output;
    this.#takeText();
    this.#add((cell) => {
      cell.updateOutputs(cell.youtputs.length, cell.youtputs.length, [output]);
      if (name) this.#displays.push({ name, cellId: this.#cellId, index: cell.youtputs.length - 1 });
    });
  }

  #changeDisplay({ transient, data, metadata }: Record<string, unknown>) {
    const { display_id: name = '' } = (transient ?? {}) as { display_id?: string };
    this.#takeText();
    this.#add(() => {
      for (const { cellId, index } of this.#displays.filter((display) => display.name === name)) {
        const output = this.#findCell(cellId)?.youtputs.get(index) as
          | { set(key: string, value: Bundle): void }
          | undefined;
        output?.set('data', data as Bundle);
        output?.set('metadata', metadata as Bundle);
      }
    });
  }

  /** Turns the text that was joined so far into a step. */
  #takeText() {
    const text = this.#text;
    this.#text = undefined;
    if (!text) return;
    this.#add((cell) => this.#appendText(cell, text));
  }

  #appendText(cell: YCodeCell, { name, text }: { name: string; text: string }) {
    const last = cell.youtputs.length - 1;
    const output = last < 0 ? undefined : (cell.youtputs.get(last) as { get(key: string): unknown });
    const continues = output?.get('output_type') === 'stream' && output.get('name') === name;
    if (!continues) {
      this.#end = NO_TEXT;
      cell.updateOutputs(last + 1, last + 1, [{ output_type: 'stream', name, text: '' }]);
    }
    const index = cell.youtputs.length - 1;
    const { lines: before } = this.#end;
    const { lines, row } = writeText(this.#end, text);
    const [old, written] = [before.join('\n'), lines.join('\n')];
    // What is written over takes no place.
    this.#sizes.text += written.length - old.length - text.length;
    if (written.startsWith(old)) cell.appendStreamOutput(index, written.slice(old.length));
    else {
      const { length } = (cell.youtputs.get(index) as { get(key: string): { length: number } }).get('text');
      const same = before.findIndex((line, place) => line !== lines[place]);
      const kept = lines.slice(0, same).join('\n').length;
      cell.removeStreamOutput(index, length - old.length + kept);
      cell.appendStreamOutput(index, written.slice(kept));
    }
    const first = Math.max(0, row - REACHED_LINES);
    this.#end = { lines: lines.slice(first), row: row - first };
  }

  #add(step: (cell: YCodeCell) => void) {
    this.#steps.push(step);
    this.#writeSoon();
  }

  #writeSoon() {
    this.#timer ??= setTimeout(() => this.#write(), JOIN_MS);
  }

  #write() {
    this.#takeText();
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const steps = this.#steps;
    this.#steps = [];
    const cell = this.#findCell(this.#cellId);
    if (!cell) return;
    this.#notebook.transact(() => {
      for (const step of steps) step(cell);
    }, false);
  }

  /** Looked for anew each time: people move and delete cells that run. */
  #findCell(id: string): YCodeCell | undefined {
    const cell = this.#notebook.cells.find((candidate) => candidate.getId() === id);
    return cell?.cell_type === 'code' ? (cell as YCodeCell) : undefined;
  }
}

/** The last lines of a text, and in which of them the cursor is. */
interface TextEnd {
  lines: string[];
  row: number;
}

export const NO_TEXT: TextEnd = { lines: [''], row: 0 };

/** How far up the cursor can go from where it is. Programs draw no more bars than that below each other. */
const REACHED_LINES = 20;

// oxlint-disable-next-line no-control-regex -- terminals speak in control characters
const MOVES = /(\n|\x1b\[\d*[AB])/;
// oxlint-disable-next-line no-control-regex
const ERASES_LINE = /\x1b\[[02]?K/;

/** What stands on the screen after more text, whose cursor may go back and up: `10%\r20%` is `20%`. */
export function writeText(end: TextEnd, text: string): TextEnd {
  const lines = [...end.lines];
  let { row } = end;
  for (const part of text.replaceAll('\r\n', '\n').split(MOVES)) {
    if (!MOVES.test(part)) {
      lines[row] = rewriteLine(lines[row] + part);
      continue;
    }
    lines[row] = lines[row]!.replace(/\r$/, '');
    const count = Number(part.slice(2, -1)) || 1;
    if (part === '\n') row++;
    else row = part.endsWith('A') ? Math.max(0, row - count) : Math.min(lines.length - 1, row + count);
    // What comes next is written over what stands there.
    lines[row] = lines[row] ? `${lines[row]}\r` : '';
  }
  return { lines, row };
}

function rewriteLine(line: string): string {
  if (!/[\r\b]/.test(line)) return line;
  // The next text may write over this line, so its last return stays.
  const end = line.endsWith('\r') ? '\r' : '';
  const written = line
    .split('\r')
    .filter((part) => part !== '')
    .reduce((before, part) => part + (ERASES_LINE.test(part) ? '' : before.slice(part.length)), '');
  return eraseBackwards(written) + end;
}

function eraseBackwards(line: string): string {
  if (!line.includes('\b')) return line;
  const characters: string[] = [];
  for (const character of line) {
    if (character === '\b') characters.pop();
    else characters.push(character);
  }
  return characters.join('');
}
