import type { kernelServicePoint, Service, ServiceRecord, ServiceStatus } from '../../builtin/services';
import { isKernelError, messageOf } from '../../errors';
import type { Logger } from '../../logger';
import type { ContributionOf } from '../../sdk/types';
import { waitForStop } from '../waitForStop';

export type ServiceContribution = ContributionOf<typeof kernelServicePoint>;

interface ServiceSurroundings {
  logger: Logger;
  /** Told of every change; `status` only when it is a new one. */
  publish: (key: string, record: ServiceRecord, status?: ServiceStatus) => void;
  mayRetry: () => boolean;
  /** Told when the service may be started once more. */
  stopped: () => void;
  /** Told of every attempt to start; the promise never fails. */
  attempted: (attempt: Promise<void>) => void;
}

type Notes = Pick<ServiceRecord, 'progress' | 'error' | 'detail'>;

const activeStatuses: readonly ServiceStatus[] = ['starting', 'ready', 'restarting'];

/** One service over the life of the program: its attempts to start, its retries and its stops. */
export class SupervisedService {
  readonly key: string;
  readonly pluginId: string;
  /** The latest attempt to start. Never fails. */
  attempt: Promise<void> | undefined;
  readonly #surroundings: ServiceSurroundings;
  #metadata: ServiceContribution['metadata'];
  #implementation: Service | undefined;
  #status: ServiceStatus = 'idle';
  #notes: Notes = {};
  #restarts = 0;
  /** That of the current attempt. What an attempt reports counts only while its own controller stands here. */
  #controller: AbortController | undefined;
  #retryTimer: ReturnType<typeof setTimeout> | undefined;
  #stopping: Promise<void> | undefined;

  constructor({ key, pluginId, metadata }: ServiceContribution, surroundings: ServiceSurroundings) {
    this.key = key;
    this.pluginId = pluginId;
    this.#metadata = metadata;
    this.#surroundings = surroundings;
    this.#publish();
  }

  get status(): ServiceStatus {
    return this.#status;
  }

  get startOn(): ServiceContribution['metadata']['startOn'] {
    return this.#metadata.startOn;
  }

  get isActive(): boolean {
    return activeStatuses.includes(this.#status);
  }

  /** Takes over what the plugin contributes now. A running service goes on with what it was started with. */
  refresh({ metadata, implementation }: ServiceContribution): void {
    this.#metadata = metadata;
    this.#implementation = implementation;
  }

  start(): void {
    const { logger, attempted } = this.#surroundings;
    const implementation = this.#implementation;
    if (!implementation) return;
    const controller = new AbortController();
    const isCurrent = () => this.#controller === controller;
    this.#controller = controller;
    this.#setStatus('starting', {});

    const run = async () => {
      // Whoever heard of the new status may have stopped the service already.
      if (!isCurrent()) return;
      try {
        await implementation.start({
          signal: controller.signal,
          progress: (progress) => {
            if (isCurrent()) this.#note({ ...this.#notes, progress });
          },
          fail: (error) => {
            if (isCurrent() && this.#status === 'ready') this.#fail(error, logger);
          },
        });
        if (isCurrent()) this.#setStatus(this.#metadata.kind === 'daemon' ? 'ready' : 'completed', {});
      } catch (error) {
        if (isCurrent()) this.#fail(error, logger);
      }
    };
    this.attempt = run();
    attempted(this.attempt);
  }

  /** Settles when the service has stopped, or when it is no longer waited for. Never fails. */
  stop(): Promise<void> {
    if (this.#stopping) return this.#stopping;
    clearTimeout(this.#retryTimer);
    if (!this.isActive) return Promise.resolve();
    const implementation = this.#status === 'restarting' ? undefined : this.#implementation;
    const controller = this.#controller;
    this.#controller = undefined;
    this.#setStatus('stopping');
    controller?.abort();
    if (!implementation?.stop) {
      this.#endStop();
      return Promise.resolve();
    }
    this.#stopping = this.#waitForStop(implementation);
    return this.#stopping;
  }

  /** Lets a service that is done or given up start once more, with all its retries. */
  reset(): void {
    this.#restarts = 0;
    if (this.#status === 'failed' || this.#status === 'completed') this.#setStatus('idle', {});
  }

  async #waitForStop(implementation: Service): Promise<void> {
    const { stopTimeoutMs } = this.#metadata;
    const { logger } = this.#surroundings;
    await waitForStop(() => implementation.stop?.(), stopTimeoutMs, {
      timedOut: () => logger.warn(`Service "${this.key}" did not stop within ${stopTimeoutMs} ms.`),
      failed: (error) => logger.error(`Service "${this.key}" failed to stop cleanly`, error),
    });
    this.#stopping = undefined;
    this.#endStop();
  }

  #endStop(): void {
    this.#setStatus('stopped');
    this.#surroundings.stopped();
  }

  #fail(failure: unknown, logger: Logger): void {
    const { policy, maxRetries, initialDelayMs, maxDelayMs } = this.#metadata.restart;
    const error = messageOf(failure);
    const notes = { ...this.#notes, error, detail: isKernelError(failure) ? failure.detail : undefined };
    logger.error(`Service "${this.key}" failed: ${error}`);
    if (policy === 'never' || this.#restarts >= maxRetries || !this.#surroundings.mayRetry()) {
      this.#setStatus('failed', notes);
      return;
    }
    const delay = Math.min(initialDelayMs * 2 ** this.#restarts, maxDelayMs);
    this.#restarts += 1;
    this.#retryTimer = setTimeout(() => this.start(), delay);
    this.#setStatus('restarting', notes);
  }

  #setStatus(status: ServiceStatus, notes: Notes = this.#notes): void {
    const isNew = status !== this.#status;
    this.#status = status;
    this.#notes = notes;
    this.#publish(isNew ? status : undefined);
  }

  #note(notes: Notes): void {
    this.#notes = notes;
    this.#publish();
  }

  #publish(newStatus?: ServiceStatus): void {
    const { title, kind } = this.#metadata;
    const { progress, error, detail } = this.#notes;
    this.#surroundings.publish(
      this.key,
      {
        pluginId: this.pluginId,
        title,
        kind,
        status: this.#status,
        restarts: this.#restarts,
        ...(progress !== undefined && { progress }),
        ...(error !== undefined && { error }),
        ...(detail !== undefined && { detail }),
      },
      newStatus,
    );
  }
}
