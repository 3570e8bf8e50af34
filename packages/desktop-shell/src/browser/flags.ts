import { existsSync, readdirSync } from 'node:fs';

export interface BrowserFlagOptions {
  profile: string;
  headless: boolean;
  /** The loopback port that all `*.localhost` addresses without a port lead to; without one they lead nowhere new. */
  port?: number;
  /** Features of Chromium that are off in this browser alone. */
  disabledFeatures?: readonly string[];
  /** Further flags of the caller, in Chromium's own words. */
  extra: readonly string[];
}

/** Where windows show. The browser itself would miss a Wayland that somebody started from a text console (`tty`). */
export function usesWayland({ WAYLAND_DISPLAY, DISPLAY, XDG_SESSION_TYPE = '' } = process.env): boolean {
  return Boolean(WAYLAND_DISPLAY) && (!DISPLAY || ['wayland', 'tty'].includes(XDG_SESSION_TYPE));
}

/** What Wayland desktops call themselves where windows lie freely, and are as large as they wish. */
const FREE_WINDOWS = /GNOME|KDE|XFCE|Cinnamon|labwc|wayfire/i;

/**
 * Whether windows may be given sizes. On Wayland the browser then takes them without a word to the system. One that sizes all
 * windows itself, as sway, goes on showing as much as it had room for.
 */
export function keepsSizes(environment = process.env): boolean {
  return !usesWayland(environment) || FREE_WINDOWS.test(environment.XDG_CURRENT_DESKTOP ?? '');
}

/** What every start with this profile needs, also one that only opens a window in the running browser. */
export function sharedFlags({ profile, headless }: Pick<BrowserFlagOptions, 'profile' | 'headless'>): string[] {
  return [
    `--user-data-dir=${profile}`,
    // Hides the bar that warns of unusual flags.
    '--test-type',
    ...(headless
      ? ['--headless=new', '--screen-info={1920x1080}']
      : [`--ozone-platform=${usesWayland() ? 'wayland' : 'x11'}`]),
    // The sandbox refuses to run as root, and only then it is off.
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  ];
}

/** The extension that zooms pages. The browser makes the id from the key: the start of its SHA-256, with a to p as digits. */
export const ZOOM_EXTENSION = { key: 'ZGVza3RvcC1zaGVsbC16b29t', id: 'oacadhmomdamklhimifbdkafggaeefdi' };

const DISABLED_FEATURES = [
  'Translate',
  'MediaRouter',
  'GlobalMediaControls',
  'AutofillServerCommunication',
  // Each window gets a process of its own: one that hangs or crashes leaves the others alone.
  'ProcessPerSiteUpToMainFrameThreshold',
  // Scripts that are fetched that way are compiled anew at each start, although their compiled code is kept.
  'BackgroundResourceFetch',
  // A message that comes after a key would wait for the next frame: a terminal showed each letter a frame late.
  'DeferRendererTasksAfterInput',
  // Questions to the browser's maker.
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'OptimizationGuideModelDownloading',
  // Two pages for suggestions under an address bar that nobody sees: drawn all the time, for each window without a display
  // and each guest.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
];

function hasGraphicsCard(): boolean {
  if (process.platform !== 'linux') return true;
  const names = ['/dev/dri', '/dev'].flatMap((folder) => (existsSync(folder) ? readdirSync(folder) : []));
  return names.some((name) => /^(renderD|nvidia|dxg)/.test(name));
}

export function browserFlags(options: BrowserFlagOptions): string[] {
  return [
    ...sharedFlags(options),
    '--remote-debugging-pipe',
    // The second rule: names with a port of their own go to `::1` first, where another program may listen.
    ...(options.port === undefined
      ? []
      : [`--host-resolver-rules=MAP *.localhost:80 127.0.0.1:${options.port}, MAP *.agent.localhost 127.0.0.1`]),

    // Covered and minimised windows go on working.
    '--disable-background-timer-throttling',
    '--disable-renderer-backgrounding',
    '--disable-backgrounding-occluded-windows',

    // Else keys that come before a page's first picture are lost.
    '--allow-pre-commit-input',
    // Else nobody learns that a page closed its end of a message port, and a frame can take the keyboard by itself.
    '--enable-blink-features=MessagePortCloseEvent,BlockingFocusWithoutUserActivation',
    '--autoplay-policy=no-user-gesture-required',
    '--force-webrtc-ip-handling-policy=disable_non_proxied_udp',
    // WebGL 2 also without a graphics driver.
    '--ignore-gpu-blocklist',
    '--enable-unsafe-swiftshader',
    // Pages themselves are drawn sooner without that detour: the first one appears 90 ms earlier. What still needs WebGL
    // gets the browser's own driver: the system's takes a processor for 150 ms while the browser starts.
    ...(hasGraphicsCard() ? [] : ['--disable-gpu-compositing', '--use-angle=swiftshader']),

    // A program of its own, not a browser: no questions, no services, no keyring prompt.
    '--no-first-run',
    '--no-default-browser-check',
    '--hide-crash-restore-bubble',
    '--disable-sync',
    // Lets the shell, and nobody else, load the extension that it zooms pages with.
    '--enable-unsafe-extension-debugging',
    // It may change the browser's settings, as else only extensions of the browser's maker may.
    `--allowlisted-extension-id=${ZOOM_EXTENSION.id}`,
    '--disable-default-apps',
    '--disable-component-update',
    '--disable-background-networking',
    '--disable-breakpad',
    '--disable-domain-reliability',
    `--disable-features=${[...DISABLED_FEATURES, ...(options.disabledFeatures ?? [])].join(',')}`,
    '--password-store=basic',
    '--no-pings',
    // While agents write, most of a page's memory was what it had let go of long ago: the browser waits until that is
    // several times as much as what is in use. An eighth as much is enough: other threads look for it. Of what has just come
    // a fifth may gather, too: it is collected more often, each time in so much less time.
    '--js-flags=--heap-growing-percent=12 --max-semi-space-size=3',
    '--disable-component-extensions-with-background-pages',
    // Nobody answers there: the browser asks for accounts and updates of its own whatever the other flags say.
    '--gaia-url=http://127.0.0.1:9',
    '--component-updater=url-source=http://127.0.0.1:9',
    ...options.extra,
  ];
}
