import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { APP_HOST, appScheme, embeddedHostOrigin, featureAddressOf, rendererOrigins } from '@vorn/addresses';
import { builtInPlugins, webPluginIds } from '@vorn/bundled-plugins';
import { mainPluginEntries } from '@vorn/bundled-plugins/main';
import { createKeychain, type DesktopShell, relaunch, type ShellWindow } from '@vorn/desktop-shell';
import type { SingleInstance } from '@vorn/desktop-shell/launch';
import {
  buildRegistrations,
  type Disposer,
  DisposableStore,
  type EmbeddedHost,
  kernelKeybindingsObject,
  type KvStore,
} from '@vorn/kernel';
import { resolveKeybindings } from '@vorn/kernel/keys';
import { createMainKernel, type MainKernel } from '@vorn/kernel/main';
import type { ChromePair } from '@vorn/ui/themes';
import { installation } from '../installation';
import { AppWindows } from '../platform/AppWindows';
import { killChildProcesses } from '../platform/childProcesses';
import { HttpClient } from '../platform/HttpClient';
import { type AppIdentity, platformName } from '../platform/identity';
import { featureKvStore, type OpenKvStore } from '../platform/KeyValueStore';
import { logFilePath, scopedLogger } from '../platform/logger';
import type { PreferencesStore } from '../platform/PreferencesStore';
import { ScopedFsService } from '../platform/ScopedFsService';
import { EmbeddedWebHost } from '../platform/web-host/EmbeddedWebHost';
import { ZudovuzNotifications } from '../platform/ZudovuzNotifications';
import { ZudovuzShell } from '../platform/ZudovuzShell';
import { AppMenuController, fallbackAppMenu, renderAppMenu } from './appMenu';
import { confirmQuitOrClose } from './confirmQuitOrClose';
import { createHostServices } from './hostServices';
import { syncLoginShellEnvironment } from './loginEnvironment';
import { MainKernelTransport } from './MainKernelTransport';
import { provideAppMenu } from './primitives/appMenu';
import { provideDataCollection } from './primitives/dataCollection';
import { provideKeychain } from './primitives/keychain';
import { provideNativeTheme } from './primitives/nativeTheme';
import { provideDialogs, provideHandOffs, provideNotifications } from './primitives/operatingSystem';
import { provideUpdater } from './primitives/updater';
import { ShortcutRouter } from './ShortcutRouter';
import { followFocus, forwardSystemEvents, isOnline } from './systemEvents';
import { windowArguments } from './windowArguments';

export interface KernelApplicationOptions {
  identity: AppIdentity;
  userDataFolder: string;
  preferences: PreferencesStore;
  shell: DesktopShell;
  instance: SingleInstance;
  /** What the main window shows. */
  firstPage: string;
  arguments: string[];
}

const SAFE_MODE = '--safe-mode';

/** The running program: the kernel, its windows, and the way from the first to the last of them. */
export class KernelApplication {
  readonly #options: KernelApplicationOptions;
  readonly #shell: DesktopShell;
  readonly #logger = scopedLogger('app');
  readonly #platform = platformName();
  readonly #isDevelopment = !installation.isPackaged;
  readonly #transport = new MainKernelTransport((error) => this.#logger.error('Kernel request failed', error));
  readonly #shortcuts = new ShortcutRouter(this.#transport);
  readonly #links: ZudovuzShell;
  readonly #openStore: OpenKvStore;
  readonly #chromeStore: KvStore<{ chrome: ChromePair | null }>;
  readonly #windows: AppWindows;
  readonly #embeddedHosts = new Map<string, EmbeddedHost>();
  readonly #webHost: EmbeddedWebHost;
  readonly #menus: AppMenuController;
  readonly #cleanUp = new DisposableStore();
  readonly #environmentReady: Promise<void>;
  readonly #kernel: MainKernel;
  #onPluginsActive = () => {};
  #secondaryWindows = 0;
  #isQuitting = false;

  constructor(options: KernelApplicationOptions) {
    const { shell, userDataFolder, identity } = options;
    this.#options = options;
    this.#shell = shell;
    this.#links = new ZudovuzShell(shell);
    this.#openStore = featureKvStore(join(userDataFolder, 'kernel'), this.#warn);
    this.#chromeStore = this.#openStore({ namespace: 'native-theme', defaults: { chrome: null as ChromePair | null } });
    this.#windows = new AppWindows({
      shell,
      links: this.#links,
      appName: identity.productName,
      isDevelopment: this.#isDevelopment,
      storedChrome: () => this.#chromeStore.get('chrome'),
      lockedPages: () => this.#webHost.renderedHtmlPages(),
    });
    this.#webHost = new EmbeddedWebHost({
      rendererRoot: installation.rendererRoot,
      developmentOrigin: process.env.VORN_WEB_DEV_SERVER_URL?.trim() || undefined,
      embeddedHosts: () => [...this.#embeddedHosts.values()],
      hostsRegistered: new Promise((resolve) => (this.#onPluginsActive = resolve)),
    });
    this.#menus = new AppMenuController({
      render: (windowId, model) => renderAppMenu(model, this.#menuCommands(windowId), this.#platform),
      fallback: () => fallbackAppMenu(this.#platform),
      show: (windowId, items) => this.#transport.windowOf(windowId)?.setApplicationMenu(items),
    });
    this.#environmentReady = this.#isDevelopment ? Promise.resolve() : syncLoginShellEnvironment(this.#logger);
    this.#kernel = this.#composeKernel();
  }

  /** Settles when the main window shows. */
  async start(): Promise<void> {
    const { instance, arguments: launchArguments } = this.#options;
    this.#cleanUp.add(instance.onSecondStart((second) => this.#onSecondStart(second.arguments)));
    this.#openLink(launchArguments);
    this.#cleanUp.add(this.#shell.on('quit-requested', () => void this.quit()));
    this.#cleanUp.add(this.#shell.on('all-windows-closed', () => void this.#onAllWindowsClosed()));
    this.#cleanUp.add(this.#shell.colorScheme.on('changed', () => this.#windows.applyColorScheme()));
    this.#cleanUp.add(
      this.#shell.serve(APP_HOST, (request) => this.#webHost.handle(request), {
        isOpen: (request) => featureAddressOf(request.url) === undefined,
      }),
    );
    this.#cleanUp.add(this.#shortcuts.install());
    this.#logStep('app ready');

    // The window opens while the plugins activate; its page waits for the kernel by itself.
    const opened = this.#openMainWindow();
    await this.#kernel.start({ environmentReady: this.#environmentReady });
    this.#onPluginsActive();
    this.#logStep('plugins activated');
    void this.#environmentReady.then(() => this.#logStep('login environment ready'));
    this.#cleanUp.add(forwardSystemEvents(this.#kernel, this.#shell));
    await opened;
    await this.#windows.whenReady();
    await this.#windows.reveal();
    this.#logStep('window shown');
    void this.#kernel.windowShown();
    await signalSmokeRun();
    void this.#shell.desktop
      .registerSchemeHandler(appScheme(this.#isDevelopment))
      .catch((error: unknown) => this.#logger.warn('Links of the program cannot be registered with the system', error));
  }

  /** Quits when the plugins, or else the person, agree. */
  async quit(): Promise<void> {
    if (this.#isQuitting || !(await this.#kernel.requestQuit()) || this.#isQuitting) return;
    await this.end();
  }

  /** Stops everything and ends the process, without asking anybody. */
  async end(exitCode = 0): Promise<void> {
    if (this.#isQuitting) return;
    this.#isQuitting = true;
    await this.#shutDown();
    process.exit(exitCode);
  }

  async #relaunch(safeMode: boolean): Promise<void> {
    if (this.#isQuitting) return;
    this.#isQuitting = true;
    await this.#shutDown();
    const file = process.env.VORN_DEV_RELAUNCH_FILE;
    if (this.#isDevelopment && file) {
      await writeFile(file, JSON.stringify({ safeMode }));
    } else {
      const others = this.#options.arguments.filter((argument) => argument !== SAFE_MODE);
      relaunch(safeMode ? [...others, SAFE_MODE] : others);
    }
    process.exit(0);
  }

  async #shutDown(): Promise<void> {
    this.#options.instance.retire();
    await this.#kernel.stop();
    await this.#cleanUp.dispose((error) => this.#logger.error('Shutdown cleanup failed', error));
    this.#webHost.dispose();
    await this.#shell.close();
    await this.#options.instance
      .release()
      .catch((error: unknown) => this.#logger.warn('The lock was not freed', error));
  }

  // --- windows ------------------------------------------------------------------------------------------------------

  #openMainWindow(): Promise<ShellWindow> {
    const description = { id: 'main', role: 'main' } as const;
    return this.#windows.createMain(this.#options.firstPage, windowArguments(description), (window) =>
      this.#wireWindow(window, description),
    );
  }

  async #openSecondaryWindow(request: {
    view: string;
    title: string;
    params: Record<string, string>;
    width?: number;
    height?: number;
  }): Promise<string> {
    const { view, title, params, width, height } = request;
    const id = `w${++this.#secondaryWindows}`;
    const description = { id, role: 'secondary', view, params } as const;
    await this.#windows.openSecondary({ title, width, height, arguments: windowArguments(description) }, (window) =>
      this.#wireWindow(window, description),
    );
    return id;
  }

  #wireWindow(
    window: ShellWindow,
    { id, role, view }: { id: string; role: 'main' | 'secondary'; view?: string },
  ): void {
    const { windowEvents } = this.#kernel;
    this.#transport.attachWindow(id, window);
    this.#shortcuts.attachWindow(window);
    this.#menus.open(id);
    windowEvents.opened(id, { role, ...(view && { view }) });
    followFocus(window, this.#kernel, this.#shell);
    window.on('focus', () => windowEvents.focused(id));
    window.on('blur', () => windowEvents.blurred(id));
    window.on('crashed', () => {
      this.#logger.error(`The page of the window "${id}" crashed; it is loaded again.`);
      void window.reload();
    });
    window.setCloseHandler(() => this.#mayClose(id));
    window.on('closed', () => {
      this.#transport.detachWindow(id);
      this.#menus.close(id);
      windowEvents.closed(id);
    });
  }

  async #mayClose(windowId: string): Promise<boolean> {
    if (this.#isQuitting) return true;
    if (!(await this.#kernel.requestWindowClose(windowId))) return false;
    // With the main window the program ends. The question needs a window, so it is asked while there is one.
    if (windowId !== 'main' || this.#platform === 'mac') return true;
    return this.#kernel.requestQuit();
  }

  async #onAllWindowsClosed(): Promise<void> {
    if (this.#platform !== 'mac') await this.quit();
  }

  // --- the kernel ---------------------------------------------------------------------------------------------------

  #composeKernel(): MainKernel {
    const { userDataFolder, preferences, arguments: launchArguments, identity } = this.#options;
    const pluginsFolder = join(userDataFolder, 'plugins');
    const keybindings = this.#openStore({ namespace: 'keybindings', defaults: { overrides: {} } });
    const plugins = this.#openStore({ namespace: 'plugins', defaults: { disabled: [] as unknown } });
    const http = new HttpClient();
    const hostServices = {
      pluginsFolder,
      warn: this.#warn,
      files: new ScopedFsService((pluginId) => join(pluginsFolder, pluginId, 'fs')),
      fetch: http.fetch,
      environmentReady: () => this.#environmentReady,
      registerScheme: (...[scheme, handler]: Parameters<EmbeddedWebHost['registerFeatureScheme']>) => {
        this.#webHost.registerFeatureScheme(scheme, handler);
        return () => this.#webHost.unregisterFeatureScheme(scheme);
      },
      registerEmbeddedHost: (host: EmbeddedHost) => this.#registerEmbeddedHost(host),
      assets: installation.assets,
    };

    const kernel = createMainKernel({
      registrations: buildRegistrations(mainPluginEntries, builtInPlugins),
      webPlugins: webPluginIds,
      transport: this.#transport,
      logger: scopedLogger('kernel'),
      hostServices: (pluginId, manifest) => createHostServices(hostServices, pluginId, manifest),
      host: {
        platform: this.#platform,
        version: installation.version,
        rendererOrigins,
        safeMode: launchArguments.includes(SAFE_MODE),
        initialSystem: { appearance: this.#shell.colorScheme.isSystemDark ? 'dark' : 'light', online: isOnline() },
        confirm: (kind, reasons) => confirmQuitOrClose(this.#shell, this.#windows.main, kind, reasons),
        quit: () => void this.quit(),
        relaunch: ({ safeMode }) => void this.#relaunch(safeMode),
        killChildProcesses: () => killChildProcesses(userDataFolder),
        windows: {
          open: (request) => this.#openSecondaryWindow(request),
          focus: (windowId) => void this.#transport.windowOf(windowId)?.show(),
          close: (windowId) => void this.#closeWindow(windowId),
          setHidden: (windowId, hidden) =>
            void this.#transport.windowOf(windowId)?.setState(hidden ? 'minimized' : 'normal'),
          focusMain: () => void this.#windows.reveal(),
        },
        keybindings: {
          load: () => keybindings.get('overrides'),
          save: (overrides) => void keybindings.set({ overrides }),
        },
        plugins: {
          loadDisabled: () => {
            const disabled = plugins.get('disabled');
            return Array.isArray(disabled) ? disabled.filter((id): id is string => typeof id === 'string') : [];
          },
          saveDisabled: (disabled) => void plugins.set({ disabled }),
        },
      },
    });

    const sdk = kernel.kernelSdk;
    const system = {
      shell: this.#shell,
      links: this.#links,
      notifications: new ZudovuzNotifications(this.#shell.notifications),
      logFilePath,
    };
    provideDialogs(sdk, system);
    provideHandOffs(sdk, system);
    provideDataCollection(sdk, preferences, identity.environment === 'development' ? 'development' : 'stable');
    provideNotifications(sdk, system);
    provideAppMenu(sdk, this.#menus);
    provideNativeTheme(sdk, {
      colorScheme: this.#shell.colorScheme,
      preferences,
      chromeStore: this.#chromeStore,
      repaintWindows: () => this.#windows.applyColorScheme(),
    });
    const secrets = join(userDataFolder, 'secrets.json');
    provideKeychain(sdk, createKeychain({ service: 'Vorn Zudovuz Plugins', file: secrets }));
    provideUpdater(sdk, installation, preferences);
    return kernel;
  }

  #registerEmbeddedHost(host: EmbeddedHost): Disposer {
    this.#embeddedHosts.set(host.host, host);
    const origin = embeddedHostOrigin(host.host);
    void this.#shell.grantPermissions(origin, host.permissions ?? []);
    const stop = this.#shell.serve(new URL(origin).host, (request) => this.#webHost.handle(request), {
      isOpen: (request) => !host.routes || !Object.hasOwn(host.routes, new URL(request.url).pathname),
    });
    return () => {
      stop();
      this.#embeddedHosts.delete(host.host);
    };
  }

  async #closeWindow(windowId: string): Promise<void> {
    if (await this.#mayClose(windowId)) await this.#transport.windowOf(windowId)?.close();
  }

  #menuCommands(windowId: string) {
    const { commands } = this.#kernel;
    const declared = commands.declared();
    const { byCommand } = resolveKeybindings(
      declared.map(({ key, when, metadata }) => ({ key, scoped: when !== undefined, metadata })),
      this.#kernel.kernelSdk.domainObjects.get(kernelKeybindingsObject)?.getState().overrides ?? {},
      this.#platform,
    );
    return {
      title: (key: string) => declared.find((command) => command.key === key)?.metadata.title,
      chord: (key: string) => byCommand[key]?.[0],
      run: (key: string) => commands.executeInWindow(windowId, key),
    };
  }

  // --- links and small things -----------------------------------------------------------------------------------------

  #onSecondStart(launchArguments: string[]): void {
    void this.#windows.reveal();
    this.#openLink(launchArguments);
  }

  #openLink(launchArguments: string[]): void {
    const prefix = `${appScheme(this.#isDevelopment)}://`;
    const link = launchArguments.find((argument) => argument.startsWith(prefix));
    if (link) this.#kernel.openUrl(link);
  }

  #logStep(step: string): void {
    this.#logger.info(`Startup: ${step} at ${Math.round(performance.now())} ms.`);
  }

  readonly #warn = (sentence: string, error?: unknown) => this.#logger.warn(sentence, error);
}

/** Tells a release's smoke run that the program stands. */
async function signalSmokeRun(): Promise<void> {
  const file = process.env.VORN_RELEASE_SMOKE_READY_FILE;
  if (process.env.CI === 'true' && file) await writeFile(file, 'ready\n', { flag: 'wx' });
}
