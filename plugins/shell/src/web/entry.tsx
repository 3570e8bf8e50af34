import { definePlugin } from '@vorn/kernel';
import { lateView } from '@vorn/kernel/react';
import { workStyleObject } from '@vorn/plugin-core/contracts';
import {
  aboutSectionPoint,
  onboardingStepPoint,
  settingsSectionPoint,
  sidebarNoticePoint,
  supportRowPoint,
} from '@vorn/plugin-shell/contracts';
import { CircleUser, Info, Keyboard, Palette, Shield } from 'lucide-react';
import { registerVornAccountContributions } from './account/registerVornAccountContributions';
import { WorkStyleStep } from './onboarding/steps/WorkStyleStep';
import { registerShellWindow } from './registerShellWindow';
import { UpdateReadyNotice } from './updates/UpdateReadyNotice';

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
      extensions.implement(settingsSectionPoint, 'about', { component: about('AboutPage'), icon: Info });
      extensions.implement(settingsSectionPoint, 'account', { component: AccountsPage, icon: CircleUser });
      extensions.implement(settingsSectionPoint, 'appearance', { component: AppearanceSettings, icon: Palette });
      extensions.implement(settingsSectionPoint, 'privacy', { component: PrivacySettings, icon: Shield });
      extensions.implement(settingsSectionPoint, 'keyboard-shortcuts', {
        component: ShortcutsSettings,
        icon: Keyboard,
      });
      extensions.implement(aboutSectionPoint, 'version', about('UpdateSection'));
      extensions.implement(aboutSectionPoint, 'support', about('SupportSection'));
      extensions.implement(aboutSectionPoint, 'legal', about('LegalSettingsBlock'));
      extensions.implement(supportRowPoint, 'vorn-config', about('AgentConfigRow'));
      extensions.implement(sidebarNoticePoint, 'update-ready', UpdateReadyNotice);
      registerVornAccountContributions(sdk);
      if (domainObjects.get(workStyleObject)) {
        extensions.implement(onboardingStepPoint, 'work-style', { Step: WorkStyleStep });
      }
    },
  });
