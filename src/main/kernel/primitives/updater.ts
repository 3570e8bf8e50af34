import { kernelUpdaterObject, type PluginSdk } from '@vorn/kernel';
import type { ReleaseTrack } from '../../platform/PreferencesStore';

/** Says that this build gets its updates from elsewhere: there is no feed that it could ask. */
export function provideUpdater({ domainObjects }: PluginSdk, currentVersion: string, track: ReleaseTrack): void {
  domainObjects.provide(kernelUpdaterObject, (context) => {
    const refuse = () => ({ accepted: false, state: context.state });
    return {
      initialState: {
        enabled: false,
        status: 'disabled',
        track,
        installedTrack: 'stable',
        currentVersion,
        availableVersion: null,
        downloadedVersion: null,
        downloadUrl: null,
        message: null,
        checkedAt: null,
        releaseNotes: [],
      },
      methods: { check: refuse, install: refuse, setTrack: refuse },
    };
  });
}
