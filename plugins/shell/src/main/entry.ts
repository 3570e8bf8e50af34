import { definePlugin } from '@vorn/kernel';
import { provideAppearance } from './appearance/provideAppearance';
import { provideLegal } from './legal/provideLegal';
import { provideNavigation } from './navigation/provideNavigation';
import { provideNotifications } from './notifications/provideNotifications';
import { provideOnboarding } from './onboarding/provideOnboarding';
import { provideReading } from './reading/provideReading';
import { shellTelemetry } from './shellTelemetry';

/** What the windows share and what outlives them. */
export const shellMainPlugin = definePlugin({
  async register(sdk) {
    const track = shellTelemetry(sdk);
    provideAppearance(sdk);
    provideReading(sdk, track);
    await provideOnboarding(sdk, track);
    provideNavigation(sdk, track);
    provideNotifications(sdk);
    provideLegal(sdk);
  },
});
