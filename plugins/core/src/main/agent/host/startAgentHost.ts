/*
 * Builds the agent host by joining chats, generation, the tool gateway, the server manager and the
 * configuration, then returns its start and stop. Several parts need each other, so they are
 * linked by functions that look up a later constant only when called. Starting runs the steps one
 * after another and then opens the gate, behind which connections and the kernel's service start
 * wait. Chat and generation work, environment changes and configuration changes all reach one
 * restart scheduler, while provider changes go to the reloader.
 */
import { mkdir, mkdtemp } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { hostServicesOf, kernelAppObject, kernelDataCollectionObject, messageOf, type PluginSdk } from '@vorn/kernel';
import { modelsObject } from '../../../contracts';
import type { SignedIn } from '../../account/trackSignedIn';
import { ContributedEnvManager } from '../contributions/ContributedEnvManager';
import { createVornChatClient } from '../chats/ChatClient';
import { provideChats } from '../chats/provideChats';
import { provideGeneration } from '../generation/provideGeneration';
import { resolveVornInstallation } from '../installation/resolveVornInstallation';
import { VornServerManager, type VornServerOptions } from '../server-process/VornServerManager';
import { createToolGateway } from '../tool-gateway/createToolGateway';
import { DeclinedSignIns } from '../tool-gateway/DeclinedSignIns';
import { adoptLegacyAgentStorage, agentDirectories } from './agentDirectories';
import { createReloader } from './createReloader';
import { keepConfiguration, type StartStep } from './keepConfiguration';
import { provideServer } from './provideServer';
import { RestartScheduler } from './RestartScheduler';
import { StartGate } from './StartGate';
import { followDataCollection, superviseServer } from './superviseServer';

export interface AgentHostOptions {
  signedIn: SignedIn;
  /** Another agent program, or another environment. */
  server?: Partial<Pick<VornServerOptions, 'installation' | 'environment'>>;
  /**
   * Also sets the delay of the reloader, not only that of restarts.
   */
  envRestartDebounceMs?: number;
  chatReconnectDelayMs?: number;
}

export interface AgentHost {
  start(): Promise<void>;
  stop(): Promise<void>;
}

/** Runs the agent and joins it to the program: its configuration, its chats and the desktop's tools. */
export async function startAgentHost(sdk: PluginSdk, options: AgentHostOptions): Promise<AgentHost> {
  const { domainObjects, logger } = sdk;
  const { storage, assets, net } = hostServicesOf(sdk);
  await adoptLegacyAgentStorage(storage.dir, logger);
  const folders = agentDirectories(storage.dir);
  const { signedIn } = options;
  const gate = new StartGate();

  const declinedSignIns = new DeclinedSignIns();
  // The scheduler is declared further down, so nothing may call this before that line has run; it
  // would throw a ReferenceError.
  const onWorkChanged = () => restarts.onWorkChanged();
  const chats = provideChats(sdk, {
    createClient: createVornChatClient,
    storage,
    declinedSignIns,
    signedIn,
    async createUnscopedDirectory() {
      // With storage in /data/plugins/core the parent is /data/chats, and a session gets a folder
      // such as /data/chats/session-Ab12Cd.
      const parent = join(dirname(dirname(storage.dir)), 'chats');
      // The parent must exist before mkdtemp, which creates only the last folder. The recursive
      // option also accepts one that is already there.
      await mkdir(parent, { recursive: true });
      return mkdtemp(join(parent, 'session-'));
    },
    onWorkChanged,
    ...(options.chatReconnectDelayMs !== undefined && { reconnectDelayMs: options.chatReconnectDelayMs }),
  });
  const generation = provideGeneration(sdk, chats, onWorkChanged);
  const gateway = createToolGateway(sdk, {
    signedIn,
    declinedSignIns,
    stampOfChat: chats.stampOf,
    agentAppsFile: join(folders.stateDirectory, 'external-clients.json'),
    originAppsFile: join(dirname(storage.dir), 'vorn-server', 'external-clients.json'),
  });

  const publishStatus = provideServer(sdk, gate, () => server);
  // A delay of 0 is kept, since only null or undefined falls back to 300 ms.
  const delayMs = options.envRestartDebounceMs ?? 300;
  const restarts = new RestartScheduler({
    server: () => server,
    isBusy: () => chats.isBusy() || generation.isBusy(),
    delayMs,
    logger,
  });
  const reloader = createReloader({
    server: () => server,
    delayMs,
    onReloaded: async () => domainObjects.get(modelsObject)?.methods.refresh(),
    logger,
  });
  const contributedEnv = new ContributedEnvManager(() => restarts.checkSoon(), logger);
  const server = new VornServerManager({
    ...folders,
    installation: () => resolveVornInstallation([assets.resolve('resources/vorn')]),
    installationId: domainObjects.get(kernelDataCollectionObject)?.getState().installationId,
    // Asked for through a function, because the gateway starts in a later step and has no endpoint
    // to give while the manager is built.
    webMcpEndpoint: () => gateway.vornEndpoint(),
    contributedEnv,
    corsOrigins: domainObjects.get(kernelAppObject)?.getState().rendererOrigins ?? [],
    fetch: net.fetch,
    logger,
    // The manager must not report an error from within its constructor: reportFailure gets its
    // value further down. Windows learn the new status before the kernel hears of the failure.
    onStatusChange(status) {
      publishStatus(status);
      if (status.status === 'error') reportFailure(status.message);
    },
    ...options.server,
  });
  const configuration = keepConfiguration(sdk, {
    folders,
    contributedEnv,
    onChanged: () => restarts.onConfigChanged(),
    onProvidersChanged: () => reloader.onChanged(),
  });
  const reportFailure = superviseServer(sdk, gate, server, () => restarts.cancel());
  const applyDataCollection = followDataCollection(sdk, server);

  /** In this order. One that fails stops no other. */
  const steps: StartStep[] = [
    ['Applying telemetry consent', applyDataCollection],
    ...configuration.steps,
    ['Starting the agent tool gateway', () => gateway.start()],
    ['Registering the agent tools', () => configuration.registerTools(gateway.vornEndpoint() !== undefined)],
  ];

  // Runs twice when a stop is followed by disposal, so each call in it must bear repetition. The
  // gate goes first, so whatever wakes up afterwards sees that the host is stopping.
  const stopAll = () => {
    gate.stop();
    restarts.cancel();
    reloader.cancel();
    configuration.stop();
  };
  sdk.onDispose(() => {
    stopAll();
    server.dispose();
  });
  return {
    async start() {
      for (const [name, run] of steps) {
        if (gate.isStopping) break;
        // A rejected step becomes a warning and the loop goes on, so a plugin folder that cannot
        // be written does not keep the gateway from starting.
        await run().catch((error: unknown) => logger.warn(`${name} failed: ${messageOf(error)}`));
      }
      // Reached after failed steps and after an early break too. Without it, whoever waits at the
      // gate would wait forever.
      gate.open();
    },
    // Ends the gateway but not the server process, which the kernel's service or the dispose hook
    // brings down.
    async stop() {
      stopAll();
      await gateway.stop();
    },
  };
}
