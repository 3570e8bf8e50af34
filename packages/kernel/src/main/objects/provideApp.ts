import { kernelAppObject, type AppPhase } from '../../builtin/app';
import type { CallerContext } from '../../domain-objects/types';
import type { PluginSdk } from '../../sdk/types';
import type { MainKernelHost } from '../MainKernelHost';

interface AppControl {
  setPhase(phase: AppPhase): void;
  /** Takes a URL that the app was asked to open. */
  openUrl(url: string): void;
  /** A window's page has gone, and with it what listened there. */
  windowUnloaded(windowId: string): void;
}

export function provideApp(
  { domainObjects }: PluginSdk,
  host: MainKernelHost,
  reasonsToStay: () => Promise<string[]>,
): AppControl {
  let launchUrl: string | null = null;
  /** Who asked for the last URL, and since then listens for the next. */
  let listener: CallerContext | undefined;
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
      reasonsToStay,
      takeLaunchUrl(_input, caller) {
        listener = caller;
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
      // A window can be seen before its page listens. Who listens asks first for what came until then.
      if (provider.state.phase === 'starting' || !listener) launchUrl = url;
      else provider.emit('url-opened', { url });
    },
    windowUnloaded(windowId) {
      if (listener?.windowId === windowId) listener = undefined;
    },
  };
}
