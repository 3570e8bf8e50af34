import { kernelContextKeys, builtInKernelDefinitions } from '../builtin/definitions';
import { kernelServicesObject } from '../builtin/services';
import { kernelQuitDecision, kernelWindowCloseDecision } from '../builtin/windows';
import { CommandRegistry } from '../commands/CommandRegistry';
import { createKernelCore } from '../core/createKernelCore';
import type { KernelCore, KernelCoreOptions } from '../core/types';
import type { DecisionOutcome } from '../definitions/extensionPoints';
import type { DomainObjectProvider } from '../domain-objects/types';
import { platforms } from '../keys/platform';
import type { MainTransport } from '../transport/types';
import { answerWhenActive } from './answerWhenActive';
import { createTelemetryRouter } from './createTelemetryRouter';
import { createFlagService } from './flags/createFlagService';
import type { MainKernelHost, WindowEvents } from './MainKernelHost';
import { provideApp } from './objects/provideApp';
import { provideDomainObjects } from './objects/provideDomainObjects';
import { provideExtensions } from './objects/provideExtensions';
import { provideKeybindings } from './objects/provideKeybindings';
import { providePluginsObject } from './objects/providePluginsObject';
import { provideSystem, type SystemEvents } from './objects/provideSystem';
import { provideWindows } from './objects/provideWindows';
import { PluginLifecycle } from './PluginLifecycle';
import { provideIdentity } from './objects/provideIdentity';
import { runBounded } from './runBounded';
import { ServiceSupervisor } from './services/ServiceSupervisor';

const SHUTDOWN_TIMEOUT_MS = 10_000;

export interface MainKernelOptions extends Pick<
  KernelCoreOptions,
  'registrations' | 'webPlugins' | 'logger' | 'hostServices' | 'betweenPlugins'
> {
  /** The link to the windows. */
  transport?: MainTransport;
  host: MainKernelHost;
}

export interface StartOptions {
  /** Settles once the environment of the user's login shell has been taken over, or could not be. */
  environmentReady?: Promise<unknown>;
}

/**
 * The kernel of the main process. Its host provides the objects of the operating system through `kernelSdk`, then calls
 * `start`, then `windowShown` once the main window can be seen, and at the end `stop`.
 */
export interface MainKernel extends KernelCore {
  readonly services: ServiceSupervisor;
  readonly commands: CommandRegistry;
  readonly windowEvents: WindowEvents;
  readonly systemEvents: SystemEvents;
  /** Settles when the plugins are active. Services and the plugins' `start` follow once the environment is ready. */
  start(options?: StartOptions): Promise<void>;
  /** Settles when the app is ready. */
  windowShown(): Promise<void>;
  /** Whether the app may quit. */
  requestQuit(kind?: 'quit' | 'restart'): Promise<boolean>;
  requestWindowClose(windowId: string): Promise<boolean>;
  /** Never fails, and takes at most ten seconds. */
  stop(): Promise<void>;
  /** Hands on a URL of the app's scheme. */
  openUrl(url: string): void;
}

export function createMainKernel({ host, ...options }: MainKernelOptions): MainKernel {
  const initiallyDisabled = host.plugins?.loadDisabled() ?? [];
  const disabled = new Set(initiallyDisabled);
  /** Settles when the plugins are active. Never fails. */
  let activation = Promise.resolve();
  const transport = options.transport && answerWhenActive(options.transport, () => activation);
  const core = createKernelCore({
    ...options,
    transport,
    process: 'main',
    registrations: host.safeMode ? [] : options.registrations,
    kernelDefinitions: builtInKernelDefinitions,
    kernelContextKeys,
    isDisabled: (pluginId) => disabled.has(pluginId),
    async beforeDeactivate(pluginId) {
      await services.stopPlugin(pluginId);
      await lifecycle.stopPlugin(pluginId);
    },
  });
  const { kernelSdk, extensions, discovery } = core;
  const { logger } = kernelSdk;

  kernelSdk.context.set('zudovuz', host.zudovuz ?? true);
  for (const platform of platforms) kernelSdk.context.set(platform, platform === host.platform);
  kernelSdk.context.set('safeMode', host.safeMode ?? false);

  const app = provideApp(kernelSdk, host, reasonsToStay);
  providePluginsObject(core, initiallyDisabled, host.plugins);
  provideDomainObjects(core, () => activation);
  provideExtensions(core);
  const windows = provideWindows(core, host.windows, (windowId, key) => commands.executeInWindow(windowId, key));
  const systemEvents = provideSystem(kernelSdk, host.initialSystem);
  provideKeybindings(kernelSdk, host.keybindings);
  provideIdentity(core);
  const flags = createFlagService(core, host.flagOverrides);
  const telemetry = createTelemetryRouter(core);
  const services = new ServiceSupervisor({
    extensions,
    provider: provideServices(),
    pluginOrder: (pluginId) => discovery.plugins.findIndex(({ manifest }) => manifest.id === pluginId),
    logger,
  });
  const lifecycle = new PluginLifecycle({ core, logger });
  const commands = new CommandRegistry({
    process: 'main',
    extensions,
    transport,
    focusedWindow: windows.focusedWindow,
  });

  let isStopping = false;
  /** Settles when the plugins are active, the environment is ready and both are at work. Never fails. */
  let working = Promise.resolve();
  let isAskingToQuit = false;
  let shutdown: Promise<void> | undefined;

  function provideServices(): DomainObjectProvider<typeof kernelServicesObject> {
    return kernelSdk.domainObjects.provide(kernelServicesObject, () => ({
      initialState: { services: {} },
      methods: {
        ensureStarted: ({ key }) => services.ensureStarted(key),
        restart: ({ key }) => services.restart(key),
      },
    }));
  }

  async function start({ environmentReady }: StartOptions = {}): Promise<void> {
    const activating = core.activate();
    activation = activating.catch(() => {});
    const work = activating.then(async () => {
      // The work begins also without it.
      if (environmentReady) await environmentReady.catch(() => {});
      beginWork();
    });
    working = work.catch(() => {});
    await (environmentReady ? activating : work);
  }

  function beginWork(): void {
    if (isStopping) return;
    flags.start();
    services.markActivated();
    lifecycle.markReady();
  }

  async function windowShown(): Promise<void> {
    if (isStopping) return;
    app.setPhase('started');
    await working;
    if (isStopping) return;
    await services.markWindowShown();
    if (!isStopping) app.setPhase('ready');
  }

  async function reasonsToStay(): Promise<string[]> {
    const outcome = await kernelSdk.extensions.decide(kernelQuitDecision, {});
    return outcome.outcome === 'proceed' ? [] : reasonsOf(outcome);
  }

  async function requestQuit(kind: 'quit' | 'restart' = 'quit'): Promise<boolean> {
    // Who quits again while the question stands means it, and may have no way to answer.
    if (isAskingToQuit) return true;
    const reasons = await reasonsToStay();
    if (reasons.length === 0) return true;
    isAskingToQuit = true;
    isAskingToQuit = await host.confirm(kind, reasons);
    return isAskingToQuit;
  }

  async function requestWindowClose(windowId: string): Promise<boolean> {
    const outcome = await kernelSdk.extensions.decide(kernelWindowCloseDecision, { windowId });
    return outcome.outcome === 'proceed' || host.confirm('window-close', reasonsOf(outcome));
  }

  async function shutDown(): Promise<void> {
    isStopping = true;
    lifecycle.markStopping();
    const prepared = core.prepareDeactivate();
    app.setPhase('stopping');
    const steps = [
      () => prepared,
      () => services.stopAll(),
      () => lifecycle.stopAll(),
      () => flags.dispose(),
      () => telemetry.flush(),
      () => core.deactivate(),
    ];
    let hasEnded = false;
    try {
      hasEnded = await runBounded(steps, SHUTDOWN_TIMEOUT_MS);
      if (!hasEnded) logger.warn(`Shutdown exceeded ${SHUTDOWN_TIMEOUT_MS} ms; quitting anyway.`);
    } catch (error) {
      logger.error('Shutdown failed', error);
    }
    if (!hasEnded) {
      lifecycle.markStopTimedOut();
      // Services stop one after another: the processes of those that were not reached would outlive the app.
      host.killChildProcesses?.();
    }
    app.setPhase('stopped');
  }

  return {
    ...core,
    services,
    commands,
    windowEvents: { ...windows.events, unloaded: app.windowUnloaded },
    systemEvents,
    start,
    windowShown,
    requestQuit,
    requestWindowClose,
    stop: () => (shutdown ??= shutDown()),
    openUrl: app.openUrl,
  };
}

function reasonsOf(outcome: Exclude<DecisionOutcome, { outcome: 'proceed' }>): string[] {
  return outcome.outcome === 'ask' ? outcome.reasons : [outcome.reason];
}
