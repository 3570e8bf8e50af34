/*
 * Wires one tool catalog to two endpoints, one for the agent and one for external apps, each with
 * its own surface over the same policy. The external one is also published as a domain object,
 * through which the settings switch it, set its port and pair or revoke apps. Starting imports the
 * older app files, refreshes the external endpoint and then opens the agent's. Stopping can happen
 * at any moment of that, so the start checks for it after its waits.
 */
import { basename, dirname } from 'node:path';
import {
  createCallerGuard,
  type DomainObjectProvider,
  flagContextKey,
  hostServicesOf,
  type PluginSdk,
} from '@vorn/kernel';
import { EXTERNAL_APPS_FLAG, externalAppsObject, toolPoint } from '../../../contracts';
import type { SignedIn } from '../../account/trackSignedIn';
import { VornToolEndpoint, type ToolEndpointConnection } from './VornToolEndpoint';
import { ExternalAppsEndpoint } from './outside-apps/ExternalAppsEndpoint';
import { importLegacyApps, openExternalAppsStore } from './outside-apps/externalAppsStore';
import { ToolCatalog } from './ToolCatalog';
import { createAgentToolSurface, createExternalToolSurface, type ToolPolicy } from './toolSurfaces';

interface ToolGatewayOptions extends Omit<ToolPolicy, 'isSignedIn'> {
  signedIn: SignedIn;
  /** Where earlier versions kept the paired apps. */
  agentAppsFile: string;
  originAppsFile: string;
}

interface ToolGateway {
  /** Where the agent finds the tools; undefined while it cannot. */
  vornEndpoint(): ToolEndpointConnection | undefined;
  start(): Promise<void>;
  stop(): Promise<void>;
}

const DEFAULT_PORTS = { stable: 9350, preview: 9351, development: 9352 };

/** Each release channel keeps its user data in a folder named after it. A plugin's own folder lies two levels below. */
function releaseChannelOfUserData(pluginFolder: string): keyof typeof DEFAULT_PORTS {
  // For a plugin folder "Vorn Zudovuz Dev/a/b" the two dirname calls leave "Vorn Zudovuz Dev",
  // which means development and port 9352.
  const name = basename(dirname(dirname(pluginFolder)));
  if (name === 'Vorn Zudovuz Dev') return 'development';
  // Any name that is not one of the two counts as stable.
  return name === 'Vorn Zudovuz Preview' ? 'preview' : 'stable';
}

const requireSettings = createCallerGuard(
  ['vorn.core', 'vorn.shell'],
  "Only the app's settings can change external AI apps.",
);

/** Offers the desktop's tools to the agent, and some of them to AI apps that the person paired. */
export function createToolGateway(sdk: PluginSdk, options: ToolGatewayOptions): ToolGateway {
  const { extensions, domainObjects, context, logger } = sdk;
  const { signedIn, declinedSignIns } = options;
  const { storage } = hostServicesOf(sdk);
  const source = {
    list: () => extensions.list(toolPoint),
    subscribe: (listener: () => void) => extensions.subscribe(toolPoint, listener),
  };
  const catalog = new ToolCatalog(source, logger);
  // Asks at the time of each call, so a later sign-in or sign-out takes effect without building
  // the surfaces anew.
  const policy = { ...options, isSignedIn: () => signedIn.isSignedIn() };
  const agentEndpoint = new VornToolEndpoint(createAgentToolSurface(catalog, policy), logger);

  const isAvailable = () => context.get(flagContextKey(EXTERNAL_APPS_FLAG));
  const store = openExternalAppsStore(storage);
  const externalApps = new ExternalAppsEndpoint({
    surface: createExternalToolSurface(catalog, policy),
    store,
    defaultPort: DEFAULT_PORTS[releaseChannelOfUserData(storage.dir)],
    isAvailable,
    // The provider is declared below, and needs the state of externalApps in turn. This works as
    // long as no change is reported before that declaration has run.
    onChange: (state) => provider.setState(state),
    logger,
  });
  const provider: DomainObjectProvider<typeof externalAppsObject> = domainObjects.provide(externalAppsObject, () => ({
    initialState: externalApps.state,
    methods: {
      setEnabled({ enabled }, caller) {
        // Every method that changes something checks its caller before it touches the endpoint.
        requireSettings(caller);
        return externalApps.setEnabled(enabled);
      },
      setPort({ port }, caller) {
        requireSettings(caller);
        return externalApps.setPort(port);
      },
      pair({ name }, caller) {
        requireSettings(caller);
        return externalApps.createClient(name);
      },
      revoke({ id }, caller) {
        requireSettings(caller);
        return externalApps.revokeClient(id);
      },
    },
  }));

  let wasAvailable = isAvailable();
  sdk.onDispose(
    context.subscribe(() => {
      // The context may report changes of other keys, so only a real switch of the flag goes on.
      if (isAvailable() === wasAvailable) return;
      wasAvailable = isAvailable();
      // Before the start there is nothing to refresh: run does it with the value that holds by
      // then.
      if (starting) void externalApps.refreshAvailability();
    }),
  );
  sdk.onDispose(
    signedIn.subscribe(() => {
      if (signedIn.isSignedIn()) declinedSignIns.clear();
    }),
  );
  sdk.onDispose(() => catalog.dispose());

  // Holds the one run that all callers of start share, and tells the flag listener and stop
  // whether there was a start.
  let starting: Promise<void> | undefined;
  let isStopped = false;

  async function run(): Promise<void> {
    // Comes before the refresh, so that the external endpoint finds the imported apps in the
    // store.
    await importLegacyApps(
      store,
      [
        { file: options.agentAppsFile, mark: 'importedFromVornAgent' },
        { file: options.originAppsFile, mark: 'importedFromOrigin' },
      ],
      logger,
    );
    if (!isStopped) await externalApps.refreshAvailability();
    if (isStopped) return;
    const { url } = await agentEndpoint.start();
    // A stop may have been asked for while the port was being opened.
    if (isStopped) await agentEndpoint.stop();
    else logger.info(`Agent tool endpoint for Vorn listening on ${url}.`);
  }

  return {
    vornEndpoint: () => agentEndpoint.connection,
    async start() {
      // Repeated calls wait for the same run, also when it failed. After a stop nothing starts any
      // more.
      if (!isStopped) await (starting ??= run());
    },
    async stop() {
      isStopped = true;
      // Whoever started it hears of a failure.
      await starting?.catch(() => {});
      // Reached only once the run has settled, so no endpoint can open behind this.
      await Promise.all([agentEndpoint.stop(), externalApps.dispose()]);
    },
  };
}
