import { type ChildProcess, spawn } from 'node:child_process';
import { connect, type Socket } from 'node:net';
import { type Logger, messageOf, personEnvironment, silentLogger } from '@vorn/kernel';
import type { RuntimedProcessStatus } from '../../contracts';
import type { AuthenticatePeer, PeerVerdict } from './peer/createDaemonPeerAuthenticator';
import { probeDaemonSocket } from './probeDaemonSocket';

const DEFAULTS = {
  readyTimeoutMs: 20_000,
  pollIntervalMs: 150,
  // Together they stay below the time that a plugin has to stop.
  stopGraceMs: 2_000,
  exitWaitMs: 500,
  maxRestarts: 5,
  stableUptimeMs: 60_000,
};
const FIRST_RESTART_MS = 500;
const LONGEST_RESTART_MS = 10_000;

/** They would lead the daemon of the program to other places than where the program looks for it. */
const FOREIGN_SETTINGS = ['RUNTIMED_DEV', 'RUNTIMED_WORKSPACE_PATH', 'RUNTIMED_SOCKET_PATH'];

export interface RuntimedDaemonManagerOptions extends Partial<typeof DEFAULTS> {
  executablePath?: string | undefined;
  socketPath?: string | undefined;
  /** Whether the packaged daemon may be started: not on an endpoint that a person chose. */
  allowSpawn?: boolean;
  /** Whether a daemon answers on the endpoint, and says who it is. */
  probe: () => Promise<boolean>;
  authenticatePeer: AuthenticatePeer;
  /** Ends a daemon whose program was killed. Nobody else would. */
  endLeft?: () => Promise<unknown>;
  logger?: Logger;
  spawn?: (executablePath: string) => ChildProcess;
}

interface OwnDaemon {
  process: ChildProcess;
  /** How it ended, once it has. */
  exit?: string;
  error?: string;
  readyAt?: number;
}

/** Finds a daemon that may be trusted, or starts the packaged one and keeps it running. */
export class RuntimedDaemonManager {
  readonly #options: typeof DEFAULTS & RuntimedDaemonManagerOptions;
  readonly #logger: Logger;
  #state: RuntimedProcessStatus = { status: 'idle' };
  #own: OwnDaemon | undefined;
  /** A daemon whose program was killed stays as long as somebody is connected. */
  #presence: Socket | undefined;
  #check: Promise<RuntimedProcessStatus> | undefined;
  #restartTimer: NodeJS.Timeout | undefined;
  #restarts = 0;
  #disposed: Promise<void> | undefined;

  constructor(options: RuntimedDaemonManagerOptions) {
    this.#options = { ...DEFAULTS, ...options };
    this.#logger = options.logger ?? silentLogger;
  }

  get state(): RuntimedProcessStatus {
    return this.#state;
  }

  /** Answers how it went: what is wrong is a state, not an error. */
  async ensureAvailable(): Promise<RuntimedProcessStatus> {
    if (this.#disposed || this.#state.status === 'bundled') return this.#state;
    this.#check ??= this.#checkAvailability().finally(() => (this.#check = undefined));
    return this.#check;
  }

  /** Somebody lost the daemon. Of its own one's end this hears by itself, of that of another program only so. */
  async noteLost(): Promise<void> {
    await this.#check?.catch(() => {});
    if (this.#state.status === 'external') this.#lookAgain();
  }

  dispose(): Promise<void> {
    return (this.#disposed ??= this.#stop());
  }

  async #checkAvailability(): Promise<RuntimedProcessStatus> {
    const { socketPath, allowSpawn = true, executablePath, probe } = this.#options;
    clearTimeout(this.#restartTimer);
    this.#state = { status: 'probing' };
    const isAnswered = await probe();
    if (this.#disposed) return this.#state;
    if (isAnswered) return this.#attach();

    if (socketPath) {
      const found = await probeDaemonSocket(socketPath);
      if (this.#disposed) return this.#state;
      if (found.status === 'unreachable') return this.#fail(found.reason);
      if (found.status === 'occupied') return this.#waitForMetadata(socketPath);
    }
    if (!allowSpawn) {
      return this.#fail(
        'The selected notebook runtime is not available. Start the runtime that owns this endpoint, or remove the custom endpoint setting to use the bundled runtime.',
      );
    }
    return executablePath ? this.#start(executablePath) : this.#fail('The bundled runtimed daemon is unavailable.');
  }

  async #waitForMetadata(socketPath: string): Promise<RuntimedProcessStatus> {
    const deadline = Date.now() + this.#options.readyTimeoutMs;
    while (Date.now() < deadline) {
      await this.#pause();
      const isAnswered = !this.#disposed && (await this.#options.probe());
      if (this.#disposed) return this.#state;
      if (isAnswered) return this.#attach();
      if (await this.#hasEnded()) return this.#checkAvailability();
    }
    return this.#fail(
      `The notebook runtime endpoint ${socketPath} accepts connections, but Vorn Zudovuz could not read its metadata. It may still be starting or require a compatible runtime. Retry after startup; if this persists, check the Vorn Zudovuz and nteract versions.`,
    );
  }

  /** Uses a daemon that this program did not start. */
  async #attach(): Promise<RuntimedProcessStatus> {
    const verdict = await this.#authenticate(undefined);
    if (this.#disposed) return this.#state;
    if (!verdict.trusted) return (await this.#hasEnded()) ? this.#checkAvailability() : this.#fail(verdict.reason);
    this.#logger.info('Using the runtimed daemon already listening on the shared endpoint.');
    this.#presence?.destroy();
    this.#presence = connect(this.#options.socketPath!).unref();
    // Whoever loses the daemon says so.
    this.#presence.on('error', () => {});
    return (this.#state = { status: 'external' });
  }

  /** A daemon whose program was killed ends by itself, also while it is looked at. The next one is started then. */
  async #hasEnded(): Promise<boolean> {
    const { socketPath, probe } = this.#options;
    if (!socketPath || (await probe())) return false;
    return (await probeDaemonSocket(socketPath)).status === 'absent' && !this.#disposed;
  }

  async #authenticate(spawnedPid: number | undefined): Promise<PeerVerdict> {
    const { socketPath, authenticatePeer } = this.#options;
    const refuse = (reason: string): PeerVerdict => ({
      trusted: false,
      reason: `The notebook runtime daemon could not be verified: ${reason}`,
    });
    if (!socketPath) return refuse('no socket path is configured.');
    try {
      return await authenticatePeer({ socketPath, spawnedPid });
    } catch (error) {
      return refuse(messageOf(error));
    }
  }

  async #start(executablePath: string): Promise<RuntimedProcessStatus> {
    const { readyTimeoutMs, probe } = this.#options;
    this.#state = { status: 'starting' };
    let own: OwnDaemon;
    try {
      own = this.#own = { process: (this.#options.spawn ?? spawnDaemon)(executablePath) };
    } catch (error) {
      return this.#fail(`Could not start the bundled runtimed daemon: ${messageOf(error)}`);
    }
    this.#watch(own);

    const deadline = Date.now() + readyTimeoutMs;
    let isAnswered = false;
    while (!isAnswered && Date.now() < deadline) {
      if (this.#disposed) return this.#state;
      if (own.error !== undefined) {
        return this.#giveUp(own, `Could not start the bundled runtimed daemon: ${own.error}`);
      }
      isAnswered = await probe();
      if (!isAnswered) await this.#pause();
    }
    isAnswered ||= await probe();
    if (this.#disposed) return this.#state;

    if (own.exit !== undefined) {
      this.#forget(own);
      // Another daemon holds the lock, and answers in its place.
      if (isAnswered) return this.#attach();
      return this.#fail(
        `The bundled runtimed daemon exited before becoming ready (${own.exit}); another daemon may hold the singleton lock.`,
      );
    }
    if (!isAnswered) {
      return this.#giveUp(own, `The bundled runtimed daemon did not accept connections within ${readyTimeoutMs}ms.`);
    }
    return this.#adopt(own);
  }

  async #adopt(own: OwnDaemon): Promise<RuntimedProcessStatus> {
    const { pid } = own.process;
    if (pid === undefined) {
      return this.#giveUp(own, 'The bundled runtime daemon did not report a process id, so it cannot be verified.');
    }
    const verdict = await this.#authenticate(pid);
    if (this.#disposed) return this.#state;
    if (!verdict.trusted) return this.#giveUp(own, verdict.reason);
    own.readyAt = Date.now();
    this.#logger.info(`Started bundled runtimed daemon (pid ${pid}).`);
    this.#state = { status: 'bundled', pid };
    // It may have ended while it was looked at.
    if (own.exit !== undefined) this.#restart(own);
    return this.#state;
  }

  #watch(own: OwnDaemon): void {
    own.process.on('error', ({ message }) => {
      own.error = message;
      this.#logger.warn(`runtimed process error: ${message}`);
    });
    own.process.on('exit', (code, signal) => {
      own.exit = signal ? `signal ${signal}` : `code ${code ?? 'unknown'}`;
      // A start that is under way finds out by itself.
      if (this.#own === own && !this.#disposed && own.readyAt !== undefined) this.#restart(own);
    });
  }

  /** Starts the next daemon after a while that grows, until too many ended soon after their start. */
  #restart(own: OwnDaemon): void {
    const { maxRestarts, stableUptimeMs } = this.#options;
    this.#forget(own);
    this.#logger.warn(`Bundled runtimed daemon exited (${own.exit}).`);
    if (own.readyAt !== undefined && Date.now() - own.readyAt >= stableUptimeMs) this.#restarts = 0;
    if (this.#restarts >= maxRestarts) {
      this.#fail(`The bundled runtimed daemon exited ${this.#restarts} times.`);
      return;
    }
    const attempt = ++this.#restarts;
    this.#state = { status: 'restarting', attempt };
    const wait = Math.min(FIRST_RESTART_MS * 2 ** (attempt - 1), LONGEST_RESTART_MS);
    this.#restartTimer = setTimeout(() => this.#lookAgain(), wait).unref();
  }

  #lookAgain(): void {
    this.ensureAvailable().catch((error: unknown) =>
      this.#logger.warn(`The notebook runtime could not be looked for: ${messageOf(error)}`),
    );
  }

  #forget(own: OwnDaemon): void {
    if (this.#own === own) this.#own = undefined;
  }

  #giveUp(own: OwnDaemon, reason: string): RuntimedProcessStatus {
    this.#forget(own);
    if (own.exit === undefined) own.process.kill('SIGKILL');
    return this.#fail(reason);
  }

  #fail(reason: string): RuntimedProcessStatus {
    this.#logger.warn(reason);
    return (this.#state = { status: 'failed', reason });
  }

  #pause(): Promise<void> {
    return new Promise((resolve) => void setTimeout(resolve, this.#options.pollIntervalMs).unref());
  }

  async #stop(): Promise<void> {
    const { stopGraceMs, exitWaitMs, endLeft } = this.#options;
    const own = this.#own;
    clearTimeout(this.#restartTimer);
    this.#presence?.destroy();
    this.#own = undefined;
    this.#state = { status: 'stopped' };
    if (!own) await endLeft?.();
    if (!own || own.exit !== undefined || own.error !== undefined) return;
    const { process: daemon } = own;
    await new Promise<void>((resolve) => {
      const kill = setTimeout(() => daemon.kill('SIGKILL'), stopGraceMs).unref();
      const giveUp = setTimeout(resolve, stopGraceMs + exitWaitMs).unref();
      daemon.once('exit', () => {
        clearTimeout(kill);
        clearTimeout(giveUp);
        resolve();
      });
      daemon.kill('SIGTERM');
    });
  }
}

function spawnDaemon(executablePath: string): ChildProcess {
  const environment: NodeJS.ProcessEnv = { ...personEnvironment(process.env), VORN_PARENT_PID: String(process.pid) };
  for (const name of FOREIGN_SETTINGS) delete environment[name];
  return spawn(executablePath, [], { env: environment, stdio: 'ignore', windowsHide: true });
}
