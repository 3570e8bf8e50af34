import type { Layout } from '@vorn/plugin-work-sessions/contracts';

const QUIET_MS = 150;

/** Holds the latest layout back until the person has rested, so that a drag is one save. */
export class LayoutSaveQueue {
  readonly #send: (layout: Layout) => void;
  #waiting: Layout | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(send: (layout: Layout) => void) {
    this.#send = send;
  }

  schedule(layout: Layout): void {
    if (layout === this.#waiting) return;
    clearTimeout(this.#timer);
    this.#waiting = layout;
    this.#timer = setTimeout(() => this.flush(), QUIET_MS);
  }

  drop(): void {
    clearTimeout(this.#timer);
    this.#waiting = undefined;
  }

  flush(): void {
    const layout = this.#waiting;
    this.drop();
    if (layout) this.#send(layout);
  }
}
