/*
 * Holds the latest state of each plugin and a growing list of issues, and tells listeners about
 * both. The states start from what discovery found. No transition is checked here: whoever sets a
 * state is responsible for the order.
 */
import type { PluginIssue, PluginState } from '../builtin/plugins';
import type { Disposer } from '../disposables';
import { KERNEL_OWNER } from '../ids';
import { Listeners } from '../listeners';
import type { Logger } from '../logger';
import type { DiscoveryResult } from '../manifest/types';

/** How each plugin fares, and what went wrong. */
export class PluginStatuses {
  readonly #logger: Logger;
  readonly #states: Map<string, PluginState>;
  readonly #issues: PluginIssue[] = [];
  readonly #stateListeners: Listeners<[pluginId: string, state: PluginState]>;
  readonly #issueListeners: Listeners;

  constructor({ plugins, issues }: Pick<DiscoveryResult, 'plugins' | 'issues'>, logger: Logger) {
    this.#logger = logger;
    this.#states = new Map(plugins.map(({ manifest, status }) => [manifest.id, status]));
    this.#stateListeners = new Listeners((error) => logger.error('A listener of plugin states failed', error));
    this.#issueListeners = new Listeners((error) => logger.error('A listener of plugin issues failed', error));
    // Comes last, because `addIssue` needs the logger and the listeners. Nobody can have
    // subscribed yet, so these issues are only stored and logged.
    for (const issue of issues) this.addIssue(issue);
  }

  state(pluginId: string): PluginState | undefined {
    return this.#states.get(pluginId);
  }

  states(): Record<string, PluginState> {
    return Object.fromEntries(this.#states);
  }

  setState(pluginId: string, state: PluginState): void {
    // Stored before listeners are told, so one that reads the state back gets the new one. Setting
    // the same state again notifies too.
    this.#states.set(pluginId, state);
    this.#stateListeners.notify(pluginId, state);
  }

  onStateChange(listener: (pluginId: string, state: PluginState) => void): Disposer {
    return this.#stateListeners.add(listener);
  }

  issues(): readonly PluginIssue[] {
    // A copy, so issues added later do not appear in a list already handed out.
    return [...this.#issues];
  }

  addIssue(issue: PluginIssue): void {
    this.#issues.push(issue);
    const { severity, pluginId = KERNEL_OWNER, message } = issue;
    // An issue without a plugin is logged under the kernel's id.
    this.#logger[severity === 'error' ? 'error' : 'warn'](`[${pluginId}] ${message}`);
    this.#issueListeners.notify();
  }

  onIssuesChange(listener: () => void): Disposer {
    return this.#issueListeners.add(listener);
  }
}
