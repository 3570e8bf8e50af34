/*
 * Binds what plugins contribute to one configuration manager and returns the work as named steps
 * for the caller to run in order. The same manager backs the MCP server and extension entries, the
 * AI providers, the clean-up of leftovers, the suggest permission and the relay entry. AI
 * providers and the server environment also share the contributed environment. Changes made
 * through the joined configuration go to one callback and provider changes to another, since a
 * running agent picks them up differently.
 */
import type { PluginSdk } from '@vorn/kernel';
import { AGENT_HOST_SOURCE, applyWebMcpRelayEntry } from '../config-file/zudovuzRelayEntry';
import { VornConfigManager } from '../config-file/VornConfigManager';
import {
  applyAgentConfigContributions,
  applyAiProviderContributions,
  applyServerEnvContributions,
} from '../contributions/applyContributions';
import type { ContributedEnvManager } from '../contributions/ContributedEnvManager';
import { removeLeftovers } from '../contributions/removeLeftovers';
import { VornConfiguration } from '../contributions/VornConfiguration';
import { ManagedAgentPluginConfig, removeLegacyConfigPlugins } from '../plugins-and-skills/ManagedAgentPluginConfig';
import { VornSkillConfig } from '../plugins-and-skills/VornSkillConfig';
import { writeCallerContextPlugin } from '../tool-gateway/callerStamp';
import type { AgentDirectories } from './agentDirectories';

/** What it does, for the log, and how. */
export type StartStep = readonly [name: string, run: () => Promise<unknown>];

interface ConfigurationOptions {
  folders: AgentDirectories;
  contributedEnv: ContributedEnvManager;
  /** A running agent does not see the change. */
  onChanged: () => void;
  /** It sees the change when it reads its configuration anew. */
  onProvidersChanged: () => void;
}

/** Keeps the agent's configuration in line with what plugins contribute and what the program itself needs. */
export function keepConfiguration(
  sdk: PluginSdk,
  { folders, contributedEnv, onChanged, onProvidersChanged }: ConfigurationOptions,
) {
  const { logger } = sdk;
  const vornConfig = new VornConfigManager(folders.configDirectory, logger);
  const configuration = new VornConfiguration({
    vornConfig,
    pluginConfig: new ManagedAgentPluginConfig(folders.managedPluginDirectory),
    skillConfig: new VornSkillConfig(folders.skillsDirectory),
    onChanged,
    logger,
  });
  const { mcpServers, agentExtensions } = applyAgentConfigContributions(sdk, configuration);
  const aiProviders = applyAiProviderContributions(sdk, {
    vornConfig,
    contributedEnv,
    onConfigChanged: onProvidersChanged,
  });
  const serverEnvironment = applyServerEnvContributions(sdk, { contributedEnv });

  const disableSuggestions = () =>
    vornConfig.setEntry(
      {
        section: 'permission',
        source: AGENT_HOST_SOURCE,
        name: 'suggest',
        // The test is true for a value that is already 'deny'; for 'allow' or 'ask' it is false.
        adoptExisting: (existing) => existing === 'deny',
      },
      'deny',
    );

  // Each entry is a function, so building the list runs none of them. The clean-up of leftovers
  // follows the three reconciles that write configuration.
  const steps: StartStep[] = [
    ['Removing legacy Vorn config plugins', () => removeLegacyConfigPlugins(folders.configDirectory)],
    ['Applying MCP servers', () => mcpServers.reconcile()],
    ['Applying agent extensions', () => agentExtensions.reconcile()],
    ['Applying AI providers', () => aiProviders.reconcile()],
    ['Removing what plugins left in the configuration', () => removeLeftovers(sdk, { vornConfig, configuration })],
    ['Applying server environment', () => serverEnvironment.reconcile()],
    ["Disabling Vorn's suggest tool", disableSuggestions],
  ];

  return {
    steps,
    /** Leads the agent to the desktop's tools, or no longer. */
    async registerTools(areAvailable: boolean): Promise<void> {
      // Runs whether or not the tools are available. If it rejects, the relay entry is not
      // touched.
      await writeCallerContextPlugin(folders.managedPluginDirectory);
      const outcome = await applyWebMcpRelayEntry(vornConfig, areAvailable, logger);
      // The caller's step loop logs only rejections, so an outcome that merely reports an error
      // must become one.
      if (outcome.kind === 'skipped-error') throw new Error(outcome.reason);
    },
    /** From then on what plugins contribute stays in the configuration, although they go. */
    stop(): void {
      // The host calls this from both its stop and its dispose hook, so each tracker must bear a
      // second dispose.
      for (const tracker of [mcpServers, agentExtensions, aiProviders, serverEnvironment]) tracker.dispose();
    },
  };
}
