import { setTimeout as delay } from 'node:timers/promises';
import { type BufferedPort, type Disposer, type Logger, messageOf } from '@vorn/kernel';
import { TerminalRequest, type TerminalReadResult, type TerminalStatus, type TerminalUpdate } from '../../contracts';
import type { PtyAdapter, PtyExit, PtyProcess } from '../shells/PtyAdapter';
import { buildShellEnvironment, shellCandidates, spawnFirstShell } from '../shells/shellLaunch';
import { firstLine, freshScreen } from '../text/beginBelow';
import { tailPlainText } from '../text/plainText';
import type { TerminalHistory, TerminalKey } from './TerminalHistory';
import { TerminalPages } from './TerminalPages';

const LABEL_LENGTH = 128;

export interface TerminalSessionOptions {
  adapter: PtyAdapter;
  platform: NodeJS.Platform;
  environment: () => NodeJS.ProcessEnv;
  environmentReady: () => Promise<void>;
  /** How long a new shell waits for the size of the page that shows it. */
  firstSizeMs: number;
  /** How long a shell has to end by itself. */
  killGraceMs: number;
  logger: Logger;
  /** The shell has ended by itself. */
  onExited(exit: PtyExit): void;
  onStarted(): void;
  /** The shell has failed before anybody used it. */
  onFailed(): void;
  onLabelChanged(label: string): void;
}

interface TerminalPlace {
  cwd: string;
  cols: number;
  rows: number;
}

/** One terminal: its shell, what it has shown, and the pages that show it. */
export class TerminalSession {
  readonly key: TerminalKey;
  readonly history: TerminalHistory;
  readonly #options: TerminalSessionOptions;
  readonly #pages = new TerminalPages((flows) => (flows ? this.#process?.resume() : this.#process?.pause()));
  #place: TerminalPlace;
  #status: TerminalStatus = 'starting';
  #exit: { exitCode: number | null; exitSignal: number | null } = { exitCode: null, exitSignal: null };
  #acceptedInputCount = 0;
  /** Whether anything was typed into the present shell. */
  #isUsed = false;
  #defaultLabel = '';
  #programLabel: string | null = null;
  #reportedLabel: string | undefined;
  #process: PtyProcess | undefined;
  #listeners: Disposer[] = [];
  /** The start that is under way: whoever else wants a shell gets the same one. */
  #launch: Promise<boolean> | undefined;
  #tellSize = () => {};
  /** Settles with the size of the first page: a shell that starts in another one breaks its prompt there. */
  readonly #sizeKnown = new Promise<void>((resolve) => (this.#tellSize = resolve));
  #ended = false;

  constructor(key: TerminalKey, place: TerminalPlace, history: TerminalHistory, options: TerminalSessionOptions) {
    this.key = key;
    this.#place = place;
    this.history = history;
    this.#options = options;
  }

  get cwd(): string {
    return this.#place.cwd;
  }

  get label(): string {
    return this.#programLabel ?? this.#defaultLabel;
  }

  /** The process id of the running shell. */
  get pid(): number | undefined {
    return this.#status === 'running' ? this.#process?.pid : undefined;
  }

  setDefaultLabel(label: string): void {
    this.#defaultLabel = label.slice(0, LABEL_LENGTH);
    this.#reportLabel();
  }

  /** The name of the program that the shell runs, or null. */
  setProgramLabel(name: string | null): void {
    const label = name?.trim().slice(0, LABEL_LENGTH) || null;
    if (label === this.#programLabel) return;
    this.#programLabel = label;
    this.#pages.broadcast({ type: 'label', label: this.label });
    this.#reportLabel();
  }

  #reportLabel(): void {
    if (this.label === this.#reportedLabel) return;
    this.#reportedLabel = this.label;
    this.#options.onLabelChanged(this.label);
  }

  /** Ends the shell and empties the terminal, for a new shell in another folder. */
  async moveTo(place: TerminalPlace): Promise<void> {
    await this.#launch;
    await this.#endShell();
    this.#place = place;
    this.#setStatus('starting', { silent: true });
    this.history.clear();
    await this.history.save();
  }

  /** Joins a page to the terminal, and starts a shell where none was started yet. */
  async show(port: BufferedPort): Promise<void> {
    const page = this.#pages.add(port, () => this.#snapshot());
    port.onMessage((message) => {
      const request = TerminalRequest.safeParse(message);
      if (!request.success) send(port, { type: 'error', message: 'Invalid terminal message.' });
      else if (request.data.type === 'drawn') page.drawn(request.data.count);
      else void this.#answer(port, request.data);
    });
    page.show();
    if (!this.#process && this.#status === 'starting') await this.#startShell();
  }

  #snapshot(): TerminalUpdate {
    return {
      type: 'snapshot',
      status: this.#status,
      cwd: this.cwd,
      history: this.history.text,
      acceptedInputCount: this.#acceptedInputCount,
      ...this.#exit,
      label: this.label,
    };
  }

  async #answer(port: BufferedPort, request: Exclude<TerminalRequest, { type: 'drawn' }>): Promise<void> {
    try {
      if (request.type === 'input') this.#write(request.data);
      else if (request.type === 'resize') this.#resize(request);
      else if (request.type === 'clear') await this.#clear();
      else await this.#restart();
      if ('requestId' in request) send(port, { type: 'ack', requestId: request.requestId, ok: true });
      if (request.type === 'input') {
        this.#pages.broadcast({ type: 'input-accepted', count: this.#acceptedInputCount });
      }
    } catch (error) {
      const message = messageOf(error, 'The terminal did not answer.');
      if ('requestId' in request) {
        send(port, { type: 'ack', requestId: request.requestId, ok: false, error: message });
      } else send(port, { type: 'error', message });
    }
  }

  #write(text: string): void {
    if (!this.#process || this.#status !== 'running') throw new Error('The shell is not running.');
    this.#process.write(text);
    this.#isUsed = true;
    this.#acceptedInputCount += 1;
  }

  #resize({ cols, rows }: { cols: number; rows: number }): void {
    this.#place = { ...this.#place, cols, rows };
    this.#tellSize();
    this.#process?.resize(cols, rows);
  }

  async #clear(): Promise<void> {
    this.history.clear();
    this.#pages.broadcast({ type: 'cleared' });
    await this.history.save();
  }

  async #restart(): Promise<void> {
    await this.#launch;
    // With a full disk this fails, and the old shell goes on.
    await this.#clear();
    await this.#endShell();
    this.#setStatus('starting');
    if (!(await this.#startShell())) throw new Error('The replacement shell could not be started.');
  }

  #startShell(): Promise<boolean> {
    this.#launch ??= this.#launchShell().finally(() => (this.#launch = undefined));
    return this.#launch;
  }

  async #launchShell(): Promise<boolean> {
    const { adapter, platform, environment, environmentReady, firstSizeMs } = this.#options;
    try {
      await Promise.all([environmentReady(), Promise.race([this.#sizeKnown, delay(firstSizeMs)])]);
      if (this.#ended) return false;
      const env = environment();
      const { cols, rows } = this.#place;
      const options = { ...this.#place, env: buildShellEnvironment(env) };
      const shell = await spawnFirstShell(adapter, options, shellCandidates(platform, env));
      if (this.#ended) {
        shell.kill('SIGKILL');
        return false;
      }
      if (cols !== this.#place.cols || rows !== this.#place.rows) shell.resize(this.#place.cols, this.#place.rows);
      this.#follow(shell);
      return true;
    } catch (error) {
      this.#setStatus('error');
      this.#pages.broadcast({ type: 'error', message: `Could not start a shell: ${messageOf(error)}` });
      return false;
    }
  }

  #follow(shell: PtyProcess): void {
    let earlier = this.history.text;
    if (earlier) this.#record(freshScreen(earlier));
    this.#process = shell;
    this.#isUsed = false;
    this.#listeners = [
      shell.onData((text) => {
        if (earlier) this.#record(firstLine(earlier, text));
        earlier = '';
        this.#record(text, this.#place.cols);
      }),
      shell.onExit((exit) => {
        this.#detach();
        if (exit.exitCode !== 0 && !this.#isUsed) return this.#failAtStart(exit.exitCode);
        this.#exit = { exitCode: exit.exitCode, exitSignal: exit.signal };
        this.#setStatus('exited');
        void this.history.save().catch(this.#logWriteFailure);
        this.#options.onExited(exit);
      }),
    ];
    this.#setStatus('running');
    this.#options.onStarted();
  }

  /** A terminal that closed at once would take along what the person's startup files have said. */
  #failAtStart(exitCode: number): void {
    this.#setStatus('error');
    this.#pages.broadcast({ type: 'error', message: `The shell ended as soon as it started, with code ${exitCode}.` });
    this.#options.onFailed();
  }

  #record(output: string, columns?: number): void {
    this.history.append(output, columns);
    this.#pages.broadcast({ type: 'output', data: output });
  }

  #setStatus(status: TerminalStatus, { silent = false } = {}): void {
    this.#status = status;
    if (status !== 'exited') this.#exit = { exitCode: null, exitSignal: null };
    if (!silent) this.#pages.broadcast({ type: 'status', status, ...(status === 'exited' && this.#exit) });
  }

  #detach(): void {
    for (const remove of this.#listeners) void remove();
    this.#listeners = [];
    this.#process = undefined;
    this.setProgramLabel(null);
  }

  /** Ends the shell and what it runs in the background. Nobody is told of an exit that we cause ourselves. */
  async #endShell(): Promise<void> {
    const shell = this.#process;
    if (!shell) return;
    this.#detach();
    const exited = new Promise<void>((resolve) => shell.onExit(() => resolve()));
    // A shell that waits for its pages would not even read the signal's consequences.
    shell.resume();
    const { platform, killGraceMs } = this.#options;
    const kill = (signal: string) => {
      try {
        shell.kill(platform === 'win32' ? undefined : signal);
      } catch {
        // It has ended already.
      }
    };
    // Interactive shells ignore the first; at the second they hang up on their background jobs too.
    kill('SIGTERM');
    if (platform !== 'win32') kill('SIGHUP');
    const late = Symbol('late');
    const timeout = new AbortController();
    const outcome = await Promise.race([exited, delay(killGraceMs, late, { signal: timeout.signal })]);
    if (outcome === late) kill('SIGKILL');
    timeout.abort();
  }

  /** Ends everything but what is on disk, which the caller decides. */
  async end({ tell }: { tell: boolean }): Promise<void> {
    this.#ended = true;
    this.#tellSize();
    await this.#endShell();
    if (tell) this.#pages.broadcast({ type: 'status', status: 'closed' });
    this.#pages.close();
  }

  read(lines: number): TerminalReadResult {
    return {
      status: this.#status,
      label: this.label || null,
      cwd: this.cwd,
      ...this.#exit,
      ...tailPlainText(this.history.text, lines),
    };
  }

  readonly #logWriteFailure = (error: unknown) =>
    this.#options.logger.error('Could not persist terminal history.', { ...this.key, error });
}

const send = (port: BufferedPort, update: TerminalUpdate) => port.postMessage(update);
