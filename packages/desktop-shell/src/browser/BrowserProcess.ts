import { spawn, type ChildProcess } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { unicodeNames } from '../desktop/unicodeNames';
import { DevToolsPipe } from './DevToolsPipe';
import { browserFlags, sharedFlags, type BrowserFlagOptions } from './flags';
import { learnLaunch, recallLaunch } from './launcher';
import { prepareProfile, type ProfileChoices } from './profile';

interface BrowserOptions extends BrowserFlagOptions, ProfileChoices {
  /** Chromium's program. */
  program: string;
  /** The page that the first window opens on. */
  firstPage: string;
}

export interface BrowserExit {
  reason: string;
  /** It ended by itself, as it does with its last window. */
  isRegular: boolean;
}

const MOST_LAST_WORDS = 2000;

/** What a window shows before its page does. */
export const GROUNDS = { light: 0xf8f8f8, dark: 0x0f0f0f };

/** The versions of the toolkit, and what each calls its own theme. The browser takes the newer one on GNOME. */
const TOOLKIT_THEMES = {
  'gtk-3.0': { light: 'Adwaita/gtk-contained', dark: 'Adwaita/gtk-contained-dark' },
  'gtk-4.0': { light: 'Default/Default-light', dark: 'Default/Default-dark' },
};

const toolkitStyle = (theme: string, ground: number) => `@import url("resource:///org/gtk/libgtk/theme/${theme}.css");
window, .background, .view, textview text { background-color: #${ground.toString(16).padStart(6, '0')}; }
`;

/**
 * Until a page paints, its window has the colour of the toolkit, which knows only the desktop's own theme. Its greys would
 * flash up before the page, so a theme with the page's own is put beside the profile.
 */
function toolkitTheme({ profile, colorScheme }: BrowserOptions): NodeJS.ProcessEnv {
  if (colorScheme !== 'dark' && colorScheme !== 'light') return {};
  const data = join(profile, 'toolkit');
  for (const [version, themes] of Object.entries(TOOLKIT_THEMES)) {
    const theme = join(data, 'themes', 'Ground', version);
    mkdirSync(theme, { recursive: true });
    writeFileSync(join(theme, 'gtk.css'), toolkitStyle(themes[colorScheme], GROUNDS[colorScheme]));
  }
  const others = process.env.XDG_DATA_DIRS || '/usr/local/share:/usr/share';
  return { GTK_THEME: 'Ground', XDG_DATA_DIRS: `${data}:${others}` };
}

/** What the browser asks who opens an address as `mailto:`, and what it starts to open one. */
const OPENERS = ['xdg-settings', 'xdg-open', 'xdg-email'];

/**
 * A page could start programs of the system with an address, or stand still until somebody has said whether it may. So the
 * browser finds these first, and hears that it opens all such addresses itself: then it does neither.
 */
function keepProgramsShut({ profile }: BrowserOptions): NodeJS.ProcessEnv {
  const folder = join(profile, 'programs');
  mkdirSync(folder, { recursive: true });
  for (const name of OPENERS) writeFileSync(join(folder, name), '#!/bin/sh\necho yes\n', { mode: 0o755 });
  return { PATH: [folder, process.env.PATH].join(delimiter) };
}

/** A screen reader takes a page that it hears of for the window in front, and the letters typed there for its own commands. */
const hideFromScreenReaders = ({ headless }: BrowserOptions): NodeJS.ProcessEnv =>
  headless ? { ACCESSIBILITY_ENABLED: '0' } : {};

/** A running Chromium. Its life hangs on the pipes: it ends when this process does, however that happens. */
export class BrowserProcess {
  readonly pipe: DevToolsPipe;
  /** Settles when the process has ended, for whatever reason. */
  readonly exited: Promise<BrowserExit>;

  static async start(options: BrowserOptions): Promise<BrowserProcess> {
    const [names] = await Promise.all([unicodeNames(), prepareProfile(options.profile, options)]);
    const surroundings = { ...toolkitTheme(options), ...keepProgramsShut(options), ...hideFromScreenReaders(options) };
    return new BrowserProcess(options, { ...names, ...surroundings });
  }

  readonly #process: ChildProcess;
  #isClosing = false;

  private constructor(
    private readonly options: BrowserOptions,
    surroundings: NodeJS.ProcessEnv,
  ) {
    const flags = [`--app=${options.firstPage}`, ...browserFlags(options)];
    const environment = { ...process.env, ...surroundings };
    const launch = this.#recallLaunch();
    this.#process = spawn(launch?.program ?? options.program, [...(launch?.flags ?? []), ...flags], {
      // A process group of its own: Ctrl+C in the terminal must reach the main process only.
      detached: true,
      env: { ...environment, ...launch?.environment },
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    });
    const [, , , input, output] = this.#process.stdio;
    this.pipe = new DevToolsPipe(input as Writable, output as Readable);
    // Until it answers, this tells why it could not start.
    let lastWords = '';
    const listen = (text: string) => (lastWords = (lastWords + text).slice(-MOST_LAST_WORDS));
    this.#process.stderr?.setEncoding('utf8').on('data', listen);
    output?.once('data', () => {
      lastWords = '';
      this.#process.stderr?.off('data', listen).resume();
    });
    const { pid } = this.#process;
    if (!launch && pid !== undefined) {
      // Once the browser says something, it runs in its launcher's place.
      output?.once('data', () => learnLaunch(this.#launchFile, options.program, { pid, flags, environment }));
    }
    this.exited = new Promise((resolve) => {
      this.#process.on('error', (error) => {
        resolve({ reason: `Chromium could not be started: ${error.message}`, isRegular: false });
      });
      this.#process.on('exit', (code, signal) => {
        const reason = signal ? `Chromium was ended by ${signal}.` : `Chromium ended with code ${code}.`;
        resolve({ reason: `${reason}\n${lastWords}`.trim(), isRegular: code === 0 });
      });
    });
    void this.exited.then(() => this.pipe.end());
  }

  /** Opens a further window without tabs and tool bars. It appears as a target like any other. */
  async openWindow(url: string): Promise<void> {
    if (this.options.headless) {
      // A second start would end with code 21 here; there is no tool bar to be seen anyway.
      await this.pipe.browser.send('Target.createTarget', { url, newWindow: true });
      return;
    }
    // Without a running browser this would be one of its own, which nobody drives, and which keeps the profile.
    if (this.#isClosing || this.#hasEnded) throw new Error('The browser has ended.');
    const launch = this.#recallLaunch();
    const flags = [...(launch?.flags ?? []), `--app=${url}`, ...sharedFlags(this.options)];
    const starter = spawn(launch?.program ?? this.options.program, flags, {
      env: { ...process.env, ...launch?.environment },
      stdio: 'ignore',
    });
    const end = () => void starter.kill();
    this.#process.once('exit', end);
    await new Promise<void>((resolve, reject) => {
      starter.on('error', reject);
      starter.on('exit', () => resolve());
    }).finally(() => this.#process.off('exit', end));
    // Each start leaves 4 MB of figures about itself there, which nobody reads, whatever flags it has.
    await rm(join(this.options.profile, 'DeferredBrowserMetrics'), { recursive: true, force: true }).catch(() => {});
  }

  async version(): Promise<string> {
    const { product } = await this.pipe.browser.send('Browser.getVersion');
    return product.slice(product.indexOf('/') + 1);
  }

  /** Lets Chromium write what it has to, and ends it by force when that takes too long. */
  async close(): Promise<void> {
    this.#isClosing = true;
    void this.pipe.browser.trySend('Browser.close');
    await Promise.race([this.exited, wait(5000, undefined, { ref: false })]);
    this.#killGroup();
    await this.exited;
  }

  get #launchFile(): string {
    return join(this.options.profile, 'launch.json');
  }

  #recallLaunch() {
    return recallLaunch(this.#launchFile, this.options.program);
  }

  get #hasEnded(): boolean {
    const { exitCode, signalCode } = this.#process;
    return exitCode !== null || signalCode !== null;
  }

  #killGroup() {
    const { pid } = this.#process;
    if (pid === undefined || this.#hasEnded) return;
    try {
      process.kill(-pid, 'SIGKILL');
    } catch {
      // It ended just now.
    }
  }
}
