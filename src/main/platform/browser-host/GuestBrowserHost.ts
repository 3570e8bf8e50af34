import { unescape } from 'node:querystring';
import { addressOfPageUrl, LOCAL_FILE_SCHEME, localFilePagePattern, pageUrlOf } from '@vorn/addresses';
import type { Guest, GuestRequest, GuestState, Guests, GuestVerdict } from '@vorn/desktop-shell';
import type { BrowserGuestHandle, BrowserGuestState, BrowserHost } from '@vorn/kernel';
import { MAX_URL_LENGTH } from '@vorn/plugin-browser/contracts';
import { serveLocalFile } from '../web-host/localFiles';
import { failureText } from './failureText';
import { isLoopbackUrl } from './isLoopbackUrl';
import { nextZoomStep } from './zoomSteps';

/** Every way to write an address of this computer, and a few addresses too many. */
const LOOPBACK_PATTERNS = ['*://*localhost*', '*://127.*', '*://0.0.0.0*', '*://[*'];

const FAVICON_LIMIT = 65_536;
const TITLE_LIMIT = 512;

/** The protocol has names for what went wrong, and no numbers. */
const LOAD_FAILED = -2;

const isLocalFile = (address: string) => address.startsWith(`${LOCAL_FILE_SCHEME}://`);
const isWebPage = (address: string) => /^https?:/i.test(address);

/** A local page leads to local pages only, every other page to pages of the web. */
const mayNavigate = (from: string, to: string) => (isLocalFile(from) ? isLocalFile(to) : isWebPage(to));

interface GuestBrowserHostOptions {
  guests: Guests;
  /** Answers right clicks in a guest with its menu. */
  attachMenu: (guest: Guest) => () => void;
  /**
   * Where to ask for the icons of sites, in place of the sites themselves. Whoever answers there learns of each site that
   * the person visits.
   */
  faviconService?: string | undefined;
}

/** Drives the web pages of browser panes, and keeps them from this computer's files and services. */
export class GuestBrowserHost implements BrowserHost {
  readonly partition = 'persist:vorn-desktop-browser';
  #authorizeFile: ((path: string) => Promise<readonly string[]>) | undefined;
  #isReady = false;

  constructor(private readonly options: GuestBrowserHostOptions) {}

  initialize(): void {
    if (this.#isReady) return;
    this.#isReady = true;
    this.options.guests.setRules({
      asksAbout: [...LOOPBACK_PATTERNS, localFilePagePattern],
      decide: (request) => this.#decide(request),
    });
  }

  serveLocalFiles(authorize: (path: string) => Promise<readonly string[]>): void {
    this.#authorizeFile = authorize;
  }

  isReceiving(): boolean {
    return this.options.guests.isReceiving();
  }

  countUnsaved(webContentsId?: number): Promise<number> {
    return this.options.guests.countUnsaved(webContentsId);
  }

  isOpen(webContentsId: number): boolean {
    return this.options.guests.find(webContentsId) !== undefined;
  }

  rename(webContentsId: number, url: string): void {
    this.options.guests.find(webContentsId)?.rename(pageUrlOf(url));
  }

  end(webContentsId: number): void {
    void this.options.guests.find(webContentsId)?.close();
  }

  #decide({ url, isPage, askedBy }: GuestRequest): GuestVerdict | Promise<GuestVerdict> {
    const address = addressOfPageUrl(url);
    const asking = askedBy === undefined ? undefined : addressOfPageUrl(askedBy);
    if (isPage) {
      if (asking !== undefined && asking !== '' && !mayNavigate(asking, address)) return 'refuse';
    } else if (isLocalFile(address)) {
      // Else any site could look at the person's files.
      if (!isLocalFile(asking ?? '')) return 'refuse';
    } else if (isLoopbackUrl(address) && !isLoopbackUrl(asking ?? '')) return 'refuse';
    return isLocalFile(address) ? serveLocalFile(new Request(address), this.#authorizeFile) : 'allow';
  }

  #iconOf(site: string): string | undefined {
    const { faviconService } = this.options;
    return faviconService && `${faviconService}?domain=${encodeURIComponent(site)}&sz=32`;
  }

  async attach(webContentsId: number, onState: (state: BrowserGuestState) => void): Promise<BrowserGuestHandle> {
    this.initialize();
    const guest = this.options.guests.find(webContentsId);
    if (!guest) throw new Error('Browser guest is not attached to a trusted application window.');
    return this.#drive(guest, onState);
  }

  #drive(guest: Guest, onState: (state: BrowserGuestState) => void): BrowserGuestHandle {
    let faviconUrl = '';
    let faviconSite = '';
    let latestFavicon = 0;
    let isDisposed = false;
    const tell = () => {
      if (!isDisposed) onState({ ...describe(guest.state), webContentsId: guest.id, faviconUrl });
    };
    const refreshFavicon = async () => {
      const number = ++latestFavicon;
      const site = siteOf(guest.state.url);
      // Pages of one site mostly share their icon: it stays until the next one is there.
      if (site !== faviconSite && faviconUrl !== '') {
        faviconUrl = '';
        tell();
      }
      faviconSite = site;
      const icon =
        site === '' ? undefined : await guest.loadIcon(FAVICON_LIMIT, this.#iconOf(site)).catch(() => undefined);
      if (isDisposed || number !== latestFavicon || faviconUrl === (icon ?? '')) return;
      faviconUrl = icon ?? '';
      tell();
    };
    const stop = [
      guest.on('changed', tell),
      guest.on('navigated', () => void refreshFavicon()),
      this.options.attachMenu(guest),
    ];
    tell();
    void refreshFavicon();
    return {
      webContentsId: guest.id,
      navigate: (url) => guest.load(pageUrlOf(url)),
      goBack: () => guest.goBack(),
      goForward: () => guest.goForward(),
      reload: () => guest.reload(),
      hardReload: () => guest.reload({ ignoreCache: true }),
      zoomIn: () => guest.changeZoom((factor) => nextZoomStep(factor, 1)),
      zoomOut: () => guest.changeZoom((factor) => nextZoomStep(factor, -1)),
      resetZoom: () => guest.changeZoom(() => 1),
      openDevTools: () => guest.openDeveloperTools(),
      mayClose: () => guest.mayClose(),
      dispose() {
        isDisposed = true;
        for (const end of stop) end();
      },
    };
  }
}

/** The site that an icon belongs to; empty for pages that have none. */
const siteOf = (url: string) => (isWebPage(url) && !isLocalFile(addressOfPageUrl(url)) ? new URL(url).host : '');

/** What a page without a title is called. */
export function nameOf(url: string): string {
  const address = addressOfPageUrl(url);
  if (isLocalFile(address)) return unescape(address.replace(/[?#].*/s, '').replace(/.*\//s, ''));
  return siteOf(url) && (siteOf(url) + new URL(url).pathname).replace(/\/$/, '');
}

/** An address that is too long to be kept still names its page, or at least its site. */
function shortened(address: string): string {
  if (address.length <= MAX_URL_LENGTH) return address;
  const page = address.replace(/[?#].*/s, '');
  return page.length <= MAX_URL_LENGTH ? page : page.replace(/(:\/\/[^/]*\/).*/s, '$1').slice(0, MAX_URL_LENGTH);
}

function describe({ url, title, isLoading, canGoBack, canGoForward, zoomFactor, failure }: GuestState) {
  const address = url === 'about:blank' ? '' : shortened(addressOfPageUrl(url));
  const hasFailed = failure !== undefined;
  return {
    url: address,
    // The page that the browser shows instead has a title of its own.
    title: (hasFailed ? siteOf(url) : title || (isLoading ? '' : nameOf(url))).slice(0, TITLE_LIMIT),
    loading: isLoading,
    canGoBack,
    canGoForward,
    zoomFactor,
    ...(hasFailed && { failure: { code: LOAD_FAILED, description: failureText(failure, address) } }),
  };
}
