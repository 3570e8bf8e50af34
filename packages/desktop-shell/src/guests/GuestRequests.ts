import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import type { GuestRules, GuestVerdict } from '../DesktopShell';
import type { SignIns } from './SignIns';

interface RequestOptions {
  rules(): GuestRules | undefined;
  signIns: SignIns;
  mainFrameId: string;
  /** The address of the page that is shown, as the browser has it; undefined while that is still the one before. */
  shownUrl(): Promise<string | undefined>;
  /** Why the page itself fails, if it does: the browser's reason, or the status of the latest answer. */
  failed(reason: string): void;
  /** Whether a form that was sent already may be sent again. */
  mayRepeat(): Promise<boolean>;
}

/** Asks the program's rules about what a guest requests. */
export class GuestRequests {
  /** Where the person or the program sends the guest next, so the page itself has no part in it. */
  #expectedUrl: string | undefined;
  /** Called once, when the site of the expected page has answered and before the page is shown. */
  #onAnswer: (() => Promise<void>) | undefined;
  /** Whether the expected page has not been requested yet. */
  isExpecting = false;
  /** Whether the next page is on its way. The one that is still shown has agreed to be left, and answers nothing more. */
  isUnderWay = false;
  /** The address of that page. */
  #nextUrl = '';
  /**
   * Where the page that is shown now is from, or would be if it could be loaded. One that a page has made itself, as `blob:` or
   * `about:blank`, is from where that one is.
   */
  #site = '';
  /** The latest request for the page itself, which a redirect continues. */
  #latestUrl = '';

  constructor(private readonly options: RequestOptions) {}

  expect(url: string, onAnswer: () => Promise<void>) {
    this.#expectedUrl = withoutFragment(url);
    this.#onAnswer = onAnswer;
    this.isExpecting = true;
  }

  /** The next page is there. One that waited in the history needed no request. */
  arrive({ url, unreachableUrl, securityOrigin }: Protocol.Page.Frame) {
    this.isUnderWay = false;
    const site = unreachableUrl ?? securityOrigin;
    if (URL.canParse(site)) this.#site = new URL(site).href;
    if (this.#expectedUrl === withoutFragment(url)) this.#expectedUrl = undefined;
  }

  async watch(session: DevToolsSession): Promise<void> {
    session.on('Fetch.requestPaused', (event) => {
      // The page that asked may be gone.
      this.#decide(session, event).catch(() => {});
    });
    session.on('Fetch.authRequired', (event) => {
      const { requestId, frameId } = event;
      // A page could else sign in, unseen, at a site that it only loads something from.
      const isPage = event.resourceType === 'Document' && frameId === this.options.mainFrameId;
      const authChallengeResponse = isPage ? this.options.signIns.answer(event) : ({ response: 'CancelAuth' } as const);
      void session.trySend('Fetch.continueWithAuth', { requestId, authChallengeResponse });
    });
    const asksAbout = this.options.rules()?.asksAbout ?? [];
    await session.send('Fetch.enable', {
      handleAuthRequests: true,
      patterns: [{ resourceType: 'Document' }, ...asksAbout.map((urlPattern) => ({ urlPattern }))],
    });
  }

  async #decide(session: DevToolsSession, event: Protocol.Fetch.RequestPausedEvent) {
    const { requestId, request, frameId, resourceType, responseErrorReason, responseStatusCode } = event;
    if (responseErrorReason !== undefined || responseStatusCode !== undefined) {
      // The browser shows a failure also for an answer: an error without a word, one more redirect of too many.
      this.options.failed(responseErrorReason ?? String(responseStatusCode));
      await this.#answered();
      await session.send('Fetch.continueRequest', { requestId });
      return;
    }
    const isPage = resourceType === 'Document' && frameId === this.options.mainFrameId;
    if (isPage) this.isExpecting = false;
    const askedBy = isPage ? this.#askedBy(event) : await this.#shownSite();
    // The person only wants to see the page anew. What the form has ordered, it would order twice.
    const isRepeated = isPage && askedBy === undefined && request.method === 'POST';
    if (isRepeated && !(await this.options.mayRepeat())) {
      await session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      return;
    }
    const verdict: GuestVerdict = await Promise.resolve(
      this.options.rules()?.decide({ url: request.url, isPage, askedBy }) ?? 'allow',
    ).catch(() => 'refuse' as const);
    if (isPage && verdict !== 'refuse') {
      this.isUnderWay = true;
      this.#nextUrl = request.url;
    }
    if (verdict === 'allow') {
      // Of a page that cannot be loaded, only the failed answer says why.
      await session.send('Fetch.continueRequest', { requestId, interceptResponse: isPage });
    } else if (verdict === 'refuse') {
      const errorReason = isPage ? 'Aborted' : 'BlockedByClient';
      await session.send('Fetch.failRequest', { requestId, errorReason });
    } else {
      if (isPage) await this.#answered();
      await session.send('Fetch.fulfillRequest', {
        requestId,
        responseCode: verdict.status,
        responseHeaders: Array.from(verdict.headers, ([name, value]) => ({ name, value })),
        body: Buffer.from(await verdict.arrayBuffer()).toString('base64'),
      });
    }
  }

  /** What a new page loads first may be heard of before the page itself. */
  async #shownSite(): Promise<string> {
    if (!this.isUnderWay) return this.#site;
    // The browser does not say it while it is just letting the new page in.
    const url = await this.options.shownUrl().catch(() => this.#nextUrl);
    return URL.canParse('/', url) ? new URL('/', url).href : this.#site;
  }

  async #answered() {
    const onAnswer = this.#onAnswer;
    this.#onAnswer = undefined;
    await onAnswer?.();
  }

  #askedBy({ redirectedRequestId, request }: Protocol.Fetch.RequestPausedEvent): string | undefined {
    const before = this.#latestUrl;
    this.#latestUrl = withoutFragment(request.url);
    if (redirectedRequestId !== undefined) return before;
    if (this.#expectedUrl !== this.#latestUrl) return this.#site;
    this.#expectedUrl = undefined;
    return undefined;
  }
}

const withoutFragment = (url: string) => url.replace(/#.*$/s, '');
