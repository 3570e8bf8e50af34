/*
 * Keeps the guest pages of all windows in one map by id, and gives them one guest browser, one set
 * of sign-ins and one set of rules to share. The prepare callback handed to that browser sets up
 * zoom, the refusal of sign-ins, downloads and, if wanted, the door for test tools; until it has
 * run there is no zoom to set and nothing counts as being received. A guest enters the map in
 * open, under a fresh id, and leaves it when it closes or when its purpose is opened again.
 */
import { join } from 'node:path';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import type { Dialogs, GuestRules, Guests, ShellPort } from '../DesktopShell';
import { handleDownloads } from '../downloads';
import type { LaunchedBrowser } from '../launchBrowser';
import { ProtocolDoor } from '../ProtocolDoor';
import type { BrowserWindow } from '../windows/BrowserWindow';
import { PageZoom } from '../windows/PageZoom';
import type { LastDeed } from './awaitTurn';
import { GuestBrowser } from './GuestBrowser';
import { GuestPage } from './GuestPage';
import type { GuestOpening } from './messages';
import { refuseSignIns } from './refuseSignIns';
import { SignIns } from './SignIns';

interface GuestPagesOptions {
  launched: LaunchedBrowser;
  dialogs: Dialogs;
  lastDeed: LastDeed;
  flags: readonly string[];
  /** For test tools: hears of the way into each browser that starts. */
  onDoor?: ((address: string) => void) | undefined;
  /** Opens a window on the developer tools of a page, and answers its target. */
  openTools(url: string): Promise<string>;
  colorScheme(): 'light' | 'dark' | undefined;
  onError(message: string, error: unknown): void;
}

/** The guests of all windows. */
export class GuestPages implements Guests {
  readonly #pages = new Map<number, GuestPage>();
  readonly #browser: GuestBrowser;
  readonly #signIns = new SignIns();
  #zoom: PageZoom | undefined;
  #rules: GuestRules | undefined;
  #lastId = 0;
  #isReceiving = () => false;

  constructor(private readonly options: GuestPagesOptions) {
    const { launched, flags, dialogs, lastDeed, onDoor, onError } = options;
    const { program, folder } = launched;
    this.#browser = new GuestBrowser({
      program,
      profile: join(folder, 'guests'),
      flags,
      // Guests go by the user agent of the browser that draws the windows, asked for when it is
      // needed.
      userAgent: () => userAgentOf(launched.process.pipe.browser),
      prepare: async ({ pipe, exited }) => {
        this.#zoom = new PageZoom(pipe, folder);
        const isRefusing = refuseSignIns(pipe, folder).catch((error) =>
          onError('Sign-ins of web pages cannot be refused.', error),
        );
        // A frame that belongs to no guest gets -Infinity, so it ranks behind every page with a
        // real time of last use.
        const lastUse = (frameId: string) =>
          [...this.#pages.values()].find((page) => page.frames?.has(frameId))?.lastUse ?? -Infinity;
        const downloads = join(folder, 'guest-downloads');
        const options = { folder: downloads, dialogs, lastUse, lastDeed, onError };
        this.#isReceiving = await handleDownloads(pipe.browser, options);
        // The handler belongs to this one browser process. Once that has exited the answer is no
        // again, instead of whatever the handler last knew.
        void exited.then(() => (this.#isReceiving = () => false));
        // A page that comes sooner could want one.
        await isRefusing;
        if (!onDoor) return;
        const door = await ProtocolDoor.toBrowser(pipe);
        void exited.then(() => door.close());
        onDoor(door.address);
      },
      isReceiving: () => this.isReceiving(),
    });
  }

  setRules(rules: GuestRules) {
    this.#rules = rules;
  }

  find(id: number): GuestPage | undefined {
    return this.#pages.get(id);
  }

  isReceiving(): boolean {
    return this.#isReceiving();
  }

  /**
   * Without an id all guests are asked, at the same time, so one slow page delays the answer by
   * its own patience only. An id that is not in the map counts 0.
   */
  async countUnsaved(id?: number): Promise<number> {
    const pages = [...this.#pages.values()].filter((page) => id === undefined || page.id === id);
    const answers = await Promise.all(pages.map((page) => page.wouldAsk()));
    return answers.filter(Boolean).length;
  }

  showColorScheme() {
    for (const page of this.#pages.values()) page.showColorScheme();
  }

  /** A window's page wants to show a guest. */
  open(window: BrowserWindow, opening: GuestOpening, port: ShellPort) {
    const id = ++this.#lastId;
    // A purpose has one guest at most. If guest 3 has it and the last id was 5, entry 3 goes and
    // the same page comes back as 6. When it cannot move, a new page is built under 6 and the
    // earlier one stays out of the map.
    const earlier = [...this.#pages.values()].find(({ purpose }) => purpose === opening.purpose);
    if (earlier) this.#pages.delete(earlier.id);
    if (earlier?.move(id, window, port)) return void this.#pages.set(id, earlier);
    const { dialogs, lastDeed, colorScheme, openTools, onError } = this.options;
    const page = new GuestPage(id, window, opening, port, {
      browser: this.#browser,
      signIns: this.#signIns,
      // Read at each call, so rules that are set later also reach guests that are already open.
      rules: () => this.#rules,
      dialogs,
      lastDeed,
      colorScheme,
      zoom: (windowId, factor, url) => this.#setZoom(windowId, factor, url),
      windowBrowser: this.options.launched.process.pipe.browser,
      openTools,
      onError,
    });
    this.#pages.set(page.id, page);
    // The id is read when the page closes, as a move may have put it under another one since.
    page.on('closed', () => this.#pages.delete(page.id));
  }

  /** The browser zooms all pages of a host together. */
  async #setZoom(windowId: number, factor: number, url: string) {
    await this.#zoom?.set(windowId, factor);
    const { hostname } = new URL(url);
    for (const page of this.#pages.values()) {
      // The port plays no part: localhost:3000 and localhost:8080 are zoomed together. A page
      // whose address cannot be parsed is passed over, as the URL constructor would throw.
      if (URL.canParse(page.state.url) && new URL(page.state.url).hostname === hostname) page.onZoomed(factor);
    }
  }

  close(): Promise<void> {
    return this.#browser.close();
  }
}

async function userAgentOf(browser: DevToolsSession): Promise<string> {
  return (await browser.send('Browser.getVersion')).userAgent;
}
