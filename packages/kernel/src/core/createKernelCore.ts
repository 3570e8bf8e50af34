/*
 * Wires discovery, statuses, registries, the link to the other process and the activator into one
 * core object. Everything is built from the discovery result, so that comes first. The returned
 * functions are thin: state stays in the parts behind them, and the SDKs of all plugins work on
 * the same registries. `activate` synchronizes with the other side before it starts any plugin.
 */
import { ContextKeyService } from '../context-keys/ContextKeyService';
import { DisposableStore } from '../disposables';
import { DomainObjectRegistry } from '../domain-objects/DomainObjectRegistry';
import { KernelError } from '../errors';
import { ExtensionRegistry } from '../extensions/ExtensionRegistry';
import { KERNEL_OWNER } from '../ids';
import { silentLogger, type Logger } from '../logger';
import { discoverPlugins } from '../manifest/discovery';
import type { PluginManifest } from '../manifest/schema';
import type { DiscoveredPlugin, DiscoveryResult } from '../manifest/types';
import { bindSdkToContribution, createPluginSdk } from '../sdk/createPluginSdk';
import type { PluginSdk } from '../sdk/types';
import { createKernelLink, type KernelLink } from '../transport/KernelLink';
import { PortHandlerRegistry } from '../transport/PortHandlerRegistry';
import { isMainTransport } from '../transport/types';
import { addManifestContributions } from './addManifestContributions';
import { PluginActivator, type Activation } from './PluginActivator';
import { PluginStatuses } from './PluginStatuses';
import { synchronizeKernels } from './synchronizeKernels';
import type { KernelCore, KernelCoreOptions } from './types';

/** Builds what the kernels of the main process and of a window have in common. Nothing runs before `activate`. */
export function createKernelCore(options: KernelCoreOptions): KernelCore {
  const { process, windowId, registrations, transport, logger = silentLogger, hostServices } = options;
  // A discovery passed in by the caller is used as it is; plugins are discovered here only when
  // there is none.
  const { discovery = discoverPlugins(registrations, options) } = options;
  const { plugins } = discovery;
  const manifests = new Map(plugins.map(({ manifest }) => [manifest.id, manifest]));
  const statuses = new PluginStatuses(discovery, logger);
  // Without a transport there is no link, and the registries are created without one.
  const link = transport && createKernelLink(transport);

  const registries = createRegistries(options, discovery, statuses, logger, link);
  const { contextKeys, extensions, domainObjects } = registries;
  // Only prepared here. `activate` runs it as the first step, so if it fails, no plugin starts.
  const hydrate = synchronizeKernels(link, registries);

  // Only the main process has a port registry; elsewhere the SDKs are given `undefined` for it.
  const ports =
    process === 'main'
      ? new PortHandlerRegistry((name, error) => logger.error(`The handler of port "${name}" failed`, error))
      : undefined;
  if (ports && isMainTransport(transport)) transport.onPort((...port) => ports.dispatch(...port));

  const shared = { process, windowId, ...registries, logger, ports, transport };
  const createSdk = (
    pluginId: string,
    manifest: PluginManifest | undefined,
    scope: DisposableStore,
    isActive: () => boolean,
  ) => {
    // Looked up for each SDK, so services can differ from plugin to plugin. The kernel's own SDK
    // asks with no manifest.
    const host = hostServices?.(pluginId, manifest) ?? {};
    return createPluginSdk({ ...shared, pluginId, manifest, scope, isActive, host });
  };

  const kernelScope = new DisposableStore();
  const kernelSdk = createSdk(KERNEL_OWNER, undefined, kernelScope, () => true);
  // The kernel does not pass through the activator. This record lets `requireActivation` treat its
  // id like that of a plugin, even before `activate`.
  const kernelActivation: Activation = {
    scope: kernelScope,
    sdk: kernelSdk,
    active: true,
    contributionSdks: new Map(),
  };

  const activator = new PluginActivator({
    core: options,
    discovery,
    extensions,
    contextKeys,
    statuses,
    logger,
    // The activator knows only plugins. These closures supply the discovery result, the registry
    // and the options it does not hold.
    addContributions: ({ manifest }) => addManifestContributions(manifest, discovery, extensions, options),
    createSdk: ({ manifest }, scope, isActive) => createSdk(manifest.id, manifest, scope, isActive),
  });

  const requireActivation = (pluginId: string): Activation => {
    const activation = pluginId === KERNEL_OWNER ? kernelActivation : activator.activation(pluginId);
    // An `inactive`, `failed` or `disabled` plugin has no activation and ends here. One that is
    // still `activating` does have one and passes.
    if (!activation) throw new KernelError('UNAVAILABLE', `Plugin "${pluginId}" is not active.`);
    return activation;
  };

  return {
    process,
    ...(windowId !== undefined && { windowId }),
    discovery,
    extensions,
    domainObjects,
    contextKeys,
    kernelSdk,
    activate: () => activator.activate(hydrate),
    prepareDeactivate: () => activator.prepareDeactivate(),
    deactivate: () => activator.deactivate(),
    async flush() {
      // What was changed in this turn is sent at its end.
      await Promise.resolve();
      // Comes before the plugins' queue, because `followed` covers only steps already queued:
      // those added while the transport flushes are then included.
      await transport?.flush?.();
      await activator.followed();
    },
    pluginState: (pluginId) => statuses.state(pluginId),
    pluginStates: () => statuses.states(),
    onPluginStateChange: (listener) => statuses.onStateChange(listener),
    issues: () => statuses.issues(),
    onIssuesChange: (listener) => statuses.onIssuesChange(listener),
    manifest: (pluginId) => manifests.get(pluginId),
    sdkFor: (pluginId) => requireActivation(pluginId).sdk,
    sdkForContribution: (contribution) => contributionSdk(requireActivation(contribution.pluginId), contribution),
  };

  function contributionSdk(activation: Activation, contribution: { pointId: string; key: string }): PluginSdk {
    // The null character separates the two parts. Without it, `a` with `bc` and `ab` with `c`
    // would share one entry.
    const cacheKey = `${contribution.pointId}\0${contribution.key}`;
    const known = activation.contributionSdks.get(cacheKey);
    if (known) return known;
    // Bound to the scope of the activation, and cached there too, so repeated calls answer the
    // same SDK until the plugin ends.
    const sdk = bindSdkToContribution(activation.sdk, contribution, domainObjects, activation.scope);
    activation.contributionSdks.set(cacheKey, sdk);
    return sdk;
  }
}

function createRegistries(
  { process, webPlugins }: KernelCoreOptions,
  { plugins, ...discovery }: DiscoveryResult,
  statuses: PluginStatuses,
  logger: Logger,
  link: KernelLink | undefined,
) {
  const manifests = new Map(plugins.map(({ manifest }) => [manifest.id, manifest]));
  const contextKeys = new ContextKeyService((error) => logger.error('A listener of context keys failed', error));
  // The order matters: when two declarations cover a key, the one declared first governs it.
  for (const declaration of discovery.contextKeys) contextKeys.declare(declaration);

  const extensions = new ExtensionRegistry({
    process,
    extensionPoints: discovery.extensionPoints,
    contextKeys,
    pluginOrder: rankPlugins(plugins),
    // The kernel has no manifest, so it has to be let through by name.
    isInstalled: (owner) => owner === KERNEL_OWNER || manifests.has(owner),
    onDecisionError: (key, error) => logger.warn(`Decision handler "${key}" failed`, error),
    onListenerError: (error) => logger.error('A listener of extension points failed', error),
  });

  const domainObjects = new DomainObjectRegistry({
    process,
    domainObjects: discovery.domainObjects,
    link,
    // A plugin that is unknown or declares no host permissions gets an empty list.
    permissionsOf: (pluginId) => manifests.get(pluginId)?.permissions?.host ?? [],
    // Without `webPlugins` the middle test passes, since `undefined !== false`; with a list, the
    // plugin must be in it. The state is read at each call, so a plugin that becomes `unresolved`
    // after startup is refused from then on.
    isWindowCaller: (pluginId) =>
      manifests.has(pluginId) &&
      webPlugins?.includes(pluginId) !== false &&
      !['unresolved', 'disabled'].includes(statuses.state(pluginId) ?? ''),
    onUnexpectedError: (error) => logger.error('Domain object method failed', error),
    onListenerError: (error, what) => logger.error(`Domain object ${what} failed`, error),
  });

  return { contextKeys, extensions, domainObjects };
}

/** The kernel comes first, then the plugins in the order in which they are activated, then anybody else. */
function rankPlugins(plugins: readonly DiscoveredPlugin[]): (pluginId: string) => number {
  // With three plugins the kernel ranks -1, the plugins 0, 1 and 2, and an unknown id 3, which
  // puts it last.
  const ranks = new Map([[KERNEL_OWNER, -1], ...plugins.map(({ manifest }, index) => [manifest.id, index] as const)]);
  return (pluginId) => ranks.get(pluginId) ?? plugins.length;
}
