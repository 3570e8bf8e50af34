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

/** Joins the plugins of the program with their code parts for one process. */
export function buildRegistrations<Entry>(
  entries: Readonly<Record<string, Entry>>,
  plugins: readonly BundledPlugin[],
): PluginRegistration<Entry>[] {
  const ids = new Set(plugins.map(idOf));
  const stray = Object.keys(entries).find((id) => !ids.has(id));
  if (stray !== undefined) throw new Error(`Plugin entry "${stray}" has no bundled manifest.`);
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
