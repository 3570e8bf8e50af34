/*
 * Turns the wishes of one plugin into calls on the three managers that write the agent's
 * configuration. Five kinds of contribution are wrapped in one common shape, so a single loop can
 * set, list and remove them. A call to set copies the wishes, waits in a queue, writes what is
 * wanted and then removes what the source still owns but no longer wants. Failures are collected
 * on the way and thrown together at the end.
 */
import { createQueue, type Logger, messageOf } from '@vorn/kernel';
import type { ConfigWriteOutcome } from '../config-file/outcomes';
import type { ConfigSection, VornConfigManager } from '../config-file/VornConfigManager';
import type { ManagedAgentPluginConfig } from '../plugins-and-skills/ManagedAgentPluginConfig';
import type { VornSkillConfig } from '../plugins-and-skills/VornSkillConfig';

/** All that one plugin wants in the agent's configuration, by the ids of its contributions. */
export interface DesiredAgentConfig {
  /**
   * The values of plugins and skills are paths to install from, while the other three maps hold
   * the entries themselves.
   */
  plugins: Map<string, string>;
  skills: Map<string, string>;
  mcpEntries: Map<string, unknown>;
  agents: Map<string, unknown>;
  commands: Map<string, unknown>;
}

export const emptyAgentConfig = (): DesiredAgentConfig => ({
  plugins: new Map(),
  skills: new Map(),
  mcpEntries: new Map(),
  agents: new Map(),
  commands: new Map(),
});

interface Kind {
  label: string;
  verb: 'install' | 'set';
  desired: (config: DesiredAgentConfig) => ReadonlyMap<string, unknown>;
  /**
   * The value is typed never so that setters taking a path and setters taking an entry fit in one
   * list. The caller has to cast, and must pass a value from the desired map of the same kind.
   */
  set: (source: string, name: string, value: never) => Promise<ConfigWriteOutcome>;
  remove: (source: string, name: string) => Promise<ConfigWriteOutcome>;
  listOwned: (source: string) => Promise<string[]>;
}

interface VornConfigurationOptions {
  vornConfig: VornConfigManager;
  pluginConfig: ManagedAgentPluginConfig;
  skillConfig: VornSkillConfig;
  onChanged: () => void;
  logger: Pick<Logger, 'warn'>;
}

/**
 * Reasons that mean somebody else holds the name. Other skips, such as "up-to-date", need no word
 * to the user.
 */
const CONFLICTS = ['entry-not-owned', 'not-owned', 'owned-by-other-source'];

/** Brings the agent's configuration in line with what each plugin wants. */
export class VornConfiguration {
  readonly #kinds: readonly Kind[];
  readonly #keepers: readonly { listSources(): Promise<string[]> }[];
  readonly #onChanged: () => void;
  readonly #logger: Pick<Logger, 'warn'>;
  readonly #inTurn = createQueue();
  /**
   * Sentences already logged. The same wishes are applied again on later changes, and a lasting
   * conflict would otherwise be reported each time.
   */
  readonly #warned = new Set<string>();

  constructor({ vornConfig, pluginConfig, skillConfig, onChanged, logger }: VornConfigurationOptions) {
    this.#keepers = [vornConfig, pluginConfig, skillConfig];
    this.#onChanged = onChanged;
    this.#logger = logger;
    const entries = (label: string, section: ConfigSection, desired: Kind['desired']): Kind => ({
      label,
      verb: 'set',
      desired,
      set: (source, name, value) => vornConfig.setEntry({ section, source, name }, value),
      remove: (source, name) => vornConfig.removeEntry({ section, source, name }),
      listOwned: (source) => vornConfig.listOwnedEntryIds(section, source),
    });
    const files = (
      label: string,
      files: ManagedAgentPluginConfig | VornSkillConfig,
      listOwned: Kind['listOwned'],
      desired: Kind['desired'],
    ): Kind => ({
      label,
      verb: 'install',
      desired,
      set: (source, name, path) => files.install(source, name, path),
      remove: (source, name) => files.remove(source, name),
      listOwned,
    });
    this.#kinds = [
      files(
        'Vorn plugin',
        pluginConfig,
        (source) => pluginConfig.listOwnedPluginIds(source),
        ({ plugins }) => plugins,
      ),
      files(
        'skill',
        skillConfig,
        (source) => skillConfig.listOwnedSkillIds(source),
        ({ skills }) => skills,
      ),
      entries('MCP server', 'mcp', ({ mcpEntries }) => mcpEntries),
      entries('agent', 'agent', ({ agents }) => agents),
      entries('command', 'command', ({ commands }) => commands),
    ];
  }

  /** Sets all that the source wants and removes what it no longer wants. Fails with a line for each failure. */
  set(source: string, desired: DesiredAgentConfig): Promise<void> {
    // The copy is made before queueing, because the caller keeps changing its maps and a waiting
    // turn must apply the state at the time of the call.
    const wanted = structuredClone(desired);
    return this.#inTurn(() => this.#apply(source, wanted));
  }

  /** All who own something in the agent's configuration. */
  async listSources(): Promise<string[]> {
    // One source can own things with several managers, so the names are made unique. If one
    // manager fails to answer, the whole call fails.
    const sources = await Promise.all(this.#keepers.map((keeper) => keeper.listSources()));
    return [...new Set(sources.flat())];
  }

  async #apply(source: string, desired: DesiredAgentConfig): Promise<void> {
    const errors: string[] = [];
    let hasChanged = false;

    const change = async (kind: Kind, name: string, verb: string, task: () => Promise<ConfigWriteOutcome>) => {
      // A thrown error becomes an ordinary failed outcome, so one bad entry does not keep the rest
      // from being handled.
      const outcome = await task().catch((error: unknown) => ({ kind: 'skipped-error', reason: messageOf(error) }));
      const quoted = JSON.stringify(name);
      if (outcome.kind === 'written' || outcome.kind === 'removed') hasChanged = true;
      else if (outcome.kind === 'skipped-error')
        errors.push(`Could not ${verb} Zudovuz-owned ${kind.label} ${quoted}: ${outcome.reason}`);
      else if (verb !== 'remove' && CONFLICTS.includes(outcome.reason))
        this.#warnOnce(
          `Left ${kind.label} ${quoted} alone for ${JSON.stringify(source)}: that name is already taken in Vorn's config.`,
        );
    };

    for (const kind of this.#kinds) {
      for (const [name, value] of kind.desired(desired)) {
        await change(kind, name, kind.verb, () => kind.set(source, name, value as never));
      }
    }
    // What to remove comes from the ownership the managers report, not from an earlier call. With
    // "a" and "b" owned and "b" and "c" wanted, the loop above sets "b" and "c", and this one
    // removes "a".
    for (const kind of this.#kinds) {
      // When the list cannot be read, nothing of this kind is removed. The error is still reported
      // at the end.
      const owned = await kind.listOwned(source).catch((error: unknown) => {
        errors.push(`Could not list ${kind.label}s: ${messageOf(error)}`);
        return [];
      });
      for (const name of owned.filter((one) => !kind.desired(desired).has(one))) {
        await change(kind, name, 'remove', () => kind.remove(source, name));
      }
    }
    // Comes before the throw: some changes may have been written even though others failed, and
    // those must be announced.
    if (hasChanged) this.#onChanged();
    if (errors.length > 0) throw new Error(errors.join('\n'));
  }

  #warnOnce(sentence: string): void {
    if (this.#warned.has(sentence)) return;
    this.#warned.add(sentence);
    this.#logger.warn(sentence);
  }
}
