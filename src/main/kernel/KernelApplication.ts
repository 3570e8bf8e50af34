import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { APP_HOST, appOrigin, appScheme, featureAddressOf } from '@vorn/addresses';
import { pluginEmbeddedHosts } from '@vorn/bundled-plugins';
import { type DesktopShell, relaunch } from '@vorn/desktop-shell';
import type { SingleInstance } from '@vorn/desktop-shell/launch';
import { failTrial, type FailedVersion, leaveTrial } from '@vorn/desktop-shell/updates/trial';
import { DisposableStore } from '@vorn/kernel';
import type { MainKernel } from '@vorn/kernel/main';
import { termsObject } from '@vorn/plugin-core/contracts';
import { linkNotOpened, showToast } from '@vorn/plugin-shell/contracts';
import { installation } from '../installation';
import { AppWindows } from '../platform/AppWindows';
import type { CrashReporter, StartStep } from '../platform/crash-reports/CrashReporter';
import { fileProblemOf } from '../platform/fileProblem';
import { type AppIdentity, platformName } from '../platform/identity';
import { featureKvStore } from '../platform/stores/featureKvStore';
import { scopedLogger } from '../platform/logger';
import { HttpClient } from '../platform/HttpClient';
import type { PreferencesStore } from '../platform/stores/PreferencesStore';
import { confirmVersion, createUpdater, describeFailure } from '../platform/updates/createUpdater';
import { EmbeddedWebHost } from '../platform/web-host/EmbeddedWebHost';
import { ZudovuzShell } from '../platform/ZudovuzShell';
import { AppMenuController, fallbackAppMenu, renderAppMenu } from './appMenu';
import { composeMainKernel } from './composeMainKernel';
import type { EarlyNotices } from './EarlyNotices';
import { EmbeddedHosts } from './EmbeddedHosts';
import { KeptWindows } from './KeptWindows';
import { KernelWindows } from './KernelWindows';
import { syncLoginShellEnvironment } from './syncLoginShellEnvironment';
import { MainKernelTransport } from './MainKernelTransport';
import { appMenuCommands } from './appMenuCommands';
import { openChromeStore } from './objects/provideNativeTheme';
import { ShortcutRouter } from './ShortcutRouter';
import { forwardSystemEvents } from './systemEvents';

interface KernelApplicationOptions {
  identity: AppIdentity;
  userDataFolder: string;
  preferences: PreferencesStore;
  notices: EarlyNotices;
  shell: DesktopShell;
  instance: SingleInstance;
  crashReports: CrashReporter;
  /** What the main window shows. */
  firstPage: string;
  arguments: string[];
  /** The version that was tried just before, and could not start. */
  failedUpdate: FailedVersion | undefined;
}

const SAFE_MODE = '--safe-mode';

/** The running program: the kernel, its windows, and the way from the first to the last of them. */
export class KernelApplication {
  readonly #options: KernelApplicationOptions;
  readonly #shell: DesktopShell;
  readonly #logger = scopedLogger('app');
  readonly #platform = platformName();
  readonly #isDevelopment = !installation.isPackaged;
  readonly #shortcuts: ShortcutRouter;
  readonly #windows: AppWindows;
  readonly #kernelWindows: KernelWindows;
  readonly #keptWindows: KeptWindows;
  readonly #webHost: EmbeddedWebHost;
  readonly #cleanUp = new DisposableStore();
  readonly #environmentReady: Promise<void>;
  readonly #kernel: MainKernel;
  #isQuitting = false;
  readonly #startSteps: StartStep[] = [];

  constructor(options: KernelApplicationOptions) {
    const { shell, userDataFolder, identity, preferences, notices, failedUpdate } = options;
    this.#options = options;
    this.#shell = shell;
    const warn = notices.warnOfStore;
    const warnOfFolder = (folder: string) => notices.warnOfFolder(folder, userDataFolder);
    const openStore = featureKvStore(join(userDataFolder, 'kernel'), { file: warn, folder: warnOfFolder });
    const chromeStore = openChromeStore(openStore);
    const links = new ZudovuzShell(shell, (link) => showToast(this.#kernel.kernelSdk, linkNotOpened(link)));
    const transport = new MainKernelTransport((error) => this.#logger.error('Kernel request failed', error));
    this.#shortcuts = new ShortcutRouter(transport);
    const embeddedHosts = new EmbeddedHosts(shell, (request) => this.#webHost.handle(request));
    this.#webHost = new EmbeddedWebHost({
      rendererRoot: installation.rendererRoot,
      title: identity.productName,
      developmentOrigin: process.env.VORN_WEB_DEV_SERVER_URL?.trim() || undefined,
      embeddedHosts: embeddedHosts.list,
      framedHosts: pluginEmbeddedHosts,
    });
    this.#windows = new AppWindows({
      shell,
      links,
      appName: identity.productName,
      isDevelopment: this.#isDevelopment,
      storedChrome: () => chromeStore.get('chrome'),
      lockedPages: () => this.#webHost.renderedHtmlPages(),
    });
    const menus = new AppMenuController({
      render: (id, model) => renderAppMenu(model, appMenuCommands(this.#kernel, id, this.#platform), this.#platform),
      fallback: () => fallbackAppMenu(this.#platform),
      show: (windowId, items) => transport.windowOf(windowId)?.setApplicationMenu(items),
    });
    this.#kernelWindows = new KernelWindows({
      shell,
      windows: this.#windows,
      transport,
      shortcuts: this.#shortcuts,
      menus,
      kernel: () => this.#kernel,
      mayClose: (windowId) => this.#mayClose(windowId),
      crashReports: options.crashReports,
      logger: this.#logger,
    });
    this.#environmentReady = this.#isDevelopment ? Promise.resolve() : syncLoginShellEnvironment(this.#logger);
    // The login shell may be the only one that knows the proxy.
    const http = this.#environmentReady.then(() => new HttpClient());
    const fetch: typeof globalThis.fetch = async (input, init) => (await http).fetch(input, init);
    const updater = createUpdater({
      userDataFolder,
      preferences,
      fetch,
      failedUpdate,
      // Whoever installs an update has been asked.
      restart: () => void this.relaunch(false),
    });
    this.#cleanUp.add(updater.start());
    this.#cleanUp.add(transport.on('kernel:root-shown', () => void confirmVersion()));
    this.#cleanUp.add(
      transport.on('window:failed', (reason) => {
        this.#logger.error(`A window shows nothing: ${String(reason)}`);
        // The version before waits for this one to show.
        void failTrial(String(reason)).then((isOver) => (isOver ? this.end(1) : undefined));
      }),
    );
    this.#kernel = composeMainKernel({
      userDataFolder,
      preferences,
      shell,
      links,
      windows: this.#windows,
      transport,
      menus,
      webHost: this.#webHost,
      embeddedHosts,
      openStore,
      chromeStore,
      environmentReady: this.#environmentReady,
      fetch,
      updater,
      warn,
      warnOfFolder,
      application: {
        safeMode: options.arguments.includes(SAFE_MODE),
        quit: () => void this.quit(),
        relaunch: ({ safeMode }) => void this.#restart(safeMode),
        windows: this.#kernelWindows,
      },
    });
    this.#keptWindows = new KeptWindows(openStore, this.#kernel.kernelSdk);
    if (failedUpdate)
      notices.post({ id: 'update-undone', title: 'An update was undone', ...describeFailure(failedUpdate) });
    notices.showIn(this.#kernel.kernelSdk);
  }

  /** True once the program is about to end. */
  get isQuitting(): boolean {
    return this.#isQuitting;
  }

  /** What may be reported of the program's start: that it was used is nobody's business before the terms are accepted. */
  get reportableSteps(): readonly StartStep[] {
    const terms = this.#kernel.kernelSdk.domainObjects.get(termsObject)?.getState();
    return terms?.accepted ? this.#startSteps : [];
  }

  #tellOfUnsavedSettings(error: unknown) {
    this.#logger.warn('Could not save what the windows keep', error);
    showToast(this.#kernel.kernelSdk, {
      level: 'warning',
      title: "Settings aren't being saved",
      description: `${fileProblemOf(error) ?? 'Their file could not be written.'} What you choose is kept while Vorn is open, and saved as soon as that works again.`,
    });
  }

  /** Settles when the main window shows. */
  async start(): Promise<void> {
    const { instance, firstPage, arguments: launchArguments } = this.#options;
    this.#openLink(launchArguments);
    // Tells at once of those that have come since. The newest link is the one that stays open.
    this.#cleanUp.add(instance.onSecondStart((second) => this.#onSecondStart(second.arguments)));
    void instance.taken?.then(() => this.#startAfterOther());
    this.#cleanUp.add(this.#shell.on('quit-requested', () => void this.quit()));
    this.#cleanUp.add(this.#shell.on('all-windows-closed', () => void this.#onAllWindowsClosed()));
    this.#cleanUp.add(this.#shell.on('storage-failed', (error) => this.#tellOfUnsavedSettings(error)));
    this.#cleanUp.add(this.#shell.colorScheme.on('changed', () => this.#windows.applyColorScheme()));
    this.#cleanUp.add(
      this.#shell.serve(APP_HOST, (request) => this.#webHost.handle(request), {
        isOpen: (request) => featureAddressOf(request.url) === undefined,
      }),
    );
    // Pictures that a web page copies get to the clipboard in no other way.
    void this.#shell.grantPermissions(appOrigin, ['clipboard-sanitized-write']);
    this.#cleanUp.add(this.#shortcuts.install());
    this.#logStartupStep('app ready');

    // The window opens while the plugins activate; its page waits for the kernel by itself.
    await Promise.all([this.#kernelWindows.createMainWindow(firstPage), this.#startKernel()]);
    await this.#windows.whenReady();
    await this.#windows.reveal();
    this.#logStartupStep('window shown');
    void this.#kernel.windowShown();
    void this.#keptWindows.reopen();
    await signalReleaseSmokeReady();
    void this.#shell.desktop
      .registerSchemeHandler(appScheme(this.#isDevelopment))
      .catch((error: unknown) => this.#logger.warn('Links of the program cannot be registered with the system', error));
  }

  async #startKernel(): Promise<void> {
    await this.#kernel.start({ environmentReady: this.#environmentReady });
    this.#logStartupStep('plugins activated');
    void this.#environmentReady.then(() => this.#logStartupStep('login environment ready'));
    this.#cleanUp.add(forwardSystemEvents(this.#kernel, this.#shell));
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
    if (exitCode === 0) await leaveTrial();
    await this.#shutdownApp();
    process.exit(exitCode);
  }

  /** Starts anew when the plugins, or else the person, agree. */
  async #restart(safeMode: boolean): Promise<void> {
    if (!this.#isQuitting && (await this.#kernel.requestQuit('restart'))) await this.relaunch(safeMode);
  }

  /** Stops everything and starts the program anew. */
  async relaunch(safeMode = this.#options.arguments.includes(SAFE_MODE)): Promise<void> {
    if (this.#isQuitting) return;
    this.#isQuitting = true;
    this.#keptWindows.keep(this.#kernelWindows.requests);
    await this.#shutdownApp();
    await this.#startAnew(safeMode);
  }

  /** Another computer has worked with the data. What is known here is older, and would be stored over that. */
  async #startAfterOther(): Promise<void> {
    if (this.#isQuitting) return;
    this.#isQuitting = true;
    this.#logger.warn('Another computer has worked with the data folder meanwhile: the program starts anew');
    await this.#options.instance.release();
    await this.#startAnew(this.#options.arguments.includes(SAFE_MODE));
  }

  async #startAnew(safeMode: boolean): Promise<never> {
    const file = process.env.VORN_DEV_RELAUNCH_FILE;
    if (this.#isDevelopment && file) {
      await writeFile(file, JSON.stringify({ safeMode })).catch((error: unknown) =>
        this.#logger.error('The program cannot be started again', error),
      );
    } else {
      // A link that the program was started with has been opened already.
      const others = this.#options.arguments.filter((argument) => argument !== SAFE_MODE && !this.#isLink(argument));
      relaunch(installation.command, safeMode ? [...others, SAFE_MODE] : others);
    }
    process.exit(0);
  }

  async #shutdownApp(): Promise<void> {
    const { instance, crashReports } = this.#options;
    instance.retire();
    // What made the program end would end with it.
    const reported = crashReports.flush().catch(() => {});
    await this.#kernel.stop();
    await this.#cleanUp.dispose((error) => this.#logger.error('Shutdown cleanup failed', error));
    this.#webHost.dispose();
    await Promise.all([this.#shell.close(), reported]);
    await instance.release().catch((error: unknown) => this.#logger.warn('The lock was not freed', error));
  }

  async #mayClose(windowId: string): Promise<boolean> {
    if (this.#isQuitting) return true;
    if (!(await this.#kernel.requestWindowClose(windowId))) return false;
    // With the main window the program ends. The question needs a window, so it is asked while there is one.
    if (windowId !== 'main' || this.#platform === 'mac') return true;
    return this.#kernel.requestQuit();
  }

  async #onAllWindowsClosed(): Promise<void> {
    if (this.#platform !== 'mac') await this.end();
  }

  #onSecondStart(launchArguments: string[]): void {
    void this.#windows.reveal();
    this.#openLink(launchArguments);
  }

  #openLink(launchArguments: string[]): void {
    const link = launchArguments.find((argument) => this.#isLink(argument));
    if (link) this.#kernel.openUrl(link);
  }

  #isLink(argument: string): boolean {
    return argument.startsWith(`${appScheme(this.#isDevelopment)}://`);
  }

  #logStartupStep(name: string): void {
    const at = Math.round(performance.now());
    this.#startSteps.push({ name, at });
    this.#logger.info(`Startup: ${name} at ${at} ms.`);
  }
}

/** Tells a release's smoke run that the program stands. */
async function signalReleaseSmokeReady(): Promise<void> {
  const file = process.env.VORN_RELEASE_SMOKE_READY_FILE;
  if (process.env.CI === 'true' && file) await writeFile(file, 'ready\n', { flag: 'wx' });
}
