import { defineDomainObject, defineMethod, emptyRecord } from '@vorn/kernel';
import { z } from 'zod';
import { InstallScope, MarketplaceItem, MarketplaceItemType } from './items';

const Text = z.string().min(1);

export const MarketplaceItemRef = z.object({ type: MarketplaceItemType, id: Text });
export type MarketplaceItemRef = z.infer<typeof MarketplaceItemRef>;

/** A workspace that an item can be installed into. */
export const MarketplaceTarget = z.object({
  id: Text,
  name: Text,
  /** The workspace's primary folder. */
  directory: Text,
  color: z.string().optional(),
});
export type MarketplaceTarget = z.infer<typeof MarketplaceTarget>;

export const InstalledItem = MarketplaceItemRef.extend({
  scope: InstallScope,
  workspaceId: z.string().optional(),
  name: z.string().optional(),
  description: z.string().optional(),
  category: z.string().optional(),
  installedIn: z.string().optional(),
  url: z.url().optional(),
});
export type InstalledItem = z.infer<typeof InstalledItem>;

/** An item that is there without having been installed from the catalog. */
export const IncludedItem = MarketplaceItemRef.extend({
  name: Text,
  description: z.string(),
  category: Text,
  /** Names where it comes from. */
  installedIn: Text,
});
export type IncludedItem = z.infer<typeof IncludedItem>;

export const McpStatus = z.discriminatedUnion('status', [
  z.object({ status: z.enum(['connected', 'disabled', 'needs_auth']) }),
  z.object({ status: z.enum(['failed', 'needs_client_registration']), error: z.string() }),
]);
export type McpStatus = z.infer<typeof McpStatus>;

const McpStatuses = z.record(z.string(), McpStatus);

export const MarketplaceListing = z.object({
  items: z.array(MarketplaceItem),
  targets: z.array(MarketplaceTarget),
  installed: z.array(InstalledItem),
  included: z.array(IncludedItem),
  /** By the id of the MCP server, for the workspace that was asked for. */
  mcpStatuses: McpStatuses,
  /** By `<id>:global` or `<id>:<workspaceId>`. */
  mcpInstallationStatuses: McpStatuses.default({}),
  errors: z.array(z.string()),
  /** Kept from an earlier answer. */
  stale: z.boolean(),
  fetchedAt: z.int().min(0).nullable(),
});
export type MarketplaceListing = z.infer<typeof MarketplaceListing>;

export const MarketplaceRemovalRequest = z.object({
  item: MarketplaceItemRef,
  scope: InstallScope,
  workspaceId: z.string().optional(),
});
export type MarketplaceRemovalRequest = z.infer<typeof MarketplaceRemovalRequest>;

export const MarketplaceInstallRequest = MarketplaceRemovalRequest.extend({
  /** The name of the chosen install method. */
  method: z.string().optional(),
  parameters: z.record(z.string(), z.string()).optional(),
  /** The configuration that the user agreed to; an MCP server is installed with exactly this one. */
  reviewedContent: z.string().optional(),
});
export type MarketplaceInstallRequest = z.infer<typeof MarketplaceInstallRequest>;

export const MarketplaceResult = z.object({
  ok: z.literal(true),
  /** The file that was written: by a removal the one that keeps what the person had changed. */
  path: z.string().optional(),
});
export type MarketplaceResult = z.infer<typeof MarketplaceResult>;

/** A command without a path or arguments. */
export const CommandName = z.string().regex(/^[\w.+-]+$/);

const WorkspaceInput = z.object({ workspaceId: z.string().optional() });

export const marketplaceObject = defineDomainObject({
  id: 'vorn.marketplace/marketplace',
  home: 'main',
  description:
    "Vorn's Marketplace across the app's workspaces: list, install, remove, MCP sign-in and launch-command checks.",
  state: emptyRecord,
  methods: {
    list: defineMethod(WorkspaceInput, MarketplaceListing),
    refresh: defineMethod(WorkspaceInput, MarketplaceListing),
    install: defineMethod(MarketplaceInstallRequest, MarketplaceResult),
    remove: defineMethod(MarketplaceRemovalRequest, MarketplaceResult),
    authenticateMcp: defineMethod(WorkspaceInput.extend({ id: Text }), MarketplaceResult),
    /** Which of the commands this computer lacks, with what would install them. */
    checkCommands: defineMethod(
      z.object({ commands: z.array(CommandName).max(16) }),
      z.object({ missing: z.array(z.object({ command: CommandName, installCommands: z.array(z.string()) })) }),
    ),
  },
});
