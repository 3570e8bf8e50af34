import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { copyText } from '#page';
import type { Protocol } from 'devtools-protocol';
import type { BridgeServer } from './bridge/BridgeServer';
import { type BrowserExit, GROUNDS } from './browser/BrowserProcess';
import type { DevToolsSession } from './browser/DevToolsPipe';
import { usesWayland } from './browser/flags';
import { hasDisplay } from './desktop/display/requireDisplay';
import { dressNewWindow } from './desktop/dressNewWindow';
import { LinuxDesktop } from './desktop/LinuxDesktop';
import { LinuxNotifications } from './desktop/LinuxNotifications';
import { LinuxSpelling } from './desktop/LinuxSpelling';
import { SystemColorScheme } from './desktop/SystemColorScheme';
import type { ApplicationIdentity } from './desktop/schemeHandler';
import type {
  Clipboard,
  ColorSchemeSource,
  Desktop,
  DesktopShell,
  Dialogs,
  Dispose,
  Notifications,
  RequestHandler,
  ServeOptions,
  ShellEvents,
  WindowOptions,
} from './DesktopShell';
import { ShellDialogs } from './dialogs/ShellDialogs';
import { handleDownloads } from './downloads';
import { Emitter } from './Emitter';
import type { LaunchedBrowser } from './launchBrowser';
import { scriptOf } from './scripts/scriptOf';
import { type LoopbackServer, SECRET_COOKIE } from './server/LoopbackServer';
import { ProtocolDoor } from './ProtocolDoor';
import { BrowserWindow, type WindowSurroundings } from './windows/BrowserWindow';
import { browserChords } from './windows/browserChords';
import { GuestPages } from './guests/GuestPages';
import { ColorSchemes } from './windows/ColorSchemes';
import { PageZoom } from './windows/PageZoom';
import { PageStorage } from './windows/PageStorage';
import { WindowMemory } from './windows/WindowMemory';
import { WindowTargets } from './windows/WindowTargets';

const REMEMBER_LIMIT_MS = 500;

/** A further page is drawn so soon after its title, also on a busy machine. */
const DRAWN_MS = 600;

export interface ShellOptions {
  application: ApplicationIdentity;
  /** Failures that have no caller to tell. */
  onError(message: string, error: unknown): void;
  /** The record in a JSON file of settings: an empty one where there is no file, or none that can be used. */
  readStore(file: string): Record<string, unknown>;
  /** Leaves the keys of the developer tools to Chromium. */
  hasDeveloperTools?: boolean;
  colorScheme?: ColorSchemeSource;
  /**
   * Opens a door for test tools; `testDoor` of the shell says where. The shell's menus and boxes can be found in the
   * page then.
   */
  hasTestDoor?: boolean;
  /** Opens a door to the browser of guests, too, and hears of its address whenever that browser has started. */
  onGuestDoor?(address: string): void;
  /** Further flags for the browser of guests, in Chromium's own words. */
  guestFlags?: readonly string[];
  /** The colour of a window before anything else is known of it. */
  background?: string;
}

export class ChromiumShell extends Emitter<ShellEvents> implements DesktopShell {
  readonly ready: Promise<void>;
  readonly testDoor: Promise<string | undefined>;
  readonly headless: boolean;
  readonly colorScheme: ColorSchemes;
  readonly desktop: Desktop;
  readonly notifications: Notifications;
  readonly guests: GuestPages;
  readonly dialogs: Dialogs;
  readonly clipboard: Clipboard;
  readonly spelling = new LinuxSpelling();
  readonly #windows = new Map<string, BrowserWindow>();
  readonly #targets: WindowTargets;
  readonly #surroundings: WindowSurroundings;
  /** For pages that cannot tell, because the browser was started in other colours than the system's. */
  readonly #systemScheme: SystemColorScheme | undefined;
  #lastWindowId = 0;
  #hadWindow = false;
  /** Settles when the last window has opened, or could not be. Never fails: whoever wanted it is told. */
  #openQueue: Promise<unknown>;
  #isClosing = false;
  #isLost = false;

  constructor(
    private readonly browser: LaunchedBrowser,
    private readonly server: LoopbackServer,
    bridge: BridgeServer,
    private readonly options: ShellOptions,
  ) {
    super();
    const { origin, emptyPage, headless } = browser;
    const { pipe, exited } = browser.process;
    const { dataFolder, firstPage, colorScheme: firstScheme = 'system' } = browser.options;
    this.headless = headless;
    const showScheme = (forced: 'light' | 'dark' | undefined) => {
      for (const window of this.windows) window.frames.setColorScheme(forced);
      // Pages tell of changes only, and the system may have come to what was forced on them.
      const page = this.windows[0]?.frames.main;
      // Without an answer the colours stay as they are.
      if (!forced && page) this.#learnSystemScheme(page).catch(() => {});
    };
    this.colorScheme = new ColorSchemes(options.colorScheme ?? 'system', showScheme, firstScheme);
    if (!this.colorScheme.followsSystem) this.#systemScheme = new SystemColorScheme(this.colorScheme);
    this.desktop = new LinuxDesktop(options.application, browser.options.host);
    this.notifications = new LinuxNotifications(options.application);
    this.dialogs = new ShellDialogs({
      hasDisplay: !headless,
      defaultParent: () => this.#frontWindow,
      openWindow: () => this.openWindow({ title: options.application.name, width: 480, height: 320 }),
    });
    this.guests = new GuestPages({
      launched: browser,
      dialogs: this.dialogs,
      lastDeed: async () => Math.max(...(await Promise.all(this.windows.map((window) => window.lastDeed())))),
      flags: options.guestFlags ?? [],
      onDoor: options.onGuestDoor,
      openTools: (url) => this.#openTools(url),
      colorScheme: () => (this.colorScheme.isDark ? 'dark' : 'light'),
      onError: options.onError,
    });
    this.colorScheme.on('changed', () => this.guests.showColorScheme());
    this.clipboard = { writeText: (text) => this.#writeClipboard(text) };
    this.#targets = new WindowTargets(pipe.browser, firstPage ?? emptyPage, {
      destroyed: (targetId) => this.#onDestroyed(targetId),
      crashed: (targetId) => this.#windows.get(targetId)?.emit('crashed'),
      stray: (url) => this.#frontWindow?.emit('link', url),
    });
    const zoom = new PageZoom(pipe, browser.folder);
    this.#surroundings = {
      pipe,
      bridge,
      memory: WindowMemory.of(dataFolder),
      windows: () => this.windows,
      storage: new PageStorage(dataFolder, origin, options.readStore, (error) => this.emit('storage-failed', error)),
      origin,
      emptyPage,
      browserChords: browserChords(options.hasDeveloperTools === true),
      shadowMode: options.hasTestDoor ? 'open' : 'closed',
      about: (window) => void this.#showAbout(window),
      quit: () => this.emit('quit-requested'),
      editGuest: (id, command) => this.guests.find(id)?.edit(command),
      openGuest: (window, opening, port) => this.guests.open(window, opening, port),
      showsScheme: (isDark) => this.colorScheme.learnFromPage(isDark),
      zoom: (step) => {
        zoom.change(step).catch((error) => options.onError('The pages could not be zoomed.', error));
      },
    };
    this.ready = this.#prepare();
    // Whoever waits for it learns of a failure; nobody has to.
    this.ready.catch(() => {});
    this.#openQueue = this.ready.catch(() => {});
    this.testDoor = options.hasTestDoor ? this.#openTestDoor() : Promise.resolve(undefined);
    void exited.then((exit) => this.#onBrowserExit(exit));
  }

  async #openTestDoor() {
    const { pipe, exited } = this.browser.process;
    const door = await ProtocolDoor.toBrowser(pipe);
    void exited.then(() => door.close());
    return door.address;
  }

  get windows(): readonly BrowserWindow[] {
    return [...this.#windows.values()];
  }

  get focusedWindow(): BrowserWindow | undefined {
    return this.windows.find((window) => window.isFocused);
  }

  get #frontWindow(): BrowserWindow | undefined {
    return this.focusedWindow ?? this.windows[0];
  }

  async #prepare() {
    const { pipe } = this.browser.process;
    const downloads = join(this.browser.folder, 'downloads');
    await Promise.all([
      this.#targets.discover(),
      // With an empty list Chromium refuses what a page asks for; else it would ask the person in a bubble of its own.
      pipe.browser.send('Browser.grantPermissions', { permissions: [] }),
      handleDownloads(pipe.browser, { folder: downloads, dialogs: this.dialogs, onError: this.options.onError }),
    ]);
  }

  /** Chromium forgets such cookies with its last window, so each window brings it along. */
  async #setSecret() {
    const { process, origin } = this.browser;
    const cookie = { name: SECRET_COOKIE, value: this.server.secret, url: origin, httpOnly: true };
    await process.pipe.browser.send('Storage.setCookies', { cookies: [{ ...cookie, sameSite: 'Strict' }] });
  }

  openWindow(options: WindowOptions): Promise<BrowserWindow> {
    // One after another: until it is taken, a new window looks like any other.
    const opening = this.#openQueue.then(() => this.#open(options));
    this.#openQueue = opening.catch(() => {});
    return opening;
  }

  async #open(options: WindowOptions): Promise<BrowserWindow> {
    await this.ready;
    const { process, emptyPage, options: launched } = this.browser;
    // The browser itself opened the first one when it started.
    const isFirst = this.#lastWindowId === 0;
    const firstPage = isFirst ? launched.firstPage : options.firstPage;
    const page = firstPage ?? emptyPage;
    const targetId = await (isFirst ? this.#targets.first : this.#openTarget(page, options.title));
    const { sessionId } = await process.pipe.browser.send('Target.attachToTarget', { targetId, flatten: true });
    const session = process.pipe.session(sessionId);
    const window = new BrowserWindow(++this.#lastWindowId, targetId, session, options, this.#surroundings);
    window.page.earlyPage = firstPage;
    if (isFirst && this.colorScheme.followsSystem) await this.#learnSystemScheme(session);
    window.frames.setColorScheme(this.colorScheme.forced);
    await Promise.all([window.prepare(), this.#setSecret()]);
    this.#windows.set(targetId, window);
    // Who changes the system's colours comes back from there.
    window.on('focus', () => this.#systemScheme?.ask());
    this.#hadWindow = true;
    return window;
  }

  async #openTarget(page: string, title: string): Promise<string> {
    const opened = this.#targets.next(page);
    const cover = GROUNDS[this.colorScheme.isDark ? 'dark' : 'light'];
    if (!this.headless) dressNewWindow({ host: this.browser.options.host, title, cover, deafMs: DRAWN_MS });
    await this.browser.process.openWindow(page);
    return opened;
  }

  /** Opens a window that is none of the program's. Its address shows nowhere: it may hold a secret. */
  #openTools(url: string): Promise<string> {
    const { process, emptyPage } = this.browser;
    const opening = this.#openQueue.then(async () => {
      const targetId = await this.#openTarget(emptyPage, 'DevTools');
      const { sessionId } = await process.pipe.browser.send('Target.attachToTarget', { targetId, flatten: true });
      const session = process.pipe.session(sessionId);
      // A window that is led to the tools before its first page is there takes the whole browser with it.
      const expression = 'location.href + document.readyState';
      const hasPage = async () =>
        (await session.send('Runtime.evaluate', { expression })).result.value === `${emptyPage}complete`;
      while (!(await hasPage())) await wait(10);
      await session.send('Page.navigate', { url });
      await process.pipe.browser.send('Target.detachFromTarget', { sessionId });
      return targetId;
    });
    this.#openQueue = opening.catch(() => {});
    return opening;
  }

  /** To be asked while nothing is forced on the page. */
  async #learnSystemScheme(session: DevToolsSession) {
    const expression = `matchMedia('(prefers-color-scheme: dark)').matches`;
    const { result } = await session.send('Runtime.evaluate', { expression });
    this.colorScheme.learnSystemScheme(result.value === true);
  }

  #onDestroyed(targetId: string) {
    const window = this.#windows.get(targetId);
    if (!window) return;
    this.#windows.delete(targetId);
    window.onClosed();
    if (this.#windows.size === 0 && !this.#isClosing && !this.#isLost) this.emit('all-windows-closed');
  }

  async #onBrowserExit({ reason, isRegular }: BrowserExit) {
    // It ends by itself with its last window. Its end can be known before the window's.
    const wasExpected = this.#isClosing || (this.#hadWindow && this.windows.every((window) => window.isLeaving));
    // Nobody closed the windows of a lost browser. One that is told to end, as by `pkill`, ends in order all the same.
    this.#isLost = !wasExpected && !(isRegular && (await this.#hasNothingToShow()));
    // Whoever hears of this still knows which windows were open.
    if (this.#isLost) this.emit('browser-lost', reason);
    for (const targetId of this.#windows.keys()) this.#onDestroyed(targetId);
    if (!wasExpected && !this.#isLost && !this.#hadWindow) this.emit('all-windows-closed');
  }

  /** The person may close the first window before it is ready, and the display may go with all windows. */
  async #hasNothingToShow(): Promise<boolean> {
    return !this.#hadWindow || !(this.headless || usesWayland() || (await hasDisplay()));
  }

  serve(host: string, handler: RequestHandler, options?: ServeOptions): Dispose {
    return this.server.serve(host, handler, options);
  }

  async grantPermissions(origin: string, permissions: readonly string[]): Promise<void> {
    await this.ready;
    await this.browser.process.pipe.browser.send('Browser.grantPermissions', {
      origin,
      permissions: permissions.map(toPermissionType),
    });
  }

  async #writeClipboard(text: string) {
    const isDone = await this.#frontWindow?.frames.evaluate(scriptOf(copyText, text));
    if (isDone !== true) throw new Error('The text could not be copied.');
  }

  async #showAbout(window: BrowserWindow) {
    const { name, version } = this.options.application;
    await this.dialogs.message({ message: name, detail: `Version ${version}`, buttons: ['Close'] }, window);
  }

  async close(): Promise<void> {
    this.#isClosing = true;
    this.#systemScheme?.stop();
    const remembered = Promise.all(this.windows.map((window) => window.rememberPlace()));
    await Promise.race([remembered, wait(REMEMBER_LIMIT_MS, undefined, { ref: false })]);
    await Promise.all([this.guests.close(), this.browser.process.close()]);
    await this.#surroundings.storage.settled();
    this.server.close();
  }
}

/** The protocol's word for a permission that pages know as `clipboard-sanitized-write`. */
const toPermissionType = (name: string) =>
  name.replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase()) as Protocol.Browser.PermissionType;
