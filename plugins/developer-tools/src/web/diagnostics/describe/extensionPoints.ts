/*
 * Describes extension points and works out what became of each contribution to them. Two sources
 * are merged: the contributions registered in this window, whose status follows from the kernel's
 * resolution, and those found just in manifests, whose status follows from the state of their
 * plugin. The caller passes that state in as a lookup, so the code here needs no access to the
 * main process.
 */
import type { PluginState } from '@vorn/kernel';
import type { RendererKernel } from '@vorn/kernel/window';
import { describeSchemaType } from '../schema-type/describeSchemaType';
import { conditionsOf, conditionText } from './conditions';
import { byId } from './lists';
import { requirersOf } from './requirers';

/** A plugin's state in the main process, or else in this window. */
export type PluginStateLookup = (pluginId: string) => PluginState | undefined;

export const listExtensionPoints = ({ discovery }: RendererKernel) =>
  byId(
    Array.from(discovery.extensionPoints, ([id, { owner, definition }]) => ({
      id,
      owner,
      kind: definition.kind,
      description: definition.description,
      /** Those that manifests declare. */
      contributions: discovery.contributions.filter(({ pointId }) => pointId === id).length,
    })),
  );

export interface ContributionDescription {
  /** `<pluginId>/<id>` */
  key: string;
  /**
   * With `id` this makes up `key`, as in `a.first` and `main` for `a.first/main`.
   */
  pluginId: string;
  id: string;
  priority: number;
  source: 'manifest' | 'runtime';
  conditions: string[];
  metadata: unknown;
  status: string;
  /** Where it is implemented, when the point wants code and this window knows the contribution. */
  implementedIn?: string[];
}

/** Says of each contribution that this window knows what became of it. */
function statusesOf({ extensions, contextKeys }: RendererKernel, pointId: string) {
  // Resolved once per point and shared by the returned function, which is then called for each
  // registered contribution. The result is a reading of this moment and does not follow later
  // changes.
  const active = new Set(extensions.list(pointId).map(({ key }) => key));
  const isExclusive = extensions.point(pointId).definition.kind === 'exclusive';
  const { winner, chain } = extensions.exclusive(pointId);
  return ({ key, when }: ReturnType<typeof extensions.all>[number]): string => {
    // The order of the checks matters. A contribution outside the active list is explained by its
    // when clause: if that holds, the implementation is what is lacking, otherwise the condition
    // is.
    if (!active.has(key)) return contextKeys.evaluate(when) ? 'unimplemented' : 'inactive';
    if (!isExclusive) return 'active';
    if (winner?.key === key) return 'winner';
    // On an exclusive point an active contribution that neither wins nor stands in the chain is
    // taken as failed. With `a.pinned` pinned, `a.first` is still in the chain and so a fallback,
    // while `a.broken` is not.
    return chain.some((contribution) => contribution.key === key) ? 'fallback' : 'failed';
  };
}

export function describePointContributions(
  kernel: RendererKernel,
  pointId: string,
  stateOf: PluginStateLookup,
): ContributionDescription[] {
  const { discovery, extensions } = kernel;
  // Without an `implementation` in the definition the point wants no code, and `implementedIn` is
  // left out altogether instead of being empty.
  const hasCode = discovery.extensionPoints.get(pointId)?.definition.implementation !== undefined;
  const statusOf = statusesOf(kernel, pointId);
  const registered = extensions.all(pointId);
  const known = new Set(registered.map(({ key }) => key));
  const describe = ({
    id,
    priority,
    when,
    metadata,
  }: Pick<(typeof registered)[number], 'id' | 'priority' | 'when' | 'metadata'>) => ({
    id,
    priority,
    conditions: conditionsOf(when).map((condition) => conditionText(kernel, condition)),
    metadata,
  });
  // Manifest entries get the same `<pluginId>/<id>` key as registered ones, since that is how
  // duplicates are dropped. A contribution known to the window is thus listed once, from the
  // registry.
  const elsewhere = discovery.contributions
    .filter((declared) => declared.pointId === pointId)
    .map((declared) => ({ ...declared, key: `${declared.pluginId}/${declared.entry.id}` }))
    .filter(({ key }) => !known.has(key));

  return [
    ...registered.map((contribution) => ({
      ...describe(contribution),
      key: contribution.key,
      pluginId: contribution.pluginId,
      source: contribution.source,
      status: statusOf(contribution),
      ...(hasCode && {
        implementedIn: [
          ...('implementation' in contribution ? ['this window'] : []),
          ...extensions
            .implementationOrigins(pointId, contribution.key)
            .map((origin) => (origin === 'main' ? 'the main process' : 'another window')),
        ],
      }),
    })),
    ...elsewhere.map(({ key, pluginId, entry }) => {
      // A state such as `disabled` explains the absence and is shown itself. An active plugin, or
      // one of unknown state, gives `not registered`.
      const state = stateOf(pluginId);
      return {
        ...describe(entry),
        key,
        pluginId,
        source: 'manifest' as const,
        status: state && state !== 'active' ? state : 'not registered',
      };
    }),
  ];
}

export function describePoint(kernel: RendererKernel, id: string, stateOf: PluginStateLookup) {
  const point = kernel.discovery.extensionPoints.get(id);
  if (!point) return undefined;
  const { kind, description, implementation, decision, resources = false, metadata } = point.definition;
  // An empty object schema prints as `{}`, which is turned into undefined below.
  const printed = describeSchemaType(metadata);
  return {
    id,
    owner: point.owner,
    kind,
    description,
    implementation,
    decision: decision && { ...decision, input: describeSchemaType(decision.input) },
    resources,
    /** Undefined: contributions carry nothing of their own. */
    metadata: printed === '{}' ? undefined : printed,
    contributions: describePointContributions(kernel, id, stateOf),
    requiredBy: requirersOf(kernel, id),
  };
}
