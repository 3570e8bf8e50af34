import { mkdirSync } from 'node:fs';
import { setTimeout as delay } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import { BrowserProcess } from '../browser/BrowserProcess';
import type { DevToolsPipe, DevToolsSession } from '../browser/DevToolsPipe';
import { GuestClipboard } from './GuestClipboard';

interface GuestBrowserOptions {
  program: string;
  profile: string;
  flags: readonly string[];
  /** How the browser of the windows calls itself. */
  userAgent(): Promise<string>;
  /** Called for each new browser, before it shows a page. */
  prepare(process: BrowserProcess): Promise<void>;
  /** Whether files are on their way, which would end with the browser. */
  isReceiving(): boolean;
}

/** One page of the browser. It waits until `Runtime.runIfWaitingForDebugger` is sent. */
export interface GuestTarget {
  pipe: DevToolsPipe;
  session: DevToolsSession;
  targetId: string;
  /** Each page has a window of its own. */
  windowId: number;
  /** Device pixels for each pixel of the browser: the same for all its pages, whatever windows they are in. */
  scale: number;
  clipboard: GuestClipboard;
  /** Settles when the whole browser has ended before the page was closed. */
  browserEnded: Promise<void>;
}

interface Running {
  process: BrowserProcess;
  scale: number;
  clipboard: GuestClipboard;
  waiting: Map<string, (session: DevToolsSession) => void>;
}

/** The browser may be wanted again soon. */
const REST_MS = 60_000;

const EMPTY_PAGE = 'about:blank?guest=';

/** Of an address that it takes for no app's, as `about:blank`, the browser shows its own first page, from the internet. */
const FIRST_PAGE = 'data:text/html,';

/**
 * What the browser asks the person about, unseen: to share the screen, for a passkey, for an account elsewhere, and for papers of a
 * wallet. The page would take no more input, or wait. One that knows that there is none offers its other ways.
 */
const UNSEEN_QUESTIONS = ['GetDisplayMedia', 'WebAuth', 'FedCm', 'WebIdentityDigitalCredentials'];

/** What a guest shows before its first page. */
export const isEmptyPage = (url: string) => url.startsWith(EMPTY_PAGE);

/** A browser without windows, and with a profile of its own, that draws the guests of all windows. */
export class GuestBrowser {
  #running: Promise<Running> | undefined;
  /** What tells the open pages that their browser has ended. Nothing else may keep a page that is closed. */
  readonly #open = new Map<string, { pipe: DevToolsPipe; tellEnd: () => void }>();
  /** With those that are still on their way. */
  #pageCount = 0;
  #lastPage = 0;
  #rest: NodeJS.Timeout | undefined;
  /**
   * The cookies without a date that were there when the last page closed. They would end with the browser, and people would be
   * signed out while they look at something else.
   */
  #sessionCookies: Promise<Protocol.Network.Cookie[]> | undefined;

  constructor(private readonly options: GuestBrowserOptions) {}

  /** Starts the browser when this is its first page. `scale` counts only then. */
  async openPage(scale: number): Promise<GuestTarget> {
    clearTimeout(this.#rest);
    this.#pageCount += 1;
    try {
      const running = await (this.#running ?? this.#begin(scale));
      // From now on pages may change them.
      this.#sessionCookies = undefined;
      const { pipe } = running.process;
      const url = `${EMPTY_PAGE}${++this.#lastPage}`;
      const attached = new Promise<DevToolsSession>((resolve) => running.waiting.set(url, resolve));
      // Of pages that share a window only one is drawn.
      const { targetId } = await pipe.browser.send('Target.createTarget', { url, newWindow: true });
      const browserEnded = new Promise<void>((tellEnd) => this.#open.set(targetId, { pipe, tellEnd }));
      const [session, { windowId }] = await Promise.all([
        attached,
        pipe.browser.send('Browser.getWindowForTarget', { targetId }),
      ]);
      const { clipboard } = running;
      return { pipe, session, targetId, windowId, scale: running.scale, clipboard, browserEnded };
    } catch (error) {
      this.#pageCount -= 1;
      throw error;
    }
  }

  closePage({ pipe, session, targetId }: GuestTarget) {
    if (!this.#open.delete(targetId)) return;
    // Else the whole browser ends with a page whose frame waits for an answer, if that is of another site.
    void session.trySend('Page.disable');
    void pipe.browser.trySend('Target.closeTarget', { targetId });
    this.#pageCount -= 1;
    if (this.#pageCount > 0) return;
    this.#sessionCookies = readSessionCookies(pipe).catch(() => []);
    this.#closeLater();
  }

  #closeLater() {
    clearTimeout(this.#rest);
    this.#rest = setTimeout(() => {
      if (this.options.isReceiving()) this.#closeLater();
      else void this.close();
    }, REST_MS).unref();
  }

  async close(): Promise<void> {
    clearTimeout(this.#rest);
    const running = await this.#running?.catch(() => undefined);
    this.#running = undefined;
    await running?.process.close();
  }

  /** Whoever comes after it has ended, or did not start, gets a new one. */
  #begin(scale: number): Promise<Running> {
    const running = this.#start(scale);
    const forget = () => {
      if (this.#running === running) this.#running = undefined;
    };
    running.then(async ({ process }) => {
      await process.exited;
      forget();
      this.#endPages(process.pipe);
    }, forget);
    this.#running = running;
    return running;
  }

  #endPages(pipe: DevToolsPipe) {
    for (const [targetId, page] of this.#open) {
      if (page.pipe !== pipe) continue;
      this.#open.delete(targetId);
      this.#pageCount -= 1;
      page.tellEnd();
    }
  }

  async #start(scale: number): Promise<Running> {
    const { program, profile, flags, userAgent, prepare } = this.options;
    mkdirSync(profile, { recursive: true, mode: 0o700 });
    const process = await BrowserProcess.start({
      program,
      profile,
      headless: true,
      predictsNothing: true,
      firstPage: FIRST_PAGE,
      extra: [
        // Pictures come in the browser's own scale, whatever a page is told of its screen.
        `--force-device-scale-factor=${scale}`,
        // Else sites take the person for a robot.
        `--user-agent=${(await userAgent()).replace('Headless', '')}`,
        `--disable-blink-features=AutomationControlled,${UNSEEN_QUESTIONS.join(',')}`,
        // Else a page of this computer could leave word for the next site in the name of its window.
        '--enable-features=ClearCrossSiteCrossBrowsingContextGroupWindowName',
        // What people develop at `https://localhost` has mostly signed itself. Nobody is asked, as a browser would do.
        '--allow-insecure-localhost',
        // Without a window it knows of no mouse, and pages would hide what shows below one.
        '--blink-settings=primaryHoverType=2,availableHoverTypes=2,primaryPointerType=4,availablePointerTypes=4',
        // It would be a window, too. The viewer of PDF files crashes where there is none.
        '--disable-print-preview',
        ...flags,
      ],
    });
    const waiting: Running['waiting'] = new Map();
    const firstPage = new Promise<DevToolsSession>((resolve) => waiting.set(FIRST_PAGE, resolve));
    const running: Running = { process, scale, clipboard: new GuestClipboard(firstPage), waiting };
    const { pipe } = process;
    /** Pages that no guest shows, whatever way they came: a link pressed with Ctrl has no opener to know them by. */
    const strays = new Set<string>();
    pipe.browser.on('Target.attachedToTarget', ({ sessionId, targetInfo, waitingForDebugger }) => {
      const { url, targetId, canAccessOpener } = targetInfo;
      const take = waiting.get(url);
      waiting.delete(url);
      if (take) return take(pipe.session(sessionId));
      // A page that is known already, and gets a further session.
      if (!waitingForDebugger) return;
      strays.add(targetId);
      void closeUnseen(pipe, targetId, canAccessOpener ? pipe.session(sessionId) : undefined);
    });
    // A page that no page has opened is requested at once, whatever it is told to wait for.
    pipe.browser.on('Fetch.requestPaused', ({ requestId, frameId }) => {
      const answer = strays.has(frameId)
        ? pipe.browser.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
        : pipe.browser.send('Fetch.continueRequest', { requestId });
      // The page may be gone.
      answer.catch(() => {});
    });
    const sessionCookies = (await this.#sessionCookies) ?? [];
    await Promise.all([
      prepare(process),
      // One that the browser refuses would keep out those that come with it.
      ...sessionCookies.map((cookie) => pipe.browser.trySend('Storage.setCookies', { cookies: [cookie] })),
      // Nobody is asked, so nothing else is granted. This also keeps pages of the internet away from this computer.
      pipe.browser.send('Browser.grantPermissions', { permissions: ['clipboardSanitizedWrite'] }),
      pipe.browser.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] }),
      pipe.browser.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: [{ type: 'page' }, { exclude: true }],
      }),
    ]);
    return running;
  }
}

async function readSessionCookies({ browser }: DevToolsPipe): Promise<Protocol.Network.Cookie[]> {
  const { cookies } = await browser.send('Storage.getCookies');
  return cookies.filter(({ session }) => session);
}

/** For a window that tells of nothing, because its opener has closed it perhaps. */
const LONGEST_LOAD_MS = 5000;

/**
 * Closes a page that no guest shows: the guest that has opened it goes there instead. One that its opener can speak to has
 * to run for a moment, or the opener would wait for good.
 */
async function closeUnseen(pipe: DevToolsPipe, targetId: string, spokenTo: DevToolsSession | undefined) {
  // It closes all the same.
  if (spokenTo) await loadNothing(spokenTo).catch(() => {});
  await pipe.browser.trySend('Target.closeTarget', { targetId });
}

async function loadNothing(session: DevToolsSession): Promise<void> {
  const hasLoaded = new Promise<void>((resolve) => session.on('Page.frameStoppedLoading', () => resolve()));
  await session.send('Page.enable');
  await session.send('Runtime.runIfWaitingForDebugger');
  await Promise.race([hasLoaded, delay(LONGEST_LOAD_MS, undefined, { ref: false })]);
}
