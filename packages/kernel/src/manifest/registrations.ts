import type { DomainObjectDefinition, ObjectTypeDefinition } from '../definitions/domainObjects';
import type { ExtensionPointDefinition } from '../definitions/extensionPoints';

/** The definitions behind what a manifest declares; both processes use the same ones. */
export interface PluginDefinitions {
  extensionPoints?: readonly ExtensionPointDefinition[];
  domainObjects?: readonly DomainObjectDefinition[];
  objectTypes?: readonly ObjectTypeDefinition[];
}

export interface PluginRegistration<Entry = unknown> {
  /** Not validated yet. */
  manifest: unknown;
  definitions?: PluginDefinitions;
  source: 'bundled' | 'external';
  /** The plugin's code for this process. */
  entry?: Entry;
}

/** A plugin that the program ships. */
export interface BundledPlugin {
  manifest: unknown;
  definitions?: PluginDefinitions;
}

const idOf = ({ manifest }: BundledPlugin): string | undefined => {
  const id = (manifest as { id?: unknown } | null | undefined)?.id;
  return typeof id === 'string' ? id : undefined;
};

/**
 * Joins the plugins of the program with their code parts for one process. Where the declaration must name the part, as that
 * of windows, which else may call nothing, `part` tells its name.
 */
export function buildRegistrations<Entry>(
  entries: Readonly<Record<string, Entry>>,
  plugins: readonly BundledPlugin[],
  part?: 'web',
): PluginRegistration<Entry>[] {
  const manifests = new Map(plugins.map((plugin) => [idOf(plugin), plugin.manifest]));
  for (const id of Object.keys(entries)) {
    const manifest = manifests.get(id) as Record<string, unknown> | undefined;
    if (!manifest) throw new Error(`Plugin entry "${id}" has no bundled manifest.`);
    if (part && manifest[part] === undefined)
      throw new Error(`Plugin "${id}" has a part that it does not declare: "${part}".`);
  }
  const entryOf = new Map(Object.entries(entries));
  return plugins.map((plugin) => {
    const entry = entryOf.get(idOf(plugin) ?? '');
    return {
      manifest: plugin.manifest,
      ...(plugin.definitions && { definitions: plugin.definitions }),
      source: 'bundled',
      ...(entry !== undefined && { entry }),
    };
  });
}
