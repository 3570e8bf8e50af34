/**
 * What the views of panes leave for the next ones: another tab covers a pane, or its session is left for a while. A long
 * day opens many panes, so only what was kept last is remembered.
 */
export class PaneMemory<Left> {
  readonly #left = new Map<string, Left>();
  readonly #limit: number;

  constructor(limit: number) {
    this.#limit = limit;
  }

  recall(pane: string): Left | undefined {
    return this.#left.get(pane);
  }

  keep(pane: string, left: Left): void {
    this.#left.delete(pane);
    this.#left.set(pane, left);
    const [oldest] = this.#left.keys();
    if (this.#left.size > this.#limit && oldest !== undefined) this.#left.delete(oldest);
  }
}
