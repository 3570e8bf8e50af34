/*
 * Declares the developer tools plugin as data: two flags, a settings category, a section in it and
 * a setting in that section. The contributions find each other by id, so an id can't be renamed
 * alone. The whole plugin depends on the `developer` flag, which is off by default.
 */
import { contributionsTo, declarePlugin, kernelFlagPoint } from '@vorn/kernel';
import { settingsCategoryPoint, settingPoint, settingsSectionPoint } from '@vorn/plugin-shell/contracts';
import { DEVELOPER_FLAG, whileDeveloping } from './flag';

/** The key of the settings category that holds the developer tools. */
export const DEVELOPER_SETTINGS_CATEGORY = 'vorn.developer/developer';

/**
 * The category's id `developer` together with the plugin's id makes `vorn.developer/developer`,
 * the value of `DEVELOPER_SETTINGS_CATEGORY`. The section names its category by that full key,
 * while the setting names its section by the short id `diagnostics`.
 */
export const developerPlugin = declarePlugin({
  id: 'vorn.developer',
  displayName: 'Developer',
  version: '1.0.0',
  description: 'Tools for people building and debugging Vorn: the Developer settings category and Diagnostics.',
  web: './src/web/index',
  when: whileDeveloping,
  permissions: { host: ['os', 'plugins'] },
  contributions: {
    flags: contributionsTo(kernelFlagPoint, [
      { id: DEVELOPER_FLAG, description: 'Developer tools: Settings → Developer → Diagnostics.', default: false },
      {
        id: 'force-onboarding',
        description: 'Shows onboarding on every launch (development).',
        default: false,
      },
    ]),
    settingsCategories: contributionsTo(settingsCategoryPoint, [
      { id: 'developer', title: 'Developer', priority: 100 },
    ]),
    settingsSections: contributionsTo(settingsSectionPoint, [
      {
        id: 'diagnostics',
        title: 'Diagnostics',
        description:
          "What's running: the kernel, plugins and services, flags, identity, any problems, and the domain model they share.",
        category: DEVELOPER_SETTINGS_CATEGORY,
        priority: 10,
      },
    ]),
    settings: contributionsTo(settingPoint, [
      {
        id: 'what-runs',
        title: 'What is running',
        section: 'diagnostics',
        keywords: ['plugins', 'services', 'flags', 'kernel', 'problems', 'developer'],
      },
    ]),
  },
});
