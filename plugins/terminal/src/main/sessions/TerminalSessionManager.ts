import { type BufferedPort, type Logger, silentLogger } from '@vorn/kernel';
import type { TerminalConnectArgs, TerminalReadResult } from '../../contracts';
import { findProgramInFront, listForegroundProcesses } from '../shells/foregroundProcess';
import { type PtyAdapter, type PtyExit, ptyAdapter } from '../shells/PtyAdapter';
import { tailPlainText } from '../text/plainText';
import { historyFile, readHistory, TerminalHistory, type TerminalKey } from './TerminalHistory';
import { TerminalSession } from './TerminalSession';

export interface TerminalSessionManagerOptions {
  storageFolder: string;
  /** The folder in which a terminal runs that asks for this one, or for none. */
  resolveCwd(cwd: string | undefined): Promise<string>;
  environmentReady?: () => Promise<void>;
  onSessionExited?: (key: TerminalKey, exit: PtyExit) => void;
  onLabelChanged?: (key: TerminalKey, label: string) => void;
  /** A shell was started or has ended. */
  onRunningChanged?: () => void;
  adapter?: PtyAdapter;
  platform?: NodeJS.Platform;
  environment?: () => NodeJS.ProcessEnv;
  firstSizeMs?: number;
  persistDebounceMs?: number;
  killGraceMs?: number;
  processPollIntervalMs?: number;
  logger?: Logger;
}

const nameOf = ({ sessionId, terminalId }: TerminalKey) => `${sessionId}\0${terminalId}`;

/** All terminals of the program. They outlive the pages that show them, and their output outlives the program. */
export class TerminalSessionManager {
  readonly #options;
  readonly #sessions = new Map<string, TerminalSession>();
  readonly #creations = new Map<string, Promise<TerminalSession>>();
  /** A terminal that was closed stays closed: a late page must not bring it back. */
  readonly #closed = new Set<string>();
  #pollTimer: NodeJS.Timeout | undefined;
  #polling = false;
  #disposed = false;

  constructor(options: TerminalSessionManagerOptions) {
    this.#options = {
      environmentReady: async () => {},
      onSessionExited: () => {},
      onLabelChanged: () => {},
      onRunningChanged: () => {},
      adapter: ptyAdapter,
      platform: process.platform,
      environment: () => process.env,
      firstSizeMs: 300,
      persistDebounceMs: 40,
      killGraceMs: 1000,
      processPollIntervalMs: 1000,
      logger: silentLogger,
      ...options,
    };
  }

  /** Joins a page's port to its terminal. Fails when the terminal is closed or its folder refused. */
  async attach(port: BufferedPort, args: TerminalConnectArgs): Promise<void> {
    const key = { sessionId: args.sessionId, terminalId: args.terminalId };
    this.#checkUsable(key);
    const cwd = await this.#options.resolveCwd(args.cwd);
    this.#checkUsable(key);
    const place = { cwd, cols: args.cols, rows: args.rows };
    const session = await this.#sessionFor(key, place);
    this.#checkUsable(key);
    session.setDefaultLabel(args.initialLabel);
    const isElsewhere = args.cwd !== undefined && cwd !== session.cwd;
    // What runs there may hold unsaved work.
    if (isElsewhere && !(await this.programInFront(key))) await session.moveTo(place);
    this.#checkUsable(key);
    await session.show(port);
  }

  #checkUsable(key: TerminalKey): void {
    if (this.#disposed) throw new Error('Terminal manager is disposed.');
    if (this.#closed.has(nameOf(key))) throw new Error('Terminal session is closed.');
  }

  async #sessionFor(key: TerminalKey, place: { cwd: string; cols: number; rows: number }): Promise<TerminalSession> {
    const name = nameOf(key);
    const known = this.#sessions.get(name) ?? this.#creations.get(name);
    if (known) return known;
    const creation = this.#createSession(key, place);
    this.#creations.set(name, creation);
    try {
      const session = await creation;
      this.#sessions.set(name, session);
      return session;
    } finally {
      this.#creations.delete(name);
    }
  }

  async #createSession(key: TerminalKey, place: { cwd: string; cols: number; rows: number }): Promise<TerminalSession> {
    const { storageFolder, persistDebounceMs, logger, onSessionExited, onLabelChanged, onRunningChanged } =
      this.#options;
    const file = historyFile(storageFolder, key);
    const history = new TerminalHistory({
      file,
      text: (await readHistory(file)) ?? '',
      pauseMs: persistDebounceMs,
      onWriteFailed: (error) => logger.error('Could not persist terminal history.', { ...key, error }),
    });
    return new TerminalSession(key, place, history, {
      ...this.#options,
      onStarted: () => {
        this.#pollSoon(0);
        onRunningChanged();
      },
      onFailed: onRunningChanged,
      onExited(exit) {
        onSessionExited(key, exit);
        onRunningChanged();
      },
      onLabelChanged: (label) => onLabelChanged(key, label),
    });
  }

  isRunning(key: TerminalKey): boolean {
    return this.#sessions.get(nameOf(key))?.pid !== undefined;
  }

  /** The name of the program that would end with the terminal; null while its shell waits for a command. */
  async programInFront(key: TerminalKey): Promise<string | null> {
    const pid = this.#sessions.get(nameOf(key))?.pid;
    return pid === undefined ? null : findProgramInFront(pid);
  }

  /** The names of the programs that would end with all terminals. */
  async programsInFront(): Promise<string[]> {
    const names = await Promise.all([...this.#sessions.values()].map(({ key }) => this.programInFront(key)));
    return names.filter((name) => name !== null);
  }

  /** Ends a terminal for good; its pages are told. */
  async close(key: TerminalKey, { deleteHistory = false } = {}): Promise<void> {
    const name = nameOf(key);
    this.#closed.add(name);
    const session = this.#sessions.get(name) ?? (await this.#creations.get(name)?.catch(() => undefined));
    this.#sessions.delete(name);
    if (session) {
      await session.end({ tell: true });
      this.#options.onRunningChanged();
    }
    const { history } = session ?? {
      history: new TerminalHistory({
        file: historyFile(this.#options.storageFolder, key),
        text: '',
        pauseMs: 0,
        onWriteFailed: () => {},
      }),
    };
    if (deleteHistory) await history.delete();
    else if (session) await history.save();
  }

  /** The last lines of a terminal, also of one that has not been opened since the start; null where there is none. */
  async read(key: TerminalKey, lines: number): Promise<TerminalReadResult | null> {
    const name = nameOf(key);
    const session = this.#sessions.get(name) ?? (await this.#creations.get(name));
    if (session) return session.read(lines);
    if (this.#closed.has(name)) return null;
    const history = await readHistory(historyFile(this.#options.storageFolder, key));
    if (history === undefined) return null;
    const nothing = { label: null, cwd: null, exitCode: null, exitSignal: null };
    return { status: 'closed', ...nothing, ...tailPlainText(history, lines) };
  }

  async dispose(): Promise<void> {
    if (this.#disposed) return;
    this.#disposed = true;
    clearTimeout(this.#pollTimer);
    await Promise.allSettled(this.#creations.values());
    const sessions = [...this.#sessions.values()];
    this.#sessions.clear();
    await Promise.allSettled(
      sessions.map(async (session) => {
        // What was shown last is on disk first: the program may not wait for a slow shell.
        await session.history.save();
        await session.end({ tell: false });
      }),
    );
  }

  /** Looks again and again which programs run, as long as a shell runs. */
  #pollSoon(waitMs: number): void {
    const running = [...this.#sessions.values()].some(({ pid }) => pid !== undefined);
    if (this.#disposed || this.#pollTimer || !running) return;
    this.#pollTimer = setTimeout(() => {
      this.#pollTimer = undefined;
      void this.#poll();
    }, waitMs);
    this.#pollTimer.unref();
  }

  async #poll(): Promise<void> {
    if (this.#polling || this.#disposed) return;
    this.#polling = true;
    const names = await listForegroundProcesses();
    for (const session of this.#sessions.values()) {
      if (session.pid !== undefined) session.setProgramLabel(names.get(session.pid) ?? null);
    }
    this.#polling = false;
    this.#pollSoon(this.#options.processPollIntervalMs);
  }
}
