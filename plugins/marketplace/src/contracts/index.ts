export { MARKETPLACE_SETTINGS_SECTION, MARKETPLACE_TELEMETRY_EVENTS } from './constants';
export {
  MarketplaceItemType,
  InstallScope,
  McpParameter,
  McpInstallMethod,
  MarketplaceAgent,
  MarketplaceSkill,
  MarketplaceMcp,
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
export { MARKETPLACE_RUNTIMES, installCommands, runtimeInstallHint } from './runtimes';
