/** The id of the settings page that shows the catalog. */
export const MARKETPLACE_SETTINGS_SECTION = 'vorn-marketplace' as const;

export const MARKETPLACE_TELEMETRY_EVENTS = {
  tabViewed: 'marketplace-tab-viewed',
  installClicked: 'marketplace-install-clicked',
  itemInstalled: 'marketplace-item-installed',
  itemRemoved: 'marketplace-item-removed',
} as const;
