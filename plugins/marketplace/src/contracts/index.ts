export { MARKETPLACE_TELEMETRY_EVENTS } from './constants';
export {
  MarketplaceItemType,
  InstallScope,
  McpParameter,
  McpInstallMethod,
  MarketplaceItem,
  mcpConfigContent,
} from './items';
export { marketplacePlugin } from './manifest';
export {
  MarketplaceItemRef,
  MarketplaceTarget,
  InstalledItem,
  IncludedItem,
  McpStatus,
  MarketplaceListing,
  MarketplaceRemovalRequest,
  MarketplaceInstallRequest,
  MarketplaceResult,
  CommandName,
  marketplaceObject,
} from './marketplace';
export { installCommands, runtimeInstallHint } from './runtimes';
