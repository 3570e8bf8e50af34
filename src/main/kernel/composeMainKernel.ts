/*
 * Puts the main process's kernel together from parts that the caller has made already. They go in
 * by three ways: the services made for each plugin, the host's own abilities and stored choices,
 * and the objects provided through the kernel's SDK. The last of these needs a kernel that exists,
 * so `provideHostPrimitives` runs after `createMainKernel`.
 */
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { rendererOrigins } from '@vorn/addresses';
import { builtInPlugins, webPluginIds } from '@vorn/bundled-plugins';
import { mainPluginEntries } from '@vorn/bundled-plugins/main';
import { createKeychain, type DesktopShell } from '@vorn/desktop-shell';
import { buildRegistrations } from '@vorn/kernel';
import { createMainKernel, type MainKernel, type MainKernelHost } from '@vorn/kernel/main';
import { installation } from '../installation';
import type { AppWindows } from '../platform/AppWindows';
import { GuestBrowserHost } from '../platform/browser-host/GuestBrowserHost';
import { attachContextMenu } from '../platform/contextMenu';
import { killChildProcesses } from '../platform/killChildProcesses';
import { platformName } from '../platform/identity';
import type { OpenKvStore } from '../platform/stores/featureKvStore';
import { logFilePath, scopedLogger } from '../platform/logger';
import type { PreferencesStore } from '../platform/stores/PreferencesStore';
import { ScopedFsService } from '../platform/stores/ScopedFsService';
import type { StoreWarning } from '../platform/stores/storeFiles';
import type { EmbeddedWebHost } from '../platform/web-host/EmbeddedWebHost';
import { ZudovuzNotifications } from '../platform/ZudovuzNotifications';
import type { Updater } from '../platform/updates/Updater';
import type { ZudovuzShell } from '../platform/ZudovuzShell';
import type { AppMenuController } from './appMenu';
import { confirmQuitOrClose } from './confirmQuitOrClose';
import type { EmbeddedHosts } from './EmbeddedHosts';
import { createHostServices, type HostServicesHost } from './hostServices';
import type { MainKernelTransport } from './MainKernelTransport';
import { provideAppMenu } from './objects/provideAppMenu';
import { provideDataCollection } from './objects/provideDataCollection';
import { provideKeychain } from './objects/provideKeychain';
import { type ChromeStore, provideNativeTheme } from './objects/provideNativeTheme';
import { provideDialogs, provideHandOffs, provideNotifications } from './objects/provideOperatingSystem';
import { provideUpdater } from './objects/provideUpdater';
import { isOnline } from './systemEvents';

interface KernelParts {
  userDataFolder: string;
  preferences: PreferencesStore;
  shell: DesktopShell;
  links: ZudovuzShell;
  windows: AppWindows;
  transport: MainKernelTransport;
  menus: AppMenuController;
  webHost: EmbeddedWebHost;
  embeddedHosts: EmbeddedHosts;
  /** Opens the kernel's own stores. */
  openStore: OpenKvStore;
  chromeStore: ChromeStore;
  environmentReady: Promise<void>;
  /**
   * Takes the place of the global `fetch`: where this is destructured, as in `hostServicesFor`,
   * the name means the one passed in.
   */
  fetch: typeof fetch;
  warn: StoreWarning;
  warnOfFolder: (folder: string) => void;
  /** What only the application itself can do. */
  application: Pick<MainKernelHost, 'safeMode' | 'quit' | 'relaunch' | 'windows'>;
  updater: Updater;
}

/** Builds the kernel, with everything of the system that it and its plugins get. Nothing starts yet. */
export function composeMainKernel(parts: KernelParts): MainKernel {
  const { userDataFolder, shell, windows, transport, application } = parts;
  // Made once and shared, so that the file service, the guest browser host and the web host are
  // the same for every plugin.
  const hostServices = hostServicesFor(parts);
  const kernel = createMainKernel({
    registrations: buildRegistrations(mainPluginEntries, builtInPlugins),
    webPlugins: webPluginIds,
    transport,
    logger: scopedLogger('kernel'),
    // The main window gets its bridge meanwhile: that takes many small steps, each with an answer of the browser.
    betweenPlugins: () => nextTurn(),
    // Called with a plugin's id and manifest, to make that plugin's services out of the shared
    // ones.
    hostServices: (pluginId, manifest) => createHostServices(hostServices, pluginId, manifest),
    host: {
      ...application,
      ...storedChoices(parts),
      platform: platformName(),
      version: installation.version,
      rendererOrigins,
      initialSystem: { appearance: shell.colorScheme.isSystemDark ? 'dark' : 'light', online: isOnline() },
      // `windows.main` is read when the question is asked, not while composing, so a main window
      // that is created later is the one used.
      confirm: (kind, reasons) => confirmQuitOrClose(shell, windows.main, kind, reasons),
      killChildProcesses: () => killChildProcesses(userDataFolder),
    },
  });
  provideHostPrimitives(kernel, parts);
  return kernel;
}

function hostServicesFor({
  userDataFolder,
  warn,
  warnOfFolder,
  environmentReady,
  fetch,
  webHost,
  embeddedHosts,
  shell,
  links,
}: KernelParts): HostServicesHost {
  // With `/data` as the user data folder, the files of a plugin `notes` lie in
  // `/data/plugins/notes/fs`. The id in the path keeps the folders of different plugins apart.
  const pluginsFolder = join(userDataFolder, 'plugins');
  return {
    pluginsFolder,
    warn,
    warnOfFolder,
    files: new ScopedFsService((pluginId) => join(pluginsFolder, pluginId, 'fs')),
    fetch,
    // Hands out the same promise each time: whoever asks early waits for it, and whoever asks
    // after it has settled goes on at once.
    environmentReady: () => environmentReady,
    // Answers how to take the scheme back, so the caller needs to keep the returned function.
    registerScheme(scheme, handler) {
      webHost.registerFeatureScheme(scheme, handler);
      return () => webHost.unregisterFeatureScheme(scheme);
    },
    registerEmbeddedHost: (host) => embeddedHosts.register(host),
    browser: new GuestBrowserHost({
      guests: shell.guests,
      faviconService: process.env.VORN_FAVICON_SERVICE_URL,
      attachMenu: (guest) => attachContextMenu(guest, { links, spelling: shell.spelling }),
    }),
    resourcesFolder: installation.resourcesFolder,
  };
}

/** The person's key bindings, and the plugins that are turned off. */
function storedChoices({ openStore }: KernelParts): Pick<MainKernelHost, 'keybindings' | 'plugins'> {
  // The two stores have namespaces of their own, so saving key bindings leaves the list of
  // disabled plugins alone.
  const keybindings = openStore({ namespace: 'keybindings', defaults: { overrides: {} } });
  // Typed as unknown so that the compiler demands the check in `loadDisabled` before the value is
  // used.
  const plugins = openStore({ namespace: 'plugins', defaults: { disabled: [] as unknown } });
  return {
    keybindings: {
      load: () => keybindings.get('overrides'),
      save: (overrides) => void keybindings.set({ overrides }),
    },
    plugins: {
      loadDisabled: () => {
        const disabled = plugins.get('disabled');
        // The stored value may have any shape. `['a', 3, null]` gives `['a']`, and anything but an
        // array gives an empty list, with which no plugin counts as turned off.
        return Array.isArray(disabled) ? disabled.filter((id): id is string => typeof id === 'string') : [];
      },
      saveDisabled: (disabled) => void plugins.set({ disabled }),
    },
  };
}

/**
 * Offers the abilities of the system as objects on the kernel's SDK. Dialogs, hand-offs and
 * notifications share one `system` object; the others get just the parts that they use.
 */
function provideHostPrimitives({ kernelSdk: sdk }: MainKernel, parts: KernelParts): void {
  const { userDataFolder, preferences, shell, links, windows, menus, chromeStore, updater } = parts;
  const system = { shell, links, notifications: new ZudovuzNotifications(shell.notifications), logFilePath };
  provideDialogs(sdk, system);
  provideHandOffs(sdk, system);
  provideDataCollection(sdk, preferences, installation.isPackaged ? 'stable' : 'development');
  provideNotifications(sdk, system);
  provideAppMenu(sdk, menus);
  provideNativeTheme(sdk, {
    colorScheme: shell.colorScheme,
    preferences,
    chromeStore,
    // A callback, so that the theme's code can have the windows repainted without holding
    // `AppWindows` itself.
    repaintWindows: () => windows.applyColorScheme(),
  });
  // Lies beside the `plugins` folder and not in it, and so outside the folders that
  // `ScopedFsService` is given for plugins.
  const secrets = join(userDataFolder, 'secrets.json');
  provideKeychain(sdk, createKeychain({ service: 'Vorn Zudovuz Plugins', file: secrets }));
  provideUpdater(sdk, updater);
}
