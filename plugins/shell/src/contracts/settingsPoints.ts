import { defineExtensionPoint, implementedIn } from '@vorn/kernel';
import type { ComponentType } from 'react';
import { z } from 'zod';
import type { SettingsSectionImplementation, ShortcutsPanelImplementation } from './views';

const inWindow = implementedIn<ComponentType>('renderer');

/** The categories that the shell itself contributes, by their keys. */
export const settingsCategories = { general: 'vorn.shell/general', ai: 'vorn.shell/ai' } as const;

export const settingsCategoryPoint = defineExtensionPoint({
  id: 'vorn.shell/settings-category',
  kind: 'additive',
  description: 'A heading in the Settings sidebar.',
  metadata: z.object({ title: z.string().min(1) }),
});

/** The page's path is `/settings/` and the contribution's id. */
export const settingsSectionPoint = defineExtensionPoint({
  id: 'vorn.shell/settings-section',
  kind: 'additive',
  description: 'A Settings page.',
  metadata: z.object({
    title: z.string(),
    description: z.string().optional(),
    /** The key of a settings category. */
    category: z.string().default(settingsCategories.general),
  }),
  implementation: implementedIn<SettingsSectionImplementation>('renderer'),
});

export const settingPoint = defineExtensionPoint({
  id: 'vorn.shell/setting',
  kind: 'additive',
  description: 'A searchable setting on a Settings page.',
  metadata: z.object({
    title: z.string().min(1),
    /** The key of a settings section, or the id of one of the same plugin. */
    section: z.string().min(1),
    keywords: z.array(z.string()).default([]),
    /** Listed after the others. */
    secondary: z.boolean().default(false),
  }),
});

export const aiProviderPanelPoint = defineExtensionPoint({
  id: 'vorn.shell/ai-provider-panel',
  kind: 'additive',
  description: "An AI provider's panel in Settings → AI Providers.",
  metadata: z.object({ aiProviderId: z.string().min(1) }),
  implementation: inWindow,
});

export const shortcutsPanelPoint = defineExtensionPoint({
  id: 'vorn.shell/shortcuts-panel',
  kind: 'additive',
  description: 'A panel of shortcuts in Settings → Shortcuts.',
  /** `commands` are the commands that the panel shows in place of the general list. */
  metadata: z.object({ title: z.string(), commands: z.array(z.string()).readonly() }),
  implementation: implementedIn<ShortcutsPanelImplementation>('renderer'),
});

export const accountPanelPoint = defineExtensionPoint({
  id: 'vorn.shell/account-panel',
  kind: 'additive',
  description: 'An account in Settings → Account.',
  implementation: inWindow,
});

export const aboutSectionPoint = defineExtensionPoint({
  id: 'vorn.shell/about-section',
  kind: 'additive',
  description: 'A block of Settings → About.',
  implementation: inWindow,
});

export const supportRowPoint = defineExtensionPoint({
  id: 'vorn.shell/support-row',
  kind: 'additive',
  description: 'A row in About → Support.',
  implementation: inWindow,
});
