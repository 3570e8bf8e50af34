import type { PluginIssue, PluginState } from '../builtin/plugins';
import type { ContextKeyService } from '../context-keys/ContextKeyService';
import type { KernelProcess } from '../definitions/domainObjects';
import type { Disposer } from '../disposables';
import type { DomainObjectRegistry } from '../domain-objects/DomainObjectRegistry';
import type { ExtensionRegistry } from '../extensions/ExtensionRegistry';
import type { Logger } from '../logger';
import type { PluginRegistration } from '../manifest/registrations';
import type { PluginManifest } from '../manifest/schema';
import type { DiscoveryOptions, DiscoveryResult } from '../manifest/types';
import type { HostServices } from '../sdk/hostServices';
import type { PluginEntry, PluginSdk } from '../sdk/types';
import type { KernelTransport } from '../transport/types';

export interface KernelCoreOptions extends DiscoveryOptions {
  process: KernelProcess;
  windowId?: string;
  registrations: readonly PluginRegistration<PluginEntry>[];
  /** What `discoverPlugins` answers for them, where somebody has asked already. */
  discovery?: DiscoveryResult<PluginEntry>;
  /** The link to the kernel of the other process. */
  transport?: KernelTransport;
  logger?: Logger;
  /** The plugins in whose name a window may call; all when absent. */
  webPlugins?: readonly string[];
  hostServices?: (pluginId: string, manifest: PluginManifest | undefined) => Partial<HostServices> | undefined;
  /** Whether the user turned a plugin off. */
  isDisabled?: (pluginId: string) => boolean;
  /** Asked when activation begins; true activates no plugin. */
  skipActivation?: () => boolean;
  /** Waited for after each plugin that was activated at the start, so that other work gets its turn. */
  betweenPlugins?: () => Promise<unknown>;
  /** Runs before what a plugin registered is undone. */
  beforeDeactivate?: (pluginId: string) => Promise<void>;
}

/** What the kernels of the main process and of every window have in common. */
export interface KernelCore {
  readonly process: KernelProcess;
  readonly windowId?: string;
  readonly discovery: DiscoveryResult<PluginEntry>;
  readonly extensions: ExtensionRegistry;
  readonly domainObjects: DomainObjectRegistry;
  readonly contextKeys: ContextKeyService;
  /** The SDK of the owner `kernel`. */
  readonly kernelSdk: PluginSdk;
  /** Called once. In a window it first takes over the main process's state, and fails when that cannot be had. */
  activate(): Promise<void>;
  /** Keeps plugins from being activated or deactivated any more, and waits for what is under way. */
  prepareDeactivate(): Promise<void>;
  /** Deactivates every plugin, the last activated first. */
  deactivate(): Promise<void>;
  /** Waits until messages between kernels that share this process have arrived and `when` clauses were followed. */
  flush(): Promise<void>;
  pluginState(pluginId: string): PluginState | undefined;
  pluginStates(): Record<string, PluginState>;
  onPluginStateChange(listener: (pluginId: string, state: PluginState) => void): Disposer;
  issues(): readonly PluginIssue[];
  onIssuesChange(listener: () => void): Disposer;
  manifest(pluginId: string): PluginManifest | undefined;
  /** Fails while the plugin is not active. */
  sdkFor(pluginId: string): PluginSdk;
  /** The SDK that the code of one contribution runs under. */
  sdkForContribution(contribution: { pointId: string; key: string; pluginId: string }): PluginSdk;
}
