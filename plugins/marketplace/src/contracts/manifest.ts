/*
 * Declares the marketplace to the kernel as data: its main and web entry points, its host
 * permissions, its domain object, and what it adds to settings and telemetry. The three settings
 * point to the contributed section through the same constant, so they stay attached to it if the
 * id changes. Their own ids, agent, skill and mcp, equal the item types of the catalog.
 */
import { contributionsTo, declarePlugin, kernelTelemetryEventPoint } from '@vorn/kernel';
import { settingsCategories, settingPoint, settingsSectionPoint } from '@vorn/plugin-shell/contracts';
import { MARKETPLACE_SETTINGS_SECTION, MARKETPLACE_TELEMETRY_EVENTS } from './constants';
import { marketplaceObject } from './marketplace';

/**
 * Every entry under requires is optional, so code that uses one of them has to cope with its
 * absence. The telemetry events are listed one by one: an event added to the constants also needs
 * an entry here to be contributed with a display name.
 */
export const marketplacePlugin = declarePlugin({
  id: 'vorn.marketplace',
  displayName: 'Vorn Marketplace',
  version: '1.0.0',
  description: 'Browse and install agents, skills, and MCP servers into Vorn.',
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.core/server': 'optional',
    'vorn.core/models': 'optional',
    'vorn.core/mcp-server': 'optional',
    'vorn.work-sessions/workspaces': 'optional',
    'vorn.chat/composer': 'optional',
  },
  permissions: { host: ['clipboard', 'os'] },
  domainObjects: [marketplaceObject],
  contributions: {
    settingsSections: contributionsTo(settingsSectionPoint, [
      {
        id: MARKETPLACE_SETTINGS_SECTION,
        title: 'Agent Behavior',
        description: 'Manage the agents, skills, and MCPs available to Vorn.',
        category: settingsCategories.ai,
        priority: 100,
      },
    ]),
    settings: contributionsTo(settingPoint, [
      {
        id: 'agent',
        title: 'Agents',
        section: MARKETPLACE_SETTINGS_SECTION,
        keywords: ['subagents', 'marketplace', 'install'],
      },
      {
        id: 'skill',
        title: 'Skills',
        section: MARKETPLACE_SETTINGS_SECTION,
        keywords: ['marketplace', 'install'],
      },
      {
        id: 'mcp',
        title: 'MCPs',
        section: MARKETPLACE_SETTINGS_SECTION,
        keywords: ['mcp servers', 'tools', 'marketplace', 'install'],
      },
    ]),
    telemetryEvents: contributionsTo(kernelTelemetryEventPoint, [
      { id: MARKETPLACE_TELEMETRY_EVENTS.tabViewed, name: 'Marketplace Tab Viewed' },
      { id: MARKETPLACE_TELEMETRY_EVENTS.installClicked, name: 'Marketplace Install Button Clicked' },
      { id: MARKETPLACE_TELEMETRY_EVENTS.itemInstalled, name: 'Marketplace Item Installed' },
      { id: MARKETPLACE_TELEMETRY_EVENTS.itemRemoved, name: 'Marketplace Item Removed' },
    ]),
  },
});
