import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { BrowserProcess, GROUNDS } from './browser/BrowserProcess';
import { findBrowserFolder } from './browser/findBrowserFolder';
import { usesWayland } from './browser/flags';
import { requireDisplay } from './desktop/display/requireDisplay';
import { dressNewWindow } from './desktop/dressNewWindow';
import { isSystemDarkNow } from './desktop/SystemColorScheme';
import { LoopbackPort } from './server/LoopbackPort';
import { WindowMemory } from './windows/WindowMemory';

export interface LaunchOptions {
  /** Holds the places of the windows and, where it may write there, the browser's profile. */
  dataFolder: string;
  /** The host of the pages that windows show, for example `app.localhost`. Its pages get the bridge and the secret. */
  host: string;
  /**
   * What the first window will show. The browser opens it at once, so that it loads while the rest of the program does;
   * it gets its bridge when the window's `load` asks for it. It comes without the secret, so it is served openly.
   */
  firstPage?: string;
  /** Where the first window belongs, as its `openWindow` will say it too. Its page then never shows in another size. */
  firstWindow?: { title: string; rememberAs: string; width: number; height: number };
  /** What windows look like before their pages paint. */
  colorScheme?: 'system' | 'light' | 'dark';
  browserFlags?: readonly string[];
  /** Without windows that anyone can see; else this is so when there is no display. */
  headless?: boolean;
}

export interface LaunchedBrowser {
  options: LaunchOptions;
  port: LoopbackPort;
  process: BrowserProcess;
  /** Chromium's program. */
  program: string;
  /** Holds all files that the browser reads or writes by itself. */
  folder: string;
  headless: boolean;
  origin: string;
  /** What a window shows before its first page. */
  emptyPage: string;
}

/** The first page is drawn so soon after its title, as it is kept. */
const FIRST_DRAWN_MS = 100;

/**
 * Whether the title bar is the browser's, and not the system's. Like this it must not be in a mode for one application, or
 * its windows could be neither maximised nor minimised there.
 */
const drawsTitleBar = () => usesWayland() && /GNOME/i.test(process.env.XDG_CURRENT_DESKTOP ?? '');

/** A browser that follows the system shows a light window until its page paints, also where the system is dark. */
const findFirstScheme = (scheme: LaunchOptions['colorScheme']) =>
  scheme === 'system' && isSystemDarkNow() ? 'dark' : scheme;

/** Starts the browser process. It takes longest, so a program does this first, with as little code as it needs. */
export async function launchBrowser(options: LaunchOptions): Promise<LaunchedBrowser> {
  const colorScheme = findFirstScheme(options.colorScheme);
  const headless = options.headless ?? !(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
  if (!headless && !usesWayland()) await requireDisplay();
  const program = process.env.CHROMIUM_PATH ?? 'chromium';
  const folder = findBrowserFolder(program, options.dataFolder);
  const profile = join(folder, 'chromium');
  mkdirSync(profile, { recursive: true, mode: 0o700 });

  const port = await LoopbackPort.open();
  const origin = `http://${options.host}`;
  const emptyPage = `${origin}/-shell/empty`;
  const browser = await BrowserProcess.start({
    program,
    firstPage: options.firstPage ?? emptyPage,
    // It would start a process for whatever opens next, and only then that of the first page.
    disabledFeatures: ['SpareRendererForSitePerProcess'],
    extra: [
      ...placeFlags(options),
      // Else the browser shows the address of each link under the mouse, in a bar of its own above the page.
      ...(drawsTitleBar() ? [] : ['--force-app-mode']),
      // Its pages come from this computer, so the network needs no process of its own. That saves 20 MB.
      '--enable-features=NetworkServiceInProcess2',
      ...(options.browserFlags ?? []),
    ],
    colorScheme,
    profile,
    headless,
    port: port.number,
  });
  if (!headless && options.firstWindow) {
    const cover = GROUNDS[colorScheme === 'dark' ? 'dark' : 'light'];
    dressNewWindow({ host: options.host, title: options.firstWindow.title, cover, deafMs: FIRST_DRAWN_MS });
  }
  return { options: { ...options, colorScheme }, port, process: browser, program, folder, headless, origin, emptyPage };
}

function placeFlags({ dataFolder, firstWindow }: LaunchOptions): string[] {
  if (!firstWindow) return [];
  const remembered = WindowMemory.of(dataFolder).recall(firstWindow.rememberAs);
  const { width, height } = remembered?.bounds ?? firstWindow;
  return [
    `--window-size=${width},${height}`,
    ...(remembered ? [`--window-position=${remembered.bounds.left},${remembered.bounds.top}`] : []),
    ...(remembered?.state === 'maximized' ? ['--start-maximized'] : []),
  ];
}
