import { appRootUrl, isAppUrl } from '@vorn/addresses';
import type { DesktopShell, ShellWindow, WindowOptions } from '@vorn/desktop-shell';
import { type ChromePair, windowBackgroundColor, windowChromeFromTheme } from '@vorn/ui/themes';
import { platformName } from './identity';
import { attachContextMenu } from './contextMenu';
import { scopedLogger } from './logger';
import { mainWindow } from './mainWindow';
import type { ZudovuzShell } from './ZudovuzShell';

const READY_LIMIT_MS = 10_000;
const SECONDARY_WIDTH = 960;
const DEFAULT_THEME = 'vorn';

interface AppWindowsOptions {
  shell: DesktopShell;
  links: ZudovuzShell;
  appName: string;
  isDevelopment: boolean;
  /** The colours that the chosen theme left behind, when there are any. */
  storedChrome: () => ChromePair | null;
  /** The pages that may not leave the frame that they are shown in. */
  lockedPages: () => string[];
}

interface SecondaryWindowRequest {
  title: string;
  width?: number;
  height?: number;
  arguments: string[];
}

/** Opens the program's windows, all with the same rules, and knows the main one. */
export class AppWindows {
  readonly #options: AppWindowsOptions;
  #main?: ShellWindow;
  /** Never fails. */
  #mainLoaded: Promise<void> = Promise.resolve();

  constructor(options: AppWindowsOptions) {
    this.#options = options;
  }

  get main(): ShellWindow | undefined {
    return this.#main?.isClosed ? undefined : this.#main;
  }

  /** The main window. It shows at once: its page has a first frame of its own. `whenReady` tells when it has loaded. */
  async createMain(
    page: string,
    windowArguments: string[],
    prepare: (window: ShellWindow) => void,
  ): Promise<ShellWindow> {
    const window = await this.#open({
      title: this.#options.appName,
      ...mainWindow,
      arguments: windowArguments,
    });
    this.#main = window;
    window.on('closed', () => {
      if (this.#main === window) this.#main = undefined;
    });
    prepare(window);
    this.#mainLoaded = window.load(page).catch((error: unknown) => {
      if (!window.isClosed) scopedLogger('app').error('The page of the main window could not be loaded', error);
    });
    return window;
  }

  /** A further window. It shows at once, and does not outlive the main window. */
  async openSecondary(request: SecondaryWindowRequest, prepare: (window: ShellWindow) => void): Promise<ShellWindow> {
    const { title, width, height } = request;
    const window = await this.#open({
      title,
      firstPage: appRootUrl,
      arguments: request.arguments,
      width: width ?? SECONDARY_WIDTH,
      ...(height !== undefined && { height }),
      contentSize: width !== undefined,
    });
    const unlink = this.main?.on('closed', () => void window.close());
    window.on('closed', () => unlink?.());
    prepare(window);
    const showing = Promise.all([window.show(), window.load(appRootUrl)]);
    showing.catch((error: unknown) => {
      // The person may close it before its page is there.
      if (!window.isClosed) scopedLogger('app').error(`The window "${title}" could not be shown`, error);
    });
    return window;
  }

  /** Settles when the main window's page has loaded, at the latest after ten seconds. */
  async whenReady(): Promise<void> {
    let timer: NodeJS.Timeout | undefined;
    const limit = new Promise<void>((resolve) => {
      timer = setTimeout(resolve, READY_LIMIT_MS);
    });
    await Promise.race([this.#mainLoaded, limit]);
    clearTimeout(timer);
  }

  async reveal(): Promise<void> {
    await this.main?.show();
  }

  /** Repaints what the system shows of a window before and behind its page. */
  applyColorScheme(): void {
    // Fails only for a window that is closing.
    for (const window of this.#options.shell.windows) void window.setBackground(this.#background).catch(() => {});
  }

  get #background(): string {
    const { shell, storedChrome } = this.#options;
    const chrome = storedChrome() ?? windowChromeFromTheme(DEFAULT_THEME);
    return windowBackgroundColor(shell.colorScheme.isDark, platformName(), chrome);
  }

  async #open(options: Partial<WindowOptions> & Pick<WindowOptions, 'title'>): Promise<ShellWindow> {
    const { shell, links, isDevelopment, lockedPages } = this.#options;
    const background = this.#background;
    const window = await shell.openWindow({
      width: mainWindow.width,
      height: mainWindow.height,
      minimumWidth: 720,
      minimumHeight: 520,
      background,
      lockedPages,
      ...options,
    });
    // The theme may have changed while the window opened.
    if (this.#background !== background) void window.setBackground(this.#background).catch(() => {});
    attachContextMenu(window, {
      links,
      spelling: shell.spelling,
      ...(isDevelopment && { inspect: (position) => void window.openDeveloperTools(position) }),
    });
    window.on('link', (url) => {
      if (!isAppUrl(url)) void links.followLink(url);
    });
    return window;
  }
}
