import { mkdirSync, readFileSync, readlinkSync, renameSync, rmdirSync, rmSync, writeFileSync } from 'node:fs';
import { hostname } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

interface Preferences {
  browser?: { custom_chrome_frame?: boolean; enable_spellchecking?: boolean; theme?: Record<string, unknown> };
  extensions?: { theme?: { system_theme?: number } };
  spellcheck?: { dictionaries?: string[]; dictionary?: string };
  net?: { network_prediction_options?: number };
  translate?: { enabled?: boolean };
  profile?: { password_manager_enabled?: boolean; password_manager_leak_detection?: boolean };
  [name: string]: unknown;
}

/**
 * For its spelling the browser would ask its maker for a dictionary, also while the spelling is off; the words of the
 * context menu come from the system. `dictionary` is an older name: without it the browser goes on with its language.
 */
const NO_DICTIONARY = { dictionaries: [], dictionary: '' };

/** Where the browser speaks another language than a window, its offer would cover buttons, and send off all that stands there. */
const NO_TRANSLATION = { enabled: false };

const FIRST_PREFERENCES: Preferences = {
  // The title bar is the window manager's.
  browser: { custom_chrome_frame: false, enable_spellchecking: false },
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
};

/** As Chromium numbers them. */
const COLOR_SCHEMES = { system: 0, light: 1, dark: 2 };
/** The browser's own colours (0) or the toolkit's (1), as `BrowserProcess.ts` makes them: the browser's dark is a grey. */
const COLOR_SOURCES = { system: 0, light: 0, dark: 1 };

/** Chromium's number for a browser that connects to nobody ahead. */
const NO_PREDICTION = 2;

/** An earlier browser ends sooner than this. */
const END_LIMIT_MS = 5000;
const LOCK_FILES = ['SingletonLock', 'SingletonCookie', 'SingletonSocket'];

export interface ProfileChoices {
  /** What windows look like before their pages paint. */
  colorScheme?: keyof typeof COLOR_SCHEMES | undefined;
  /**
   * Connects to nobody before a page needs something from there. Else the browser does so for each address that a page hints at
   * or leads to, without a look at what the page may reach: what a page has read could leave as such an address.
   */
  predictsNothing?: boolean;
}

/** Makes the browser's folder ready; waits for an earlier browser that is still ending. */
export async function prepareProfile(profile: string, choices: ProfileChoices = {}): Promise<void> {
  const end = Date.now() + END_LIMIT_MS;
  while (isInUse(profile) && Date.now() < end) await wait(25);
  // Chromium keeps a lock that names another computer, for example a container's earlier name, for good.
  if (!isInUse(profile)) {
    removeSocketFolder(profile);
    for (const name of LOCK_FILES) rmSync(join(profile, name), { force: true });
  }
  setPreferences(join(profile, 'Default', 'Preferences'), choices);
}

/** A window has this scheme until its page paints. Pages take it for the system's, so the shell tells them better. */
function setPreferences(file: string, { colorScheme = 'system', predictsNothing = false }: ProfileChoices): void {
  const [scheme, source] = [COLOR_SCHEMES[colorScheme], COLOR_SOURCES[colorScheme]];
  const preferences = readPreferences(file) ?? FIRST_PREFERENCES;
  const { browser, extensions, spellcheck, net, translate, profile } = preferences;
  const hasColors = browser?.theme?.color_scheme2 === scheme && (extensions?.theme?.system_theme ?? 0) === source;
  const isQuiet = !predictsNothing || net?.network_prediction_options === NO_PREDICTION;
  const asksNobody =
    spellcheck?.dictionaries?.length === 0 &&
    translate?.enabled === false &&
    profile?.password_manager_leak_detection === false;
  if (hasColors && isQuiet && asksNobody) return;
  const theme = { ...browser?.theme, color_scheme: scheme, color_scheme2: scheme };
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  const ours = {
    browser: { ...browser, theme },
    extensions: { ...extensions, theme: { ...extensions?.theme, system_theme: source } },
    spellcheck: NO_DICTIONARY,
    translate: NO_TRANSLATION,
    // Else the browser asks its maker about each password and key that is typed, whether somebody has stolen it.
    profile: { ...profile, password_manager_leak_detection: false },
    ...(predictsNothing && { net: { ...net, network_prediction_options: NO_PREDICTION } }),
  };
  writeFileSync(`${file}.new`, JSON.stringify({ ...preferences, ...ours }));
  renameSync(`${file}.new`, file);
}

function readPreferences(file: string): Preferences | undefined {
  try {
    return JSON.parse(readFileSync(file, 'utf8')) as Preferences;
  } catch {
    return undefined;
  }
}

/** Chromium's lock is a link to `<computer>-<process id>`. */
function isInUse(profile: string): boolean {
  try {
    const owner = readlinkSync(join(profile, 'SingletonLock'));
    const end = owner.lastIndexOf('-');
    if (owner.slice(0, end) !== hostname()) return false;
    const pid = Number(owner.slice(end + 1));
    process.kill(pid, 0);
    // Since the computer was started anew, another program may have the number.
    return process.platform !== 'linux' || readFileSync(`/proc/${pid}/cmdline`, 'utf8').includes('--user-data-dir=');
  } catch {
    return false;
  }
}

/** A browser that was killed leaves a folder for its socket among the system's temporary files. */
function removeSocketFolder(profile: string): void {
  try {
    const socket = readlinkSync(join(profile, 'SingletonSocket'));
    const folder = dirname(socket);
    for (const file of [socket, join(folder, 'SingletonCookie')]) rmSync(file, { force: true });
    rmdirSync(folder);
  } catch {
    // There is none.
  }
}
