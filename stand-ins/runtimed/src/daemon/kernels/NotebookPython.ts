import {
  NotebookRequestError,
  type CellRun,
  type Lifecycle,
  type NotebookMethods,
  type RuntimeState,
} from '@vorn/notebook-client/protocol';
import type { NotebookDocument } from '../documents/NotebookDocument';
import { NotebookEnvironment } from '../environments/NotebookEnvironment';
import type { Python } from '../environments/findPython';
import { waitForSetup } from '../environments/waitForSetup';
import { CellOutput, type Display } from './CellOutput';
import { Kernel, type WrittenCode } from './Kernel';
import { kernelEnvironment } from './kernelEnvironment';

type Status = 'ok' | 'error' | 'aborted';

interface WaitingCell {
  id: string;
  code: string;
  finish: (status: Status) => void;
  finished: Promise<Status>;
}

type PythonState = Pick<RuntimeState, 'lifecycle' | 'problem' | 'python' | 'missingPackages'>;

export interface PythonEvents {
  onStateChange(changes: Partial<RuntimeState>): void;
  onRun(cell: string, run: CellRun | null): void;
}

/** How it is while something is missing. */
const HELD_BACK: Lifecycle[] = ['AwaitingTrust', 'Installing', 'SettingUp'];

/** The Python of one notebook. It starts with the first cell, and runs them one after another. */
export class NotebookPython {
  readonly runs = new Map<string, CellRun>();
  readonly #document: NotebookDocument;
  readonly #environment: NotebookEnvironment;
  readonly #socketFolder: string;
  readonly #events: PythonEvents;
  #displays: Display[] = [];
  #state: PythonState;
  #kernel?: Kernel;
  #waiting: WaitingCell[] = [];
  #running?: WaitingCell;
  #work?: Promise<void>;
  #installation?: Promise<void>;
  /** Ends that. */
  #installing?: AbortController;
  /** Ends a start that is under way. */
  #starting?: AbortController;

  constructor(document: NotebookDocument, socketFolder: string, events: PythonEvents) {
    this.#document = document;
    this.#environment = new NotebookEnvironment(document, () => void this.prepare());
    this.#socketFolder = socketFolder;
    this.#events = events;
    this.#state = {
      lifecycle: document.hadPython ? 'Ended' : 'NotStarted',
      problem: null,
      python: null,
      missingPackages: [],
    };
  }

  get current() {
    return this.#state;
  }
  /** Cells that wait for a person don't keep anything alive. */
  get isBusy() {
    return this.#running !== undefined || (this.#waiting.length > 0 && this.#state.lifecycle !== 'AwaitingTrust');
  }
  /** Whether it has variables, or cells that wait for it. */
  get hasBegun() {
    return this.#kernel !== undefined || this.#waiting.length > 0;
  }

  /** Finds out which Python it will be and what it lacks, so that people see it before they run anything. */
  async prepare() {
    try {
      await this.#refresh();
    } catch (error) {
      if (!this.#kernel) this.#change({ lifecycle: 'Failed', problem: (error as Error).message });
    }
  }

  async dependencies() {
    await this.#refresh();
    return this.#environment.status;
  }

  packages() {
    return this.#environment.list();
  }

  plotScript() {
    return this.#environment.plotScript();
  }

  /** Installs the packages that wait, then runs the cells that do. */
  approve({ fingerprint }: NotebookMethods['approve'][0]): Promise<void> {
    this.#installation ??= this.#install(fingerprint).finally(() => (this.#installation = undefined));
    return this.#installation;
  }

  async #install(fingerprint: string) {
    const { signal } = (this.#installing = new AbortController());
    this.#change({ lifecycle: this.#kernel ? 'Running' : 'Installing', problem: null });
    try {
      await this.#environment.install(fingerprint, signal).finally(() => (this.#installing = undefined));
    } catch (error) {
      await this.#refresh();
      if (signal.aborted) return;
      this.#change({ problem: `The packages could not be installed. ${(error as Error).message}` });
      throw error;
    }
    await this.#refresh();
    this.#change({ problem: this.#environment.problem });
    if (!this.#kernel) this.#start(true);
    else if (this.#environment.python?.executable !== this.#state.python?.executable) {
      this.#change({ problem: 'Restart Python to use the new packages.' });
    }
  }

  async execute({ cells }: NotebookMethods['execute'][0]): Promise<NotebookMethods['execute'][1]> {
    const found = cells.map(({ id, code }) => {
      const cell = this.#document.notebook.cells.find((candidate) => candidate.getId() === id);
      if (!cell) throw new NotebookRequestError('The cell was deleted.', 'CHANGED');
      const source = cell.getSource();
      if (code !== undefined && code !== source) {
        throw new NotebookRequestError('The cell was changed meanwhile.', 'CHANGED');
      }
      return { id, code: source, isCode: cell.cell_type === 'code' };
    });
    const runs = found.filter(({ isCode }) => isCode).map(({ id, code }) => this.#enqueue(id, code));
    this.#start();
    const statuses = await Promise.all(runs);
    return { status: statuses.find((status) => status !== 'ok') ?? 'ok' };
  }

  /** A cell that waits already keeps its place, and runs as it is now. */
  #enqueue(id: string, code: string): Promise<Status> {
    const waiting = this.#waiting.find((cell) => cell.id === id);
    if (waiting) {
      waiting.code = code;
      return waiting.finished;
    }
    let finish!: WaitingCell['finish'];
    const finished = new Promise<Status>((resolve) => (finish = resolve));
    this.#waiting.push({ id, code, finish, finished });
    if (this.#running?.id !== id) this.#noteRun(id, { status: 'waiting' });
    return finished;
  }

  interrupt() {
    this.#dropWaiting();
    if (!this.#kernel) this.#installing?.abort();
    if (this.#running) this.#kernel?.interrupt();
  }

  stopCells({ cells }: NotebookMethods['stopCells'][0]) {
    const isMeant = ({ id }: WaitingCell) => cells.includes(id);
    this.#dropWaiting(isMeant);
    if (this.#running && isMeant(this.#running)) this.#kernel?.interrupt();
  }

  async restart() {
    const askedAt = Date.now();
    await this.end();
    this.#environment.forgetFailures();
    // Those that came meanwhile run with the new one.
    for (const [id, { startedAt = Infinity }] of this.runs) if (startedAt <= askedAt) this.#noteRun(id, null);
    this.#start(true);
    await this.#work;
  }

  async complete({ code, cursor }: NotebookMethods['complete'][0]): Promise<NotebookMethods['complete'][1]> {
    // Python counts characters, JavaScript halves of them.
    const toPython = (position: number) => Array.from(code.slice(0, position)).length;
    const fromPython = (position: number) => Array.from(code).slice(0, position).join('').length;
    const none = { matches: [], start: cursor, end: cursor };
    if (!this.#kernel || this.#running) return none;
    const answer = await this.#kernel.request('complete', { code, cursor_pos: toPython(cursor) });
    if (answer?.status !== 'ok') return none;
    return {
      matches: answer.matches as string[],
      start: fromPython(answer.cursor_start as number),
      end: fromPython(answer.cursor_end as number),
    };
  }

  async close() {
    this.#environment.close();
    await this.end();
  }

  /** Ends Python on purpose. */
  async end() {
    this.#dropWaiting();
    this.#starting?.abort();
    const [kernel, work] = [this.#kernel, this.#work];
    this.#kernel = undefined;
    await kernel?.end();
    await work;
    // A cell that was run meanwhile starts the next one.
    if (kernel && !this.#kernel && !this.#work) this.#change({ lifecycle: 'NotStarted' });
  }

  /** Works on what waits, unless it does so already. */
  #start(evenWithoutCells = false) {
    // Work that ends at once would end before it is noted, and keep all that follows from being done.
    if (this.#waiting.length === 0 && (this.#kernel || !evenWithoutCells)) return;
    this.#work ??= (async () => {
      try {
        if (!this.#kernel) await this.#startKernel();
        while (this.#waiting.length > 0 && this.#kernel) await this.#runNext(this.#kernel);
      } catch (error) {
        // Who ended the start dropped what waited for it. Cells that came since wait for the next one.
        if (this.#starting?.signal.aborted) return this.#change({ lifecycle: 'NotStarted' });
        this.#change({ lifecycle: 'Failed', problem: (error as Error).message });
        this.#dropWaiting();
      } finally {
        this.#work = undefined;
      }
    })();
  }

  /** Looks which Python there is, and tells what it lacks. Packages that are missing hold back its start. */
  async #refresh(signal?: AbortSignal) {
    await waitForSetup(() => this.#change({ lifecycle: 'SettingUp' }), signal);
    const python = await this.#environment.refresh();
    const { missing } = this.#environment;
    const { lifecycle } = this.#state;
    this.#change({
      // One that runs is replaced when it is started anew.
      ...(!this.#kernel && { python: toInfo(python) }),
      missingPackages: missing,
      // Who only looks while packages are installed changes nothing.
      ...(!this.#kernel && !this.#installing && missing.length > 0 && { lifecycle: 'AwaitingTrust' }),
      ...(missing.length === 0 &&
        !this.#installing &&
        HELD_BACK.includes(lifecycle) && { lifecycle: 'NotStarted', problem: null }),
    });
    // Somebody else may have installed what they waited for.
    if (missing.length === 0 && this.#waiting.length > 0) this.#start();
  }

  async #startKernel() {
    const { signal } = (this.#starting = new AbortController());
    // What else would be missing is on its way.
    await this.#installation?.catch(() => {});
    this.#environment.allowToRun();
    await this.#refresh(signal);
    if (this.#environment.missing.length > 0) return;
    this.#change({ lifecycle: 'Starting', problem: this.#environment.problem });
    const python = await this.#environment.prepare();
    const kernel = await Kernel.start({
      python: python.executable,
      cwd: this.#environment.folder,
      environment: kernelEnvironment(python, this.#socketFolder),
      socketFolder: this.#socketFolder,
      signal,
    });
    this.#kernel = kernel;
    this.#displays = [];
    this.#document.notePython();
    this.#change({ lifecycle: 'Running' });
    void kernel.ended.then(() => {
      if (this.#kernel !== kernel) return;
      this.#kernel = undefined;
      this.#dropWaiting();
      this.#change({ lifecycle: 'Ended' });
    });
  }

  async #runNext(kernel: Kernel) {
    const cell = this.#waiting.shift()!;
    // Who deletes a cell that waits doesn't want it to run.
    if (!this.#document.notebook.cells.some((candidate) => candidate.getId() === cell.id)) return this.#drop(cell);
    this.#running = cell;
    const startedAt = Date.now();
    this.#noteRun(cell.id, { status: 'running', startedAt });
    const output = new CellOutput(this.#document.notebook, cell.id, this.#displays);
    const { status, executionCount, written = [] } = await kernel.execute(cell.code, output);
    output.finish(executionCount);
    for (const code of written) this.#takeWritten(cell, code);
    this.#running = undefined;
    // After a restart other cells wait, for another Python.
    if (status !== 'ok' && this.#kernel === kernel) this.#dropWaiting();
    const waitsAgain = this.#waiting.some(({ id }) => id === cell.id);
    const done: CellRun = { status: 'done', startedAt, duration: Date.now() - startedAt };
    this.#noteRun(cell.id, waitsAgain ? { status: 'waiting' } : done);
    cell.finish(status);
    // The cell may have installed them.
    if (this.#state.missingPackages.length > 0) void this.prepare();
  }

  /** Code that somebody has changed since it ran stays as it is: the new one comes below it. */
  #takeWritten({ id, code }: WaitingCell, { text, replace }: WrittenCode) {
    const { notebook } = this.#document;
    const index = notebook.cells.findIndex((cell) => cell.getId() === id);
    if (replace && notebook.cells[index]?.getSource() === code) notebook.cells[index].setSource(text);
    else notebook.insertCell(index + 1 || notebook.cells.length, { cell_type: 'code', source: text });
  }

  #dropWaiting(isMeant: (cell: WaitingCell) => boolean = () => true) {
    const dropped = this.#waiting.filter(isMeant);
    this.#waiting = this.#waiting.filter((cell) => !isMeant(cell));
    for (const cell of dropped) this.#drop(cell);
  }

  #drop({ id, finish }: WaitingCell) {
    if (this.#running?.id !== id) this.#noteRun(id, null);
    finish('aborted');
  }

  #noteRun(id: string, run: CellRun | null) {
    if (run) this.runs.set(id, run);
    else this.runs.delete(id);
    this.#events.onRun(id, run);
  }

  #change(changes: Partial<PythonState>) {
    this.#state = { ...this.#state, ...changes };
    this.#events.onStateChange(changes);
  }
}

const toInfo = ({ name, version, executable }: Python) => ({ name, version, executable });
