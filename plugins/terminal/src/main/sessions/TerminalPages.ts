import type { BufferedPort } from '@vorn/kernel';
import type { TerminalUpdate } from '../../contracts';

/** Characters on their way to a page. Above the first figure the shell waits, until they are fewer than the second. */
const TOO_MUCH = 2_000_000;
const LITTLE_ENOUGH = 500_000;
/** A page that draws nothing for so long, a frozen one perhaps, keeps no shell waiting. */
const PATIENCE_MS = 5000;

interface Page {
  port: BufferedPort;
  /** Updates for a page that has no snapshot yet. */
  queued: TerminalUpdate[] | undefined;
  undrawn: number;
  /** When the page last told of something drawn, or had everything drawn. */
  lastDrawn: number;
}

/** The pages that show one terminal. */
export class TerminalPages {
  readonly #pages = new Set<Page>();
  readonly #onFlow: (flows: boolean) => void;
  #flows = true;
  #timer: NodeJS.Timeout | undefined;

  /** `onFlow` tells when the pages cannot keep up with the output, and when they can again. */
  constructor(onFlow: (flows: boolean) => void) {
    this.#onFlow = onFlow;
  }

  /** Adds a page that gets its snapshot first, and then all that has come meanwhile. */
  add(port: BufferedPort, snapshot: () => TerminalUpdate): { show(): void; drawn(count: number): void } {
    const page: Page = { port, queued: [], undrawn: 0, lastDrawn: Date.now() };
    this.#pages.add(page);
    port.onClose(() => {
      this.#pages.delete(page);
      this.#checkFlow();
    });
    return {
      show: () => {
        port.postMessage(snapshot());
        const queued = page.queued ?? [];
        page.queued = undefined;
        for (const update of queued) this.#send(page, update);
      },
      drawn: (count) => {
        page.undrawn = Math.max(0, page.undrawn - count);
        page.lastDrawn = Date.now();
        this.#checkFlow();
      },
    };
  }

  broadcast(update: TerminalUpdate): void {
    for (const page of this.#pages) this.#send(page, update);
    if (update.type === 'output') this.#checkFlow();
  }

  close(): void {
    for (const { port } of this.#pages) port.close();
    this.#pages.clear();
    clearInterval(this.#timer);
  }

  #send(page: Page, update: TerminalUpdate): void {
    if (page.queued) {
      page.queued.push(update);
      return;
    }
    if (update.type === 'output') {
      if (page.undrawn === 0) page.lastDrawn = Date.now();
      page.undrawn += update.data.length;
    }
    page.port.postMessage(update);
  }

  #checkFlow(): void {
    const now = Date.now();
    const waited = [...this.#pages].filter(({ lastDrawn }) => now - lastDrawn < PATIENCE_MS);
    const undrawn = Math.max(0, ...waited.map((page) => page.undrawn));
    const flows = undrawn < (this.#flows ? TOO_MUCH : LITTLE_ENOUGH);
    if (flows === this.#flows) return;
    this.#flows = flows;
    clearInterval(this.#timer);
    // A page may fall silent for good: look again by ourselves.
    if (!flows) this.#timer = setInterval(() => this.#checkFlow(), 1000);
    this.#onFlow(flows);
  }
}
