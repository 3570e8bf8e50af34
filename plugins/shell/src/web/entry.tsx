import { definePlugin } from '@vorn/kernel';
import { aboutSectionPoint, settingsSectionPoint, sidebarNoticePoint } from '@vorn/plugin-shell/contracts';
import { CircleUser, Info } from 'lucide-react';
import { registerOnboardingSteps } from './onboarding/registerOnboardingSteps';
import { registerShellWindow } from './registerShellWindow';
import { AboutSettings } from './settings/AboutSettings';
import { AccountSettings } from './settings/AccountSettings';
import { UpdateReadyNotice } from './updates/UpdateReadyNotice';
import { UpdateSection } from './updates/UpdateSection';

/** The window around everything else. */
export const shellWebPlugin = definePlugin({
  register(sdk) {
    registerShellWindow(sdk);
    const { extensions } = sdk;
    extensions.implement(settingsSectionPoint, 'about', { component: AboutSettings, icon: Info });
    extensions.implement(settingsSectionPoint, 'account', { component: AccountSettings, icon: CircleUser });
    extensions.implement(aboutSectionPoint, 'version', UpdateSection);
    extensions.implement(sidebarNoticePoint, 'update-ready', UpdateReadyNotice);
    registerOnboardingSteps(sdk);
  },
});
