import type { PluginManifestInput } from '@vorn/kernel';
import { settingsCategories } from '@vorn/plugin-shell/contracts';
import { MARKETPLACE_SETTINGS_SECTION, MARKETPLACE_TELEMETRY_EVENTS } from './constants';

export const marketplaceManifest: PluginManifestInput = {
  manifestVersion: 1,
  id: 'vorn.marketplace',
  displayName: 'Vorn Marketplace',
  version: '1.0.0',
  description: 'Browse and install agents, skills, and MCP servers into Vorn.',
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.core/server': 'optional',
    'vorn.core/mcp-server': 'optional',
    'vorn.work-sessions/workspaces': 'optional',
    'vorn.chat/composer': 'optional',
    'vorn.shell/settings-section': 'optional',
  },
  permissions: { host: ['clipboard', 'os'] },
  domainObjects: [
    {
      id: 'marketplace',
      home: 'main',
      description:
        "Vorn's Marketplace across the app's workspaces: list, install, remove, MCP sign-in and launch-command checks.",
    },
  ],
  contributes: {
    extensions: {
      'vorn.shell/settings-section': [
        {
          id: MARKETPLACE_SETTINGS_SECTION,
          title: 'Agent Behavior',
          description: 'Manage the agents, skills, and MCPs available to Vorn.',
          category: settingsCategories.ai,
          priority: 100,
        },
      ],
      'kernel/telemetry-event': [
        { id: MARKETPLACE_TELEMETRY_EVENTS.tabViewed, name: 'Marketplace Tab Viewed' },
        { id: MARKETPLACE_TELEMETRY_EVENTS.installClicked, name: 'Marketplace Install Button Clicked' },
        { id: MARKETPLACE_TELEMETRY_EVENTS.itemInstalled, name: 'Marketplace Item Installed' },
        { id: MARKETPLACE_TELEMETRY_EVENTS.itemRemoved, name: 'Marketplace Item Removed' },
      ],
    },
  },
};
