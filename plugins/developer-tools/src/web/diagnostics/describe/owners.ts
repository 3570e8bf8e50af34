/*
 * Turns plugins, the kernel and services into labelled rows for a detail list. Each function
 * builds its full set of rows in display order and passes it through `itemsOf`, which drops those
 * without values, so an absent part of a manifest needs no branch of its own. Most data comes from
 * the manifest and the window's discovery; issues, turned-off plugins and service records are
 * handed in by the caller.
 */
import {
  kernelFlagPoint,
  KERNEL_OWNER,
  kernelServicePoint,
  ownerOf,
  type PluginIssue,
  qualifyId,
  ServiceMetadata,
  type ServiceRecord,
} from '@vorn/kernel';
import type { RendererKernel } from '@vorn/kernel/window';
import { conditionsOf, conditionText } from './conditions';
import { entityForId } from './requirers';
import {
  contextKeyValue,
  type DescriptionItem,
  domainValue,
  flagValue,
  issueText,
  itemsOf,
  objectTypeValue,
  pluginValue,
  pointValue,
} from './types';

const problems = (issues: readonly PluginIssue[]): DescriptionItem => ({
  label: 'Problems',
  values: issues.map((issue) => ({ text: issueText(issue) })),
});

interface PluginContext {
  issues: readonly PluginIssue[];
  /** The ids of the plugins that are turned off for the next start. */
  turnedOff: ReadonlySet<string>;
}

export function describePlugin(
  kernel: RendererKernel,
  pluginId: string,
  { issues, turnedOff }: PluginContext,
): { description?: string | undefined; items: DescriptionItem[] } {
  // Worked out before the manifest is looked up, because a plugin without one can still have
  // problems to show, and these are then its sole row.
  const ownProblems = problems(issues.filter((issue) => issue.pluginId === pluginId));
  const manifest = kernel.manifest(pluginId);
  if (!manifest) return { items: itemsOf([ownProblems]) };

  // Manifests declare ids without their owner, while links need the full id.
  const qualified = (declared: readonly { id: string }[] = []) => declared.map(({ id }) => qualifyId(pluginId, id));
  // Contributions are read from discovery and not from the manifest. A plugin may contribute
  // several times to a point, so the point ids are made unique and the entries are grouped under
  // them.
  const own = kernel.discovery.contributions.filter((contribution) => contribution.pluginId === pluginId);
  const pointIds = [...new Set(own.map(({ pointId }) => pointId))];
  // Returns the bare entry ids. The flag row links by these, unlike the rows that go through
  // `qualified`.
  const idsAt = (id: string) => own.filter(({ pointId }) => pointId === id).map(({ entry }) => entry.id);
  const requires = Object.entries(manifest.requires ?? {});
  // Requirements on `a.host/view` and `a.host/list` both reduce to `a.host`, which the set keeps
  // once. The plugin itself is filtered out below, as it may require what it declares.
  const usedOwners = [...new Set(requires.map(([id]) => ownerOf(id)))];

  return {
    description: manifest.description,
    items: itemsOf([
      { label: 'Extension points', values: qualified(manifest.extensionPoints).map((id) => pointValue(id)) },
      {
        label: 'Runs while',
        values: conditionsOf(manifest.when).map((condition) => ({ text: conditionText(kernel, condition) })),
      },
      { label: 'Domain objects', values: qualified(manifest.domainObjects).map((id) => domainValue(id)) },
      { label: 'Object types', values: qualified(manifest.objectTypes).map((id) => objectTypeValue(id)) },
      { label: 'Contributes to', values: pointIds.map((id) => pointValue(id, { items: idsAt(id) })) },
      { label: 'Host permissions', values: (manifest.permissions?.host ?? []).map((code) => ({ code })) },
      { label: 'Context keys', values: qualified(manifest.contextKeys).map((id) => contextKeyValue(id)) },
      { label: 'Flags', values: idsAt(kernelFlagPoint.id).map((id) => flagValue(id)) },
      {
        label: 'Requires',
        values: requires.map(([code, need]) => {
          // An id that discovery does not know is still listed, but without a link, so nobody is
          // led to an empty page.
          const link = entityForId(kernel, code);
          return { code, ...(link && { link }), ...(need === 'optional' && { note: 'optional' }) };
        }),
      },
      {
        label: 'Uses turned-off plugins',
        values: usedOwners.filter((id) => id !== pluginId && turnedOff.has(id)).map((id) => pluginValue(id)),
      },
      ownProblems,
    ]),
  };
}

export function describeKernel({ discovery }: RendererKernel, issues: readonly PluginIssue[]): DescriptionItem[] {
  // Discovery holds the definitions of plugins too; just the ids owned by the kernel are kept.
  // They are full ids already and need no `qualifyId`.
  const own = (definitions: ReadonlyMap<string, { owner: string }>) =>
    Array.from(definitions).flatMap(([id, { owner }]) => (owner === KERNEL_OWNER ? [id] : []));
  return itemsOf([
    { label: 'Extension points', values: own(discovery.extensionPoints).map((id) => pointValue(id)) },
    { label: 'Domain objects', values: own(discovery.domainObjects).map((id) => domainValue(id)) },
    { label: 'Object types', values: own(discovery.objectTypes).map((id) => objectTypeValue(id)) },
    {
      label: 'Context keys',
      values: discovery.contextKeys.filter(({ owner }) => owner === KERNEL_OWNER).map(({ id }) => contextKeyValue(id)),
    },
    problems(issues.filter(({ pluginId }) => pluginId === undefined)),
  ]);
}

/**
 * The keys must cover the values of `startOn` in the service metadata, as the lookup below has no
 * fallback text.
 */
const STARTS = {
  activation: 'When its plugin activates',
  'window-shown': 'After the window shows',
  'first-use': 'On first use',
};

/**
 * Combines the live record with what the manifest declares. The record gives the kind, restarts,
 * progress and errors; the declaration gives the start and the restart policy.
 */
export function describeService({ discovery }: RendererKernel, key: string, service: ServiceRecord): DescriptionItem[] {
  // Entry ids are unique just within their plugin, so the full key is compared, and the point is
  // checked because another point may use the same entry id.
  const declared = discovery.contributions.find(
    ({ pointId, pluginId, entry }) => pointId === kernelServicePoint.id && qualifyId(pluginId, entry.id) === key,
  );
  // `safeParse` does not throw: metadata that fails the schema gives undefined, as does a missing
  // declaration. The rows for the start and the restart policy then disappear while the others
  // stay.
  const metadata = declared && ServiceMetadata.safeParse(declared.entry.metadata).data;
  // An undefined value becomes an empty list, which `itemsOf` removes with its label. A restart
  // count of 0 arrives as the text `0` and so stays visible.
  const text = (label: string, value: string | undefined): DescriptionItem => ({
    label,
    values: value === undefined ? [] : [{ text: value }],
  });
  return itemsOf([
    { label: 'Plugin', values: [pluginValue(service.pluginId)] },
    text('Kind', serviceKindLabel(service)),
    text('Starts', metadata && STARTS[metadata.startOn]),
    text(
      'Restart policy',
      metadata &&
        (metadata.restart.policy === 'never'
          ? 'Never restarted'
          : `On failure, up to ${metadata.restart.maxRetries} times`),
    ),
    text('Restarts', String(service.restarts)),
    text('Progress', service.progress),
    text('Error', service.error),
    { label: 'Detail', values: service.detail === undefined ? [] : [{ block: service.detail }] },
  ]);
}

export const serviceKindLabel = ({ kind }: ServiceRecord) => (kind === 'daemon' ? 'Daemon' : 'Task');
