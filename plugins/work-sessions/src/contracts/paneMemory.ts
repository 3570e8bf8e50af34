/**
 * What the views of panes leave for the next ones: another tab covers a pane, or its session is left for a while. A long
 * day opens many panes, so only those that were shown last are remembered.
 */
export class PaneMemory<Left> {
  readonly #left = new Map<string, Left>();
  readonly #limit: number;

  constructor(limit: number) {
    this.#limit = limit;
  }

  /** What the pane's last view has left, or else something new for it. */
  recall(paneId: string, begin: () => Left): Left {
    const left = this.#left.get(paneId) ?? begin();
    this.#left.delete(paneId);
    this.#left.set(paneId, left);
    const [oldest] = this.#left.keys();
    if (this.#left.size > this.#limit && oldest !== undefined) this.#left.delete(oldest);
    return left;
  }
}
