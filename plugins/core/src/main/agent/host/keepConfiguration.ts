import type { PluginSdk } from '@vorn/kernel';
import { AGENT_HOST_SOURCE, applyToolRelayEntry } from '../config-file/toolRelayEntry';
import { VornConfigManager } from '../config-file/VornConfigManager';
import {
  applyAgentConfigContributions,
  applyAiProviderContributions,
  applyServerEnvContributions,
} from '../contributions/applyContributions';
import type { ContributedEnvironment } from '../contributions/ContributedEnvironment';
import { removeLeftovers } from '../contributions/removeLeftovers';
import { VornConfiguration } from '../contributions/VornConfiguration';
import { ManagedAgentPlugins, removeLegacyConfigPlugins } from '../plugins-and-skills/ManagedAgentPlugins';
import { SkillLinks } from '../plugins-and-skills/SkillLinks';
import { writeCallerContextPlugin } from '../tool-gateway/callerStamp';
import type { agentFolders } from './agentFolders';

/** What it does, for the log, and how. */
export type StartStep = readonly [name: string, run: () => Promise<unknown>];

interface ConfigurationOptions {
  folders: ReturnType<typeof agentFolders>;
  environment: ContributedEnvironment;
  /** A running agent does not see the change. */
  onChanged: () => void;
}

/** Keeps the agent's configuration in line with what plugins contribute and what the program itself needs. */
export function keepConfiguration(sdk: PluginSdk, { folders, environment, onChanged }: ConfigurationOptions) {
  const { logger } = sdk;
  const config = new VornConfigManager(folders.configDirectory, logger);
  const configuration = new VornConfiguration({
    config,
    agentPlugins: new ManagedAgentPlugins(folders.managedPluginDirectory),
    skills: new SkillLinks(folders.skillsDirectory),
    onChanged,
    logger,
  });
  const { mcpServers, agentExtensions } = applyAgentConfigContributions(sdk, configuration);
  const aiProviders = applyAiProviderContributions(sdk, { config, environment, onConfigChanged: onChanged });
  const serverEnvironment = applyServerEnvContributions(sdk, { environment });

  const disableSuggestions = () =>
    config.setEntry(
      {
        section: 'permission',
        source: AGENT_HOST_SOURCE,
        name: 'suggest',
        mayAdopt: (existing) => existing === 'deny',
      },
      'deny',
    );

  const steps: StartStep[] = [
    ['Removing legacy Vorn config plugins', () => removeLegacyConfigPlugins(folders.configDirectory)],
    ['Applying MCP servers', () => mcpServers.reconcile()],
    ['Applying agent extensions', () => agentExtensions.reconcile()],
    ['Applying AI providers', () => aiProviders.reconcile()],
    ['Removing what plugins left in the configuration', () => removeLeftovers(sdk, { config, configuration })],
    ['Applying server environment', () => serverEnvironment.reconcile()],
    ["Disabling Vorn's suggest tool", disableSuggestions],
  ];

  return {
    steps,
    /** Leads the agent to the desktop's tools, or no longer. */
    async registerTools(areAvailable: boolean): Promise<void> {
      await writeCallerContextPlugin(folders.managedPluginDirectory);
      const outcome = await applyToolRelayEntry(config, areAvailable, logger);
      if (outcome.kind === 'skipped-error') throw new Error(outcome.reason);
    },
    /** From then on what plugins contribute stays in the configuration, although they go. */
    stop(): void {
      for (const tracker of [mcpServers, agentExtensions, aiProviders, serverEnvironment]) tracker.dispose();
    },
  };
}
