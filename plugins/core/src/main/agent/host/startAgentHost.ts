import { mkdir, mkdtemp } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { agentUrlForWindow } from '@vorn/addresses';
import {
  type DomainObjectProvider,
  hostServicesOf,
  kernelAppObject,
  kernelDataCollectionObject,
  KernelError,
  kernelServicePoint,
  kernelServicesObject,
  messageOf,
  type PluginSdk,
  type ServiceContext,
} from '@vorn/kernel';
import {
  SERVER_CONNECT_CALLERS,
  SERVER_SERVICE_KEY,
  type ServerConnection,
  serverObject,
  type ServerStatus,
} from '../../../contracts';
import type { SignedIn } from '../../account/trackSignedIn';
import { AGENT_HOST_SOURCE, applyToolRelayEntry } from '../config-file/toolRelayEntry';
import { VornConfigManager } from '../config-file/VornConfigManager';
import {
  applyAgentConfigContributions,
  applyAiProviderContributions,
  applyServerEnvContributions,
} from '../contributions/applyContributions';
import { ContributedEnvironment } from '../contributions/ContributedEnvironment';
import { removeLeftovers } from '../contributions/removeLeftovers';
import { VornConfiguration } from '../contributions/VornConfiguration';
import { createCallerGuard } from '../conversations/callerGuard';
import { createChatClient } from '../conversations/ChatClient';
import { provideChats } from '../conversations/provideChats';
import { provideGeneration } from '../generation/provideGeneration';
import { resolveInstallation } from '../installation/resolveInstallation';
import { ManagedAgentPlugins, removeLegacyConfigPlugins } from '../plugins-and-skills/ManagedAgentPlugins';
import { SkillLinks } from '../plugins-and-skills/SkillLinks';
import {
  type ServerProcessStatus,
  VornServerManager,
  type VornServerOptions,
} from '../server-process/VornServerManager';
import { writeCallerContextPlugin } from '../tool-gateway/callerStamp';
import { createToolGateway } from '../tool-gateway/createToolGateway';
import { DeclinedSignIns } from '../tool-gateway/DeclinedSignIns';
import { adoptEarlierStorage, agentFolders, findUserConfigFile, userConfigFolder } from './agentFolders';
import { disposeInstance } from './disposeInstance';
import { RestartScheduler } from './RestartScheduler';

export interface AgentHostOptions {
  signedIn: SignedIn;
  /** Another agent program, or other limits. */
  server?: Partial<Pick<VornServerOptions, 'installation' | 'environment' | 'limits'>>;
  restartDelayMs?: number;
  chatReconnectDelayMs?: number;
}

export interface AgentHost {
  start(): Promise<void>;
  stop(): Promise<void>;
}

const requireClient = createCallerGuard(
  SERVER_CONNECT_CALLERS,
  "Only the app's own Vorn clients can connect to the Vorn server.",
);

const hasShutDown = () => new KernelError('UNAVAILABLE', 'The Vorn server has shut down.');

/** What windows and plugins learn: not the address. */
function publicStatus(status: ServerProcessStatus): ServerStatus {
  if (status.status === 'ready') return { status: 'ready', version: status.version };
  if (status.status !== 'error') return { status: status.status };
  const { message, detail } = status;
  return { status: 'error', message, ...(detail && { detail }) };
}

/** A gate that opens once. */
function createGate() {
  let open = () => {};
  const opened = new Promise<void>((done) => (open = done));
  return { opened, open: () => open() };
}

/** Runs the agent and joins it to the program: its configuration, its conversations and the desktop's tools. */
export async function startAgentHost(sdk: PluginSdk, options: AgentHostOptions): Promise<AgentHost> {
  const { domainObjects, extensions, logger } = sdk;
  const { storage, assets, net } = hostServicesOf(sdk);
  await adoptEarlierStorage(storage.dir, logger);
  const folders = agentFolders(storage.dir);
  const { signedIn } = options;

  const declinedSignIns = new DeclinedSignIns();
  const conversations = provideChats(sdk, {
    createClient: createChatClient,
    storage,
    declinedSignIns,
    signedIn,
    async createDirectory() {
      const parent = join(dirname(dirname(storage.dir)), 'chats');
      await mkdir(parent, { recursive: true });
      return mkdtemp(join(parent, 'session-'));
    },
    onWorkChanged: () => restarts.onWorkChanged(),
    ...(options.chatReconnectDelayMs !== undefined && { reconnectDelayMs: options.chatReconnectDelayMs }),
  });
  const generation = provideGeneration(sdk, conversations, () => restarts.onWorkChanged());
  const gateway = createToolGateway(sdk, {
    signedIn,
    declinedSignIns,
    stampOfChat: conversations.stampOf,
    agentAppsFile: join(folders.stateDirectory, 'external-clients.json'),
    originAppsFile: join(dirname(storage.dir), 'vorn-server', 'external-clients.json'),
  });

  const restarts = new RestartScheduler({
    server: () => server,
    isBusy: () => conversations.isBusy() || generation.isBusy(),
    delayMs: options.restartDelayMs ?? 300,
    logger,
  });
  const environment = new ContributedEnvironment(() => restarts.checkSoon(), logger);
  const config = new VornConfigManager(folders.configDirectory, logger);
  const onConfigChanged = () => restarts.onConfigChanged();
  const configuration = new VornConfiguration({
    config,
    agentPlugins: new ManagedAgentPlugins(folders.managedPluginDirectory),
    skills: new SkillLinks(folders.skillsDirectory),
    onChanged: onConfigChanged,
    logger,
  });

  const gate = createGate();
  let isStopping = false;
  let service: ServiceContext | undefined;

  const provider: DomainObjectProvider<typeof serverObject> = domainObjects.provide(serverObject, () => ({
    initialState: { status: 'stopped' },
    methods: {
      async connect(_input, caller) {
        requireClient(caller);
        const connection = await connect();
        const { windowId } = caller;
        if (windowId === undefined) return connection;
        return { ...connection, baseUrl: agentUrlForWindow(connection.baseUrl, windowId) };
      },
      async restart() {
        await gate.opened;
        if (isStopping) return;
        if (server.isRunning || server.isStarting) await server.restart();
        else await restartService();
      },
      async disposeInstance({ directory }) {
        if (server.isRunning) await disposeInstance(await server.ensureRunning(), directory);
      },
      userConfigFile: () => findUserConfigFile(userConfigFolder()),
    },
  }));

  const restartService = async () => {
    await domainObjects.get(kernelServicesObject)?.methods.restart({ key: SERVER_SERVICE_KEY });
  };

  async function connect(): Promise<ServerConnection> {
    await gate.opened;
    if (isStopping) throw hasShutDown();
    const isOffered = extensions.list(kernelServicePoint).some(({ key }) => key === SERVER_SERVICE_KEY);
    if (!isOffered) throw new KernelError('UNAVAILABLE', "The Vorn server isn't available yet.");
    const serviceStatus = () => domainObjects.get(kernelServicesObject)?.lookup(SERVER_SERVICE_KEY)?.status;
    const status = serviceStatus();
    if (status === 'failed' || status === 'stopped') await restartService();
    // Nobody can start a service any more when the program ends.
    if (serviceStatus() === 'stopped') throw hasShutDown();
    return server.ensureRunning();
  }

  const dataCollection = () => domainObjects.get(kernelDataCollectionObject)?.getState();
  const server = new VornServerManager({
    ...folders,
    installation: () => resolveInstallation([assets.resolve('resources/vorn')]),
    installationId: dataCollection()?.installationId,
    toolEndpoint: () => gateway.connection(),
    contributedEnvironment: () => environment.merged(),
    corsOrigins: domainObjects.get(kernelAppObject)?.getState().rendererOrigins ?? [],
    fetch: net.fetch,
    logger,
    onStatusChange(status) {
      provider.setState(publicStatus(status));
      if (status.status === 'error') service?.fail(new Error(status.message));
    },
    ...options.server,
  });

  const trackers = {
    ...applyAgentConfigContributions(sdk, configuration),
    aiProviders: applyAiProviderContributions(sdk, { config, environment, onConfigChanged }),
    serverEnvironment: applyServerEnvContributions(sdk, { environment }),
  };

  extensions.implement(kernelServicePoint, 'server', {
    async start(context) {
      service = undefined;
      context.progress('Starting Vorn…');
      await gate.opened;
      if (isStopping || context.signal.aborted) return;
      await server.ensureRunning();
      if (isStopping || context.signal.aborted) await server.stop();
      else service = context;
    },
    async stop() {
      service = undefined;
      restarts.cancel();
      await server.stop();
    },
  });

  const applyDataCollection = (isAllowed: boolean) =>
    server.setTelemetryEnabled(isAllowed).catch((error: unknown) => {
      logger.warn(`Could not update Vorn's telemetry setting: ${messageOf(error)}`);
    });
  let wasAllowed: boolean | undefined;
  domainObjects.track(kernelDataCollectionObject, {
    added(handle) {
      const follow = ({ allowed }: ReturnType<typeof handle.getState>) => {
        if (allowed !== wasAllowed) void applyDataCollection(allowed);
        wasAllowed = allowed;
      };
      follow(handle.getState());
      sdk.onDispose(handle.subscribe(follow));
    },
  });

  const stopEverything = () => {
    isStopping = true;
    restarts.cancel();
    // The other plugins go next, and what they contribute is to stay in the configuration until the next start.
    for (const tracker of Object.values(trackers)) tracker.dispose();
    gate.open();
  };
  sdk.onDispose(() => {
    stopEverything();
    server.dispose();
  });

  /** In this order. One that fails stops no other. */
  const startSteps: [name: string, run: () => Promise<unknown>][] = [
    ['Applying telemetry consent', () => applyDataCollection(dataCollection()?.allowed === true)],
    ['Removing legacy Vorn config plugins', () => removeLegacyConfigPlugins(folders.configDirectory)],
    ['Applying MCP servers', () => trackers.mcpServers.reconcile()],
    ['Applying agent extensions', () => trackers.agentExtensions.reconcile()],
    ['Applying AI providers', () => trackers.aiProviders.reconcile()],
    ['Removing what plugins left in the configuration', () => removeLeftovers(sdk, { config, configuration })],
    ['Applying server environment', () => trackers.serverEnvironment.reconcile()],
    [
      "Disabling Vorn's suggest tool",
      () =>
        config.setEntry(
          {
            section: 'permission',
            source: AGENT_HOST_SOURCE,
            name: 'suggest',
            mayAdopt: (existing) => existing === 'deny',
          },
          'deny',
        ),
    ],
    ['Starting the agent tool gateway', () => gateway.start()],
    [
      'Registering the agent tools',
      async () => {
        await writeCallerContextPlugin(folders.managedPluginDirectory);
        const outcome = await applyToolRelayEntry(config, gateway.connection() !== undefined, logger);
        if (outcome.kind === 'skipped-error') throw new Error(outcome.reason);
      },
    ],
  ];

  return {
    async start() {
      for (const [name, run] of startSteps) {
        if (isStopping) break;
        await run().catch((error: unknown) => logger.warn(`${name} failed: ${messageOf(error)}`));
      }
      gate.open();
    },
    async stop() {
      stopEverything();
      await gateway.stop();
    },
  };
}
