import { kernelServicePoint, type kernelServicesObject } from '../../builtin/services';
import type { DomainObjectProvider } from '../../domain-objects/types';
import type { ExtensionRegistry } from '../../extensions/ExtensionRegistry';
import type { Logger } from '../../logger';
import { SupervisedService, type ServiceContribution } from './SupervisedService';

type Phase = 'booting' | 'activated' | 'window-shown' | 'stopping';

export interface ServiceSupervisorOptions {
  extensions: ExtensionRegistry;
  provider: DomainObjectProvider<typeof kernelServicesObject>;
  /** The place of a plugin in the order of activation. */
  pluginOrder: (pluginId: string) => number;
  logger: Logger;
}

/** Starts, restarts and stops the services that plugins contribute, and publishes how they are. */
export class ServiceSupervisor {
  readonly #options: ServiceSupervisorOptions;
  readonly #services = new Map<string, SupervisedService>();
  /** Services that somebody asked for. */
  readonly #requested = new Set<string>();
  /** Plugins whose services stay stopped until the plugin implements them anew. */
  readonly #stoppingPlugins = new Set<string>();
  /** The starts, and the stops without a caller, that are under way. None of them fails. */
  readonly #pending = new Set<Promise<void>>();
  #phase: Phase = 'booting';
  /** Who waits for the next phase. */
  #waiting: (() => void)[] = [];

  constructor(options: ServiceSupervisorOptions) {
    this.#options = options;
    options.extensions.subscribe((pointId) => {
      if (pointId === kernelServicePoint.id) this.#reconcile();
    });
    this.#reconcile();
  }

  /** Plugins are active and the environment is in place: services may start. */
  markActivated(): void {
    if (this.#phase !== 'booting') return;
    this.#enterPhase('activated');
    this.#reconcile();
  }

  /** Settles when every start under way has ended. */
  async markWindowShown(): Promise<void> {
    if (this.#phase === 'booting' || this.#phase === 'activated') {
      this.#enterPhase('window-shown');
      this.#reconcile();
    }
    await this.settled();
  }

  /** Starts a service that starts on first use, or waits for one that will start; fails when it could not be started. */
  async ensureStarted(key: string): Promise<void> {
    this.#requested.add(key);
    this.#reconcile();
    const service = this.#services.get(key);
    while (service && !service.attempt && service.status === 'idle' && this.#startsLater(service)) {
      await new Promise<void>((resolve) => this.#waiting.push(resolve));
    }
    await service?.attempt;
    if (service?.status === 'failed') throw new Error(`Service "${key}" failed to start.`);
  }

  /** Stops a service and starts it again, with all its retries. */
  async restart(key: string): Promise<void> {
    const service = this.#services.get(key);
    if (!service) return;
    this.#requested.add(key);
    service.reset();
    await service.stop();
    this.#reconcile();
    await this.settled();
  }

  /** Settles when no start is under way. */
  async settled(): Promise<void> {
    while (this.#pending.size > 0) await Promise.all(this.#pending);
  }

  async stopPlugin(pluginId: string): Promise<void> {
    this.#stoppingPlugins.add(pluginId);
    const ofPlugin = Array.from(this.#services.values()).filter((service) => service.pluginId === pluginId);
    await Promise.all(ofPlugin.map((service) => service.stop()));
  }

  /** Stops every service for good, one after another: those of the plugin that was activated last come first. */
  async stopAll(): Promise<void> {
    this.#enterPhase('stopping');
    const rank = ({ pluginId }: SupervisedService) => this.#options.pluginOrder(pluginId);
    for (const service of Array.from(this.#services.values()).sort((a, b) => rank(b) - rank(a))) await service.stop();
  }

  #enterPhase(phase: Phase): void {
    this.#phase = phase;
    for (const goOn of this.#waiting.splice(0)) goOn();
  }

  #reconcile(): void {
    const { extensions } = this.#options;
    const contributions = extensions.all(kernelServicePoint);
    for (const contribution of contributions) {
      if (!this.#services.has(contribution.key)) this.#services.set(contribution.key, this.#supervise(contribution));
    }
    const implementing = new Set(contributions.filter((c) => c.implementation).map(({ pluginId }) => pluginId));
    for (const pluginId of this.#stoppingPlugins) {
      if (!implementing.has(pluginId)) this.#stoppingPlugins.delete(pluginId);
    }
    if (this.#phase === 'stopping') return;

    const listed = new Map(extensions.list(kernelServicePoint).map((contribution) => [contribution.key, contribution]));
    for (const [key, service] of this.#services) {
      const contribution = listed.get(key);
      if (!contribution?.implementation) {
        if (service.isActive) this.#track(service.stop());
        continue;
      }
      service.refresh(contribution);
      if (['idle', 'stopped'].includes(service.status) && this.#mayStart(service)) service.start();
    }
  }

  #supervise(contribution: ServiceContribution): SupervisedService {
    const { logger, provider } = this.#options;
    return new SupervisedService(contribution, {
      logger,
      publish: (key, record, status) => {
        provider.update(({ services }) => ({ services: { ...services, [key]: record } }));
        if (status) provider.emit('status-changed', { key, status });
      },
      mayRetry: () => this.#phase !== 'stopping',
      stopped: () => this.#reconcile(),
      attempted: (attempt) => this.#track(attempt),
    });
  }

  #track(work: Promise<void>): void {
    const tracked = work.finally(() => this.#pending.delete(tracked));
    this.#pending.add(tracked);
  }

  #mayStart({ key, pluginId, startOn }: SupervisedService): boolean {
    if (this.#stoppingPlugins.has(pluginId) || this.#phase === 'booting') return false;
    if (startOn === 'window-shown') return this.#phase === 'window-shown';
    return startOn === 'activation' || this.#requested.has(key);
  }

  /** Whether the phase alone keeps a service that somebody waits for from starting. */
  #startsLater({ pluginId, startOn }: SupervisedService): boolean {
    if (this.#stoppingPlugins.has(pluginId) || this.#phase === 'stopping') return false;
    return this.#phase === 'booting' || (startOn === 'window-shown' && this.#phase === 'activated');
  }
}
