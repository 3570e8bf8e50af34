import { definePlugin } from '@vorn/kernel';
import { workStyleObject } from '@vorn/plugin-core/contracts';
import {
  aboutSectionPoint,
  onboardingStepPoint,
  settingsSectionPoint,
  sidebarNoticePoint,
} from '@vorn/plugin-shell/contracts';
import { CircleUser, Info, Keyboard, Palette, Shield } from 'lucide-react';
import { lazy } from 'react';
import { registerVornAccountContributions } from './account/registerVornAccountContributions';
import { WorkStyleStep } from './onboarding/steps/WorkStyleStep';
import { registerShellWindow } from './registerShellWindow';
import { UpdateReadyNotice } from './updates/UpdateReadyNotice';
import { UpdateSection } from './updates/UpdateSection';

const AccountsPage = lazy(() => import('./settings/AccountsPage'));
const AppearanceSettings = lazy(() => import('./settings/appearance/AppearanceSettings'));
const PrivacySettings = lazy(() => import('./settings/privacy/PrivacySettings'));
const AboutSettings = lazy(() => import('./settings/AboutSettings'));
const ShortcutsSettings = lazy(() => import('./settings/shortcuts/ShortcutsSettings'));

/** The window around everything else. */
export const createShellRendererPlugin = () =>
  definePlugin({
    register(sdk) {
      registerShellWindow(sdk);
      const { extensions, domainObjects } = sdk;
      extensions.implement(settingsSectionPoint, 'about', { component: AboutSettings, icon: Info });
      extensions.implement(settingsSectionPoint, 'account', { component: AccountsPage, icon: CircleUser });
      extensions.implement(settingsSectionPoint, 'appearance', { component: AppearanceSettings, icon: Palette });
      extensions.implement(settingsSectionPoint, 'privacy', { component: PrivacySettings, icon: Shield });
      extensions.implement(settingsSectionPoint, 'keyboard-shortcuts', {
        component: ShortcutsSettings,
        icon: Keyboard,
      });
      extensions.implement(aboutSectionPoint, 'version', UpdateSection);
      extensions.implement(sidebarNoticePoint, 'update-ready', UpdateReadyNotice);
      registerVornAccountContributions(sdk);
      if (domainObjects.get(workStyleObject)) {
        extensions.implement(onboardingStepPoint, 'work-style', { Step: WorkStyleStep });
      }
    },
  });
