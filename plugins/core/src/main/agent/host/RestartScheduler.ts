import { type Logger, messageOf } from '@vorn/kernel';
import type { VornServerManager } from '../server-process/VornServerManager';

interface RestartSchedulerOptions {
  server: () => VornServerManager;
  /** Settles when no chat works any more, and fails never. */
  whenIdle: () => Promise<void>;
  delayMs: number;
  logger: Pick<Logger, 'warn'>;
}

/** Restarts a running server whose configuration or environment has changed, once for a burst of changes. */
export class RestartScheduler {
  readonly #options: RestartSchedulerOptions;
  #timer?: NodeJS.Timeout | undefined;
  #mustRestart = false;
  /** A check waits for the server or for the chats. It will see all that changes until then. */
  #isWaiting = false;

  constructor(options: RestartSchedulerOptions) {
    this.#options = options;
  }

  /** The server reads its configuration only when it starts. */
  onConfigChanged(): void {
    if (!this.#hasServer) return;
    this.#mustRestart = true;
    this.checkSoon();
  }

  checkSoon(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.#check(), this.#options.delayMs);
  }

  /** The server is being stopped: the next one sees every change when it starts. */
  cancel(): void {
    clearTimeout(this.#timer);
    this.#mustRestart = false;
  }

  get #hasServer(): boolean {
    const server = this.#options.server();
    return server.isRunning || server.isStarting;
  }

  get #isNeeded(): boolean {
    const server = this.#options.server();
    if (!this.#hasServer) return false;
    return this.#mustRestart || server.contributedEnvChangedSinceSpawn() || server.webMcpEndpointChangedSinceSpawn();
  }

  async #check(): Promise<void> {
    if (this.#isWaiting) return;
    const server = this.#options.server();
    this.#isWaiting = true;
    if (server.isStarting) await server.ensureRunning().catch(() => {});
    // A restart ends every running turn.
    if (this.#isNeeded) await this.#options.whenIdle();
    this.#isWaiting = false;
    if (!this.#isNeeded) return;
    this.#mustRestart = false;
    await server
      .restart()
      .catch((error: unknown) => this.#options.logger.warn(`Could not restart Vorn: ${messageOf(error)}`));
  }
}
