/*
 * Joins the updater to the kernel: its changes become the object's state, and calls of plugins go
 * on to it. A release track is checked first, so `beta` is refused before the updater hears of it.
 */
import { KernelError, kernelUpdaterObject, type PluginSdk } from '@vorn/kernel';
import { isReleaseTrack } from '../../platform/stores/PreferencesStore';
import type { Updater } from '../../platform/updates/Updater';

export function provideUpdater({ domainObjects }: PluginSdk, updater: Updater): void {
  domainObjects.provide(kernelUpdaterObject, (context) => {
    updater.onChange((state) => context.setState(state));
    return {
      initialState: updater.state,
      methods: {
        check: () => updater.check(),
        install: () => updater.install(),
        setTrack: ({ track }) => {
          if (!isReleaseTrack(track)) throw new KernelError('VALIDATION', `Unknown release track "${track}".`);
          return updater.setTrack(track);
        },
      },
    };
  });
}
