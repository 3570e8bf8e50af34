import { type Logger, messageOf } from '@vorn/kernel';
import type { VornServerManager } from '../server-process/VornServerManager';

interface RestartSchedulerOptions {
  server: () => VornServerManager;
  /** Whether the agent does something that a restart would cut off. */
  isBusy: () => boolean;
  delayMs: number;
  logger: Pick<Logger, 'warn'>;
}

/**
 * Restarts a running server whose configuration or environment has changed: once for a burst of changes, and only when
 * the agent has been at rest for a moment, since one piece of work often begins where another ends.
 */
export class RestartScheduler {
  readonly #options: RestartSchedulerOptions;
  #timer?: NodeJS.Timeout | undefined;
  #mustRestart = false;
  #isHeld = false;

  constructor(options: RestartSchedulerOptions) {
    this.#options = options;
  }

  /** The server reads its configuration only when it starts. */
  onConfigChanged(): void {
    if (!this.#hasServer) return;
    this.#mustRestart = true;
    this.checkSoon();
  }

  /** To be called whenever the agent may have come to rest. */
  onWorkChanged(): void {
    if (this.#isHeld && !this.#options.isBusy()) this.checkSoon();
  }

  checkSoon(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.#check(), this.#options.delayMs);
  }

  /** The server is being stopped: the next one sees every change when it starts. */
  cancel(): void {
    clearTimeout(this.#timer);
    this.#mustRestart = false;
    this.#isHeld = false;
  }

  get #hasServer(): boolean {
    const server = this.#options.server();
    return server.isRunning || server.isStarting;
  }

  get #isNeeded(): boolean {
    const server = this.#options.server();
    return this.#mustRestart || server.contributedEnvChangedSinceSpawn() || server.webMcpEndpointChangedSinceSpawn();
  }

  async #check(): Promise<void> {
    const server = this.#options.server();
    if (server.isStarting) {
      // Whoever started it hears of a failure.
      await server.ensureRunning().catch(() => {});
      // Others may have asked meanwhile, or the server may have been stopped.
      this.checkSoon();
      return;
    }
    if (!server.isRunning) {
      this.cancel();
      return;
    }
    this.#isHeld = this.#isNeeded && this.#options.isBusy();
    if (this.#isHeld || !this.#isNeeded) return;
    this.#mustRestart = false;
    await server
      .restart()
      .catch((error: unknown) => this.#options.logger.warn(`Could not restart Vorn: ${messageOf(error)}`));
  }
}
