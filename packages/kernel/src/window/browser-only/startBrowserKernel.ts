import { detectPlatform } from '../../keys/platform';
import { createMainKernel, type MainKernel, type MainKernelOptions } from '../../pageMainKernel';
import { provideBrowserObjects } from './provideBrowserObjects';

interface BrowserKernelOptions extends Pick<
  MainKernelOptions,
  'registrations' | 'webPlugins' | 'transport' | 'logger'
> {
  reload?: () => void;
}

const DISABLED_PLUGINS_KEY = 'kernel:disabled-plugins';

function loadDisabled(): string[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(DISABLED_PLUGINS_KEY) ?? '[]');
    return Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

/** Runs the main kernel in this page, with the page's own means in place of the desktop's. */
export async function startBrowserKernel({
  reload = () => location.reload(),
  ...options
}: BrowserKernelOptions): Promise<MainKernel> {
  const darkScheme = matchMedia('(prefers-color-scheme: dark)');
  const appearance = () => (darkScheme.matches ? 'dark' : 'light');
  const kernel = createMainKernel({
    ...options,
    host: {
      platform: detectPlatform(),
      version: 'browser',
      zudovuz: false,
      initialSystem: { online: navigator.onLine, appearance: appearance() },
      confirm: async (_kind, reasons) => confirm(reasons.join('\n')),
      quit: () => close(),
      relaunch: reload,
      plugins: {
        loadDisabled,
        saveDisabled: (pluginIds) => localStorage.setItem(DISABLED_PLUGINS_KEY, JSON.stringify(pluginIds)),
      },
    },
  });
  provideBrowserObjects(kernel.kernelSdk, darkScheme);

  const { systemEvents, windowEvents } = kernel;
  darkScheme.addEventListener('change', () => systemEvents.update({ appearance: appearance() }));
  for (const event of ['online', 'offline']) {
    addEventListener(event, () => systemEvents.update({ online: navigator.onLine }));
  }
  await kernel.start();
  windowEvents.opened('main', { role: 'main' });
  const reportFocus = () => {
    const appFocused = document.hasFocus();
    windowEvents[appFocused ? 'focused' : 'blurred']('main');
    systemEvents.update({ appFocused });
  };
  reportFocus();
  for (const event of ['focus', 'blur']) addEventListener(event, reportFocus);
  return kernel;
}
