/*
 * Keeps one bridge process available and sends requests to it. A call waits for the usable
 * process, or for a start that callers at the same moment share, and then passes on the answer or
 * an explained error. When a process ends while it is still the current one, a timer starts
 * another after a delay that doubles, up to a limit. Disposal and a changed telemetry choice
 * forget the process before they stop it, so its end is not taken for a crash. A failed health
 * check keeps it current, so that end does lead to a restart.
 */
import { type Logger, messageOf } from '@vorn/kernel';
import type { CondaErrorCode } from '../../contracts';
import { cancelledError, condaError } from '../condaError';
import { bridgeEnvironment, type BridgeTelemetry } from './bridgeEnvironment';
import { explainBridgeFailure, isMethodMissing, LOG_PREFIX } from './bridgeFailures';
import type { BridgeProcess } from './BridgeProcess';
import type { BridgeMethod, BridgeParams, BridgeResult } from '../../contracts/bridgeMethods';

const MAX_RESTARTS = 3;
const FIRST_RESTART_DELAY_MS = 1000;
/** One that ran so long begins a new count. Else a bridge that answers and then ends would be started for ever. */
const STABLE_MS = 60_000;
const HEALTH_TIMEOUT_MS = 30_000;

export interface BridgeOptions {
  command: readonly string[];
  logger: Logger;
  telemetry?: BridgeTelemetry;
  /** Further variables for the process. */
  environment?: Readonly<Record<string, string>>;
  healthTimeoutMs?: number;
  firstRestartDelayMs?: number;
}

export interface CallOptions<Missing = never> {
  signal?: AbortSignal | undefined;
  /** Codes that mean something else for this method. */
  codes?: Readonly<Record<string, CondaErrorCode>>;
  /** The answer for a bridge that lacks the method. */
  ifMissing?: Missing;
}

/** The bridge over all its runs: started by the first call, and again after an unexpected end. */
export class SidecarCondaBackend {
  readonly #options: BridgeOptions;
  #allowsTelemetry: boolean;
  /** The choice that the process was started with. */
  #appliedTelemetry = false;
  #process?: BridgeProcess | undefined;
  #starting?: Promise<BridgeProcess> | undefined;
  /**
   * Calls not yet settled, those still waiting for a start included. A telemetry change waits
   * until this is 0.
   */
  #calls = 0;
  #restarts = 0;
  /** When the current one first answered. */
  #answeredAt = Infinity;
  #restartTimer?: NodeJS.Timeout;
  #isDisposed = false;

  constructor(options: BridgeOptions) {
    this.#options = options;
    this.#allowsTelemetry = options.telemetry?.enabled ?? false;
  }

  async warmUp(): Promise<void> {
    await this.#running();
  }

  async call<Method extends BridgeMethod, Missing = never>(
    method: Method,
    params: BridgeParams<Method>,
    { signal, codes, ...rest }: CallOptions<Missing> = {},
  ): Promise<BridgeResult<Method> | Missing> {
    const { logger } = this.#options;
    const logCancel = () => logger.info(`${LOG_PREFIX}Cancelling call to ${method}`);
    // Counted before the wait: when a start settles it calls #applyTelemetry, which could
    // otherwise replace the process just before this request.
    this.#calls++;
    try {
      const bridge = await this.#running();
      // The shared start knows nothing of this signal, so an abort during it is noticed here. A
      // listener added after the abort would not fire.
      signal?.throwIfAborted();
      signal?.addEventListener('abort', logCancel);
      return await bridge.request(method, params, signal);
    } catch (error) {
      // Comes first, so that a cancelled call is reported as cancelled whatever error the request
      // failed with.
      if (signal?.aborted) throw cancelledError();
      // Tested with `in`, because undefined is a valid answer for a missing method; resolveChannel
      // passes just that.
      if ('ifMissing' in rest && isMethodMissing(error)) return rest.ifMissing as Missing;
      throw explainBridgeFailure(error, logger, codes);
    } finally {
      signal?.removeEventListener('abort', logCancel);
      this.#calls--;
      this.#applyTelemetry();
    }
  }

  /** Takes effect as soon as the bridge has nothing to do. */
  setTelemetryEnabled(isEnabled: boolean): void {
    this.#allowsTelemetry = isEnabled;
    this.#applyTelemetry();
  }

  /** Settles when the process is gone. */
  async dispose(): Promise<void> {
    this.#isDisposed = true;
    clearTimeout(this.#restartTimer);
    const current = this.#process;
    this.#process = undefined;
    await current?.stop();
  }

  #running(): Promise<BridgeProcess> {
    // One that is starting counts only once it has answered.
    if (!this.#starting && this.#process?.isUsable) return Promise.resolve(this.#process);
    // The field is cleared before #applyTelemetry runs, which would otherwise still see a start in
    // progress and do nothing.
    return (this.#starting ??= this.#start().finally(() => {
      this.#starting = undefined;
      this.#applyTelemetry();
    }));
  }

  async #start(): Promise<BridgeProcess> {
    const { command, logger, telemetry, environment = {}, healthTimeoutMs = HEALTH_TIMEOUT_MS } = this.#options;
    if (command.length === 0) throw condaError('PROVIDER_NOT_READY', 'Bridge command is empty.');
    const { BridgeProcess: Process } = await import('./BridgeProcess');
    // Disposal may have come during the import, when there was no process yet for it to stop.
    if (this.#isDisposed) throw condaError('PROVIDER_NOT_READY', 'SidecarCondaBackend has been disposed.');
    this.#appliedTelemetry = this.#allowsTelemetry;
    const started = new Process({
      command,
      environment: bridgeEnvironment(process.env, environment, { ...telemetry, enabled: this.#allowsTelemetry }),
      logger,
    });
    this.#process = started;
    // Until it answers, its running time computes as -Infinity, so a process that never answered
    // cannot reset the restart count.
    this.#answeredAt = Infinity;
    // Attached before the health check, so that an exit during startup is seen too.
    void started.ended.then(() => this.#scheduleRestart(started));
    try {
      await started.checkHealth(healthTimeoutMs);
    } catch (error) {
      logger.error(`${LOG_PREFIX}Initial health check failed: ${messageOf(error)}`);
      void started.stop();
      throw condaError('PROVIDER_NOT_READY', `bridge failed to start: ${messageOf(error)}`);
    }
    if (!started.isUsable) throw condaError('PROVIDER_NOT_READY', 'bridge exited during startup');
    logger.info(`${LOG_PREFIX}Bridge process started and responding.`);
    this.#answeredAt = Date.now();
    return started;
  }

  #scheduleRestart(ended: BridgeProcess): void {
    // One that was stopped on purpose has been forgotten before it ended.
    if (this.#isDisposed || this.#process !== ended) return;
    this.#process = undefined;
    const { logger, firstRestartDelayMs = FIRST_RESTART_DELAY_MS } = this.#options;
    // Must come before the limit check: a third restart that ran for a minute begins again at 0.
    if (Date.now() - this.#answeredAt >= STABLE_MS) this.#restarts = 0;
    // Only the timer gives up. A later call can still start a process through #running.
    if (this.#restarts === MAX_RESTARTS) {
      logger.error(`${LOG_PREFIX}Max restart attempts (${MAX_RESTARTS}) reached. Giving up.`);
      return;
    }
    // With the default this gives 1000, 2000 and 4000 ms.
    const delay = firstRestartDelayMs * 2 ** this.#restarts;
    this.#restarts++;
    logger.info(`${LOG_PREFIX}Scheduling restart attempt ${this.#restarts}/${MAX_RESTARTS} in ${delay}ms`);
    // The timer does not keep the program alive. If a call has started a process meanwhile,
    // #running just returns that one.
    this.#restartTimer = setTimeout(() => this.#restart(), delay).unref();
  }

  #restart(): void {
    // Nobody awaits this, so a rejection has to be caught here.
    this.#running().catch((error: unknown) =>
      this.#options.logger.error(`${LOG_PREFIX}Restart failed: ${messageOf(error)}`),
    );
  }

  #applyTelemetry(): void {
    const isBusy = this.#starting !== undefined || this.#calls > 0;
    const old = this.#process;
    // With no current process there is nothing to replace: the next start reads the choice itself.
    if (this.#isDisposed || isBusy || !old || this.#appliedTelemetry === this.#allowsTelemetry) return;
    this.#options.logger.info(`${LOG_PREFIX}Restarting bridge to apply the data collection preference.`);
    this.#process = undefined;
    void old.stop();
    this.#restart();
  }
}
