/*
 * Works out where an item is installed, where it can still go, and how an MCP server is doing in
 * one place. These are pure functions over installations and targets, and the key that tells
 * places apart is also the second half of the key for statuses.
 */
import type { InstalledItem, MarketplaceListing, MarketplaceTarget, McpStatus } from '../../contracts';

export const ALL_WORKSPACES = 'All workspaces';

/** Tells the places of one item apart. */
export const installationKey = ({ scope, workspaceId }: InstalledItem): string =>
  scope === 'workspace' && workspaceId ? workspaceId : scope;

export function locationLabel({ scope, workspaceId }: InstalledItem, targets: readonly MarketplaceTarget[]): string {
  if (scope === 'global') return ALL_WORKSPACES;
  const target = targets.find(({ id }) => id === workspaceId);
  // A workspace that is not among the targets still gets a label, such as "Unavailable workspace
  // (two)".
  return target?.name ?? (workspaceId ? `Unavailable workspace (${workspaceId})` : 'Unavailable workspace');
}

/** The workspaces that do not have the item for themselves yet. */
export const remainingTargets = (
  installations: readonly InstalledItem[],
  targets: readonly MarketplaceTarget[],
): MarketplaceTarget[] =>
  targets.filter(
    ({ id }) => !installations.some(({ scope, workspaceId }) => scope === 'workspace' && workspaceId === id),
  );

export const isInstalledGlobally = (installations: readonly InstalledItem[]): boolean =>
  installations.some(({ scope }) => scope === 'global');

/**
 * Being installed globally does not rule out more: with targets "one" and "two", a global install
 * and one in "one" leave "two" open. Without a global install the answer is true even if no target
 * remains.
 */
export const canInstallMore = (
  installations: readonly InstalledItem[],
  targets: readonly MarketplaceTarget[],
): boolean => !isInstalledGlobally(installations) || remainingTargets(installations, targets).length > 0;

/** How an MCP server is at one of its places; none while it is starting, and for everything else. */
export function mcpStatusAt(
  installation: InstalledItem,
  { mcpStatuses, mcpInstallationStatuses }: Pick<MarketplaceListing, 'mcpStatuses' | 'mcpInstallationStatuses'>,
  selectedWorkspaceId: string | undefined,
): McpStatus | undefined {
  if (installation.type !== 'mcp') return undefined;
  const place = installationKey(installation);
  // With no workspace selected, the global place counts as the selected one.
  const isSelected = place === (selectedWorkspaceId ?? 'global');
  // The own-property check keeps an id such as "constructor" from finding something inherited.
  const ofSelected = isSelected && Object.hasOwn(mcpStatuses, installation.id) && mcpStatuses[installation.id];
  // The status of the exact place wins. The one stored by id alone stands in only for the selected
  // place.
  return mcpInstallationStatuses[`${installation.id}:${place}`] ?? (ofSelected || undefined);
}
