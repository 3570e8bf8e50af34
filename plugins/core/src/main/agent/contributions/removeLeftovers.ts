/*
 * Compares the sources recorded in the agent's configuration with the contributions listed now and
 * takes out what has no contributor any more. MCP servers and extensions are cleared for a plugin
 * as a whole, AI providers entry by entry.
 */
import type { PluginSdk } from '@vorn/kernel';
import { agentExtensionPoint, aiProviderPoint, mcpServerPoint } from '../../../contracts';
import { AGENT_HOST_SOURCE } from '../config-file/zudovuzRelayEntry';
import type { VornConfigManager } from '../config-file/VornConfigManager';
import { emptyAgentConfig, type VornConfiguration } from './VornConfiguration';

interface Targets {
  vornConfig: VornConfigManager;
  configuration: VornConfiguration;
}

/** Takes out what plugins left in the agent's configuration that were turned off, removed or updated since. */
export async function removeLeftovers(
  { extensions }: Pick<PluginSdk, 'extensions'>,
  { vornConfig, configuration }: Targets,
): Promise<void> {
  const contributing = new Set(
    [...extensions.list(mcpServerPoint), ...extensions.list(agentExtensionPoint)].map(({ pluginId }) => pluginId),
  );
  for (const source of await configuration.listSources()) {
    // The host's own entry has a source too but belongs to no plugin, so without this check it
    // would be cleared at each call.
    if (source === AGENT_HOST_SOURCE || contributing.has(source)) continue;
    await configuration.set(source, emptyAgentConfig());
  }

  const aiProviders = extensions.list(aiProviderPoint);
  for (const source of await vornConfig.listSources()) {
    for (const name of await vornConfig.listOwnedEntryIds('provider', source)) {
      // Plugin and name must both match: if a plugin now offers "new" instead of "mine", its entry
      // "mine" goes although the plugin is still there.
      const isWanted = aiProviders.some((one) => one.pluginId === source && one.metadata.aiProviderId === name);
      if (!isWanted) await vornConfig.removeEntry({ section: 'provider', source, name });
    }
  }
}
