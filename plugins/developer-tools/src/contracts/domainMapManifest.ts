/*
 * Declares the Domain Map plugin as data: a panel for the right sidebar, a context key that
 * decides whether the panel is offered, and a setting with its section. The section sits in the
 * category that the developer plugin contributes, and both plugins depend on the same flag.
 */
import { contributionsTo, declarePlugin } from '@vorn/kernel';
import { rightSidebarPanelPoint, settingPoint, settingsSectionPoint } from '@vorn/plugin-shell/contracts';
import { DEVELOPER_SETTINGS_CATEGORY } from './developerManifest';
import { whileDeveloping } from './flag';

/** The context key that is true while a window's right sidebar offers the map. */
export const DOMAIN_MAP_VISIBLE_CONTEXT_KEY = 'vorn.domain-map/visible';

/**
 * The context key's id `visible` and the plugin's id make up `vorn.domain-map/visible`, the key in
 * the panel's `when`. If one of them changes, the constant has to follow, or the panel waits for a
 * key that is not declared.
 */
export const domainMapPlugin = declarePlugin({
  id: 'vorn.domain-map',
  displayName: 'Domain Map',
  version: '1.0.0',
  description:
    "The app's domain objects in 3D, live, in the shell's right sidebar: who owns them, which plugins declare they use them, and their events as they happen.",
  web: './src/web/index',
  when: whileDeveloping,
  contextKeys: [
    {
      id: 'visible',
      scope: 'window',
      description: 'True while the Domain Map is enabled to show in the right sidebar.',
    },
  ],
  contributions: {
    rightSidebarPanels: contributionsTo(rightSidebarPanelPoint, [
      { id: 'domain-map', title: 'Domain Map', width: 960, when: { all: [DOMAIN_MAP_VISIBLE_CONTEXT_KEY] } },
    ]),
    settingsSections: contributionsTo(settingsSectionPoint, [
      {
        id: 'domain-map',
        title: 'Domain Map',
        description: 'Show the live 3D Domain Map panel in the right sidebar.',
        category: DEVELOPER_SETTINGS_CATEGORY,
      },
    ]),
    settings: contributionsTo(settingPoint, [
      {
        id: 'show-map',
        title: 'Show 3D Domain Map in right sidebar',
        section: 'domain-map',
        keywords: ['developer', 'objects', 'events'],
      },
    ]),
  },
});
