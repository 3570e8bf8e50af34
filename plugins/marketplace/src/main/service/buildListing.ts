/*
 * Merges the catalog, the installed items of each place, the runtime inventory and the MCP
 * statuses into one listing. It reads nothing itself: the service gathers all parts first and
 * hands them in, the time included. Installed items are worked out before the included ones,
 * because an item whose `type:id` is already installed must not appear a second time as included.
 */
import type {
  IncludedItem,
  InstalledItem,
  MarketplaceItem,
  MarketplaceListing,
  MarketplaceTarget,
  McpStatus,
} from '../../contracts';
import { humanizeItemName } from '../client/humanizeItemName';
import type { InstalledListing } from '../client/MarketplaceClient';
import { CONFIGURED, type RuntimeInventory } from '../client/runtimeInventory';

export type McpStatuses = Record<string, McpStatus>;

/** A workspace with what is installed there, and how its MCP servers are, if anybody asked. */
export interface ReadTarget {
  target: MarketplaceTarget;
  listing: InstalledListing;
  statuses: McpStatuses;
}

interface ListingParts {
  items: MarketplaceItem[];
  global: { listing: InstalledListing; statuses: McpStatuses };
  workspaces: readonly ReadTarget[];
  selectedId: string | undefined;
  inventory: RuntimeInventory;
  /** The MCP servers that the program itself gives to the agent. */
  ownMcpIds: readonly string[];
  now: number;
}

const keyOf = ({ type, id }: Pick<IncludedItem, 'type' | 'id'>) => `${type}:${id}`;

/** Brings together what the catalog, the agent and the program know of. Each item has one place in the answer. */
export function buildListing(parts: ListingParts): MarketplaceListing {
  const { global, workspaces, selectedId, inventory, ownMcpIds, now } = parts;
  // Without a selection, or with an id that no workspace has, the global statuses stand in.
  const selected = workspaces.find(({ target }) => target.id === selectedId) ?? global;
  const configured = new Map(inventory.configured.map((item) => [keyOf(item), item]));
  const builtInAgents = new Set(inventory.included.filter(({ type }) => type === 'agent').map(({ id }) => id));

  // An item installed in three places stays three entries, one for each place. The inventory adds
  // name and description where it has the same key, and the item is spread last so that its own
  // fields win.
  const installed = [
    ...global.listing.global.map((item): InstalledItem => ({ ...item, scope: 'global' })),
    ...workspaces.flatMap(({ target, listing }) =>
      listing.project.map((item): InstalledItem => ({ ...item, scope: 'workspace', workspaceId: target.id })),
    ),
  ]
    .filter(({ type, id }) => !(type === 'skill' && inventory.compatibilitySkillIds.has(id)))
    .filter(({ type, id }) => !(type === 'agent' && builtInAgents.has(id)))
    .map((item): InstalledItem => ({ ...configured.get(keyOf(item)), ...item }));

  // Some of these may be installed as well; the `seen` filter below takes them out again.
  const otherMcps = Object.keys(selected.statuses)
    .filter((id) => !ownMcpIds.includes(id))
    .map((id): IncludedItem => ({ type: 'mcp', id, name: humanizeItemName(id), ...CONFIGURED }));
  const ownMcps = ownMcpIds.map((id): IncludedItem => ({
    type: 'mcp',
    id,
    name: humanizeItemName(id),
    description: 'Provided by Vorn Zudovuz.',
    category: 'Built-in',
    installedIn: 'Vorn Zudovuz',
  }));
  const seen = new Set(installed.map(keyOf));
  // The filter also records each key it meets, so the first entry wins and the order of the four
  // lists matters. With `mcp:memory` installed, a status for `memory` adds no further entry.
  const included = [...inventory.configured, ...otherMcps, ...inventory.included, ...ownMcps].filter((item) => {
    const isNew = !seen.has(keyOf(item));
    seen.add(keyOf(item));
    return isNew;
  });

  // Errors of all places are pooled through a Set, so a message that several workspaces report is
  // told once.
  return {
    items: parts.items,
    targets: workspaces.map(({ target }) => target),
    installed,
    included,
    mcpStatuses: selected.statuses,
    mcpInstallationStatuses: Object.fromEntries([
      ...statusesAt('global', global.statuses),
      ...workspaces.flatMap(({ target, statuses }) => statusesAt(target.id, statuses)),
    ]),
    errors: [...new Set([global.listing, ...workspaces.map(({ listing }) => listing)].flatMap(({ errors }) => errors))],
    stale: false,
    fetchedAt: now,
  };
}

/**
 * The place is part of the key, so `own-server` in workspace `two` becomes `own-server:two` and
 * does not overwrite its state elsewhere.
 */
const statusesAt = (place: string, statuses: McpStatuses) =>
  Object.entries(statuses).map(([id, status]) => [`${id}:${place}`, status] as const);
