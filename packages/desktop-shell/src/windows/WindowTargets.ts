import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../browser/DevToolsPipe';

interface TargetListener {
  destroyed(targetId: string): void;
  crashed(targetId: string): void;
  /** A window that nobody asked for; it is closed already. */
  stray(url: string): void;
}

/** The windows as the browser knows them. New ones are recognised by the page that they open on. */
export class WindowTargets {
  readonly #taken = new Set<string>();
  readonly #open = new Set<string>();
  readonly #waiting: ((targetId: string) => void)[] = [];

  constructor(
    private readonly browser: DevToolsSession,
    private readonly firstPages: readonly string[],
    private readonly listener: TargetListener,
  ) {
    browser.on('Target.targetCreated', ({ targetInfo }) => this.#look(targetInfo));
    browser.on('Target.targetInfoChanged', ({ targetInfo }) => this.#look(targetInfo));
    browser.on('Target.targetCrashed', ({ targetId }) => listener.crashed(targetId));
    browser.on('Target.targetDestroyed', ({ targetId }) => {
      this.#open.delete(targetId);
      listener.destroyed(targetId);
    });
  }

  async discover(): Promise<void> {
    await this.browser.send('Target.setDiscoverTargets', { discover: true });
  }

  /** The next window on its first page that nobody has taken. */
  take(): Promise<string> {
    return new Promise((resolve) => {
      this.#waiting.push(resolve);
      this.#assign();
    });
  }

  #look({ targetId, type, url }: Protocol.Target.TargetInfo) {
    if (type !== 'page' || this.#taken.has(targetId) || /^(about:blank|devtools:.*|)$/.test(url)) return;
    if (this.firstPages.includes(url)) {
      this.#open.add(targetId);
      this.#assign();
      return;
    }
    this.#taken.add(targetId);
    this.browser.send('Target.closeTarget', { targetId }).catch(() => {});
    this.listener.stray(url);
  }

  #assign() {
    for (const targetId of this.#open) {
      const resolve = this.#waiting.shift();
      if (!resolve) return;
      this.#open.delete(targetId);
      this.#taken.add(targetId);
      resolve(targetId);
    }
  }
}
