import {
  type BrowserGuestHandle,
  type BrowserGuestState,
  type BrowserHost,
  KernelError,
  messageOf,
} from '@vorn/kernel';
import { type BrowserCommand, type BrowserPage, browserPageKey } from '../contracts';

interface TabListener {
  changed(page: BrowserPage): void;
  removed(workSessionId: string, paneId: string): void;
}

type GuestAction = Exclude<keyof BrowserGuestHandle, 'webContentsId' | 'navigate' | 'mayClose' | 'dispose'>;

const ACTIONS: Record<BrowserCommand, GuestAction> = {
  back: 'goBack',
  forward: 'goForward',
  reload: 'reload',
  hardReload: 'hardReload',
  zoomIn: 'zoomIn',
  zoomOut: 'zoomOut',
  resetZoom: 'resetZoom',
  openDevTools: 'openDevTools',
};

const BLANK = {
  url: '',
  title: '',
  faviconUrl: '',
  loading: false,
  canGoBack: false,
  canGoForward: false,
  zoomFactor: 1,
};

/** Which guest shows the page of which pane. The latest guest of a pane is the one that counts. */
export class BrowserTabHost {
  /** By pane. */
  readonly #guests = new Map<string, BrowserGuestHandle>();
  /** Where panes sign in once their guests are there. */
  readonly #signIns = new Map<string, string>();
  /** Where the guests belong that are still there, also unseen. */
  readonly #paneOfGuest = new Map<number, { workSessionId: string; paneId: string }>();

  constructor(
    private readonly host: BrowserHost,
    private readonly listener: TabListener,
  ) {}

  async attach(workSessionId: string, paneId: string, webContentsId: number): Promise<BrowserPage> {
    const key = browserPageKey(workSessionId, paneId);
    this.close(workSessionId, paneId);
    let page: BrowserPage = { workSessionId, paneId, webContentsId, ...BLANK };
    let guest: BrowserGuestHandle | undefined;
    const take = (state: BrowserGuestState) => {
      page = { workSessionId, paneId, ...state };
      if (guest && this.#guests.get(key) === guest) this.listener.changed(page);
    };
    guest = await this.host.attach(webContentsId, take).catch((error: unknown) => {
      throw new KernelError('UNAVAILABLE', messageOf(error, 'Unable to attach browser tab.'), { cause: error });
    });
    this.#paneOfGuest.set(webContentsId, { workSessionId, paneId });
    // Another guest may have come while this one was attached.
    this.close(workSessionId, paneId);
    this.#guests.set(key, guest);
    this.listener.changed(page);
    const signIn = this.#signIns.get(key);
    this.#signIns.delete(key);
    if (signIn !== undefined) guest.navigate(signIn);
    return page;
  }

  /** Does nothing when the pane has another guest by now. */
  detach(workSessionId: string, paneId: string, webContentsId: number): void {
    const guest = this.#guests.get(browserPageKey(workSessionId, paneId));
    if (guest?.webContentsId === webContentsId) this.close(workSessionId, paneId);
  }

  navigate(workSessionId: string, paneId: string, url: string): void {
    this.#guestOf(workSessionId, paneId).navigate(url);
  }

  /** What the pane shows has another address now. Its page, seen or not, keeps what was entered in it. */
  rename(workSessionId: string, paneId: string, url: string): void {
    for (const id of this.#guestsOf(workSessionId, paneId)) this.host.rename(id, url);
  }

  signIn(workSessionId: string, paneId: string, url: string): void {
    const key = browserPageKey(workSessionId, paneId);
    if (this.#guests.has(key)) this.navigate(workSessionId, paneId, url);
    else this.#signIns.set(key, url);
  }

  run(workSessionId: string, paneId: string, command: BrowserCommand): void {
    this.#guestOf(workSessionId, paneId)[ACTIONS[command]]();
  }

  /** Whether the pane's page may go, with the words in it. */
  async mayClose(workSessionId: string, paneId: string): Promise<boolean> {
    return this.#guests.get(browserPageKey(workSessionId, paneId))?.mayClose() ?? true;
  }

  /** Whether a page of the pane, seen or not, holds words that would be lost with it. */
  async hasWords(workSessionId: string, paneId: string): Promise<boolean> {
    const counts = await Promise.all(this.#guestsOf(workSessionId, paneId).map((id) => this.host.countUnsaved(id)));
    return counts.some((count) => count > 0);
  }

  #guestsOf(workSessionId: string, paneId: string): number[] {
    const isOfPane = (pane: { workSessionId: string; paneId: string }) =>
      pane.workSessionId === workSessionId && pane.paneId === paneId;
    return [...this.#paneOfGuest].flatMap(([id, pane]) => (isOfPane(pane) ? id : []));
  }

  /** Unseen pages of a session wait only while there are words in them that nobody has sent. */
  hasPage(workSessionId: string): boolean {
    for (const id of this.#paneOfGuest.keys()) if (!this.host.isOpen(id)) this.#paneOfGuest.delete(id);
    return [...this.#paneOfGuest.values()].some((pane) => pane.workSessionId === workSessionId);
  }

  close(workSessionId: string, paneId: string): void {
    const key = browserPageKey(workSessionId, paneId);
    const guest = this.#guests.get(key);
    if (!guest) return;
    this.#guests.delete(key);
    guest.dispose();
    this.listener.removed(workSessionId, paneId);
  }

  /** The pane is gone, and its pages go with it, wherever they wait for it. */
  closePane(workSessionId: string, paneId: string): void {
    this.close(workSessionId, paneId);
    for (const id of this.#guestsOf(workSessionId, paneId)) this.host.end(id);
  }

  closeWorkSession(id: string): void {
    for (const { workSessionId, paneId } of this.#paneOfGuest.values()) {
      if (workSessionId === id) this.closePane(workSessionId, paneId);
    }
  }

  dispose(): void {
    for (const guest of this.#guests.values()) guest.dispose();
    this.#guests.clear();
  }

  #guestOf(workSessionId: string, paneId: string): BrowserGuestHandle {
    const guest = this.#guests.get(browserPageKey(workSessionId, paneId));
    if (!guest) throw new KernelError('NOT_FOUND', 'Browser tab is not ready.');
    return guest;
  }
}
