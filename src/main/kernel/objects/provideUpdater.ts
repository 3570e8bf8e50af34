import { KernelError, kernelUpdaterObject, type PluginSdk } from '@vorn/kernel';
import { isReleaseTrack, type PreferencesStore, type ReleaseTrack } from '../../platform/PreferencesStore';

interface BuildFacts {
  version: string;
  isPackaged: boolean;
}

/** This build has no feed to get updates from. The object says why, and keeps the person's release track. */
export function provideUpdater(
  { domainObjects }: PluginSdk,
  { version, isPackaged }: BuildFacts,
  preferences: PreferencesStore,
): void {
  const trackNames = { stable: 'Stable', preview: 'Preview' };
  const reasonFor = (track: ReleaseTrack) =>
    isPackaged
      ? `${trackNames[track]} updates are not configured for this build.`
      : 'Update checks run only in packaged builds.';
  const chosen = preferences.getReleaseTrack('stable');

  domainObjects.provide(kernelUpdaterObject, (context) => {
    const refuse = () => ({ accepted: false, state: context.state });
    return {
      initialState: {
        enabled: false,
        status: 'disabled',
        track: chosen,
        installedTrack: 'stable',
        currentVersion: version,
        availableVersion: null,
        downloadedVersion: null,
        downloadUrl: null,
        message: reasonFor(chosen),
        checkedAt: null,
        releaseNotes: [],
      },
      methods: {
        check: refuse,
        install: refuse,
        setTrack: ({ track }) => {
          if (!isReleaseTrack(track)) throw new KernelError('VALIDATION', `Unknown release track "${track}".`);
          if (track === context.state.track) return refuse();
          preferences.setReleaseTrack(track);
          context.setState({ ...context.state, track, message: reasonFor(track) });
          return { accepted: true, state: context.state };
        },
      },
    };
  });
}
