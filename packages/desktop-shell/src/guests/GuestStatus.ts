import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import type { GuestState } from '../DesktopShell';
import { isEmptyPage } from './GuestBrowser';
import { withoutSignIn } from './SignIns';

const BLANK: GuestState = {
  url: '',
  title: '',
  isLoading: false,
  canGoBack: false,
  canGoForward: false,
  zoomFactor: 1,
  failure: undefined,
};

interface StatusListener {
  changed(state: GuestState): void;
  navigated(url: string): void;
}

/** What is known of a guest's page: its address and title, whether it loads, why it failed, and where one can go from it. */
export class GuestStatus {
  state = BLANK;
  readonly #listener: StatusListener;
  /** Whether a load runs now. The state says that it has ended only once all else is known of the page. */
  #isLoading: boolean;
  /** The latest question about the page. Older answers may be those of the page before, or of this one before it was there. */
  #lastQuestion = 0;
  /** Why the load that runs now will fail. */
  #failure: string | undefined;

  constructor(isLoading: boolean, listener: StatusListener) {
    this.#isLoading = isLoading;
    this.state = { ...BLANK, isLoading };
    this.#listener = listener;
  }

  noteFailure(reason: string) {
    this.#failure = reason;
  }

  /** What was on its way does not come any more. */
  endLoad() {
    this.#isLoading = false;
    this.change({ isLoading: false });
  }

  /** Hears what a session tells of its page. `onArrived` is called before anybody hears of the new page. */
  follow(session: DevToolsSession, mainFrameId: string, onArrived: (frame: Protocol.Page.Frame) => void) {
    /** The empty page that the guest begins with ends a load that nobody has heard of. */
    let hasBegun = false;
    let hasArrived = false;
    session.on('Page.frameStartedLoading', ({ frameId }) => {
      if (frameId !== mainFrameId) return;
      hasBegun = true;
      this.#isLoading = true;
      this.change({ isLoading: true });
    });
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId !== mainFrameId || !hasBegun) return;
      this.#isLoading = false;
      void this.#learn(session);
    });
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId || isEmptyPage(frame.url)) return;
      // Forgets the empty page, before anybody can have gone on from this one.
      if (!hasArrived) void session.trySend('Page.resetNavigationHistory');
      hasArrived = true;
      onArrived(frame);
      const failure = frame.unreachableUrl === undefined ? undefined : (this.#failure ?? 'Failed');
      this.#failure = undefined;
      this.#onNavigated(session, frame.unreachableUrl ?? frame.url + (frame.urlFragment ?? ''), failure);
    });
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === mainFrameId) this.#onNavigated(session, url);
    });
  }

  #onNavigated(session: DevToolsSession, address: string, failure?: string) {
    const url = withoutSignIn(address);
    // The title of the next page may be known before it is shown.
    const title = failure === undefined ? this.state.title : '';
    this.change({ url, title, failure });
    void this.#learn(session);
    this.#listener.navigated(url);
  }

  /** What the protocol tells only when it is asked. */
  async #learn(session: DevToolsSession) {
    const question = ++this.#lastQuestion;
    const [history, metrics, failure, emptyDocument] = await Promise.all([
      historyOf(session).catch(() => undefined),
      session.send('Page.getLayoutMetrics').catch(() => undefined),
      this.state.failure === 'Failed' ? errorOf(session) : this.state.failure,
      findEmptyDocument(session),
    ]);
    if (question !== this.#lastQuestion) return;
    // It broke off before anything of it could be drawn: the picture and the title are still those of the page before.
    const isBroken = emptyDocument !== undefined && !this.#isLoading && failure === undefined;
    // Without an element a page hears no key, and could not leave it to the program either.
    if (isBroken) void addElement(session, emptyDocument);
    this.change({
      isLoading: this.#isLoading,
      zoomFactor: metrics?.cssVisualViewport.zoom ?? this.state.zoomFactor,
      failure: isBroken ? 'ConnectionClosed' : failure,
      ...(isBroken && { title: '' }),
      ...(history && {
        canGoBack: history.currentIndex > 0,
        canGoForward: history.currentIndex < history.entries.length - 1,
      }),
    });
  }

  change(change: Partial<GuestState>) {
    const state = { ...this.state, ...change };
    const isSame = (Object.keys(state) as (keyof GuestState)[]).every((key) => state[key] === this.state[key]);
    if (isSame) return;
    this.state = state;
    this.#listener.changed(state);
  }
}

/** What went wrong, where the protocol has no name for it: the page that the browser shows instead knows. */
async function errorOf(session: DevToolsSession): Promise<string> {
  const code = await resultOf(session, 'globalThis.loadTimeDataRaw?.errorCode');
  return /ERR_(\w+)/.exec(String(code?.value))?.[1] ?? 'Failed';
}

const resultOf = (session: DevToolsSession, expression: string) =>
  session.send('Runtime.evaluate', { expression }).then(
    ({ result }) => result,
    () => undefined,
  );

/** The document of the page, if there is nothing in it. */
const findEmptyDocument = async (session: DevToolsSession): Promise<string | undefined> =>
  (await resultOf(session, 'document.documentElement ? undefined : document'))?.objectId;

/** The next page may already be on its way. In its document, an element from here would keep out all that it brings. */
const addElement = (session: DevToolsSession, emptyDocument: string) =>
  session.trySend('Runtime.callFunctionOn', {
    objectId: emptyDocument,
    functionDeclaration: "function () { this.append(this.createElement('html')); }",
  });

/**
 * The pages that the guest has shown, without the empty one that it began with. That is still there when the browser
 * noted the first page only after it was told to forget all others.
 */
async function historyOf(session: DevToolsSession): Promise<{ currentIndex: number; entries: unknown[] }> {
  const { currentIndex, entries } = await session.send('Page.getNavigationHistory');
  if (!isEmptyPage(entries[0]?.url ?? '')) return { currentIndex, entries };
  // Whoever has gone on from the first page needs it, and only the last one would be kept.
  if (currentIndex === 1 && entries.length === 2) await session.trySend('Page.resetNavigationHistory');
  return { currentIndex: currentIndex - 1, entries: entries.slice(1) };
}
