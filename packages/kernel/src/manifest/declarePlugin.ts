import type { ExtensionPointDefinition } from '../definitions/extensionPoints';
import { KERNEL_OWNER, ownerOf, qualifyId } from '../ids';
import type { RawContributionOf } from '../sdk/types';
import type { PluginDefinitions } from './registrations';
import type { PluginManifestInput } from './schema';

/** A contribution that a plugin declares: what its code implements. */
export interface DeclaredContribution<Point extends ExtensionPointDefinition = ExtensionPointDefinition> {
  point: Point;
  id: string;
  /** `<pluginId>/<id>` */
  key: string;
}

const localName = (id: string) => id.slice(ownerOf(id).length + 1);

interface ContributionList<
  Point extends ExtensionPointDefinition = ExtensionPointDefinition,
  Id extends string = string,
> {
  point: Point;
  entries: readonly { id: Id }[];
}

/** What a plugin contributes to one extension point. The compiler checks the fields that the point asks for. */
export function contributionsTo<Point extends ExtensionPointDefinition, const Id extends string>(
  point: Point,
  entries: readonly (RawContributionOf<Point> & { id: Id })[],
): ContributionList<Point, Id> {
  return { point, entries };
}

type ContributionLists = Record<string, ContributionList>;

type DeclaredContributions<Lists extends ContributionLists> = {
  readonly [Name in keyof Lists]: Lists[Name] extends ContributionList<infer Point, infer Id>
    ? Readonly<Record<Id, DeclaredContribution<Point>>>
    : never;
};

interface PluginDeclaration<Lists extends ContributionLists>
  extends
    Omit<PluginManifestInput, 'manifestVersion' | 'contributes' | 'extensionPoints' | 'domainObjects' | 'objectTypes'>,
    PluginDefinitions {
  /**
   * By names of the plugin's choice, under which its code finds them again. The plugins whose points these are start
   * first, as those do that `requires` names.
   */
  contributions?: Lists;
}

/** A plugin as its own code and the program know it. */
export interface DeclaredPlugin {
  readonly manifest: PluginManifestInput;
  readonly definitions: PluginDefinitions;
}

/**
 * Says once what a plugin is and has. The manifest is made from it, and so is each contribution that the plugin's code
 * implements: `implement(terminalPlugin.commands.open, openTerminal)`.
 */
export function declarePlugin<Lists extends ContributionLists = Record<never, never>>({
  contributions,
  extensionPoints = [],
  domainObjects = [],
  objectTypes = [],
  ...rest
}: PluginDeclaration<Lists>): DeclaredPlugin & DeclaredContributions<Lists> {
  const lists = Object.entries(contributions ?? {});
  const declared = lists.map(([name, { point, entries }]) => [
    name,
    Object.fromEntries(entries.map(({ id }) => [id, { point, id, key: qualifyId(rest.id, id) }])),
  ]);
  const points = lists.map(([, { point }]) => point.id);
  const pointsOfOthers = points.filter((id) => ![KERNEL_OWNER, rest.id].includes(ownerOf(id)));
  const requires = { ...Object.fromEntries(pointsOfOthers.map((id) => [id, 'optional' as const])), ...rest.requires };
  const manifest: PluginManifestInput = {
    manifestVersion: 1,
    ...rest,
    ...(Object.keys(requires).length > 0 && { requires }),
    extensionPoints: extensionPoints.map(({ id, kind, description }) => ({ id: localName(id), kind, description })),
    domainObjects: domainObjects.map(({ id, home, description, objectType }) => ({
      id: localName(id),
      home,
      description,
      ...(objectType && { objectType: objectType.id }),
    })),
    objectTypes: objectTypes.map(({ id, description }) => ({ id: localName(id), description })),
    contributes: {
      extensions: Object.fromEntries(lists.map(([, { point, entries }]) => [point.id, [...entries]])),
    },
  };
  return {
    ...Object.fromEntries(declared),
    manifest,
    definitions: { extensionPoints, domainObjects, objectTypes },
  } as DeclaredPlugin & DeclaredContributions<Lists>;
}
