import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../browser/DevToolsPipe';

interface TargetListener {
  destroyed(targetId: string): void;
  crashed(targetId: string): void;
  /** A window that nobody asked for; it is closed already. */
  stray(url: string): void;
}

/** The windows as the browser knows them. Those that somebody asked for are recognised by the page that they open on. */
export class WindowTargets {
  /** The window that the browser opens when it starts. */
  readonly first: Promise<string>;
  readonly #known = new Set<string>();
  readonly #expected = new Map<string, (targetId: string) => void>();

  constructor(
    private readonly browser: DevToolsSession,
    firstPage: string,
    private readonly listener: TargetListener,
  ) {
    this.first = this.next(firstPage);
    browser.on('Target.targetCreated', ({ targetInfo }) => this.#look(targetInfo));
    browser.on('Target.targetInfoChanged', ({ targetInfo }) => this.#look(targetInfo));
    browser.on('Target.targetCrashed', ({ targetId }) => listener.crashed(targetId));
    browser.on('Target.targetDestroyed', ({ targetId }) => listener.destroyed(targetId));
  }

  async discover(): Promise<void> {
    await this.browser.send('Target.setDiscoverTargets', { discover: true });
  }

  /** The next window that opens on the page. */
  next(page: string): Promise<string> {
    return new Promise((resolve) => this.#expected.set(page, resolve));
  }

  #look({ targetId, type, url }: Protocol.Target.TargetInfo) {
    if (type !== 'page' || this.#known.has(targetId) || /^(about:blank|devtools:.*|)$/.test(url)) return;
    this.#known.add(targetId);
    const take = this.#expected.get(url);
    this.#expected.delete(url);
    if (take) return take(targetId);
    void this.browser.trySend('Target.closeTarget', { targetId });
    this.listener.stray(url);
  }
}
