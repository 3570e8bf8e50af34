/*
 * Shows plugins the stored choice on data collection and lets them change it. The state is read
 * anew from the preferences each time, so it follows changes made elsewhere too.
 */
import { KernelError, kernelDataCollectionObject, type PluginSdk, messageOf } from '@vorn/kernel';
import type { PreferencesStore } from '../../platform/stores/PreferencesStore';

/** The person's choice whether data about the use of the program may be collected. */
export function provideDataCollection(
  { domainObjects }: PluginSdk,
  preferences: PreferencesStore,
  environment: 'stable' | 'development',
): void {
  const readState = () => ({
    choice: preferences.dataCollectionChoice,
    allowed: preferences.allowDataCollection,
    installationId: preferences.getInstallationId(),
    environment,
  });
  domainObjects.provide(kernelDataCollectionObject, ({ setState, onDispose }) => ({
    initialState: readState(),
    methods: {
      setChoice: async ({ allowed }) => {
        try {
          await preferences.setAllowDataCollection(allowed);
        } catch (error) {
          const message = messageOf(error, 'Could not update privacy settings.');
          throw new KernelError('BUSINESS', message, { cause: error });
        } finally {
          // Also runs after a failure: the choice may be saved although a listener rejected it,
          // and the state must show what is stored.
          setState(readState());
        }
      },
    },
    start: () => void onDispose(preferences.onDidChangeAllowDataCollection(() => setState(readState()))),
  }));
}
