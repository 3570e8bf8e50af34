/*
 * Pairs the local names in a plugin's manifest with the fully qualified definitions that come
 * beside it, and writes the pairs that agree into tables shared by all plugins. A disagreement
 * becomes a report and costs the item concerned, while the rest of the plugin goes on. Object
 * types have to be in the tables before domain objects are looked at, because a domain object is
 * checked against the entry of its type and then recorded there as the type's collection.
 */
import type { DomainObjectDefinition } from '../definitions/domainObjects';
import { ownerOf, qualifyId } from '../ids';
import type { AcceptedPlugin, DefinitionTables, ReportIssue } from './types';
import type { PluginManifest } from './schema';

/**
 * The keys also end up in issue codes, such as `undeclared-object-type`, so renaming one changes
 * what callers see.
 */
const labels = {
  'extension-point': 'Extension point',
  'object-type': 'Object type',
  'domain-object': 'Domain object',
} as const;
type Kind = keyof typeof labels;

type DeclaredDomainObject = NonNullable<PluginManifest['domainObjects']>[number];

/** Matches what a manifest declares with the definitions that come with it, and adds what agrees to the tables. */
export function checkDefinitions(
  { manifest, definitions }: AcceptedPlugin,
  tables: DefinitionTables,
  report: ReportIssue,
): void {
  const owner = manifest.id;
  const reportIssue: PluginReport = (code, message) => report(owner, code, message);
  reportDuplicateIds(manifest, reportIssue);
  // An absent list counts as empty, so a definition whose manifest has no such list is still
  // reported as undeclared.
  const pairs = <Declared extends { id: string }, Definition extends { id: string }>(
    kind: Kind,
    declared: readonly Declared[] = [],
    defined: readonly Definition[] = [],
  ) => checkNamespaces(owner, kind, declared, defined, reportIssue);

  const extensionPoints = pairs('extension-point', manifest.extensionPoints, definitions.extensionPoints);
  const objectTypes = pairs('object-type', manifest.objectTypes, definitions.objectTypes);
  const domainObjects = pairs('domain-object', manifest.domainObjects, definitions.domainObjects);

  for (const { declared, definition } of extensionPoints) {
    const { id, kind } = definition;
    // A point whose kinds differ stays out of the table, and contributions to it are then reported
    // as aimed at an unknown point.
    if (kind === declared.kind) tables.extensionPoints.set(id, { owner, definition });
    else {
      reportIssue('kind-mismatch', `Extension point "${id}" is declared "${declared.kind}" but defined "${kind}".`);
    }
  }
  for (const { definition } of objectTypes) tables.objectTypes.set(definition.id, { owner, definition });
  for (const { declared, definition } of domainObjects) {
    const problem = findDomainObjectProblem(owner, declared, definition, tables);
    if (problem) {
      reportIssue(...problem);
      continue;
    }
    tables.domainObjects.set(definition.id, { owner, definition });
    // `type` is the table's own entry, not a copy, so setting `collection` here is what makes a
    // second object that resolves the same type fail with `duplicate-collection`.
    const type = definition.objectType && tables.objectTypes.get(definition.objectType.id);
    if (type) type.collection = definition.id;
  }
}

type PluginReport = (code: string, message: string) => void;

function reportDuplicateIds(manifest: PluginManifest, report: PluginReport): void {
  const { extensionPoints = [], domainObjects = [], contextKeys = [], objectTypes = [] } = manifest;
  const names = [...extensionPoints, ...domainObjects, ...contextKeys, ...objectTypes].map(({ id }) => id);
  // The filter picks the second and later uses of a name, and the set folds those into one report:
  // `notes` used three times gives one issue.
  for (const name of new Set(names.filter((id, index) => names.indexOf(id) !== index))) {
    const id = qualifyId(manifest.id, name);
    const message = `"${id}" names more than one extension point, domain object, context key or object type.`;
    report('duplicate-id', message);
  }
}

function checkNamespaces<Declared extends { id: string }, Definition extends { id: string }>(
  owner: string,
  kind: Kind,
  declared: readonly Declared[],
  defined: readonly Definition[],
  report: PluginReport,
): { declared: Declared; definition: Definition }[] {
  const label = labels[kind];
  const declaredIds = new Set(declared.map(({ id }) => qualifyId(owner, id)));
  const own = new Map<string, Definition>();
  for (const definition of defined) {
    const { id } = definition;
    if (ownerOf(id) !== owner) report('foreign-definition', `${label} "${id}" is outside the "${owner}" namespace.`);
    else if (!declaredIds.has(id)) report(`undeclared-${kind}`, `${label} "${id}" is not declared in plugin.json.`);
    else own.set(id, definition);
  }
  // Follows the order of the manifest, which is then the order of entry into the tables. With the
  // owner `vorn.a`, a declared `note` is looked up as `vorn.a/note`.
  return declared.flatMap((declaration) => {
    const id = qualifyId(owner, declaration.id);
    const definition = own.get(id);
    if (definition) return [{ declared: declaration, definition }];
    report(`undefined-${kind}`, `${label} "${id}" has no definition in contracts.`);
    return [];
  });
}

type Problem = [code: string, message: string];

/**
 * Stops at the first problem, so an object gets at most one. Later checks lean on earlier ones:
 * once both sides name the same type, `type` stands for both.
 */
function findDomainObjectProblem(
  owner: string,
  declared: DeclaredDomainObject,
  { id, home, lookup, objectType }: DomainObjectDefinition,
  { objectTypes }: DefinitionTables,
): Problem | undefined {
  const subject = `Domain object "${id}"`;
  if (declared.home !== home) {
    return ['home-mismatch', `${subject} is declared home "${declared.home}" but defined "${home}".`];
  }
  const [declaredType, type] = [declared.objectType, objectType?.id];
  if (declaredType !== type) {
    const message = `is declared to resolve "${declaredType ?? 'nothing'}" but defined to resolve "${type ?? 'nothing'}".`;
    return ['object-type-mismatch', `${subject} ${message}`];
  }
  if (type === undefined) return undefined;
  const known = objectTypes.get(type);
  // A type that is not in the table gives an undefined owner and fails here as well, just as one
  // of another owner does.
  if (known?.owner !== owner) {
    return ['foreign-object-type', `${subject} resolves "${type}", which is not an object type of its plugin.`];
  }
  if (known.collection !== undefined) {
    return ['duplicate-collection', `Object type "${type}" is already resolved by "${known.collection}".`];
  }
  return lookup ? undefined : ['missing-lookup', `${subject} resolves "${type}" but declares no lookup.`];
}
