import { installBridge } from '#page';
import type { Protocol } from 'devtools-protocol';
import { createCodec } from '../bridge/createCodec';
import { BRIDGE_PATH, PORT_PATH } from '../bridge/messages';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import { usesWayland } from '../browser/flags';
import type { ShellWindowEvents } from '../DesktopShell';
import type { Emitter } from '../Emitter';
import type { BridgePageOptions } from '../scripts/reports';
import { scriptOf } from '../scripts/scriptOf';
import { collectWasteAtRest } from './collectWasteAtRest';
import type { PageStorage } from './PageStorage';
import type { WindowFrames } from './WindowFrames';

/** A page that is about to go elsewhere is asked whether it may as soon as it has time to answer. */
const DEPARTURE_MS = 500;

interface WindowPageOptions {
  targetId: string;
  /** The origin whose pages a window may show, and its empty page that every window opens on. */
  origin: string;
  emptyPage: string;
  storage: PageStorage;
  frames: Pick<WindowFrames, 'evaluate' | 'setChords'>;
  /** What the page needs to reach the shell. */
  bridge: Pick<BridgePageOptions, 'token' | 'arguments'>;
  /** Tells of the page. */
  window: Pick<Emitter<ShellWindowEvents>, 'on' | 'emit'>;
  /** The page wants to go, and nobody sent it elsewhere: the person closes the window. */
  askToClose(): Promise<void>;
}

/** Where the page of a window is, and where it may go. */
export class WindowPage {
  url = '';
  /** The page that the browser opened before there was a window. It still waits for its bridge. */
  earlyPage: string | undefined;
  #hasBridge = false;
  /** The shell itself sends the page on, so the page's question whether to leave is answered with yes. */
  #isMoving = false;
  /** Where the page was last about to go, or to load again, which loses nothing; and until when it is asked about that. */
  #departure = { url: '', until: 0, isReload: false };
  /** Ends the care for the memory of a page that another one follows. */
  #page = new AbortController();

  constructor(
    private readonly session: DevToolsSession,
    private readonly options: WindowPageOptions,
  ) {}

  /** From now on, while the empty page is still shown. */
  follow() {
    const { emptyPage, targetId, window } = this.options;
    this.session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId || [emptyPage, this.earlyPage].includes(frame.url)) return;
      this.#onNewPage(frame.url);
    });
    this.session.on('Page.frameStartedNavigating', ({ frameId, url, navigationType }) => {
      // The way to the window's first page leaves nothing. Whoever closes the window meanwhile means that.
      if (!this.url || frameId !== targetId || /same/i.test(navigationType)) return;
      void this.#onDeparture(url, navigationType.startsWith('reload'));
    });
    this.session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId !== targetId) return;
      this.url = url;
      window.emit('navigated', url);
    });
    this.session.on('Page.loadEventFired', () => this.#onLoaded());
    this.session.on('Page.javascriptDialogOpening', (dialog) => void this.#onDialog(dialog));
  }

  async load(url: string): Promise<void> {
    const isThere = url === this.earlyPage;
    this.earlyPage = undefined;
    await this.#move(async () => {
      const givenBack = this.options.storage.giveBack(this.session);
      const bridged = this.#addBridge({ runImmediately: isThere });
      if (isThere) {
        this.#onNewPage(url);
        await Promise.all([givenBack, bridged]);
        // Its load event may have come before the window could hear it.
        if ((await this.options.frames.evaluate('document.readyState')) === 'complete') this.#onLoaded();
        return;
      }
      await givenBack;
      const { errorText } = await this.session.send('Page.navigate', { url });
      if (errorText) throw new Error(`"${url}" could not be loaded: ${errorText}`);
    });
    // Else "back" leads to the empty page.
    await this.session.send('Page.resetNavigationHistory');
  }

  /** Gives every page of the window from now on its bridge; with `runImmediately` the present one, too. */
  async #addBridge({ runImmediately }: { runImmediately: boolean }): Promise<void> {
    if (this.#hasBridge) return;
    this.#hasBridge = true;
    const options: BridgePageOptions = {
      origin: this.options.origin,
      bridgePath: BRIDGE_PATH,
      portPath: PORT_PATH,
      ...this.options.bridge,
      operatingSystem: process.platform,
      keepsFirstKeys: !usesWayland(),
    };
    const source = scriptOf(installBridge, createCodec, options);
    await this.session.send('Page.addScriptToEvaluateOnNewDocument', { source, runImmediately });
  }

  async reload(): Promise<void> {
    await this.#move(() => this.session.send('Page.reload'));
  }

  async #move(start: () => Promise<unknown>) {
    this.#isMoving = true;
    const disposers: (() => void)[] = [];
    try {
      const loaded = new Promise<void>((resolve, reject) => {
        disposers.push(this.options.window.on('loaded', () => resolve()));
        disposers.push(this.options.window.on('closed', () => reject(new Error('The window has closed.'))));
      });
      await Promise.all([loaded, start()]);
    } finally {
      this.#isMoving = false;
      for (const dispose of disposers) dispose();
    }
  }

  #onNewPage(url: string) {
    const lost = this.url;
    if (!this.#isMoving && lost && !url.startsWith(`${this.options.origin}/`)) {
      // A frame inside the page sent the page itself away.
      this.options.window.emit('link', url);
      // It was there a moment ago. Where it cannot be had again, the window shows why.
      this.load(lost).catch(() => {});
      return;
    }
    this.url = url;
    this.#departure = { url: '', until: 0, isReload: false };
    this.options.frames.setChords([]);
    this.options.window.emit('navigated', url);
  }

  #onLoaded() {
    // The load event of the empty page may come in after the real page was asked for.
    if (!this.url) return;
    // Without a gesture of the person Chromium closes a page without asking it.
    void this.session.trySend('Runtime.evaluate', { expression: '0', userGesture: true });
    this.options.window.emit('loaded', this.url);
    this.#page.abort();
    this.#page = new AbortController();
    // The window may have closed by then.
    collectWasteAtRest(this.session, this.#page.signal).catch(() => {});
  }

  async #onDeparture(url: string, isReload: boolean) {
    const departure = { url, until: Infinity, isReload };
    this.#departure = departure;
    // A busy page hears the question only when it is done, and it answers this then, too.
    await this.session.trySend('Runtime.evaluate', { expression: '0' });
    departure.until = Date.now() + DEPARTURE_MS;
  }

  async #onDialog({ type, hasBrowserHandler }: Protocol.Page.JavascriptDialogOpeningEvent) {
    if (type !== 'beforeunload') {
      // Chromium shows an alert by itself where somebody can see it. Elsewhere the page would stand still.
      if (!hasBrowserHandler) this.#answerDialog(false);
      return;
    }
    const isDeparting = Date.now() < this.#departure.until;
    // The developer tools and test tools load the page again without asking the shell.
    const mayLeave = this.#isMoving || (isDeparting && this.#departure.isReload);
    // The page is frozen until this is answered, so refuse first and ask afterwards.
    this.#answerDialog(mayLeave);
    if (mayLeave) return;
    // A frame inside the page wanted to send the page itself away. Nobody wants to close anything.
    if (isDeparting) this.options.window.emit('link', this.#departure.url);
    else await this.options.askToClose();
  }

  #answerDialog(accept: boolean) {
    void this.session.trySend('Page.handleJavaScriptDialog', { accept });
  }
}
