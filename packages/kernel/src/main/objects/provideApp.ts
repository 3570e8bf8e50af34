import { kernelAppObject, type AppPhase } from '../../builtin/app';
import type { PluginSdk } from '../../sdk/types';
import type { MainKernelHost } from '../MainKernelHost';

interface AppControl {
  setPhase(phase: AppPhase): void;
  /** Takes a URL that the app was asked to open. */
  openUrl(url: string): void;
}

export function provideApp({ domainObjects }: PluginSdk, host: MainKernelHost): AppControl {
  let launchUrl: string | null = null;
  const provider = domainObjects.provide(kernelAppObject, () => ({
    initialState: {
      phase: 'starting',
      safeMode: host.safeMode ?? false,
      version: host.version,
      platform: host.platform,
      rendererOrigins: [...(host.rendererOrigins ?? [])],
    },
    methods: {
      quit: () => host.quit(),
      relaunch: ({ safeMode = false }) => host.relaunch({ safeMode }),
      takeLaunchUrl() {
        const url = launchUrl;
        launchUrl = null;
        return url;
      },
    },
  }));
  return {
    setPhase(phase) {
      if (provider.state.phase === phase) return;
      provider.update((state) => ({ ...state, phase }));
      provider.emit('phase-changed', { phase });
    },
    openUrl(url) {
      // No window listens yet: the first one asks for it.
      if (provider.state.phase === 'starting') launchUrl = url;
      else provider.emit('url-opened', { url });
    },
  };
}
