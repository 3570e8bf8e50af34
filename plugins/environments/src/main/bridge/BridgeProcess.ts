import { type ChildProcess, spawn } from 'node:child_process';
import { setTimeout as delay } from 'node:timers/promises';
import type { Logger } from '@vorn/kernel';
import {
  CancellationTokenSource,
  createMessageConnection,
  type MessageConnection,
  StreamMessageReader,
  StreamMessageWriter,
} from 'vscode-jsonrpc/node';
import { isMethodMissing, LOG_PREFIX } from './bridgeFailures';
import type { BridgeMethod, BridgeParams, BridgeResult } from '../../contracts/bridgeMethods';

/** Shorter than the program waits for a service to stop: a kill that comes later never comes. */
const KILL_DELAY_MS = 4000;

interface BridgeLaunch {
  command: readonly string[];
  environment: NodeJS.ProcessEnv;
  logger: Logger;
}

/** One run of the bridge program, and the connection to it. */
export class BridgeProcess {
  /** Settles with the reason when the process has ended or could not be started. Never fails. */
  readonly ended: Promise<string>;
  readonly #child: ChildProcess;
  readonly #connection: MessageConnection;
  /** What can still be called off. */
  readonly #requests = new Set<CancellationTokenSource>();
  #isUsable = true;

  constructor({ command: [program = '', ...programArguments], environment, logger }: BridgeLaunch) {
    logger.info(`${LOG_PREFIX}Starting bridge process: ${[program, ...programArguments].join(' ')}`);
    // In a group of its own: Ctrl+C in a terminal reaches only the program, which then stops the bridge.
    const child = spawn(program, programArguments, { env: environment, stdio: 'pipe', detached: true });
    this.#child = child;
    this.ended = new Promise<string>((resolve) => {
      child.once('exit', (code, signal) => {
        logger.info(`${LOG_PREFIX}Process exited: code=${code}, signal=${signal}`);
        resolve(`process exited before ready (code=${code}, signal=${signal})`);
      });
      child.on('error', (error) => {
        logger.error(`${LOG_PREFIX}Process error: ${error.message}`);
        // It never ran, so no exit follows.
        if (child.pid === undefined) resolve(error.message);
      });
    });
    void this.ended.then(() => this.#disconnect());

    child.stderr.setEncoding('utf8').on('data', (chunk: string) => {
      for (const line of chunk.split('\n')) if (line.trim() !== '') logger.info(`[bridge-stderr] ${line.trim()}`);
    });
    // What cannot be written any more fails with the connection.
    child.stdin.on('error', () => {});
    this.#connection = createMessageConnection(
      new StreamMessageReader(child.stdout),
      new StreamMessageWriter(child.stdin),
    );
    this.#connection.onError(([error]) => logger.warn(`${LOG_PREFIX}Connection error: ${error.message}`));
    this.#connection.listen();
  }

  /** False once it has ended or was told to. */
  get isUsable(): boolean {
    return this.#isUsable;
  }

  async request<Method extends BridgeMethod>(
    method: Method,
    params: BridgeParams<Method>,
    signal?: AbortSignal,
  ): Promise<BridgeResult<Method>> {
    const cancellation = new CancellationTokenSource();
    const cancel = () => cancellation.cancel();
    signal?.addEventListener('abort', cancel);
    this.#requests.add(cancellation);
    try {
      return await this.#connection.sendRequest<BridgeResult<Method>>(method, params, cancellation.token);
    } catch (error) {
      throw this.#isUsable ? error : new Error('The bridge ended before it answered.', { cause: error });
    } finally {
      this.#requests.delete(cancellation);
      signal?.removeEventListener('abort', cancel);
      cancellation.dispose();
    }
  }

  /** Fails with the reason when the bridge does not answer in time. */
  async checkHealth(timeoutMs: number): Promise<void> {
    const over = new AbortController();
    const timeout = delay(timeoutMs, undefined, { ref: false, signal: over.signal }).then(() => {
      throw new Error(`health check timed out after ${timeoutMs}ms`);
    });
    const ended = this.ended.then((reason) => {
      throw new Error(reason);
    });
    const answer = this.request('bridge.ping', {}).catch((error: unknown) => {
      if (!isMethodMissing(error)) throw error;
      return this.request('conda.info', {});
    });
    try {
      await Promise.race([ended, answer, timeout]);
    } finally {
      over.abort();
      // Only the first to end counted.
      for (const loser of [ended, answer, timeout]) loser.catch(() => {});
    }
  }

  /** Calls off what runs and settles when the process is gone. */
  async stop(): Promise<void> {
    for (const request of this.#requests) request.cancel();
    this.#disconnect();
    this.#signal('SIGTERM');
    const kill = setTimeout(() => this.#signal('SIGKILL'), KILL_DELAY_MS).unref();
    await this.ended;
    clearTimeout(kill);
  }

  /** Reaches what the bridge has started too, such as pip. */
  #signal(signal: NodeJS.Signals): void {
    try {
      process.kill(-this.#child.pid!, signal);
    } catch {
      this.#child.kill(signal);
    }
  }

  #disconnect(): void {
    this.#isUsable = false;
    this.#connection.dispose();
  }
}
