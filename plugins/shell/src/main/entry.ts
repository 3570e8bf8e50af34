/*
 * Builds the main-process plugin of the shell by running its providers one after another.
 */
import { definePlugin } from '@vorn/kernel';
import { provideAppearance } from './appearance/provideAppearance';
import { provideLegal } from './legal/provideLegal';
import { provideNavigation } from './navigation/provideNavigation';
import { provideNotifications } from './notifications/provideNotifications';
import { provideOnboarding } from './onboarding/provideOnboarding';
import { provideReading } from './reading/provideReading';

/** What the windows share and what outlives them. */
export const createShellMainPlugin = () =>
  definePlugin({
    async register(sdk) {
      provideAppearance(sdk);
      provideReading(sdk);
      // The three providers below wait for this one; if it rejects, they don't run and the
      // registration rejects too.
      await provideOnboarding(sdk);
      provideNavigation(sdk);
      provideNotifications(sdk);
      provideLegal(sdk);
    },
  });
