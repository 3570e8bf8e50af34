/*
 * Takes plugins through their states: contributions are added, `register` runs under a time limit,
 * and the outcome is written to the statuses. Running activations are kept by plugin id, and
 * disposing the scope of one undoes what its code registered. After the first pass over all
 * plugins, context changes are followed one step at a time on a promise queue. `activate` is meant
 * to come before `deactivate`, because stopping sets a flag that is never cleared.
 */
import type { ContextKeyService } from '../context-keys/ContextKeyService';
import { whenKeys } from '../definitions/when';
import { DisposableStore, type Disposer } from '../disposables';
import { isKernelError, KernelError, messageOf } from '../errors';
import type { ExtensionRegistry } from '../extensions/ExtensionRegistry';
import { KERNEL_OWNER, ownerOf } from '../ids';
import type { Logger } from '../logger';
import type { DiscoveredPlugin, DiscoveryResult } from '../manifest/types';
import type { PluginEntry, PluginSdk } from '../sdk/types';
import { withTimeout } from '../timeouts';
import type { PluginStatuses } from './PluginStatuses';
import type { KernelCoreOptions } from './types';

/** How long a plugin may take to register, before it is warned about and before it is given up. */
export const ACTIVATION_BUDGET = { warnMs: 200, failMs: 10_000 } as const;

/** One activation of a plugin. What it registered lives in the scope and ends with it. */
export interface Activation {
  scope: DisposableStore;
  /** Read by the SDK: once false, the plugin can register nothing more. */
  active: boolean;
  sdk: PluginSdk;
  /**
   * Kept with the activation, so a plugin that is activated again starts with an empty cache.
   */
  contributionSdks: Map<string, PluginSdk>;
}

type Plugin = DiscoveredPlugin<PluginEntry>;

interface PluginActivatorOptions {
  core: Pick<KernelCoreOptions, 'process' | 'isDisabled' | 'skipActivation' | 'betweenPlugins' | 'beforeDeactivate'>;
  discovery: DiscoveryResult<PluginEntry>;
  extensions: ExtensionRegistry;
  contextKeys: ContextKeyService;
  statuses: PluginStatuses;
  logger: Logger;
  /** Adds what the plugin's manifest contributes. */
  addContributions: (plugin: Plugin) => void;
  createSdk: (plugin: Plugin, scope: DisposableStore, isActive: () => boolean) => PluginSdk;
}

/** Activates the plugins one after another, and follows those that are active only while their `when` holds. */
export class PluginActivator {
  readonly #options: PluginActivatorOptions;
  readonly #activations = new Map<string, Activation>();
  /**
   * Once true, no further plugin begins to activate; an activation already under way is left to
   * finish.
   */
  #stopping = false;
  /** Settles when the plugins are active, or cannot be. Never fails: whoever activates them is told. */
  #activation: Promise<void> = Promise.resolve();
  /**
   * A chain of follow steps. Each link catches its own error, so a failed step does not hold up
   * the ones behind it.
   */
  #whenQueue: Promise<void> = Promise.resolve();
  #unfollowContext: Disposer = () => {};

  constructor(options: PluginActivatorOptions) {
    this.#options = options;
  }

  activation(pluginId: string): Activation | undefined {
    return this.#activations.get(pluginId);
  }

  /** `prepare` runs first; when it fails, no plugin is activated. */
  activate(prepare: () => Promise<void>): Promise<void> {
    const activation = prepare().then(() => this.#activateAll());
    // The caller gets the rejection through the returned promise. This copy swallows it, so that
    // `prepareDeactivate` can await it without throwing.
    this.#activation = activation.catch(() => {});
    return activation;
  }

  async prepareDeactivate(): Promise<void> {
    // Set before anything is awaited, so that the activation loop ends at its next check. Then the
    // subscription goes, so no new steps are queued, and running work is awaited. A plugin in the
    // middle of `register` can hold this up until its time limit.
    this.#stopping = true;
    await this.#unfollowContext();
    await this.#activation;
    await this.#whenQueue;
  }

  async deactivate(): Promise<void> {
    await this.prepareDeactivate();
    // Goes backwards through the order of activation: with a and b, b has ended before a begins to
    // end.
    for (const plugin of this.#options.discovery.plugins.toReversed()) {
      await this.#deactivate(plugin.manifest.id, 'resolved');
    }
  }

  /** Settles when every plugin whose `when` changed has followed it. */
  followed(): Promise<void> {
    // Answers the queue as it stands at the call; steps queued later are not waited for.
    return this.#whenQueue;
  }

  async #activateAll(): Promise<void> {
    const { core, discovery, contextKeys, statuses, addContributions } = this.#options;
    const { plugins } = discovery;
    // Stopping may have been requested while `prepare` was still running.
    if (core.skipActivation?.() || this.#stopping) return;
    for (const { manifest } of plugins) {
      if (core.isDisabled?.(manifest.id)) statuses.setState(manifest.id, 'disabled');
    }
    // The discovery status is fixed, while the one in `statuses` moves on. A plugin that was just
    // disabled is still `resolved` in the first, so both are tested.
    const isResolved = ({ manifest, status }: Plugin) =>
      status === 'resolved' && statuses.state(manifest.id) === 'resolved';
    // In place before any plugin's code runs, so that each finds what the others contribute.
    for (const plugin of plugins) if (isResolved(plugin) && !plugin.manifest.when) addContributions(plugin);
    for (const plugin of plugins) {
      if (this.#stopping) return;
      if (!isResolved(plugin)) continue;
      const { id, when } = plugin.manifest;
      // An `inactive` plugin has no contributions yet; `#followOne` adds them if its `when` comes
      // to hold.
      if (!contextKeys.evaluate(when)) {
        statuses.setState(id, 'inactive');
        continue;
      }
      // Plugins without a `when` had their contributions added before the loop.
      if (when) addContributions(plugin);
      await this.#activate(plugin);
      await core.betweenPlugins?.();
    }
    // Starts only after the loop, so that the loop and the queue never activate plugins at the
    // same time.
    this.#followContext(plugins.filter(({ manifest }) => manifest.when));
  }

  async #activate(plugin: Plugin): Promise<void> {
    const { core, extensions, statuses, logger } = this.#options;
    const { manifest, entry } = plugin;
    const { id } = manifest;
    // Takes the first required owner that is not active at this moment, so owners have to be
    // activated before the plugins that need them.
    const missing = requiredOwners(plugin).find((owner) => statuses.state(owner) !== 'active');
    if (missing !== undefined) {
      // The contributions were added before this check and have to be taken out again.
      extensions.removePlugin(id);
      statuses.setState(id, 'unresolved');
      const reason = statuses.state(missing) === 'disabled' ? 'turned off' : 'not active';
      const message = `Not activated: requires items from "${missing}", which is ${reason}.`;
      statuses.addIssue({ severity: 'error', code: 'dependency-unavailable', message, pluginId: id });
      return;
    }
    const activation = this.#openActivation(plugin);
    statuses.setState(id, 'activating');
    const startedAt = performance.now();
    if (core.process === 'renderer' && (entry?.start || entry?.stop)) {
      logger.warn(`Plugin "${id}" defines main-process start/stop hooks in its renderer entry; ignoring them.`);
    }
    // The `then` turns a synchronous throw of `register` into a rejection, so both kinds of
    // failure reach the same catch. The limit cannot interrupt the plugin's code; the rollback
    // clears `active` instead, so that late registrations are refused.
    try {
      await withTimeout(
        Promise.resolve().then(() => entry?.register(activation.sdk)),
        ACTIVATION_BUDGET.failMs,
        () => new KernelError('TIMEOUT', `Activation exceeded ${ACTIVATION_BUDGET.failMs} ms.`),
      );
    } catch (error) {
      await this.#rollBack(id, activation, error);
      return;
    }
    const elapsed = Math.round(performance.now() - startedAt);
    if (elapsed > ACTIVATION_BUDGET.warnMs) {
      logger.warn(`Plugin "${id}" took ${elapsed} ms to activate (budget ${ACTIVATION_BUDGET.warnMs} ms).`);
    }
    statuses.setState(id, 'active');
  }

  #openActivation(plugin: Plugin): Activation {
    const scope = new DisposableStore();
    // `activation` is assigned only on the next line. The arrow reads it when called, so
    // `createSdk` must not call it while building the SDK.
    const sdk = this.#options.createSdk(plugin, scope, () => activation.active);
    const activation: Activation = { scope, sdk, active: true, contributionSdks: new Map() };
    // Stored before `register` runs, so the activation can be looked up while the plugin is still
    // `activating`.
    this.#activations.set(plugin.manifest.id, activation);
    return activation;
  }

  async #rollBack(id: string, activation: Activation, error: unknown): Promise<void> {
    const { statuses } = this.#options;
    // Removed before the cleanup, unlike in `#deactivate`: the SDK of a failed plugin can no
    // longer be looked up while its disposers run.
    this.#activations.delete(id);
    await this.#undoRegistrations(id, activation, `Rollback of "${id}" failed`);
    statuses.setState(id, 'failed');
    const [code, message] = isKernelError(error, 'TIMEOUT')
      ? ['activation-timeout', `Activation exceeded ${ACTIVATION_BUDGET.failMs} ms and was rolled back.`]
      : ['activation-failed', `Activation failed: ${messageOf(error)}`];
    statuses.addIssue({ severity: 'error', code, message, pluginId: id });
  }

  async #deactivate(id: string, finalState: 'resolved' | 'inactive'): Promise<void> {
    const { core, statuses, logger } = this.#options;
    const activation = this.#activations.get(id);
    // Plugins that failed, were disabled or never started have no activation, and keep their
    // state.
    if (!activation) return;
    statuses.setState(id, 'deactivating');
    // A failing hook is logged and does not keep the plugin from being disposed.
    try {
      await core.beforeDeactivate?.(id);
    } catch (error) {
      logger.error(`Preparing "${id}" to deactivate failed`, error);
    }
    await this.#undoRegistrations(id, activation, `Disposal of "${id}" failed`);
    this.#activations.delete(id);
    statuses.setState(id, finalState);
  }

  async #undoRegistrations(id: string, activation: Activation, failure: string): Promise<void> {
    const { extensions, logger } = this.#options;
    // Cleared first, so that nothing new is registered while disposal is awaited. Manifest
    // contributions do not live in the scope, so `removePlugin` is needed as well.
    activation.active = false;
    await activation.scope.dispose((error) => logger.error(failure, error));
    extensions.removePlugin(id);
  }

  #followContext(plugins: readonly Plugin[]): void {
    if (plugins.length === 0 || this.#stopping) return;
    this.#unfollowContext = this.#options.contextKeys.subscribe((changed) =>
      this.#followWhen(plugins.filter(({ manifest }) => whenKeys(manifest.when).some((key) => changed.has(key)))),
    );
    // Catches up with what changed while the plugins were activated.
    this.#followWhen(plugins);
  }

  /** Deactivations come first, so that plugins which replace one another never run side by side. */
  #followWhen(plugins: readonly Plugin[]): void {
    if (this.#stopping) return;
    const holds = ({ manifest }: Plugin) => this.#options.contextKeys.evaluate(manifest.when);
    // When a and b no longer hold and c now does, the steps are b, a, c.
    const steps = [...plugins.filter((plugin) => !holds(plugin)).toReversed(), ...plugins.filter(holds)];
    for (const plugin of steps) {
      const { id } = plugin.manifest;
      // `holds` is evaluated again when the step's turn comes, so a key that has flipped back
      // meanwhile counts with its latest value.
      this.#whenQueue = this.#whenQueue
        .then(() => this.#followOne(plugin, holds(plugin)))
        .catch((error: unknown) => this.#options.logger.error(`Following the \`when\` of "${id}" failed`, error));
    }
  }

  async #followOne(plugin: Plugin, holds: boolean): Promise<void> {
    const { statuses, addContributions } = this.#options;
    const { id } = plugin.manifest;
    const state = statuses.state(id);
    // Only `active` and `inactive` plugins are moved. One that is `failed`, `unresolved` or
    // `disabled` stays so, whatever its `when` says.
    if (!holds && state === 'active') await this.#deactivate(id, 'inactive');
    if (!holds || state !== 'inactive' || this.#stopping) return;
    addContributions(plugin);
    await this.#activate(plugin);
  }
}

function requiredOwners({ manifest }: Plugin): string[] {
  // For `{ 'vorn.slow/store': 'required' }` this gives `vorn.slow`. Optional needs are dropped,
  // and so is the plugin itself, which is not active yet and would block its own activation.
  return Object.entries(manifest.requires ?? {})
    .filter(([, need]) => need === 'required')
    .map(([item]) => ownerOf(item))
    .filter((owner) => owner !== KERNEL_OWNER && owner !== manifest.id);
}
