import { NotebookRequestError, type CellRun, type NotebookMethods, type RuntimeState } from '../../protocol';
import type { NotebookDocument } from '../documents/NotebookDocument';
import { findPython, type Python } from '../environments/findPython';
import { CellOutput } from './CellOutput';
import { Kernel } from './Kernel';

type Status = 'ok' | 'error' | 'aborted';

interface WaitingCell {
  id: string;
  code: string;
  finish: (status: Status) => void;
}

export interface PythonEvents {
  onStateChange(changes: Partial<RuntimeState>): void;
  onRun(cell: string, run: CellRun | null): void;
}

/** The Python of one notebook. It starts with the first cell, and runs them one after another. */
export class NotebookPython {
  readonly runs = new Map<string, CellRun>();
  private kernel?: Kernel;
  private python?: Python;
  private waiting: WaitingCell[] = [];
  private running?: WaitingCell;
  private work?: Promise<void>;
  private readonly displays: ConstructorParameters<typeof CellOutput>[2] = new Map();
  private state: Pick<RuntimeState, 'lifecycle' | 'problem' | 'python' | 'missingPackages'>;

  constructor(
    private readonly document: NotebookDocument,
    private readonly socketFolder: string,
    private readonly events: PythonEvents,
  ) {
    this.state = {
      lifecycle: document.hadPython ? 'Ended' : 'NotStarted',
      problem: null,
      python: null,
      missingPackages: [],
    };
  }

  get current() {
    return this.state;
  }
  get isBusy() {
    return this.running !== undefined || this.waiting.length > 0;
  }
  get isRunning() {
    return this.kernel !== undefined;
  }

  /** Finds out which Python it will be, so that people see it before they run anything. */
  async prepare() {
    const python = await this.find().catch(() => undefined);
    if (python) this.change({ python: toInfo(python) });
  }

  async execute({ cells }: NotebookMethods['execute'][0]): Promise<NotebookMethods['execute'][1]> {
    const found = cells.map(({ id, code }) => {
      const cell = this.document.notebook.cells.find((candidate) => candidate.getId() === id);
      if (!cell) throw new NotebookRequestError('The cell was deleted.', 'CHANGED');
      const source = cell.getSource();
      if (code !== undefined && code !== source) {
        throw new NotebookRequestError('The cell was changed meanwhile.', 'CHANGED');
      }
      return { id, code: source, isCode: cell.cell_type === 'code' };
    });
    const runs = found
      .filter(({ isCode, id }) => isCode && !this.waiting.some((cell) => cell.id === id))
      .map(
        ({ id, code }) =>
          new Promise<Status>((finish) => {
            this.waiting.push({ id, code, finish });
            this.noteRun(id, { status: 'waiting' });
          }),
      );
    this.start();
    const statuses = await Promise.all(runs);
    return { status: statuses.find((status) => status !== 'ok') ?? 'ok' };
  }

  interrupt() {
    this.dropWaiting();
    if (this.running) this.kernel?.interrupt();
  }

  async restart() {
    this.dropWaiting();
    await this.end();
    for (const id of this.runs.keys()) this.noteRun(id, null);
    this.start(true);
    await this.work;
  }

  async complete({ code, cursor }: NotebookMethods['complete'][0]): Promise<NotebookMethods['complete'][1]> {
    // Python counts characters, JavaScript halves of them.
    const toPython = (position: number) => Array.from(code.slice(0, position)).length;
    const fromPython = (position: number) => Array.from(code).slice(0, position).join('').length;
    const none = { matches: [], start: cursor, end: cursor };
    if (!this.kernel || this.running) return none;
    const answer = await this.kernel.request('complete', { code, cursor_pos: toPython(cursor) });
    if (answer?.status !== 'ok') return none;
    return {
      matches: answer.matches as string[],
      start: fromPython(answer.cursor_start as number),
      end: fromPython(answer.cursor_end as number),
    };
  }

  /** Ends Python on purpose. */
  async end() {
    const { kernel } = this;
    this.kernel = undefined;
    this.document.notePython(false);
    await kernel?.end();
    await this.work;
    this.change({ lifecycle: 'NotStarted' });
  }

  private async find(): Promise<Python | undefined> {
    const { folder } = this.document;
    this.python = await findPython(folder ?? '/');
    return this.python;
  }

  /** Works on what waits, unless it does so already. */
  private start(evenWithoutCells = false) {
    this.work ??= (async () => {
      try {
        if (this.waiting.length > 0 || evenWithoutCells) await this.startKernel();
        while (this.waiting.length > 0 && this.kernel) await this.runNext(this.kernel);
      } catch (error) {
        this.change({ lifecycle: 'Failed', problem: (error as Error).message });
        this.dropWaiting();
      } finally {
        this.work = undefined;
      }
    })();
  }

  private async startKernel() {
    if (this.kernel) return;
    const python = await this.find();
    if (!python) throw new Error('No Python was found that can run notebooks. Install the package python3-ipykernel.');
    this.change({ lifecycle: 'Starting', problem: null, python: toInfo(python) });
    const kernel = await Kernel.start({
      python: python.executable,
      cwd: this.document.folder ?? '/',
      environment: process.env,
      socketFolder: this.socketFolder,
    });
    this.kernel = kernel;
    this.document.notePython(true);
    this.change({ lifecycle: 'Running' });
    void kernel.ended.then(() => {
      if (this.kernel !== kernel) return;
      this.kernel = undefined;
      this.dropWaiting();
      this.change({ lifecycle: 'Ended' });
    });
  }

  private async runNext(kernel: Kernel) {
    const cell = this.waiting.shift()!;
    this.running = cell;
    const startedAt = Date.now();
    this.noteRun(cell.id, { status: 'running', startedAt });
    const output = new CellOutput(this.document.notebook, cell.id, this.displays);
    const { status, executionCount } = await kernel.execute(cell.code, output.take);
    output.finish(executionCount);
    this.running = undefined;
    this.noteRun(cell.id, { status: 'done', startedAt, duration: Date.now() - startedAt });
    if (status !== 'ok') this.dropWaiting();
    cell.finish(status);
  }

  private dropWaiting() {
    for (const { id, finish } of this.waiting.splice(0)) {
      this.noteRun(id, null);
      finish('aborted');
    }
  }

  private noteRun(id: string, run: CellRun | null) {
    if (run) this.runs.set(id, run);
    else this.runs.delete(id);
    this.events.onRun(id, run);
  }

  private change(changes: Partial<typeof this.state>) {
    this.state = { ...this.state, ...changes };
    this.events.onStateChange(changes);
  }
}

const toInfo = ({ name, version, executable }: Python) => ({ name, version, executable });
