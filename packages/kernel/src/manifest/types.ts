import type { PluginIssue } from '../builtin/plugins';
import type { DomainObjectDefinition, ObjectTypeDefinition } from '../definitions/domainObjects';
import type { ContributionEntry, ExtensionPointDefinition } from '../definitions/extensionPoints';
import type { DeclaredContextKey } from './contextKeys';
import type { PluginDefinitions } from './registrations';
import type { PluginManifest } from './schema';

export interface Owned<Definition> {
  /** A plugin's id or `kernel`. */
  owner: string;
  definition: Definition;
}

interface OwnedObjectType extends Owned<ObjectTypeDefinition> {
  /** The domain object that resolves references of this type. */
  collection?: string;
}

/** Everything defined by the kernel and the plugins, by qualified id. */
export interface DefinitionTables {
  extensionPoints: Map<string, Owned<ExtensionPointDefinition>>;
  domainObjects: Map<string, Owned<DomainObjectDefinition>>;
  objectTypes: Map<string, OwnedObjectType>;
}

export interface ManifestContribution {
  pointId: string;
  pluginId: string;
  entry: ContributionEntry;
}

/** A plugin whose manifest was accepted. */
export interface AcceptedPlugin<Entry = unknown> {
  manifest: PluginManifest;
  definitions: PluginDefinitions;
  entry?: Entry;
}

export interface DiscoveredPlugin<Entry = unknown> extends AcceptedPlugin<Entry> {
  status: 'resolved' | 'unresolved';
  unresolvedReasons: string[];
}

export interface DiscoveryResult<Entry = unknown> extends DefinitionTables {
  /** In the order in which they are activated. */
  plugins: DiscoveredPlugin<Entry>[];
  contextKeys: DeclaredContextKey[];
  contributions: ManifestContribution[];
  issues: PluginIssue[];
}

export interface DiscoveryOptions {
  kernelDefinitions?: PluginDefinitions;
  kernelContextKeys?: readonly DeclaredContextKey[];
}

export type ReportIssue = (
  pluginId: string | undefined,
  code: string,
  message: string,
  severity?: PluginIssue['severity'],
) => void;
