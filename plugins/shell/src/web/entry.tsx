/*
 * Builds the plugin that puts the window, its settings sections, the update notice and the account
 * views into the kernel. It is a factory, so a call makes a new plugin definition, and the
 * registering happens when register receives the sdk.
 */
import { definePlugin } from '@vorn/kernel';
import { workStyleObject } from '@vorn/plugin-core/contracts';
import { registerVornAccountContributions } from './registerVornAccountContributions';
import { WorkStyleStep } from './onboarding/steps/WorkStyleStep';
import { registerShellWindow } from './registerShellWindow';
import { registerShellSettingsSections } from './settings/registerShellSettingsSections';
import { UpdateReadyNotice } from './updates/UpdateReadyNotice';
import { shellPlugin } from '../contracts';

/** The window around everything else. */
export const createShellRendererPlugin = () =>
  definePlugin({
    register(sdk) {
      registerShellWindow(sdk);
      const { extensions, domainObjects } = sdk;
      registerShellSettingsSections(sdk);
      extensions.implement(shellPlugin.sidebarNotices['update-ready'], UpdateReadyNotice);
      registerVornAccountContributions(sdk);
      // Looked up once, during register. Without that domain object the step is left out of the
      // onboarding.
      if (domainObjects.get(workStyleObject)) {
        extensions.implement(shellPlugin.onboardingSteps['work-style'], { Step: WorkStyleStep });
      }
    },
  });
