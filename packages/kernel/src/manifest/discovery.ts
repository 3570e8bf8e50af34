/*
 * Takes registrations through a fixed line of steps: manifests are validated, their definitions
 * entered into shared tables, context keys collected, contributions checked against those tables,
 * and the plugins put in starting order. The steps that can find something wrong share one
 * `report`, which appends to a single list. The tables have to be complete before contributions
 * and requirements are looked at, since a plugin may refer to what another one offers, wherever
 * that one stands in the list.
 */
import type { PluginIssue } from '../builtin/plugins';
import type { ContributionEntry, ExtensionPointDefinition } from '../definitions/extensionPoints';
import { whenKeys } from '../definitions/when';
import { KERNEL_OWNER, ownerOf } from '../ids';
import { collectContextKeys, isDeclaredContextKey, type DeclaredContextKey } from './contextKeys';
import { describeIssues, validateContributionEntry } from './contributions';
import { checkDefinitions } from './definitionChecks';
import type { PluginDefinitions, PluginRegistration } from './registrations';
import { resolveRequires } from './requirements';
import { PluginManifest } from './schema';
import type {
  AcceptedPlugin,
  DefinitionTables,
  DiscoveryOptions,
  DiscoveryResult,
  ManifestContribution,
  ReportIssue,
} from './types';

/**
 * Finds out what the registered plugins offer and in which order they start. Nothing here fails: what is wrong is left
 * out and told in `issues`. All processes run this over the same list, so they agree on the result.
 */
export function discoverPlugins<Entry>(
  registrations: readonly PluginRegistration<Entry>[],
  { kernelDefinitions = {}, kernelContextKeys = [] }: DiscoveryOptions = {},
): DiscoveryResult<Entry> {
  const issues: PluginIssue[] = [];
  // An issue without a known plugin gets no `pluginId` field at all rather than an undefined one.
  // Severity is an error unless the caller says otherwise.
  const report: ReportIssue = (pluginId, code, message, severity = 'error') => {
    issues.push({ severity, code, message, ...(pluginId !== undefined && { pluginId }) });
  };
  const accepted = validateManifests(registrations, report);
  const tables = tablesOf(kernelDefinitions);
  for (const plugin of accepted) checkDefinitions(plugin, tables, report);
  const manifests = accepted.map(({ manifest }) => manifest);
  const contextKeys = collectContextKeys(manifests, kernelContextKeys);
  // Works on the manifests of all accepted plugins, before requirements are resolved, so
  // contributions of a plugin that ends up unresolved are in the result too.
  const contributions = checkContributions(manifests, tables, contextKeys, report);
  const plugins = resolveRequires(accepted, tables, report);
  return { ...tables, plugins, contextKeys, contributions, issues };
}

function validateManifests<Entry>(
  registrations: readonly PluginRegistration<Entry>[],
  report: ReportIssue,
): AcceptedPlugin<Entry>[] {
  // Keyed by id, so the first acceptable registration wins. The map keeps the order of insertion,
  // and with it that of the registrations.
  const accepted = new Map<string, AcceptedPlugin<Entry>>();
  for (const { manifest, definitions = {}, source, entry } of registrations) {
    const parsed = PluginManifest.safeParse(manifest);
    if (!parsed.success) {
      // The parse has failed, so the value may be anything, even null. Its id is read just to tell
      // whose issue this is, and is used if it is a string.
      const id = (manifest as { id?: unknown } | null | undefined)?.id;
      const message = `Invalid plugin manifest: ${describeIssues(parsed.error)}`;
      report(typeof id === 'string' ? id : undefined, 'invalid-manifest', message);
      continue;
    }
    const { id } = parsed.data;
    // A refused registration is not entered, so it does not block a later one with the same id.
    if (accepted.has(id)) {
      report(id, 'duplicate-plugin', `A plugin with id "${id}" is already registered.`);
    } else if (source === 'external' && id.startsWith('vorn.')) {
      report(id, 'reserved-publisher', 'The "vorn." publisher is reserved for bundled plugins.');
    } else {
      accepted.set(id, { manifest: parsed.data, definitions, ...(entry !== undefined && { entry }) });
    }
  }
  return Array.from(accepted.values());
}

function tablesOf({ extensionPoints = [], domainObjects = [], objectTypes = [] }: PluginDefinitions): DefinitionTables {
  const owned = <Definition extends { id: string }>(definition: Definition) =>
    [definition.id, { owner: KERNEL_OWNER, definition }] as const;
  const tables: DefinitionTables = {
    extensionPoints: new Map(extensionPoints.map(owned)),
    domainObjects: new Map(domainObjects.map(owned)),
    objectTypes: new Map(objectTypes.map(owned)),
  };
  // The kernel's definitions have no manifest to be compared with, so the link from an object type
  // to its collection is set here directly.
  for (const { id, objectType } of domainObjects) {
    const type = objectType && tables.objectTypes.get(objectType.id);
    if (type) type.collection = id;
  }
  return tables;
}

function checkContributions(
  manifests: readonly PluginManifest[],
  { extensionPoints }: DefinitionTables,
  contextKeys: readonly DeclaredContextKey[],
  report: ReportIssue,
): ManifestContribution[] {
  // Holds the accepted plugins, so one that was refused counts as not installed, and contributions
  // to its points get the milder warning.
  const installed = new Set([KERNEL_OWNER, ...manifests.map(({ id }) => id)]);
  const contributions: ManifestContribution[] = [];
  for (const { id: pluginId, contributes } of manifests) {
    for (const [pointId, entries] of Object.entries(contributes?.extensions ?? {})) {
      // A point that is missing here may still be declared: `checkDefinitions` leaves out those
      // that have no definition or differ in kind.
      const point = extensionPoints.get(pointId);
      if (point) {
        const valid = checkEntries(pluginId, entries, point.definition, contextKeys, report);
        contributions.push(...valid.map((entry) => ({ pointId, pluginId, entry })));
      } else if (installed.has(ownerOf(pointId))) {
        report(pluginId, 'unknown-extension-point', `Contributions target unknown extension point "${pointId}".`);
      } else {
        const message = `Contributions to "${pointId}" are ignored: "${ownerOf(pointId)}" is not installed.`;
        report(pluginId, 'absent-extension-point-owner', message, 'warning');
      }
    }
  }
  return contributions;
}

function checkEntries(
  pluginId: string,
  entries: readonly Record<string, unknown>[],
  point: ExtensionPointDefinition,
  contextKeys: readonly DeclaredContextKey[],
  report: ReportIssue,
): ContributionEntry[] {
  // Made anew for each plugin and point, so an id must be unique within that pair; two plugins may
  // use the same id at one point.
  const valid = new Map<string, ContributionEntry>();
  for (const raw of entries) {
    const check = validateContributionEntry(raw, point);
    if (!check.ok) {
      report(pluginId, 'invalid-contribution', `Invalid contribution to "${point.id}": ${check.message}`);
      continue;
    }
    const { id, when } = check.entry;
    // An invalid entry does not get this far and so does not use up its id: a valid one after it
    // is still taken.
    if (valid.has(id)) {
      report(pluginId, 'duplicate-contribution', `Duplicate contribution id "${id}" to "${point.id}".`);
      continue;
    }
    valid.set(id, check.entry);
    // The entry is already in, and an undeclared key adds a warning without taking it out.
    for (const key of whenKeys(when).filter((name) => !isDeclaredContextKey(name, contextKeys))) {
      const message = `Contribution "${id}" to "${point.id}" uses undeclared context key "${key}"; it evaluates to false.`;
      report(pluginId, 'unknown-context-key', message, 'warning');
    }
  }
  return Array.from(valid.values());
}
