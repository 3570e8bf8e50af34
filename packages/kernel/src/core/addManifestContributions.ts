/*
 * Hands the contributions that discovery collected for one plugin to the extension registry. In
 * the main process, those to a point marked with `resources` first have their `${resources}`
 * placeholders resolved; all others go in as they are.
 */
import type { ExtensionRegistry } from '../extensions/ExtensionRegistry';
import type { PluginManifest } from '../manifest/schema';
import type { DiscoveryResult } from '../manifest/types';
import { resolveContributionResources } from '../sdk/resources';
import type { KernelCoreOptions } from './types';

/** Adds what a plugin's manifest contributes, in the main process with the paths of its packaged resources. */
export function addManifestContributions(
  manifest: PluginManifest,
  { contributions }: DiscoveryResult,
  extensions: ExtensionRegistry,
  { process, hostServices, logger }: KernelCoreOptions,
): void {
  // A plugin that contributes nothing matches no entry, and nothing is added.
  for (const contribution of contributions.filter(({ pluginId }) => pluginId === manifest.id)) {
    const { pointId, entry } = contribution;
    const usesResources = process === 'main' && extensions.point(pointId).definition.resources;
    // The backslash keeps `${resources}` as literal text in the message.
    const warn = (reason: string) =>
      logger?.warn(`Left \${resources} unresolved in "${manifest.id}/${entry.id}": ${reason}.`);
    extensions.addManifestContribution(
      usesResources
        ? resolveContributionResources(contribution, hostServices?.(manifest.id, manifest)?.assets, warn)
        : contribution,
    );
  }
}
