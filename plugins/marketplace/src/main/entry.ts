/*
 * Registers the marketplace with the kernel, building its service from what other plugins provide.
 * Their objects are looked up inside the callbacks, at each call, so they need not be there yet
 * when this plugin registers. The finished service is then offered to others as marketplaceObject.
 */
import { definePlugin, type PluginEntry, requireObject, whenEnvironmentReady } from '@vorn/kernel';
import { mcpServerPoint, modelsObject, serverObject, ZUDOVUZ_MCP_SERVER } from '@vorn/plugin-core/contracts';
import { workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { marketplaceObject } from '../contracts';
import { createMarketplaceService } from './service/createMarketplaceService';
import { isOnPath } from './service/isOnPath';

export function createMarketplaceMainPlugin(): PluginEntry {
  return definePlugin({
    register(sdk) {
      const { domainObjects, extensions, logger } = sdk;
      const service = createMarketplaceService({
        async connect() {
          return requireObject(domainObjects, serverObject, 'Vorn Server is unavailable.').methods.connect();
        },
        reload: async () => domainObjects.get(modelsObject)?.methods.reload(),
        workspaces: () => domainObjects.get(workspacesObject)?.getState().workspaces ?? [],
        // A server with an implementation counts only while its read() gives something; one
        // without counts when its metadata has a command.
        ownMcpIds: () => [
          ZUDOVUZ_MCP_SERVER,
          ...extensions
            .list(mcpServerPoint)
            .filter(({ metadata, implementation }) =>
              implementation ? implementation.read() !== undefined : metadata.command !== undefined,
            )
            .map(({ id }) => id),
        ],
        logger,
        hasCommand: isOnPath,
        platform: process.platform,
      });
      // The service is spread first, so the checkCommands below takes the place of the service's
      // own and waits before passing the call on.
      domainObjects.provide(marketplaceObject, () => ({
        initialState: {},
        methods: {
          ...service,
          // Programs are looked for where the person's shell finds them.
          async checkCommands(...call) {
            await whenEnvironmentReady(sdk);
            return service.checkCommands(...call);
          },
        },
      }));
    },
  });
}
