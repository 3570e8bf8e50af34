/*
 * Fills the shell's settings extension points with their components when it is called with the
 * plugin SDK. Each component is wrapped by lateView around a dynamic import, so loading this
 * module doesn't load the pages with it. The sections are registered together with an icon, while
 * the parts of the about page are bare components.
 */
import type { PluginSdk } from '@vorn/kernel';
import { lateView } from '@vorn/ui';
import { Boxes, CircleUser, Info, Keyboard, Palette, Plug, Shield } from 'lucide-react';
import { shellPlugin } from '../../contracts';

const AccountsPage = lateView(async () => (await import('./AccountsPage')).AccountsPage);
const AppearanceSettings = lateView(async () => (await import('./appearance/AppearanceSettings')).AppearanceSettings);
const AiProvidersPage = lateView(async () => (await import('./providers/page/AiProvidersPage')).AiProvidersPage);
const ExternalAiAppsSettings = lateView(
  async () => (await import('./external-apps/ExternalAiAppsSettings')).ExternalAiAppsSettings,
);
const PrivacySettings = lateView(async () => (await import('./privacy/PrivacySettings')).PrivacySettings);
/**
 * Wraps one named export of the about module. Its five views share that module, which the module
 * system evaluates only once, and the union type keeps the name to those that are listed.
 */
const about = (view: 'AboutPage' | 'UpdateSection' | 'SupportSection' | 'LegalSettingsBlock' | 'AgentConfigRow') =>
  lateView(async () => (await import('./about'))[view]);
const ShortcutsSettings = lateView(async () => (await import('./shortcuts/ShortcutsSettings')).ShortcutsSettings);

/** The shell's own pages, and what the one about the program consists of. */
export function registerShellSettingsSections({ extensions }: PluginSdk): void {
  extensions.implement(shellPlugin.settingsSections.about, { component: about('AboutPage'), icon: Info });
  extensions.implement(shellPlugin.settingsSections.account, { component: AccountsPage, icon: CircleUser });
  extensions.implement(shellPlugin.settingsSections.appearance, { component: AppearanceSettings, icon: Palette });
  extensions.implement(shellPlugin.settingsSections.privacy, { component: PrivacySettings, icon: Shield });
  extensions.implement(shellPlugin.settingsSections['keyboard-shortcuts'], {
    component: ShortcutsSettings,
    icon: Keyboard,
  });
  extensions.implement(shellPlugin.settingsSections['ai-providers'], { component: AiProvidersPage, icon: Boxes });
  extensions.implement(shellPlugin.settingsSections['external-ai-apps'], {
    component: ExternalAiAppsSettings,
    icon: Plug,
  });
  // These points take the component itself, not an object with an icon as the sections above do.
  extensions.implement(shellPlugin.aboutSections.version, about('UpdateSection'));
  extensions.implement(shellPlugin.aboutSections.support, about('SupportSection'));
  extensions.implement(shellPlugin.aboutSections.legal, about('LegalSettingsBlock'));
  extensions.implement(shellPlugin.supportRows['vorn-config'], about('AgentConfigRow'));
}
