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
  /** Grows when the server is stopped: a check from before has nothing to restart. */
  #generation = 0;

  constructor(options: RestartSchedulerOptions) {
    this.#options = options;
  }

  /** The server reads its configuration only when it starts. */
  onConfigChanged(): void {
    const server = this.#options.server();
    if (!server.isRunning && !server.isStarting) return;
    this.#mustRestart = true;
    this.checkSoon();
  }

  checkSoon(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.#check(), this.#options.delayMs);
  }

  cancel(): void {
    clearTimeout(this.#timer);
    this.#mustRestart = false;
    this.#generation++;
  }

  async #check(): Promise<void> {
    const { logger, whenIdle } = this.#options;
    const server = this.#options.server();
    const generation = this.#generation;
    const isPointless = () => generation !== this.#generation || (!server.isRunning && !server.isStarting);
    if (isPointless()) return;
    if (server.isStarting) await server.ensureRunning().catch(() => {});
    // A restart ends every running turn.
    await whenIdle();
    if (isPointless()) return;
    const isNeeded =
      this.#mustRestart || server.contributedEnvChangedSinceSpawn() || server.webMcpEndpointChangedSinceSpawn();
    this.#mustRestart = false;
    if (!isNeeded) return;
    await server.restart().catch((error: unknown) => logger.warn(`Could not restart Vorn: ${messageOf(error)}`));
  }
}
