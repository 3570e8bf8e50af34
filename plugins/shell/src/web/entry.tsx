import { definePlugin } from '@vorn/kernel';
import { lateView } from '@vorn/kernel/react';
import { workStyleObject } from '@vorn/plugin-core/contracts';
import { CircleUser, Info, Keyboard, Palette, Shield } from 'lucide-react';
import { registerVornAccountContributions } from './account/registerVornAccountContributions';
import { WorkStyleStep } from './onboarding/steps/WorkStyleStep';
import { registerShellWindow } from './registerShellWindow';
import { UpdateReadyNotice } from './updates/UpdateReadyNotice';
import { shellPlugin } from '../contracts';

const AccountsPage = lateView(async () => (await import('./settings/AccountsPage')).AccountsPage);
const AppearanceSettings = lateView(
  async () => (await import('./settings/appearance/AppearanceSettings')).AppearanceSettings,
);
const PrivacySettings = lateView(async () => (await import('./settings/privacy/PrivacySettings')).PrivacySettings);
const about = (view: 'AboutPage' | 'UpdateSection' | 'SupportSection' | 'LegalSettingsBlock' | 'AgentConfigRow') =>
  lateView(async () => (await import('./settings/about'))[view]);
const ShortcutsSettings = lateView(
  async () => (await import('./settings/shortcuts/ShortcutsSettings')).ShortcutsSettings,
);

/** The window around everything else. */
export const createShellRendererPlugin = () =>
  definePlugin({
    register(sdk) {
      registerShellWindow(sdk);
      const { extensions, domainObjects } = sdk;
      extensions.implement(shellPlugin.settingsSections.about, { component: about('AboutPage'), icon: Info });
      extensions.implement(shellPlugin.settingsSections.account, { component: AccountsPage, icon: CircleUser });
      extensions.implement(shellPlugin.settingsSections.appearance, { component: AppearanceSettings, icon: Palette });
      extensions.implement(shellPlugin.settingsSections.privacy, { component: PrivacySettings, icon: Shield });
      extensions.implement(shellPlugin.settingsSections['keyboard-shortcuts'], {
        component: ShortcutsSettings,
        icon: Keyboard,
      });
      extensions.implement(shellPlugin.aboutSections.version, about('UpdateSection'));
      extensions.implement(shellPlugin.aboutSections.support, about('SupportSection'));
      extensions.implement(shellPlugin.aboutSections.legal, about('LegalSettingsBlock'));
      extensions.implement(shellPlugin.supportRows['vorn-config'], about('AgentConfigRow'));
      extensions.implement(shellPlugin.sidebarNotices['update-ready'], UpdateReadyNotice);
      registerVornAccountContributions(sdk);
      if (domainObjects.get(workStyleObject)) {
        extensions.implement(shellPlugin.onboardingSteps['work-style'], { Step: WorkStyleStep });
      }
    },
  });
