/*
 * Carries out the marketplace's methods: listing, refreshing, installing, removing, signing in to
 * an MCP server and checking for commands. Apart from the command check, each works over a
 * connection fetched for that call. A list reads the global folder, the workspaces and the
 * inventory side by side and leaves the merging to buildListing. A change first turns its scope
 * into a folder, and an install also looks the item up in a fresh catalog and checks the reviewed
 * configuration before anything is sent.
 */
import { connectAgent } from '@vorn/agent-client';
import { KernelError, type Logger, type MethodImplementations } from '@vorn/kernel';
import type { ServerConnection } from '@vorn/plugin-core/contracts';
import type { Workspace } from '@vorn/plugin-work-sessions/contracts';
import {
  installCommands,
  type MarketplaceItemRef,
  type marketplaceObject,
  type MarketplaceListing,
  type MarketplaceRemovalRequest,
} from '../../contracts';
import { listWorkspaceTargets } from '../../shared/listWorkspaceTargets';
import { MarketplaceClient } from '../client/MarketplaceClient';
import { EMPTY_INVENTORY, listRuntimeInventory, readMcpStatuses } from '../client/runtimeInventory';
import { assertReviewedMcpConfig } from './assertReviewedMcpConfig';
import { buildListing } from './buildListing';
import { resolveWorkspaceTarget } from './resolveWorkspaceTarget';

interface MarketplaceServiceOptions {
  /** Starts the agent server when it does not run. */
  connect: () => Promise<ServerConnection>;
  /** Has the agent read its configuration anew, with what somebody has edited there. */
  reload: () => Promise<void>;
  workspaces: () => readonly Workspace[];
  /** The names of the MCP servers that the program itself gives to the agent. */
  ownMcpIds: () => readonly string[];
  logger: Pick<Logger, 'warn'>;
  /** Whether the person's shell would find this command. */
  hasCommand: (command: string) => boolean;
  platform: string;
}

/** Keeps nothing: each call asks the agent anew. */
export function createMarketplaceService(
  options: MarketplaceServiceOptions,
): MethodImplementations<typeof marketplaceObject> {
  const { connect, reload, workspaces, ownMcpIds, logger, hasCommand, platform } = options;

  /** What a list can do without. */
  const readOr = async <Value>(
    read: () => Value | Promise<Value>,
    fallback: Value,
    warning: string,
  ): Promise<Value> => {
    try {
      // The await has to be inside the try: returning the bare promise would let a rejection slip
      // past the catch.
      return await read();
    } catch (error) {
      logger.warn(warning, error);
      return fallback;
    }
  };

  async function list({ workspaceId }: { workspaceId?: string | undefined }): Promise<MarketplaceListing> {
    const connection = await connect();
    const client = new MarketplaceClient(connection);
    const targets = listWorkspaceTargets(workspaces());
    // This is the same object as in `targets`, which the comparison by identity further down
    // relies on. An unknown id simply selects nothing.
    const selected = targets.find(({ id }) => id === workspaceId);
    const readStatuses = (directory?: string) =>
      readOr(() => readMcpStatuses(connectAgent(connection, directory)), {}, 'Could not read Vorn MCP status.');

    // A failed listing of any one folder fails the whole list, because client.list has no fallback
    // here. Statuses and inventory go through readOr, so losing them costs only a warning.
    const [global, read, inventory] = await Promise.all([
      Promise.all([client.list(connection.globalDirectory), readStatuses()]),
      Promise.all(
        targets.map(async (target) => {
          // The listing must come before the status, since it tells whether the workspace has an
          // MCP server of its own.
          const listing = await client.list(target.directory);
          // To ask for the status starts the servers, so a workspace without any of its own is left alone.
          const isOfInterest = target === selected || listing.project.some(({ type }) => type === 'mcp');
          return { target, listing, statuses: isOfInterest ? await readStatuses(target.directory) : {} };
        }),
      ),
      readOr(
        () => listRuntimeInventory(connectAgent(connection, selected?.directory)),
        EMPTY_INVENTORY,
        'Could not list runtime Vorn inventory.',
      ),
    ]);
    // The catalog is taken from the global listing alone, so it is parsed once and not again for
    // each workspace.
    return buildListing({
      items: global[0].readCatalog(),
      global: { listing: global[0], statuses: global[1] },
      workspaces: read,
      selectedId: selected?.id,
      inventory,
      ownMcpIds: await readOr(ownMcpIds, [], 'Could not list Zudovuz-managed MCPs.'),
      now: Date.now(),
    });
  }

  /** The folder that the change is for, and the agent's word for its reach. */
  function placeOf({ scope, workspaceId }: MarketplaceRemovalRequest, { globalDirectory }: ServerConnection) {
    if (scope === 'global') return { directory: globalDirectory, target: 'global' as const };
    // What a request calls `workspace` the agent calls `project`. A missing or unknown workspaceId
    // throws here, before any change is sent.
    return { directory: resolveWorkspaceTarget(workspaces(), workspaceId).directory, target: 'project' as const };
  }

  return {
    list,
    async refresh(input) {
      // Has to finish first, so that the list shows what was edited. If it fails, nothing is
      // listed.
      await reload();
      return list(input);
    },

    async install(request) {
      const connection = await connect();
      const client = new MarketplaceClient(connection);
      const { directory, target } = placeOf(request, connection);
      // The content to install comes from this fresh catalog and not from the request, which only
      // names type and id.
      const { readCatalog } = await client.list(directory);
      const item = readCatalog().find(isSameItem(request.item));
      if (!item) throw new KernelError('NOT_FOUND', 'Marketplace item is no longer available.');
      // Must stand between the lookup and the install: it compares the configuration just read
      // with the one the person saw, and throws if they differ.
      assertReviewedMcpConfig(item, request);
      const path = await client.install(directory, item, target, request);
      // The path is left out when there is none, so the answer is then just `{ ok: true }`.
      return { ok: true, ...(path !== undefined && { path }) };
    },

    async remove(request) {
      const connection = await connect();
      const { directory, target } = placeOf(request, connection);
      // Needs no catalog, unlike installing, so an item that has since left the catalog can still
      // be named for removal.
      const path = await new MarketplaceClient(connection).remove(directory, request.item, target);
      return { ok: true, ...(path !== undefined && { path }) };
    },

    async authenticateMcp({ id, workspaceId }) {
      // Without a workspaceId the sign-in is for no particular folder. The folder is resolved
      // before connecting, so a wrong id fails without starting the server.
      const directory =
        workspaceId === undefined ? undefined : resolveWorkspaceTarget(workspaces(), workspaceId).directory;
      const agent = connectAgent(await connect(), directory);
      // With throwOnError off, a failed call shows as missing data and gets the message below
      // instead of the library's own error.
      const { data: status } = await agent.mcp.authenticate({ name: id }, { throwOnError: false });
      if (!status) throw new KernelError('BUSINESS', 'Vorn could not start MCP sign-in.');
      // An answer can arrive and still be a refusal, which is told in the agent's words.
      if ('error' in status) throw new KernelError('BUSINESS', status.error);
      return { ok: true };
    },

    // With only curl present, asking for curl and uvx reports uvx alone, along with the commands
    // that could install it on this platform.
    checkCommands: ({ commands }) => ({
      missing: commands
        .filter((command) => !hasCommand(command))
        .map((command) => ({ command, installCommands: installCommands(command, platform, hasCommand) })),
    }),
  };
}

/**
 * Both parts must match, because an id alone does not tell a skill from an MCP server of the same
 * name.
 */
const isSameItem = (wanted: MarketplaceItemRef) => (item: MarketplaceItemRef) =>
  item.type === wanted.type && item.id === wanted.id;
