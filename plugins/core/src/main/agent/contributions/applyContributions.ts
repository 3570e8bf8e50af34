/*
 * Connects the extension points of the plugin SDK with the agent's configuration and environment.
 * Each tracker callback runs for a contribution that is present or has been removed, and works out
 * the resulting state from that. AI providers go straight to the configuration file, with their
 * variables going to the shared environment. MCP servers and agent extensions are first gathered
 * per plugin, and the full set is then handed to the configuration, which removes whatever is
 * absent from it.
 */
import { existsSync } from 'node:fs';
import { isAbsolute } from 'node:path';
import type { PluginSdk } from '@vorn/kernel';
import {
  agentExtensionPoint,
  aiProviderPoint,
  type AgentExtensionMetadata,
  mcpServerPoint,
  type McpServerMetadata,
  modelKey,
  serverEnvPoint,
} from '../../../contracts';
import type { VornConfigManager } from '../config-file/VornConfigManager';
import type { ContributedEnvManager } from './ContributedEnvManager';
import { type ContributionTracker, trackContributions } from './trackContributions';
import { type DesiredAgentConfig, emptyAgentConfig, type VornConfiguration } from './VornConfiguration';

interface EnvironmentOptions {
  contributedEnv: ContributedEnvManager;
}

/** Holds at most one set of variables for each contribution. */
function createEnvironmentHolder(contributedEnv: ContributedEnvManager) {
  // By contribution key, the function that takes back the variables now in force. A key without
  // variables has no record here.
  const withdrawals = new Map<string, () => void>();
  return (key: string, variables: Record<string, string> | undefined) => {
    const withdraw = withdrawals.get(key);
    withdrawals.delete(key);
    // A replacement that is equal must not look like a change, so the new one comes before the old one goes.
    if (variables && Object.keys(variables).length > 0) withdrawals.set(key, contributedEnv.contribute(key, variables));
    // After a replacement this does nothing, since the manager already holds the newer copy under
    // the key. It takes effect when the contribution was removed or now has no variables.
    withdraw?.();
  };
}

/** Keeps the entries and the environment of the AI providers that plugins contribute. */
export function applyAiProviderContributions(
  sdk: PluginSdk,
  {
    vornConfig,
    contributedEnv,
    onConfigChanged,
  }: EnvironmentOptions & { vornConfig: VornConfigManager; onConfigChanged(): void },
): ContributionTracker {
  const setVariables = createEnvironmentHolder(contributedEnv);
  return trackContributions(sdk, aiProviderPoint, async ({ key, pluginId, metadata, implementation }, isRemoved) => {
    // Stays undefined for a removed contribution and for one without an implementation or a
    // reading. In each case the entry is removed and the variables are withdrawn below.
    const reading = isRemoved ? undefined : implementation?.read();
    const entry = { section: 'provider', source: pluginId, name: metadata.aiProviderId } as const;
    const outcome = reading ? await vornConfig.setEntry(entry, reading.entry) : await vornConfig.removeEntry(entry);
    if (outcome.kind === 'written' || outcome.kind === 'removed') onConfigChanged();
    else if (outcome.reason !== 'up-to-date' && outcome.reason !== 'nothing-to-remove') {
      // Reached for conflicts and failed writes. The two excluded reasons mean that the file was
      // already as wanted.
      sdk.logger.warn(`Did not write AI provider ${JSON.stringify(entry.name)}: ${outcome.reason}.`);
    }
    // Waits for the write above. If that throws, the variables stay as they were.
    setVariables(key, reading?.env);
  });
}

/**
 * Touches only the environment, not the configuration file. A removed contribution passes
 * undefined, which withdraws its variables.
 */
export function applyServerEnvContributions(
  sdk: PluginSdk,
  { contributedEnv }: EnvironmentOptions,
): ContributionTracker {
  const setVariables = createEnvironmentHolder(contributedEnv);
  return trackContributions(sdk, serverEnvPoint, async ({ key, implementation }, isRemoved) =>
    setVariables(key, isRemoved ? undefined : implementation?.read()),
  );
}

/** Texts that still name the folder could not be resolved by the host. */
const UNRESOLVED = 'the host could not resolve ${resources} for its plugin';
/**
 * The placeholder is in plain quotes, so it is searched for literally. Turning the metadata into
 * JSON first finds it at any depth, such as inside one argument or one variable.
 */
const hasUnresolved = (metadata: unknown) => JSON.stringify(metadata).includes('${resources}');

/** A value for the agent's configuration, or why there is none. */
type Made<Value> = { value: Value } | { problem: string };

/**
 * Builds a local server entry from metadata alone. Command "node" with args ["a.js"] becomes the
 * single list ["node", "a.js"], and environment is left out when there is none. The remaining
 * fields are checked for unresolved texts but not copied into the entry.
 */
function mcpServerEntry({ command, args, env, ...rest }: McpServerMetadata): Made<unknown> {
  if (!command) return { problem: 'it names no command and implements no source' };
  if (hasUnresolved({ command, args, env, ...rest })) return { problem: UNRESOLVED };
  return {
    value: { type: 'local', command: [command, ...args], ...(env && { environment: { ...env } }), enabled: true },
  };
}

type ExtensionKind = 'plugins' | 'skills' | 'agents' | 'commands';

/**
 * Sorts an extension into one of the four maps and makes its value: a path for plugins and skills,
 * an object for agents and commands. Nothing is written here, and a problem is returned rather
 * than thrown.
 */
function agentExtension(metadata: AgentExtensionMetadata): Made<{ kind: ExtensionKind; value: unknown }> {
  if (hasUnresolved(metadata)) return { problem: UNRESOLVED };
  if (metadata.type === 'vorn-plugin' || metadata.type === 'skill') {
    if (!isAbsolute(metadata.path)) return { problem: 'its path must be absolute (start it with "${resources}/")' };
    return { value: { kind: metadata.type === 'skill' ? 'skills' : 'plugins', value: metadata.path } };
  }
  // Undefined when no model is given, and spreading that below adds no field.
  const model = metadata.model && { model: modelKey(metadata.model) };
  if (metadata.type === 'agent') {
    const { description, prompt, mode } = metadata;
    return { value: { kind: 'agents', value: { description, prompt, mode, ...model } } };
  }
  // What is left at this point is a command. Its optional fields are added only when set, so the
  // entry holds no keys with undefined values.
  const { template, description, agent, subtask } = metadata;
  return {
    value: {
      kind: 'commands',
      value: {
        template,
        ...(description !== undefined && { description }),
        ...(agent !== undefined && { agent }),
        ...model,
        ...(subtask !== undefined && { subtask }),
      },
    },
  };
}

/** A program may be built without the resources of a plugin. */
const isMissingFile = (value: unknown) => typeof value === 'string' && !existsSync(value);

/** Keeps the MCP servers, agent plugins, skills, agents and commands that plugins contribute. */
export function applyAgentConfigContributions(
  sdk: PluginSdk,
  configuration: VornConfiguration,
): { mcpServers: ContributionTracker; agentExtensions: ContributionTracker } {
  // Shared by both trackers below. The configuration removes what is absent from the wishes it
  // gets, so a plugin's servers and extensions must arrive together: with separate records, an
  // update of one would delete the other.
  const desiredBySource = new Map<string, DesiredAgentConfig>();
  const warned = new Set<string>();

  const desiredOf = (source: string): DesiredAgentConfig => {
    const desired = desiredBySource.get(source) ?? emptyAgentConfig();
    desiredBySource.set(source, desired);
    return desired;
  };
  // Says each sentence once. The key and the problem are part of it, so a new problem with the
  // same contribution is still reported.
  const warnSkipped = (what: string, key: string, problem: string) => {
    const sentence = `Skipped ${what} ${JSON.stringify(key)}: ${problem}.`;
    if (warned.has(sentence)) return;
    warned.add(sentence);
    sdk.logger.warn(sentence);
  };

  return {
    mcpServers: trackContributions(
      sdk,
      mcpServerPoint,
      async ({ key, id, pluginId, metadata, implementation }, isRemoved) => {
        const desired = desiredOf(pluginId);
        // Deleting first means that a contribution which is removed, or can no longer be turned
        // into an entry, does not leave its former value among the wishes.
        desired.mcpEntries.delete(id);
        if (!isRemoved) {
          // An implementation takes precedence over the metadata. If it reads undefined, the
          // server is left out without a warning.
          const made = implementation ? { value: implementation.read() } : mcpServerEntry(metadata);
          if ('problem' in made) warnSkipped('MCP server', key, made.problem);
          else if (made.value !== undefined) desired.mcpEntries.set(id, made.value);
        }
        // Also runs after a skip, so that an entry written earlier is taken out. No await lies
        // between changing the wishes and this call, which copies them at once.
        await configuration.set(pluginId, desired);
      },
    ),
    agentExtensions: trackContributions(
      sdk,
      agentExtensionPoint,
      async ({ key, id, pluginId, metadata }, isRemoved) => {
        const desired = desiredOf(pluginId);
        // Clears the id from all four maps, because an updated contribution may have changed its
        // type and would otherwise stay under the old kind.
        for (const kind of ['plugins', 'skills', 'agents', 'commands'] as const) desired[kind].delete(id);
        if (!isRemoved) {
          const made = agentExtension(metadata);
          if ('problem' in made) warnSkipped('agent extension', key, made.problem);
          else if (isMissingFile(made.value.value)) {
            // Concerns plugins and skills, whose value is a path. Agents and commands have objects
            // as values and do not get here.
            sdk.logger.info(`Left out agent extension ${JSON.stringify(key)}: there is no ${String(made.value.value)}`);
          } else (desired[made.value.kind] as Map<string, unknown>).set(id, made.value.value);
        }
        await configuration.set(pluginId, desired);
      },
    ),
  };
}
